#include "fiscal_files/exports/interface_file.h"

#include "fiscal_books/books/document.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "orders/calculation/amounts.h"
#include "orders/texts/text_lines.h"

using fixed::blanks;
using fixed::Record;
using fixed::text;

namespace {

using Document = TmanLIVRODOC;

fixed::Field kind(const char* code) {
    return text("Tipo", 2, code);
}
fixed::Field money(const char* name, int width, double value) {
    return fixed::amount(name, width, 2, value);
}
fixed::Field day(const char* name, const QDate& date) {
    return text(name, 8, date.isNull() ? "00/00/00" : date.toString("dd/MM/yy"));
}
fixed::Field yesNo(const char* name, bool value) {
    return text(name, 1, value ? "S" : "N");
}
fixed::Field numberOf(const Document& document) {
    return text("Documento", 15, document.NUMNOTADOC);
}
fixed::Field partyKindOf(const Document& document) {
    return text("Cliente ou fornecedor", 1, document.isEntry() ? "F" : "C");
}

Record partyRecord(const Document& document, const Cursor& party) {
    return {kind("20"),
            blanks(15),
            partyKindOf(document),
            text("Código", 10, party.text("CODIGOCLI")),
            text("Razão social", 40, party.text("RAZSOCCLI")),
            text("CNPJ", 14, party.text("CGCCLI")),
            text("Inscrição estadual", 16, party.text("INSCRCLI")),
            text("Endereço", 40, party.text("ENDERECLI")),
            text("Município", 25, party.text("CIDADECLI")),
            text("Estado", 2, party.text("ESTADOCLI")),
            fixed::digits("CEP", 8,
                          TRATAMENTOdeCEP(cepTRCEP9toCEP8, party.text("CEPCLI"), party.text("ESTADOCLI"))),
            text("Conta contábil", 20, party.text("CONTACTB"))};
}

Record contactRecord(const Document& document, const Cursor& party) {
    return {kind("21"),
            partyKindOf(document),
            text("Código", 10, party.text("CODIGOCLI")),
            text("Contato", 40, party.text("NOMECONCLI")),
            text("Observação", 40, party.text("OBSCLI")),
            text("Telefone", 20, party.text("TELEFOCLI")),
            text("Fax", 20, party.text("FAXCLI")),
            blanks(21),
            text("Bairro", 20, party.text("BAIRROCLI"))};
}

Record documentRecord(const Document& document) {
    return {kind("30"),
            numberOf(document),
            day("Emissão", document.DATAEMIDOC),
            day("Data contábil", document.DATCONTDOC),
            money("Valor contábil", 13, document.VALCONTDOC),
            blanks(14),
            money("Valor líquido", 13, document.VALLIQDOC),
            blanks(3),
            text("Código fiscal", 5, document.CODFISDOC),
            text("Entrada ou saída", 1, document.TIPONFDOC),
            text("Espécie", 5, document.ESPECIEDOC),
            text("Série", 3, document.SERIEDOC),
            blanks(2),
            text("Cliente", 10, document.CLIFORDOC),
            text("Observações", 80, asRunningText(document.KTBOBSDOCFISCO)),
            text("Situação", 1, document.SITUADOC),
            blanks(9),
            text("Frete", 1, document.campCODFRETDOC),
            text("Finalidade", 1, document.FINANFEDOC)};
}

Record goodsTaxesRecord(const Document& document) {
    return {kind("32"),
            numberOf(document),
            money("Base do ICMS", 13, document.INCICMDOC),
            money("ICMS", 13, document.VALICMDOC),
            money("Isento de ICMS", 13, document.ISEICMDOC),
            money("Outras de ICMS", 13, document.OUTICMDOC),
            money("Zeros", 5, 0),
            money("Base do IPI", 13, document.INCIPIDOC),
            money("IPI", 13, document.VALIPIDOC),
            money("Isento de IPI", 13, document.ISEIPIDOC),
            money("Outras de IPI", 13, document.OUTIPIDOC),
            money("Zeros", 5, 0),
            money("Base da substituição", 10, document.INCSTRDOC),
            money("Substituição", 10, document.VALSTRDOC),
            money("Zeros", 10, 0),
            money("Despesas acessórias", 8, document.campDESPACEDOC)};
}

Record withholdingsRecord(const Document& document) {
    return {kind("34"),
            numberOf(document),
            money("Base do ISS", 12, document.INCISSDOC),
            money("ISS", 10, document.VALISSDOC),
            money("Alíquota do ISS", 4, document.ALIQISSDOC),
            yesNo("ISS retido", document.ISFRETISSDOC),
            text("Serviço", 12, document.CODSERDOC),
            money("Base do INSS", 12, document.INCIDEINS),
            money("INSS", 10, document.VRETINSDOC),
            money("Alíquota do INSS", 4, document.ALIQINSDOC),
            yesNo("INSS retido", document.ISFRETINSDOC),
            text("Receita do INSS", 4, document.CODRETINS),
            money("Base do IRRF", 12, document.INCIDEIRF),
            money("IRRF", 10, document.VRETIRFDOC),
            money("Alíquota do IRRF", 4, document.ALIQIRFDOC),
            yesNo("IRRF retido", document.ISFRETIRFDOC),
            text("Receita do IRRF", 4, document.CODRETIRF),
            money("COFINS retida", 10, document.VRETFINDOC),
            money("CSLL retida", 10, document.VRETCSODOC),
            money("PIS retido", 10, document.VRETPISDOC),
            text("Município da prestação", 5, document.MUNPREDOC),
            money("Frete", 8, document.campVALFREDOC),
            money("Seguro", 8, document.campVALSEGDOC),
            money("Outras despesas", 8, document.campVALOUTDOC)};
}

Record itemRecord(const Document& document, const TKTBMERSERePRO& item) {
    return {kind("36"),
            numberOf(document),
            text("NCM", 12, item.MER_CODNCMMER),
            text("Unidade", 2, item.MER_CODUNIMER),
            fixed::amount("Quantidade", 6, 0, item.MER_QTDITEMER),
            money("Valor", 12, item.MER_VALITEMER),
            money("IPI", 12, item.MER_VALIPIMER),
            money("Alíquota do IPI", 5, item.MER_ALIQIPIMER),
            money("Alíquota do ICMS", 5, item.MER_ALIQICMMER_AliquotaPropria),
            money("Base do ICMS", 10, item.MER_INCICMMER),
            money("ICMS", 8, item.MER_VALICMMER),
            money("Base da substituição", 8, item.MER_INCSTRMER),
            money("Desconto", 8, item.MER_VALDESCMER),
            money("Redução do ICMS", 4, item.MER_PREDICMMER),
            text("Produto", 10, item.MER_CODMATMER),
            text("CST", 3, item.MER_CSTICMMER),
            text("Descrição", 40, item.MER_HISTOPEMER),
            text("Produto, continuação", 4, item.MER_CODMATMER.mid(10)),
            text("Depósito", 2, item.MER_CODTDEMER),
            text("Código fiscal", 5, item.MER_CODFISMER)};
}

Record contributionsRecord(const Document& document) {
    return {kind("40"),
            numberOf(document),
            money("Base do PIS", 12, document.INCPISCDOC),
            money("PIS", 10, document.VALPISCDOC),
            money("Alíquota do PIS", 4, document.ALIPISCDOC),
            text("CST do PIS", 2, document.CSTPISDOC),
            money("Base da COFINS", 12, document.INCFINCDOC),
            money("COFINS", 10, document.VALFINCDOC),
            money("Alíquota da COFINS", 4, document.ALIFINCDOC),
            text("CST da COFINS", 2, document.CSTFINDOC)};
}

}  // namespace

void TfatgraDOCTOFISCAL::addToTotals(const TmanLIVRODOC& document) {
    const std::pair<double&, double> additions[] = {
        {KTOTVALCONTDOC, document.VALCONTDOC}, {KTOTINCICMDOC, document.INCICMDOC},
        {KTOTICMVALORD, document.VALICMDOC},   {KTOTINCIPIDOC, document.INCIPIDOC},
        {KTOTVALIPIDOC, document.VALIPIDOC},   {KTOTVDEVIPIDOC, document.VDEVIPIDOC},
        {KTOTINCISSDOC, document.INCISSDOC},   {KTOTVALISSDOC, document.VALISSDOC}};
    for (const auto& [total, value] : additions) total = cents(total + value);
}

void TfatgraDOCTOFISCAL::GRAVA_INTERFACE_EXTERNA(const TmanLIVRODOC& document, bool withParty) {
    REGISTRA("GRAVA_INTERFACE_EXTERNA");
    if (isEmpty()) oGRAEXT.INCLUI_REG({kind("00"), day("Data", znGERAL.DATADIA), text("Versão", 2, "11")});
    if (withParty)
        if (const auto party = cursorByKey(DMCONTAS.TBCONTACLI); party->seek(document.CLIFORDOC)) {
            oGRAEXT.INCLUI_REG(partyRecord(document, *party));
            oGRAEXT.INCLUI_REG(contactRecord(document, *party));
        }
    oGRAEXT.INCLUI_REG(documentRecord(document));
    oGRAEXT.INCLUI_REG(goodsTaxesRecord(document));
    oGRAEXT.INCLUI_REG(withholdingsRecord(document));
    for (const TKTBMERSERePRO& item : document.KTBMERSERePRO) oGRAEXT.INCLUI_REG(itemRecord(document, item));
    oGRAEXT.INCLUI_REG(contributionsRecord(document));
    addToTotals(document);
}

bool TfatgraDOCTOFISCAL::GRAVA_TRAILLER_INTERFACE(const QString& path) {
    REGISTRA("GRAVA_TRAILLER_INTERFACE");
    oGRAEXT.INCLUI_REG({kind("99"), money("Valor contábil", 18, KTOTVALCONTDOC),
                        money("Base do ICMS", 18, KTOTINCICMDOC), money("ICMS", 18, KTOTICMVALORD),
                        money("Base do IPI", 18, KTOTINCIPIDOC), money("IPI", 18, KTOTVALIPIDOC),
                        money("Base do ISS", 18, KTOTINCISSDOC), money("ISS", 18, KTOTVALISSDOC)});
    return oGRAEXT.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO);
}
