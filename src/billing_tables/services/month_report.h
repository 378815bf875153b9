// A report of the customers' services in one month, which is proposed as that of the last contract billing.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "framework/codes/dates.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/numbers.h"
#include "parties/customers.h"

class ServicesOfAMonth : public Report {
  protected:
    explicit ServicesOfAMonth(const ReportDescription& description) : Report(description) {
        setMandatory(TXTMESREFERENCIA);
    }

    static Tables tablesOfServices() {
        return CONTASER.relatedTables + Tables{&CONTASER.table, &DMARQUIVOS.TBARQINS};
    }

    bool prepare() override {
        TXTMESREFERENCIA.SetASSTRING(DMARQUIVOS.TBARQINS.text("MESREFFAT"));
        return true;
    }

    bool confirm() override {
        return TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, month(), tpinfOBRIGATORIO)
                   ? Report::confirm()
                   : refuse(TXTMESREFERENCIA, KMENS_GERAL);
    }

    QString month() const { return TXTMESREFERENCIA.ASSTRING(); }

    // The current one is active, and billed by contract.
    bool isCustomerBilled() const {
        return customer.text("SITUATICLI") != "N" && ABREFLAG(flg06PERCONCLI) != "N";
    }
    // Of the current service. The customers stand on its customer.
    bool isOfBilledCustomer() const {
        return CONTACLI.seek({services.text("CODCLICON")}) && isCustomerBilled();
    }
    // In reais, not rounded to cents. Nothing outside its charging period.
    double costOfService() const { return isChargedIn(month()) ? costInReais(month()) : 0; }
    // Its own, or that of its kind.
    double unitCostOfService() const {
        return unitCostOf(services.text("CODSERCON"), services.number("CUSUNICON"));
    }

    Table& services = CONTASER.table;
    const Table& customer = CONTACLI.table;

  private:
    TZNGETMES& TXTMESREFERENCIA = single("TXTMESREFERENCIA", "Mês de Referência", *new TZNGETMES);
};
