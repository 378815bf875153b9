// An accounting event with its lines, while it is worked on.
#pragma once

#include "fiscal_books/accounting/registers/events.h"
#include "framework/registers/register_record.h"

struct TmanCONTBTEC : RegisterRecord {
    TmanCONTBTEC() : RegisterRecord(CONTBTEC) {}
    QString& CODEVETEC = text("CODEVETEC", {.mandatory = "CÓDIGO DO EVENTO NÃO FOI INFORMADO."});
    QString& NOMETEC = text("NOMETEC", {.mandatory = "NOME DO EVENTO CONTÁBIL NÃO FOI INFORMADO."});
    QString& DESCRTEC = text("DESCRTEC");
    EventLines KTBDETEVENTOS;
    bool hasUnconfirmedLines = false;  // that the user has put into the event and not filled in

    void PREPVAR(TfmINCALT mode) override;
    // What is wrong with a line; empty when nothing is.
    static QString LINHA_KMENS(const TKTBDETEVENTOS& line);

  private:
    bool check(TfmINCALT mode) override;
    bool writeRelated(TfmINCALT mode) override;

    EventLines m_loadedLines;
};

bool openEventForm(TfmINCALT mode);
