// A company that has issued order 1 as note 101, for what is done with a note afterwards.
#pragma once

#include "framework/state/state.h"
#include "nfe_model/xml_store.h"
#include "support/company_mail.h"
#include "support/nfe/issuing.h"

class IssuedNote : public Issuing {
  protected:
    IssuedNote() {
        addOrder();
        send();
        collect();
    }

    // The final documents of this month whose names have this piece.
    static QStringList documents(const QString& piece) {
        using namespace TznxmlTRATA;
        return PESQUISA_ARQUIVOS_XMLnaPASTA(msgSEM_MENSAGEM, DIRETORIOdosGRAVADOS(znGERAL.DATADIA))
            .filter("NFeM-")
            .filter(piece);
    }

    // The form that asks for a number: answers it, with what is said then, or leaves it.
    void enter(const QString& value, const QString& message = {}) {
        user.inForm("TFRMZNGETGERAL", [=, this] {
            user.type("TXTTEXTOINI", value);
            user.press("BTNOK");
        });
        if (!message.isEmpty()) user.answer(message);
    }
    void leave() {
        user.inForm("TFRMZNGETGERAL", [this] { user.press("BTNCANCELA"); });
    }

    CompanyMail mail;
};
