#include "billing_tables/job_positions.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/month_report.h"
#include "framework/codes/dates.h"
#include "framework/net/outgoing_mail.h"
#include "framework/state/state.h"
#include "orders/usual_ranges.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/services/service_reports.h"

using namespace fiscalReports;

namespace {

const AmountColumns kColumns = {
    {1, "@E 999.999"}, {1, "@E 99,999.999999"}, {1, "@E 999.999"}, {1, "@E 999.999999"}, {0}};
constexpr const char* kSection = "EXTRATOSERVICOS";

struct TFRMRELEXTRATODESERVICOS : ServicesOfAMonth {
    TFRMRELEXTRATODESERVICOS()
        : ServicesOfAMonth(
              {.routine = "REL_EXTRATODESERVICOS",
               .title = "EXTRATO DE SERVIÇOS POR CLIENTE",
               .caption = "Emissão do Extrato de serviços  por cliente",
               .width = 138,
               .explanation = {"   Esta função irá listar os Serviços ativos dos Clientes, com um",
                               "total para cada Empresa.",
                               "   Sendo informado um destinatário, um resumo poderá ser enviado a",
                               "ele por E-mail.", "   Clientes inativos não são considerados."},
               .waitMessage = "Aguarde. Emitindo o Extrato de faturamento por cliente...",
               .headings =
                   {"                                                                                 Dia   ----------------  Valor do serviço  ---------------",
                    "Descrição do serviço                     Nome do Cargo                  Escala  Vecto  Qtde    V.unitário    Dias  No. Horas   Valor Total",
                    "--------------------                     -------------                  ------  -----  ----    ----------    ----  ---------   -----------"},
               .tables = tablesOfServices() << &DMARQUIVOS.TBEMPREINS << &FATURCAR.table}) {
        CHKQUEBRAFOLHA.setChecked(settings.LEITURA_INI(kSection, "QUEBRFOLHA") == "S");
        TXTEMAILREMESSA.setText(settings.LEITURA_INI(kSection, "EMAILEXTRATO"));
    }

    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    LineEdit& TXTEMAILREMESSA =
        single("TXTEMAILREMESSA", "E-mail para a remessa do relatório gerado", *new LineEdit(60));
    QCheckBox& CHKQUEBRAFOLHA = option("CHKQUEBRAFOLHA", "Quebra de folha por Cliente ?");

    TiniTRATA settings{iniFATURAINI};
    QStringList mailText;
    GroupBreaks groups{{[this](const QString& code, const Totals& totals) {
                            printTotal(76, "Total do Cliente " + code + ":", totals);
                        },
                        [this](const QString& code, const Totals& totals) {
                            printTotal(84, "Total da Empresa " + code + ":", totals);
                        }}};

    QString address() const { return TXTEMAILREMESSA.text().trimmed(); }
    QString company() const { return services.isEmpty("CODEMPSER") ? "--" : services.text("CODEMPSER"); }

    bool checkSelection() override {
        return VALIDA_CAMPOdeEMAIL(address(), tpinfOPCIONAL) || refuse(TXTEMAILREMESSA, KMENS_GERAL);
    }

    void printTotal(int gap, const QString& caption, const Totals& totals) {
        const QString amount = numberInColumn(totals[0], kMoneyPicture);
        oPRINT.LINHA(2).COLUNA(gap, caption).CHARSAY(oPRINT.COLESQ + 124, amount);
        mailText << "" << caption + amount;
    }

    void printHeading(int lines, const QString& text) {
        oPRINT.LINHA(lines).COLUNA(0, text).LINHA(1);
        mailText << "" << text;
    }

    void printService() {
        const QString code = services.text("CODCLICON");
        groups.enter({code, company()});
        if (groups.begins(0)) {
            if (CHKQUEBRAFOLHA.isChecked()) oPRINT.LINATU = oPRINT.KLIMITEPAG;
            const QString name = CONTACLI.PESQNOME(code);
            printHeading(2, "Cliente: " + name + " / Grupo: " + customer.text("GRUPOCLI"));
        }
        if (groups.begins(1)) printHeading(1, "Empresa: " + company());

        const QString position = FATURCAR.PESQNOME(services.text("CODCARSER"), sdaSEM_CODIGO, tpinfOPCIONAL);
        const QList<double> amounts{services.number("QTDITESER"), unitCostOfService(),
                                    services.number("DIASCON"), services.number("HORASCON"),
                                    FLOAT_ROUND(costOfService(), 2)};
        oPRINT.LINHA(1)
            .COLUNA(0, PREPARA_DESCRICAOdoSERVICO().value(0), 40)
            .COLUNA(1, position, 30)
            .COLUNA(1, services.text("CODETCSER"), 5)
            .COLUNA(4, services.text("DIAVECTO"), 2);
        printColumns(oPRINT, kColumns, amounts);
        mailText << SIS_LEFTF(position, 40) + services.rawText("DIAVECTO");
        for (qsizetype i = 0; i < amounts.size(); ++i)
            mailText.last() += numberInColumn(amounts[i], kColumns[i].picture);
        groups.add({amounts.last()});
    }

    void list() override {
        showSelection("Ordem: Cliente, Empresa", "Mês Referência: " + month());
        SortedRecords chosen;
        forEach(services, [&] {
            if (customers.contains(services.text("CODCLICON")) && services.text("DIAVECTO") != "99" &&
                isOfBilledCustomer())
                chosen.add(services, services.rawText("CODCLICON") + company());
        });
        if (forEach(chosen, [this](const Table&) { printService(); })) end(groups);
    }

    void sendMail() const {
        TsmtpENVIAEMAIL mail(origemSERVIDORdaPROPRIA_EMPRESA);
        mail.KEMAILdoDESTINATARIO = address();
        mail.KEMAIL_ASSUNTO = "Extrato de Serviços por cliente";
        mail.oSTR_CORPOdaMENSAGEM =
            QStringList{DMARQUIVOS.TBEMPREINS.text("CIDADEINS") + ", " +
                            TznDATAS::DATA_TO_STRING(dtDATAtoDATAporEXTENSO, znGERAL.DATADIA),
                        "", "Referência: Serviços ativos cadastrados para o cliente", "",
                        "Cargo                   Vecto   Qtde  C.unitário  Dias  No. Horas  Custo Total"} +
            mailText;
        mail.REMESSAdoEMAIL();
    }

    void whenPrinted() override {
        settings.GRAVACAO_INI(kSection, "QUEBRFOLHA", CHKQUEBRAFOLHA.isChecked() ? "S" : "N");
        if (address().isEmpty()) return;
        settings.GRAVACAO_INI(kSection, "EMAILEXTRATO", address());
        if (!wasStopped() && SIM_NAO("Confirma envio do relatório ao destinatário ?", "Confirme")) sendMail();
    }
};

}  // namespace

void REL_EXTRATODESERVICOS() {
    TFRMRELEXTRATODESERVICOS().run();
}
