// Looks through customers and suppliers with their extra addresses: corrects what can only be meant in one
// way, removes what belongs to nobody, and lists the rest. The other option only lists who shares a CNPJ, CPF
// or state registration.
#pragma once

#include <QStringList>

#include "framework/registers/check_up.h"
#include "platform/tables/table.h"

class TckpCONTACLIeCONTAFOR : public TckpPRINCIPAL {
  protected:
    // The columns of an address in each of the tables; what stands in front of a finding.
    struct Addresses {
        Table& table;
        QString city, state, number;
        std::function<QString()> record;
    };
    bool begin(int width, const QStringList& explanation, const QString& title);
    // Each record of the table, with progress, until the user stops it.
    void forEach(Table& table, const std::function<void()>& work);
    void checkAddress(const Addresses& addresses);
    void finish(bool isCustomers);
    void listDuplicates(Table& parties);

    int KPESQUISADOS = 0;  // customers or suppliers
    int KENDPESQUISADOS = 0, KMUNCORRETOS = 0, KMUNINEXISTENTES = 0, KMUNALTERADOS = 0, KMUNINCLUIDOS = 0,
        KSEMESTADO = 0, KMUNEMBRANCO = 0, KTOTSEMNUMEROCORRIGIDO = 0, KTOTSEMNUMEROERRADO = 0,
        KPERCORRRIGIDAS = 0, KCONTRADOS_EXCLUIDOS = 0, KSERVICOS_EXCLUIDOS = 0, KPRECOS_EXCLUIDOS = 0;

  private:
    void checkCity(const Addresses& addresses);
    void checkExtraAddresses();
    void offerMissingCities();
    void printTotals(bool isCustomers);

    QStringList oSTRMUNICIPIOS;  // those that are in no table: "SANTOS/SP"
};

struct TckpCONTACLI : TckpCONTACLIeCONTAFOR {
    void CONSISTE_CONTACLI();
    void CLIENTE_DUPLICIDADEdoCNPJ();

  private:
    void removeOrphans();
    void checkPeriod();
};

struct TckpCONTAFOR : TckpCONTACLIeCONTAFOR {
    void CONSISTE_CONTAFOR();
    void FORNECEDOR_DUPLICIDADEdoCNPJ();
};
