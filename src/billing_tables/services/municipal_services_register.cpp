// Maintenance and listing of the municipal services.
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/municipal_services.h"
#include "fiscal_books/accounting/registers/events.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/federal_services.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/number_cell.h"
#include "parties/places/municipalities.h"

using namespace TznADM;

namespace {

Table& services = DMLIVROS.TBLIVROsmu;

bool needsActivity() {
    return znGERAL.KNFEsAMBIENTE != "N";
}

class TmanLIVROSMU : public RegisterRecord {
  public:
    TmanLIVROSMU() : RegisterRecord(LIVROSMU) {}
    QString& CODSERSMU =
        text("CODSERSMU", {.mandatory = "CÓDIGO DO SERVIÇO NO MUNICÍPIO NÃO FOI INFORMADO."});
    QString& CODMUNSMU = text("CODMUNSMU");
    QString& CODFATSMU = code("CODFATSMU", FATURTSE, tpinfDEPENDE);
    QString& CODEVETEC = code("CODEVETEC", CONTBTEC, tpinfDEPENDE);
    QString& NOMESMU =
        text("NOMESMU", {.mandatory = "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.", .isCheckedLater = true});
    QString& CODSERFED = text("CODSERFED", {.isNeeded = true});
    QString& CODATIVSMU = text("CODATIVSMU", {.isNeeded = needsActivity()});
    QString& CODNBSSMU = text("CODNBSSMU");
    double& ALIQISSSMU = number("ALIQISSSMU");
    double& ALIQIRFSER = number("ALIQIRFSER");
    bool& ISPRESSEDSMU = yesNo(flg01PRESSEDSMU);
    bool& ISINCISEDSMU = yesNo(flg05INCISEDSMU);
    QString& CODTRIBSMU = text(flg03CODTRIBSMU, {.whenNew = "T"});
    QString& SITUATISMU = text(flg04SITUATISMU, {.whenNew = "A"});
    // The tax burden
    int& CODEXCESMU = integer("CODEXCESMU");
    double& ALIFEDNSMU = number("ALIFEDNSMU");
    double& ALIESTNSMU = number("ALIESTNSMU");
    double& ALIMUNNSMU = number("ALIMUNNSMU");
    double& ALIFEDISMU = number("ALIFEDISMU");
    QString& ORIGALISMU = text(flg02ORIGALISMU, {.whenNew = "I"});
    QString& CHVIBPTSMU = text("CHVIBPTSMU");
    QString& VERIBPTSMU = text("VERIBPTSMU");

  private:
    bool check(TfmINCALT mode) override;
    bool isThereAlready() const {
        return cursorByKey(services)->locate({"CODSERSMU", "CODMUNSMU", "CODFATSMU"},
                                             {CODSERSMU, CODMUNSMU, CODFATSMU});
    }
};

bool TmanLIVROSMU::check(TfmINCALT mode) {
    using TznOBRVCL::ISSTREMPTY;
    if (ISSTREMPTY(CODMUNSMU) && !ISSTREMPTY(CODFATSMU))
        return refuse(CODMUNSMU,
                      "NÃO PODE INFORMAR CÓDIGO DO SERVIÇO PARA FATURAMENTO SEM O CÓDIGO DO MUNICÍPIO.");
    if (!VERIFICAseCODIGO_ZUNO_EXISTE(CODMUNSMU, msgSEM_MENSAGEM))
        return refuse(CODMUNSMU,
                      "CÓDIGO DO MUNICÍPIO INFORMADO INEXISTENTE NA TABELA DE MUNICÍPIOS: " + CODMUNSMU);
    if (!checkField(CODFATSMU)) return false;
    if (isNew(mode) && isThereAlready()) return refuse(CODSERSMU, LIVROSMU.alreadyExists);
    if (!checkField(CODEVETEC) || !checkField(NOMESMU)) return false;
    if (!TmanCODSERFED().CODSERFED_DBSEEK(CODSERFED, msgSEM_MENSAGEM, tpinfOBRIGATORIO))
        return refuse(CODSERFED);
    if (hasChanged(CODMUNSMU) && isThereAlready())
        return refuse(CODMUNSMU,
                      "ALTERAÇÃO DO CÓDIGO DO MUNICÍPIO IMPOSSÍVEL POIS VAI GERAR DUPLICIDADE NA TABELA.");
    if (hasChanged(CODFATSMU) && isThereAlready())
        return refuse(
            CODFATSMU,
            "ALTERAÇÃO DO CÓDIGO DE SERVIÇO NO FATURAMENTO IMPOSSÍVEL POIS VAI GERAR DUPLICIDADE NA TABELA.");
    return !needsActivity() || !ISSTREMPTY(CODATIVSMU) ||
           refuse(CODATIVSMU,
                  "CÓDIGO DA ATIVIDADE NÃO INFORMADO. PARA NOTA FISCAL ELETRÔNICA É OBRIGATÓRIO.");
}

class TFRMLIVROSMUINCALT : public RegisterForm {
  public:
    TFRMLIVROSMUINCALT(TmanLIVROSMU& service, TfmINCALT mode) : RegisterForm(service, mode) {
        addGeneral(body().tab("Geral"), service);
        addTaxBurden(body().tab("Carga Tributária"), service);
    }

  private:
    void addGeneral(Panel page, TmanLIVROSMU& service) {
        page.row("Código Serviço no Município", field(service.CODSERSMU));
        page.row("Descrição do Serviço", field(service.NOMESMU));
        addMunicipality(page, field(service.CODMUNSMU));
        page.row("Serviço no Faturamento", field(service.CODFATSMU),
                 nameOf(service.CODFATSMU, "LBLDESCRTSE"));
        page.row("Aliquota do ISS (%)", field(service.ALIQISSSMU), "Aliquota do IRRF",
                 field(service.ALIQIRFSER));
        page.row("Evento Contábil", field(service.CODEVETEC, "TXTCODEVESMU"), nameOf(service.CODEVETEC));
        addFederalCode(page, masked(service.CODSERFED, "99.99;1; "));
        page.row("Nomenclatura Brasileira de Serviços - NBS", masked(service.CODNBSSMU, "a.aaaa.aa.aa;1; "));
        LineEdit& activity = field(service.CODATIVSMU);
        activity.setPlaceholderText(
            "Como a prefeitura o pede, por exemplo 14.01/140101: item da lista/código do município");
        page.row("Código da Atividade", activity);
        CodeChoice situations{{"A", "Ativo"}, {"N", "Inativo"}};
        situations.textOf = [](const QString& code) { return TznADM::ADM_TRSITUATIxxx.textOf(code); };
        page.add(choice(service.SITUATISMU, "Situação do Serviço", situations, "RADSITUATISMU"));
        page.add(choice(service.CODTRIBSMU, "Código de Tributação do Serviço",
                        {{"T", "Tributado normalmente"},
                         {"N", "Isento de tributação"},
                         {"M", "Imune de tributação"},
                         {"S", "Exigibilidade Suspensa"}},
                        "RADCODTRIBSMU"));
        page.add(field(service.ISPRESSEDSMU, "Serviço prestado somente no Município Sede da empresa  ?",
                       "CHKPRESSEDSMU"));
        page.add(field(service.ISINCISEDSMU, "Município de Incidência é sempre o Município Sede da Empresa ?",
                       "CHKINCISEDSMU"));
    }

    void addMunicipality(Panel page, LineEdit& code) {
        page.row("Cód. Município da Zuno", code, LBLCIDADEMUN);
        connect(&code, &QLineEdit::textChanged, this, [this](const QString& typed) {
            const bool isKnown = !typed.isEmpty() && VERIFICAseCODIGO_ZUNO_EXISTE(typed, msgSEM_MENSAGEM);
            LBLCIDADEMUN.setText(isKnown ? CONTAMUN.table.text("CIDADEMUN") : QString("-"));
        });
        if (isDisplay()) return;
        offerOwnCodes(*this, code);
        whenLeft(code, [&code] { return VERIFICAseCODIGO_ZUNO_EXISTE(code.text(), msgCOM_MENSAGEM); });
    }

    void addFederalCode(Panel page, MaskedEdit& code) {
        page.row("Código Serviço Federal (L.C. No. 116 de 31/07/2003)", code, LBLCODSERFED);
        connect(&code, &QLineEdit::textChanged, this, [this](const QString& typed) {
            const bool isWhole = typed.trimmed().size() == 5;
            LBLCODSERFED.setText(isWhole ? TmanCODSERFED().CODSERFED_PESQNOME(typed, sdaSEM_CODIGO)
                                         : QString());
        });
        if (!isDisplay()) lookUp(code, [&code] { TmanCODSERFED().SELECIONA_CODSERFED(code); });
    }

    void addTaxBurden(Panel page, TmanLIVROSMU& service) {
        page.row("Código de Exceção", field(service.CODEXCESMU));
        page.group("Alíquota Nacional")
            .row("Federal", field(service.ALIFEDNSMU), "Estadual", field(service.ALIESTNSMU), "Municipal",
                 field(service.ALIMUNNSMU));
        page.group("Alíquota Importado").row("Federal", field(service.ALIFEDISMU));
        page.row("Origem", choice(service.ORIGALISMU, {}, {{"I", "Fonte IBPT"}, {"P", "Apuração Própria"}},
                                  "RADORIGALISMU"));
        page.row("Chave IBPTax", field(service.CHVIBPTSMU));
        page.row("Versão atual (IBPT)", field(service.VERIBPTSMU));
    }

    CONTROL(QLabel, LBLCIDADEMUN, "-");
    CONTROL(QLabel, LBLCODSERFED);
};

void printService(TznPRINT& print) {
    const auto yesOrNo = [](TflgFLAGSMU flag) {
        return TRSIMNAO(ABREFLAG(flag), sdaSEM_CODIGO, trsnASSUME_NAO);
    };
    const auto rate = [](const char* column) { return TRANSF(services.number(column), "@T 99.99"); };
    print.LINHA(2)
        .COLUNA(0, services.text("CODSERSMU"), 12)
        .COLUNA(5, services.text("CODMUNSMU"), 5)
        .COLUNA(7, services.text("CODFATSMU"), 5)
        .COLUNA(4, services.number("ALIQISSSMU"), "@E 99.99")
        .COLUNA(1, services.number("ALIQIRFSER"), "@E 99.99")
        .COLUNA(2, services.text("CODSERFED"), 5)
        .COLUNA(4, services.text("CODNBSSMU"), 12)
        .COLUNA(2, yesOrNo(flg01PRESSEDSMU))
        .COLUNA(2, yesOrNo(flg05INCISEDSMU))
        .COLUNA(2, ADM_TRCODTRIBxxx.textOf(ABREFLAG(flg03CODTRIBSMU)), 9)
        .COLUNA(3, services.text("CODEVETEC"), 10)
        .COLUNA(3, services.date("DATAINC"))
        .COLUNA(1, services.text("QUEMINC"));
    print.INICIALIZA_TBDETALHES(" - ");
    print.ADDTBDETALHES("Código da Atividade", services.text("CODATIVSMU"));
    print.ADDTBDETALHES("Descrição", services.text("NOMESMU"));
    print.ADDTBDETALHES("Situação", ADM_TRSITUATIxxx.textOf(ABREFLAG(flg04SITUATISMU)));
    print.IMPRIME_TBDETALHES(1);
    print.LINHA(1)
        .COLUNA(0, "Exc.: " + TRANSF(services.number("CODEXCESMU"), "@T 999"))
        .COLUNA(1, "nac.fed: " + rate("ALIFEDNSMU"))
        .COLUNA(1, "est: " + rate("ALIESTNSMU"))
        .COLUNA(1, "mun: " + rate("ALIMUNNSMU"))
        .COLUNA(1, "imp.fed: " + rate("ALIFEDISMU"))
        .COLUNA(1,
                "origem: " + ADM_TRORIGALIxxx(trcargatriCODIGOtoTEXTO, ABREFLAG(flg02ORIGALISMU)).toString())
        .COLUNA(1, "IBPTax: " + services.text("CHVIBPTSMU"))
        .COLUNA(1, "Versao: " + services.text("VERIBPTSMU"));
}

}  // namespace

const Register LIVROSMU{
    .table = services,
    .nameColumn = "NOMESMU",
    .notInformed = "CÓDIGO DO SERVIÇO MUNICIPAL NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO SERVIÇO MUNICIPAL INEXISTENTE NA TABELA DE SERVIÇOS MUNICIPAIS: %1",
    .alreadyExists = "INCLUSÃO DE SERVIÇO JÁ EXISTENTE NA TABELA DE SERVIÇOS MUNICIPAIS.",
    .isKeyShared = true,
    .right = 172,
    .form = openRegisterForm<TmanLIVROSMU, TFRMLIVROSMUINCALT>,
    .columns = {{"Serviço", "CODSERSMU", 110},
                {"Zuno", "CODMUNSMU", 65},
                {"Faturamento", "CODFATSMU", 95},
                {"Alíq. ISS", "ALIQISSSMU", 75, inPicture(services, "ALIQISSSMU", "@E 999.99")},
                {"Descrição do Serviço", "NOMESMU", 350}},
    .criteria = {{"Código do Serviço", "CODSERSMU"},
                 {"Código Município da Zuno", "CODMUNSMU"},
                 {"Descrição do Serviço", "NOMESMU"},
                 {"Serviço no Faturamento", "CODFATSMU"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN},
    .deletionLog = "Exc.: {CODSERSMU}",
    .listing =
        {.title = "TABELA DE SERVICOS MUNICIPAIS",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os Códigos de",
                         "Serviços cadastrados no sistema, contendo além do código, sua",
                         "descrição e a alíquota do ISS correspondente.",
                         "   A emissão será sempre ordenada pelo código do serviço, para",
                         "facilitar a consulta e conferência dos mesmos."},
         .headings =
             {"Serviço no     Código do   Serviço  no  Alíquotas  Serviço              Prest/Incid.              Evento",
              "Município      Município   Faturamento  ISS  IRRF  Federal  N.B.S         na Sede?    Tributação  Contábil     Incluído em - Por",
              "----------     ---------   -----------  ---  ----  -------  -----         --------    ----------  --------     -----------------"},
         .record = printService,
         .total = "Total de Serviços listados: "},
};
