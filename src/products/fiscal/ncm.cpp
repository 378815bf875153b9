#include "products/fiscal/ncm.h"

#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/tables/bulk_sql.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "platform/files/file_operations.h"
#include "products/catalogue/products.h"

namespace {

Table& classifications = DMESTOQUE.TBESTOQclf;

constexpr CodeForms kRateSources[] = {
    {u"I", u"0", u"Fonte IBPT"},
    {u"P", u"1", u"Apuração Própria"},
    {u"I", u"0", u"Fonte IBPT"},
};
constinit const CodeDecoder<TtrgerTRADUZ> RATE_SOURCES{kRateSources, {{0, 1}, {1, 0}, {0, 2}}};

bool seekNcm(const QString& ncm) {
    return !TznOBRVCL::ISSTREMPTY(ncm) && classifications.locate({"CODNCMCLF"}, {ncm.trimmed()});
}

class TmanESTOQCLF : public RegisterRecord {
  public:
    TmanESTOQCLF() : RegisterRecord(ESTOQCLF) {}
    QString& campCODIGOCLF = text("CODIGOCLF");
    QString& campNOMECLF = text(
        "NOMECLF", {.mandatory = "NOME DA CLASSIFICAÇÃO FISCAL NÃO FOI INFORMADO.", .isCheckedLater = true});
    QString& campCODNCMCLF = text("CODNCMCLF", {.mandatory = "CÓDIGO NCM NÃO FOI INFORMADO.",
                                                .valid = CONSISTENCIAdoCODIGO_NCM,
                                                .isCheckedLater = true});
    double& campALIIPICLF = number("ALIIPICLF");
    bool& campAPUINSSCLF = yesNo("APUINSSCLF");
    QString& campCODCESTCLF = text("CODCESTCLF");
    int& campCODEXCECLF = integer("CODEXCECLF");
    double& campALIFEDNCLF = number("ALIFEDNCLF");
    double& campALIESTNCLF = number("ALIESTNCLF");
    double& campALIMUNNCLF = number("ALIMUNNCLF");
    double& campALIFEDICLF = number("ALIFEDICLF");
    QString& campORIGALICLF = text(flgORIGALICLF, {.whenNew = "I"});
    QString& campCHVIBPTCLF = text("CHVIBPTCLF");
    QString& campVERIBPTCLF = text("VERIBPTCLF");

  protected:
    bool check(TfmINCALT mode) override {
        return checkTwins(mode) && checkField(campNOMECLF) && checkField(campCODNCMCLF) &&
               (CODIGOdoCEST_VALIDACAO(campCODCESTCLF) || refuse(campCODCESTCLF));
    }

  private:
    // No two classifications have the same NCM, unless their goods have CESTs of their own, and so other
    // margins, like beer in bottles and in kegs.
    bool checkTwins(TfmINCALT mode) {
        if (TznOBRVCL::ISSTREMPTY(campCODNCMCLF)) return true;
        const auto other = classifications.newCursor();
        other->setFilter("CODNCMCLF = " + Cursor::quoted(campCODNCMCLF) + " AND CODIGOCLF <> " +
                         Cursor::quoted(campCODIGOCLF));
        bool found = other->first();
        const auto isOtherCest = [own = EXTRAE_NUMEROS(campCODCESTCLF)](const QString& cest) {
            return !own.isEmpty() && !cest.isEmpty() && cest != own;
        };
        while (found && isOtherCest(other->text("CODCESTCLF"))) found = other->next();
        if (!found) return true;
        return refuse(
            campCODNCMCLF,
            QString(
                isNew(mode)
                    ? "INCLUSÃO DE CLASSIFICAÇÃO FISCAL COM UM NCM JÁ EXISTENTE NA TABELA DE CLASSIFICAÇÃO FISCAL."
                    : "ALTERAÇÃO DE NCM PARA UM CÓDIGO JÁ EXISTENTE NA TABELA DE CLASSIFICAÇÃO FISCAL.") +
                "\r\nClassificação fiscal que já contém o NCM informado: \r\n" + other->text("CODIGOCLF"));
    }
};

class TFRMESTOQCLFINCALT : public RegisterForm {
  public:
    TFRMESTOQCLFINCALT(TmanESTOQCLF& ncm, TfmINCALT mode) : RegisterForm(ncm, mode) {
        Panel page = body().tab("&Geral");
        page.row("Código", field(ncm.campCODIGOCLF));
        page.row("Nome", field(ncm.campNOMECLF));
        page.row("N.C.M.", masked(ncm.campCODNCMCLF, "aaaa.aa.aa"));
        page.row("Alíquota do IPI (%)", field(ncm.campALIIPICLF));
        page.row("C.E.S.T.", field(ncm.campCODCESTCLF));
        page.row("", field(ncm.campAPUINSSCLF, "Considera para Apuração da Contribuição Social (INSS) ?"));

        if (isDisplay()) showFormerRates(page.group("Alíquota para ICMS (SEM USO) "));

        Panel burden = body().tab("Carga &Tributária");
        burden.row("Exceção da tabela do IPI", field(ncm.campCODEXCECLF));
        auto [national, imported] = burden.columns<2>();
        national = national.group("Alíquota Nacional");
        national.row("Federal", field(ncm.campALIFEDNCLF));
        national.row("Estadual", field(ncm.campALIESTNCLF));
        national.row("Municipal", field(ncm.campALIMUNNCLF));
        imported.group("Alíquota Importado").row("Federal", field(ncm.campALIFEDICLF));
        burden.add(choice(ncm.campORIGALICLF, "Origem das alíquotas", RATE_SOURCES, "RADORIGALICLF"));
        burden.row("Chave IBPTax", field(ncm.campCHVIBPTCLF));
        burden.row("Versão atual (IBPT)", field(ncm.campVERIBPTCLF));
    }

  private:
    // Old records still have them.
    void showFormerRates(Panel group) {
        const auto row = [&](const char* caption, const char* name, const char* column) {
            group.row(caption, adopt(*new QLabel(TRANSF(classifications.number(column), "@E 99.99")), name));
        };
        row("Dentro do estado [99.99 para isentos]", "LBLALIICMCLF", "ALIICMCLF");
        row("Fora do estado Não contribuinte", "LBLALIICMISE", "ALIICMISE");
    }
};

void printClassification(TznPRINT& print) {
    const Table& row = classifications;
    print.LINHA(2)
        .COLUNA(1, row.text("CODIGOCLF"), 2)
        .COLUNA(6, row.text("CODNCMCLF"), 10)
        .COLUNA(3, row.text("CODCESTCLF"), 7)
        .COLUNA(4, TRSIMNAO(row.text("APUINSSCLF"), sdaSEM_CODIGO, trsnASSUME_NAO))
        .COLUNA(9, row.number("ALIIPICLF"), "@E 99.99")
        .COLUNA(5, row.date("DATAINC"))
        .COLUNA(1, row.text("QUEMINC"));
    print.LINHA(1).COLUNA(0, row.text("NOMECLF"));
    const auto rate = [&](const char* caption, const char* column) {
        print.COLUNA(1, caption + TRANSF(row.number(column), "@T 99.99"));
    };
    print.LINHA(1).COLUNA(0, "Exc.: " + TRANSF(row.number("CODEXCECLF"), "@T 999"));
    rate("nac.fed: ", "ALIFEDNCLF");
    rate("est: ", "ALIESTNCLF");
    rate("mun: ", "ALIMUNNCLF");
    rate("imp.fed: ", "ALIFEDICLF");
    const QString source = ABREFLAG(flgORIGALICLF);
    print.COLUNA(1, "origem: " + TznADM::ADM_TRORIGALIxxx(trcargatriCODIGOtoTEXTO, source).toString())
        .COLUNA(1, "IBPTax: " + row.text("CHVIBPTCLF"))
        .COLUNA(1, "Versao: " + row.text("VERIBPTCLF"));
}

// A later classification with the same code must not find them: they decide about the tax.
bool deleteIcmsRates() {
    const Table& rates = DMESTOQUE.TBESTOQred;
    return !files::fileExists(rates.path()) ||
           ARQ_EXECSQLLIBERA(rates, "DELETE FROM ESTOQRED WHERE CLASFISRED = ?",
                             {classifications.text("CODIGOCLF")});
}

}  // namespace

const Register ESTOQCLF{
    .table = classifications,
    .nameColumn = "NOMECLF",
    .notInformed = "CÓDIGO DA CLASSIFICAÇÃO FISCAL NÃO FOI INFORMADO.",
    .notFound = "CLASSIFICAÇÃO FISCAL INFORMADA INEXISTENTE NA TABELA DE CLASSIFICAÇÃO FISCAL: %1",
    .alreadyExists = "INCLUSÃO DE CLASSIFICAÇÃO FISCAL JÁ EXISTENTE NA TABELA DE CLASSIFICAÇÃO FISCAL.",
    .form = openRegisterForm<TmanESTOQCLF, TFRMESTOQCLFINCALT>,
    .columns = {{"Código", "CODIGOCLF", 55},
                {"N.C.M.", "CODNCMCLF", 100},
                {"% do IPI", "ALIIPICLF", 85},
                {"Nome da Classificação", "NOMECLF", 450}},
    .criteria = {{"Código", "CODIGOCLF"},
                 {"C.E.S.T.", "CODCESTCLF"},
                 {"Nome Classificação Fiscal", "NOMECLF"},
                 {"N.C.M.", "CODNCMCLF"}},
    .usedBy =
        {{DMESTOQUE.TBESTOQmat,
          {"CLASFISMAT"},
          "CADASTRO DE PRODUTOS COM A CLASSIFICAÇÃO FISCAL SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\nCódigo do Produto: {CODIGOMAT}"}},
    .deletionQuestion = "Confirma EXCLUSÃO da Classificação Fiscal ? ",
    .deletionLog = "C.Fiscal: {CODIGOCLF}",
    .deleteRelated = deleteIcmsRates,
    .listing = {.title = "TABELA DE CLASSIFICAÇÃO FISCAL",
                .width = 110,
                .explanation = {"   Esta função irá emitir uma listagem contendo todos os itens",
                                "da Tabela de Classificação fiscal, que já foram informadas até o",
                                "momento ao sistema, contendo as informações de código, descrição,",
                                "etc..."},
                .headings = {"                              Contr.Social    Alíq.",
                             "Código   N.C.M.       CEST      (INSS ?)       IPI     Incluído em - Por",
                             "------   ------       ----      --------       ---     -----------------"},
                .record = printClassification,
                .total = "Total de Códigos: "},
};

// The two forms of an NCM

QString CODIGOncmZUNOtoFISCAL(const QString& ncm) {
    return EXTRAE_NUMEROS(ncm);  // old records may have no points
}

QString CODNCM_FISCALtoZUNO(const QString& digits) {
    if (TznOBRVCL::ISSTREMPTY(digits)) return digits;
    return digits.mid(0, 4) + "." + digits.mid(4, 2) + "." + digits.mid(6);
}

static QString faultOfNcm(const QString& ncm) {
    const QString chapter = ncm.mid(0, 4), subchapter = ncm.mid(5, 2), suffix = ncm.mid(8, 2);
    if (TznOBRVCL::ISSTREMPTY(ncm)) return "CÓDIGO NCM NÃO FOI INFORMADO.";
    if (VERIFICAseCAMPOREDUNDANTE(EXTRAE_NUMEROS(ncm)) && !ncm.startsWith('9'))
        return "CÓDIGO NCM INFORMADO CONTÉM SOMENTE UM NÚMERO REPETIDO VÁRIAS VEZES. ESSE CÓDIGO NÃO EXISTE.";
    if (TznOBRVCL::ISSTREMPTY(chapter))
        return "O CAPÍTULO DO CÓDIGO NCM (CCCC.xx.xx) NÃO FOI INFORMADO: " + ncm;
    if (chapter == "0000") return "O CAPÍTULO DO CÓDIGO NCM (CCCC.xx.xx) NÃO CONTER SOMENTE ZEROS: " + ncm;
    if (TznOBRVCL::ISSTREMPTY(subchapter))
        return "O SUB-CAPÍTULO DO CÓDIGO NCM (SC) NÃO FOI INFORMADO (xxxx.SC.xx: " + ncm;
    if (TznOBRVCL::ISSTREMPTY(suffix))
        return "O SUFIXO DO CÓDIGO NCM (SF) NÃO FOI INFORMADO (xxxx.xx.SF: " + ncm;
    const QString digits = chapter + subchapter + suffix;
    if (digits.size() != 8 || !VERIFICAseCAMPONUMERICO(digits))
        return "CÓDIGO NCM INFORMADO CONTÉM CARACTERES NÃO PERMITIDOS.";
    return {};
}

bool CONSISTENCIAdoCODIGO_NCM(const QString& storedNcm) {
    KMENS_GERAL = faultOfNcm(storedNcm);
    return KMENS_GERAL.isEmpty();
}

// Look-ups

QString PESQUISA_CLASFIStoNCM(const QString& classification, TclfncmOPCAO option) {
    if (TznOBRVCL::ISSTREMPTY(classification)) return option == clfncmCOM_EDICAO ? "----------" : "";
    if (!ESTOQCLF.seek({classification})) return classification;
    const QString ncm = classifications.text("CODNCMCLF");
    return option == clfncmCOM_EDICAO ? ncm : CODIGOncmZUNOtoFISCAL(ncm);
}

QStringList PESQUISA_NCMtoCLASFIS(const QString& ncm) {
    QStringList codes;
    const auto each = classifications.newCursor();
    each->setFilter("CODNCMCLF = " + Cursor::quoted(ncm));
    for (bool found = each->first(); found; found = each->next()) codes << each->text("CODIGOCLF");
    return codes;
}

QString ESTOQCLF_PESQNOME(const QString& ncm, TsdaGERAL output) {
    if (!seekNcm(ncm)) return INFORMAcodigoINEXISTENTE(ncm);
    const QString name = classifications.text("NOMECLF");
    return output == sdaCOM_CODIGO ? ncm.trimmed() + " - " + name : name;
}

bool CONSIDERA_NCMparaINSS(const QString& ncm) {
    return seekNcm(ncm) && classifications.text("APUINSSCLF") == "S";
}
