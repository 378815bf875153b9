// The register of the units of measure.
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "products/catalogue/product_codes.h"

namespace {

Table& units = DMESTOQUE.TBESTOQuni;

struct TmanESTOQUNI : RegisterRecord {
    TmanESTOQUNI() : RegisterRecord(ESTOQUNI) {}
    QString& campCODIGOUNI = text("CODIGOUNI", {.mandatory = "CÓDIGO DA UNIDADE NÃO FOI INFORMADO."});
    QString& campNOMEUNI = text("NOMEUNI", {.mandatory = "DESCRIÇÃO DA UNIDADE NÃO FOI INFORMADA"});
    QString& campCODRELAUNI = text("CODRELAUNI");
    QString& campUNESTATUNI = text(flgUNESTATUNI);
    double& campFATCORUNI = number("FATCORUNI");
    int& campCAPVOLUNI = integer("CAPVOLUNI");

  protected:
    bool check(TfmINCALT) override {
        return campCODIGOUNI != campNOMEUNI ||
               refuse(campNOMEUNI, "CÓDIGO DA UNIDADE NÃO PODE SER IQUAL AO CAMPO DESCRIÇÃO DA UNIDADE.");
    }
};

struct TFRMESTOQUNIINCALT : RegisterForm {
    TFRMESTOQUNIINCALT(TmanESTOQUNI& unit, TfmINCALT mode) : RegisterForm(unit, mode) {
        setWindowTitle(isDisplay() ? "Consulta Tabela de Unidades" : "Manutenção da Tabela de Unidades");
        const CodeChoice statisticalUnits = {{"", "Não informado"}, {"L", "Litro"}, {"K", "KG"},
                                             {"U", "Unidade"},      {"M", "M3"},    {"G", "Grama"}};
        Panel page = body();
        page.row("Unidade", field(unit.campCODIGOUNI));
        page.row("Descrição da Unidade", field(unit.campNOMEUNI));
        page.row("Unidade Estatística", list(unit.campUNESTATUNI, statisticalUnits, "CMBUNESTATUNI"));
        page.row("Unidades relacionadas", field(unit.campCODRELAUNI));
        page.row("Fator de Conversão", field(unit.campFATCORUNI));
        page.row("Capacidade volumétrica", field(unit.campCAPVOLUNI));
    }
};

void printUnit(TznPRINT& print) {
    print.LINHA(2)
        .COLUNA(0, units.text("CODIGOUNI"), 6)
        .COLUNA(6, units.number("FATCORUNI"), "@E 9999,999.999")
        .COLUNA(3, units.text("NOMEUNI"), 40)
        .COLUNA(2, units.date("DATAINC"))
        .COLUNA(1, units.text("QUEMINC"));
    print.EMITE_TB_COM_AJUSTE(1, print.COLESQ, {units.text("CODRELAUNI")}, "Unidades relacionadas");
}

}  // namespace

const Register ESTOQUNI{
    .table = units,
    .nameColumn = "NOMEUNI",
    .notInformed = "CÓDIGO DA UNIDADE DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA UNIDADE DO PRODUTO INEXISTENTE NA TABELA DE UNIDADES: %1",
    .alreadyExists = "INCLUSÃO DE UNIDADE JÁ EXISTENTE NA TABELA DE UNIDADES.",
    .right = 25,
    .form = openRegisterForm<TmanESTOQUNI, TFRMESTOQUNIINCALT>,
    .columns = {{"Unidade", "CODIGOUNI", 85},
                {"Un.relacionadas", "CODRELAUNI", 220},
                {"Descrição da Unidade", "NOMEUNI", 350}},
    .criteria = {{"Unidade", "CODIGOUNI"},
                 {"Descrição da Unidade", "NOMEUNI"},
                 {"Unidades relacionadas", "CODRELAUNI"},
                 {"Unidade Estatística (L/K/U/M/G)", "SUBSTR( FLAG_UNI, 01, 01 )"}},
    .usedBy = {{DMESTOQUE.TBESTOQmat,
                {"CODUNIMAT"},
                "PRODUTO COM A UNIDADE SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\n"
                "Código do Produto: {CODIGOMAT}"}},
    .deletionQuestion = "Confirma EXCLUSÃO da Unidade ? ",
    .deletionLog = "Unidade: {CODIGOUNI}",
    .listing =
        {.title = "TABELA DE UNIDADES",
         .width = 90,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os itens",
                         "da Tabela de Unidades, que já foram informadas até o momento ao",
                         "sistema, contendo as informações de código, descrição, etc..."},
         .headings =
             {"Unidade  Fator conversão   Descrição da Unidade                      Incluído em - Por",
              "-------  ---------------   --------------------                      -----------------"},
         .record = printUnit,
         .totalColumn = 14,
         .total = "Total de Unidades listadas: "},
};
