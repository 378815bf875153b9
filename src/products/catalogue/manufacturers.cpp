#include "products/catalogue/manufacturers.h"

#include "framework/reports/text_report.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/address_record.h"

namespace {

Table& manufacturers = DMESTOQUE.TBESTOQfab;

struct TmanESTOQFAB : AddressRecord {
    TmanESTOQFAB() : AddressRecord(ESTOQFAB) {}
    QString& campCODFAB = text("CODFAB");
    QString& campNOMEFAB = text("NOMEFAB", {.mandatory = "NOME DO FABRICANTE NÃO FOI INFORMADO."});
    QString& campTELEFONE = telephone("TELEFONE");
    QString& campFAX_TELEX = telephone("FAX_TELEX", tiptelFAX);
    QString& campESTADO = text("ESTADO");
    QString& campCEP = cep("CEP", campESTADO);
    QString& campEMAILFAB = email("EMAILFAB");
    QString& campCIDADE = text("CIDADE");
    QString& campENDERECO = text("ENDERECO");
    QString& campBAIRROFAB = text("BAIRROFAB");
    QString& campCONTATO = text("CONTATO");
};

struct TFRMESTOQFABINCALT : AddressForm {
    TFRMESTOQFABINCALT(TmanESTOQFAB& maker, TfmINCALT mode) : AddressForm(maker, mode) {
        setWindowTitle(isDisplay() ? "Consulta Cadastro de Fabricantes"
                                   : "Manutenção Cadastro de Fabricantes");
        MaskedEdit& cep = masked(maker.campCEP, "99999-999;1; ");
        LineEdit &street = field(maker.campENDERECO), &district = field(maker.campBAIRROFAB),
                 &city = field(maker.campCIDADE), &state = field(maker.campESTADO);
        Panel page = body();
        page.row("Código", field(maker.campCODFAB));
        page.row("Nome do Fabricante", field(maker.campNOMEFAB));
        page.row("Cep", cep, "Bairro", district);
        page.row("Endereço", street);
        page.row("Município", city, "Estado", state);
        page.row("Telefone", field(maker.campTELEFONE), "Fax", field(maker.campFAX_TELEX));
        page.row("Nome do contato", field(maker.campCONTATO));
        page.row("E-mail do contato", field(maker.campEMAILFAB));
        completeAddress(cep, {&street, &district, &city, &state});
    }
};

void printManufacturer(TznPRINT& print) {
    const auto text = [](const char* column) { return manufacturers.text(column); };
    print.LINHA(2)
        .COLUNA(0, text("CODFAB"), 14)
        .COLUNA(2, text("NOMEFAB"), 40)
        .COLUNA(1, text("CONTATO"), 31)
        .COLUNA(1, text("TELEFONE"), 20)
        .COLUNA(1, text("FAX_TELEX"));
    const QStringList address{text("ENDERECO"), text("CIDADE"), text("ESTADO"), text("CEP")};
    print.LINHA(1).COLUNA(0, "Endereço: " + address.join(" - "));
}

}  // namespace

const Register ESTOQFAB{
    .table = manufacturers,
    .nameColumn = "NOMEFAB",
    .notInformed = "CÓDIGO DO FABRICANTE NÃO FOI INFORMADO.",
    .notFound = "FABRICANTE INFORMADO INEXISTENTE NO CADASTRO DE FABRICANTES: %1",
    .alreadyExists = "INCLUSÃO DE FABRICANTE JÁ EXISTENTE NO CADASTRO: %1",
    .right = 20,
    .form = openRegisterForm<TmanESTOQFAB, TFRMESTOQFABINCALT>,
    .columns = {{"Código", "CODFAB", 125}, {"Nome do Fabricante", "NOMEFAB", 350}},
    .criteria = {{"Código", "CODFAB"}, {"E-mail do contato", "EMAILFAB"}, {"Nome do Fabricante", "NOMEFAB"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST},
    .usedBy =
        {{DMESTOQUE.TBESTOQbar,
          {"CODFABBAR"},
          "FABRICANTE SOLICITADO PARA EXCLUSÃO AINDA ESTÁ SENDO UTILIZADO NO ARQUIVO DE FABRICANTES POR PRODUTO.NÃO PODE SER EXCLUÍDO.\r\nCódigo do Produto: {CODMATBAR}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Fabricante ? ",
    .deletionLog = "Fabricante: {CODFAB}",
    .listing =
        {.title = "CADASTRO DE FABRICANTES",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os itens",
                         "do Cadastro de Fabricantes, que já foram informadas até o momento",
                         "ao sistema, contendo as informações de código, descrição, etc..."},
         .headings =
             {"Código do",
              "Fabricante      Nome do Fabricante                       Contato                         Telefone             Fax",
              "----------      ------------------                       -------                         --------             ----"},
         .record = printManufacturer,
         .totalColumn = 39,
         .total = "Total de Fabricantes cadastrados: "},
};
