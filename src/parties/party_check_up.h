// Looks through customers and suppliers with their extra addresses: corrects what can only be meant in one
// way, removes what belongs to nobody, and lists the rest. The other option only lists who shares a CNPJ, CPF
// or state registration.
//
//   TckpCONTAFOR().CONSISTE_CONTAFOR();
#pragma once

#include <QStringList>

#include "framework/registers/check_up.h"
#include "framework/registers/register.h"

class TckpCONTACLIeCONTAFOR : public TckpPRINCIPAL {
  protected:
    // What an address belongs to, how the names of its columns end, and what it is called in the report.
    struct Addresses {
        const Register& owner;
        QString suffix, caption;
    };
    // Each record of the table, with progress, until the user stops the run.
    void forEach(Table& table, const std::function<void()>& work);
    void checkAddress(const Addresses& addresses);
    void finish(bool isCustomers);
    void listDuplicates(const Register& parties, const Printout& report);

    int KPESQUISADOS = 0;  // customers or suppliers
    int KENDPESQUISADOS = 0, KMUNCORRETOS = 0, KMUNINEXISTENTES = 0, KMUNALTERADOS = 0, KMUNINCLUIDOS = 0,
        KSEMESTADO = 0, KMUNEMBRANCO = 0, KTOTSEMNUMEROCORRIGIDO = 0, KTOTSEMNUMEROERRADO = 0,
        KPERCORRRIGIDAS = 0, KCONTRADOS_EXCLUIDOS = 0, KSERVICOS_EXCLUIDOS = 0, KPRECOS_EXCLUIDOS = 0;

  private:
    void checkCity(const Addresses& addresses);
    void checkExtraAddresses();
    void offerMissingCities();
    void printTotals(bool isCustomers);

    struct Numbers;
    struct Findings {
        int repeated = 0, invalid = 0;
    };
    Findings listNumbers(const Register& parties, const Numbers& numbers);

    QStringList oSTRMUNICIPIOS;  // those that are in no table: "SANTOS/SP"
};

struct TckpCONTACLI : TckpCONTACLIeCONTAFOR {
    void CONSISTE_CONTACLI();
    void CLIENTE_DUPLICIDADEdoCNPJ();

  private:
    int removeOrphans(Table& table, const QStringList& columns, const std::function<bool()>& related = {});
    void checkPeriod();
};

struct TckpCONTAFOR : TckpCONTACLIeCONTAFOR {
    void CONSISTE_CONTAFOR();
    void FORNECEDOR_DUPLICIDADEdoCNPJ();
};
