// What the forms of cancellation, correction letter and voiding have in common: they show the note, and ask
// for a text of the length that the law demands.
#pragma once

#include "orders/texts/text_lines.h"
#include "platform/ui/form.h"

struct StoredOrder;

class EventForm : public Form {
  public:
    // In one line.
    QString text() const { return m_memo.text().simplified(); }

  protected:
    struct Wording {
        QString caption, noteCaption, textCaption;
        const char* customer;  // object names
        const char* memo;
        int longest;
        TextType type;  // the order's text that is proposed
        QString whenEmpty, whenShort;
    };
    static Wording cancellationWording(const QString& caption, const QString& noteCaption);
    EventForm(const StoredOrder& order, const Wording& wording);

    // The form from top to bottom. The first two return their groups, for further rows.
    Panel showNote(Panel place);
    // The limit is only shown: the authority judges it.
    Panel showTimes(Panel place, const QString& caption, int daysAllowed);
    static constexpr int kNoLimit = 0;
    void askForText();

    bool confirm() final;
    // After the text has passed. False keeps the form open, with the cursor in the text unless it is
    // elsewhere.
    virtual bool proceed() = 0;

    const StoredOrder& m_order;
    const QString KHORAdoEVENTO;

  private:
    const Wording m_wording;
    MemoEdit& m_memo;

    CONTROL(QLabel, LBLNUMEROPED);
    CONTROL(QLabel, LBLNUMNFPED);
    CONTROL(QLabel, LBLEMISSAONF);
    CONTROL(QLabel, LBLGERACAOCCe);
    CONTROL(QLabel, LBLLIMITEGERACAO);
    CONTROL(QLabel, LBLTAMANHODADESCRICAO);
};

// The last word on a cancellation that is written. A service note that the city has, but has not cancelled,
// is still due its tax there, which nobody would learn here.
void tellOfCancellation(const StoredOrder& order, bool isCancelledAtCity);
