// Whom and what the files of one run have named, for the two files that explain their codes.
#pragma once

#include <map>

#include "fiscal_files/text_files/fixed_fields.h"
#include "parties/fiscal_history.h"

enum class In86Party { CLIENTE, FORNECEDOR, TRANSPORTADORA };
enum class In86Item { MATERIAL, SERVICO };

// The registers that the module has are open.
class CitedCodes {
  public:
    // The code by which all files know the party: its CNPJ or CPF, else its code in our register. Empty for
    // no party.
    QString INCLUI_AUXILIAR_491(const QString& code, In86Party kind);
    // The same of a note's customer, who may have another CNPJ by now.
    QString customerThen(const TmanCONTAAFI& customer);
    void INCLUI_AUXILIAR_495(const QString& code, In86Item kind);

    std::map<QString, fixed::Record> persons, items;  // the records 4.9.1 and 4.9.5 by their codes

  private:
    QString freeCode(const QString& code) const;

    std::map<std::pair<In86Party, QString>, QString> m_participants;
};
