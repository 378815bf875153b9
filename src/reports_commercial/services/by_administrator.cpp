#include "billing_tables/services/descriptions.h"
#include "framework/codes/code_tables.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "framework/text/numbers.h"
#include "parties/administrators.h"
#include "parties/customers.h"
#include "reports_commercial/services/service_listings.h"
#include "reports_commercial/services/service_scan.h"

namespace {

const QString kNoAdministrator(14, '-');

QString administratorOf(const Table& customer) {
    return customer.isEmpty("CODADMCLI") ? kNoAdministrator : customer.text("CODADMCLI");
}

QString groupOf(const Table& customer) {
    return customer.isEmpty("GRUPOCLI") ? QString(10, '-') : customer.text("GRUPOCLI");
}

struct CostedService {
    QString code, dueDay, company;
    QStringList description;
    double cost;
    bool isCharged;  // within its period, and at all
};

struct TFRMRELCLIENTEPORADM : Report {
    TFRMRELCLIENTEPORADM()
        : Report(
              {.routine = "REL_CLIENTEPORADM",
               .title = "RELATÓRIO DE CLIENTES POR ADMINISTRADORA",
               .caption = "Parâmetros para Relatório de Clientes por Administradora",
               .width = 90,
               .explanation = {"   Esta função irá emitir um Relatório considerando todos os clientes",
                               "cadastrados, agrupados pelo código da administradora informado para",
                               "cada um deles.",
                               "   Poderá ser escolhida uma única administradora ou um intervalo de",
                               "administradoras.",
                               "   As opções solicitadas em seguida são auto-explicativas."},
               .waitMessage = "Aguarde. Emitindo a Relação de Clientes por Administradora...",
               .headings =
                   {"Grupo          Código         Razão Social                                Valor do Serviço",
                    "-----          ------         ------------                                ----------------"},
               .tables = contractedServiceTables() << &CONTAADM.table}) {}

    // Each switch is named after the key under which it is remembered.
    QCheckBox& kept(const char* key, const char* caption) {
        return remembered(option("CHK" + QByteArray(key), caption), "LISTACLIPORADM", key);
    }

    TextRange& administrators =
        codes({"CODADMCLI", "Código da Administradora",
               "ADMINISTRADORA INICIAL MAIOR QUE ADMINISTRADORA FINAL.", "Administradora"},
              CONTAADM);
    QCheckBox& pageForEach = kept("QUEBRAFOLHAporADM", "Quebra de folha por Administradora ?");
    QCheckBox& listsServices = kept("LISTAindivSERVICOS", "Lista individualmente os serviços do cliente ?");
    QCheckBox& takesThoseWithout = kept("LISTACLIENTEsemADM", "Lista clientes SEM Administradora ?");
    QCheckBox& hidesValues = kept("LISTAsemVALORES", "Lista sem os valores dos serviços ?");
    QCheckBox& onlyTotals = kept("LISTASOTOTAL", "Lista somente total por Adminstradora ?");
    RadioGroup& charging =
        choice("RADPERCONCLI", "Cobrança por contrato", {"Independente", "Com cobrança", "Não tem cobrança"});
    RadioGroup& situation = choice("RADSITUATICLI", "Situação do Cliente", {"Ativo", "Inativo", "Independe"});

    bool isSelected(const Table& customer) const {
        return (takesThoseWithout.isChecked() || !customer.isEmpty("CODADMCLI")) &&
               administrators.contains(customer.text("CODADMCLI")) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(situation.index(), customer.text("SITUATICLI")) &&
               SELECIONA_COBRANCAporCONTRATO(charging.index(), ABREFLAG(flg06PERCONCLI));
    }

    QList<CostedService> servicesOf(const Table& customer) const {
        const QString month = DMARQUIVOS.TBARQINS.text("MESREFFAT");
        QList<CostedService> services;
        walkServicesOf(customer.text("CODIGOCLI"), [&](const Table& service) {
            const bool isCharged = service.text("DIAVECTO") != "99" && isChargedIn(month);
            if (!listsServices.isChecked() && !isCharged) return;
            services.append({service.text("CODSERCON"), service.text("DIAVECTO"), service.text("CODEMPSER"),
                             listsServices.isChecked() ? PREPARA_DESCRICAOdoSERVICO() : QStringList(),
                             hidesValues.isChecked() ? 0 : FLOAT_ROUND(costInReais(month), 2), isCharged});
        });
        return services;
    }

    void printAdministrator(const QString& code) {
        const auto joined = [](std::initializer_list<const char*> columns) {
            QStringList texts;
            for (const char* column : columns)
                if (!CONTAADM.table.isEmpty(column)) texts << CONTAADM.table.text(column);
            return texts.join(" - ");
        };
        if (pageForEach.isChecked()) oPRINT.LINATU = 9999;
        if (code == kNoAdministrator) {
            oPRINT.LINHA(2).COLUNA(0, "Clientes SEM cadastramento de Administradora");
        } else if (!CONTAADM.seek({code})) {
            oPRINT.LINHA(2).COLUNA(0, CONTAADM.PESQNOME(code));
        } else {
            oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ,
                                  joined({"CODIGOADM", "NOMEADM", "CONTATOADM", "TELEFOADM"}));
            oPRINT.LINHA(1).COLUNA(0, joined({"ENDEREADM", "CIDADEADM", "ESTADOADM", "CEPADM"}));
        }
        oPRINT.LINHA(1);
    }

    void printService(const CostedService& service) {
        oPRINT.LINHA(1)
            .COLUNA(0, "Serviço: ")
            .COLUNA(1, service.code, 5)
            .COLUNA(3, service.description.value(0), 40)
            .COLUNA(4, service.dueDay, 2)
            .COLUNA(5, service.company, 2)
            .COLUNA(4, service.cost, kMoneyPicture);
        if (service.isCharged) oPRINT.COLUNA(0, "+");
        for (const QString& line : service.description.mid(1)) oPRINT.LINHA(1).COLUNA(18, line);
    }

    // Returns what he is charged a month.
    double printCustomer(const Table& customer) {
        const QList<CostedService> services = servicesOf(customer);
        double total = 0;
        for (const CostedService& service : services) total += service.isCharged ? service.cost : 0;
        if (onlyTotals.isChecked()) return total;
        oPRINT.LINHA(listsServices.isChecked() ? 2 : 1)
            .COLUNA(0, groupOf(customer), 10)
            .COLUNA(5, customer.text("CODIGOCLI"), 10)
            .COLUNA(5, customer.text("RAZSOCCLI"), 40)
            .COLUNA(6, total, kMoneyPicture);
        if (listsServices.isChecked())
            for (const CostedService& service : services) printService(service);
        return total;
    }

    void printTotal(int column, const QString& caption, const Totals& totals) {
        oPRINT.CHARcomCABEC(2, column, caption + " - Clientes: " + numberInColumn(totals.count, "999"))
            .CHARSAY(77, numberInColumn(totals[0], kMoneyPicture));
    }

    void list() override {
        if (listsServices.isChecked())
            oPRINT.ADDCAB(
                "Serviço:         Descrição do serviço                       dia   Empresa     Custo total");
        showSelection("Ordem: Administradora, Grupo e Código cliente", administrators,
                      CONTACLI_TRPERCONCLI(trcbNUMERICOIMPtoTEXTO, {}, charging.index()).toString(),
                      TznADM::ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, situation.index()).toString());
        SortedRecords customers;
        Table& table = CONTACLI.table;
        forEach(table, [&] {
            if (isSelected(table))
                customers.add(table, SIS_LEFTF(administratorOf(table), 14) + groupOf(table));
        });
        GroupBreaks byAdministrator({[this](const QString& code, const Totals& totals) {
            printTotal(16, "Total da administradora " + SIS_LEFTF(code, 14), totals);
        }});
        if (!forEach(customers, [&](const Table& customer) {
                if (byAdministrator.enter({administratorOf(customer)}))
                    printAdministrator(administratorOf(customer));
                byAdministrator.add({printCustomer(customer)});
            }))
            return;
        end(byAdministrator);
        if (pageForEach.isChecked()) oPRINT.LINATU = 9999;
        printTotal(43, "Total Geral", byAdministrator.total());
    }
};

}  // namespace

void REL_CLIENTEPORADM() {
    TFRMRELCLIENTEPORADM().run();
}
