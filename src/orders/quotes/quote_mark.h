// One station at a time works on a quote: it writes its user's code into the record, where all can read it.
//
//   const QuoteMark mark(number);
//   if (!mark) return;  // the user knows who has it
#pragma once

class QuoteMark {
  public:
    // The quotes are open, and left on this one.
    explicit QuoteMark(int quote);
    // Gives the mark back, unless the quote has gone, and leaves the table where it stands.
    ~QuoteMark();
    QuoteMark(const QuoteMark&) = delete;
    QuoteMark& operator=(const QuoteMark&) = delete;

    explicit operator bool() const { return m_isHeld; }

  private:
    int m_quote;
    bool m_isHeld;
};

// For the menu: frees a quote whose station has died with the mark.
void CTV_MANUTENCAOdaCOTACAO_SOLICITA_LIBERACAO();
