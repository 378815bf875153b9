#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "parties/suppliers.h"
#include "utilities/listings/listings.h"
#include "utilities/listings/master_listing.h"

namespace {

struct TFRMCONTAFORLISTA : PartyListing {
    TFRMCONTAFORLISTA()
        : PartyListing(
              CONTAFOR.table,
              {.routine = "CONTAFOR_LISTA",
               .title = "CADASTRO DE FORNECEDORES",
               .caption = "Parâmetros para listagem do Cadastro de Fornecedores",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma listagem do Cadastro  solicitado,",
                               "contendo as informações de identificação e de endereço para  cada",
                               "um dos itens existentes.",
                               "   Em seguida serão apresentadas algumas opções de como o relatório",
                               "será ordenado; se a emissão será Normal ( com todos os itens )",
                               "ou com seleção; se haverá salto de folha, nas quebras das chaves",
                               "ordenadas, etc..."},
               .waitMessage =
                   "Aguarde. Imprimindo a Listagem do " + OBTENCAOdoNOMEdoARQUIVO(CONTAFOR.table) + "...",
               .headings =
                   {"Código      Razão Social                             Nome do Contato                          CNPJ/CPF            Inscrição Estad.",
                    "------      ------------                             ---------------                          --------            ----------------"},
               .tables = {&DMCONTAS.TBCONTAEND, &CONTAFOR.table},
               .right = 3}) {}

    static constexpr Order kOrders[] = {
        {"Ordem: Código do Fornecedor"},
        {"Ordem: Razão Social", "RAZSOCFOR"},
        {"Ordem: Município/Razão Social", "CIDADEFOR+RAZSOCFOR", "CIDADEFOR", " - Município: "},
        {"Ordem: Estado/Município/Razão Social", "ESTADOFOR+CIDADEFOR+RAZSOCFOR", "ESTADOFOR",
         " - Estado/Município: "},
        {"Ordem: Estado/Razão Social", "ESTADOFOR+RAZSOCFOR", "ESTADOFOR", " - Estado: "}};

    TextRange& suppliers = codes({"CODIGOFOR", "Código do Fornecedor",
                                  "CÓDIGO DO FORNECEDOR INICIAL MAIOR QUE CÓDIGO FINAL.", "Fornecedor"},
                                 CONTAFOR);
    ApportionmentRange& apportionment = apportionments("CODTCCFOR", "Código da Apropriação");
    TextRange& cities = texts(
        {"CIDADE", "Município", "MUNICÍPIO DO FORNECEDOR INICIAL MAIOR QUE MUNICÍPIO FINAL.", "Município"},
        25);
    TextRange& states = texts({"ESTADO", "Estado", "ESTADO INICIAL MAIOR QUE ESTADO FINAL.", "Estado"}, 2);
    TextRange& names = narrowed(texts({"RAZSOCFOR", "Razão Social do Fornecedor",
                                       "RAZÃO SOCIAL DO FORNECEDOR INICIAL MAIOR QUE NOME FINAL.", "Razão"},
                                      60));

    RadioGroup& LBXORDEMdeEMISSAO = choice("LBXORDEMdeEMISSAO", "Ordem de emissão",
                                           {"Código do Fornecedor", "Razão Social do Fornecedor", "Município",
                                            "Estado / Município", "Estado / Razão Social do Fornecedor"});
    RadioGroup& RADQUEBRAdePAGINA =
        choice("RADQUEBRAdePAGINA", "Quebra de página", {"Sem quebra", "Com quebra"});
    RadioGroup& RADTPdeESPACAMENTO = spacing();
    RadioGroup& RADSITUATIFOR = choice("RADSITUATIFOR", "Situação do fornecedor", kSituations);
    RadioGroup& RADBLOQPAGFOR =
        choice("RADBLOQPAGFOR", "Bloqueio para pagamento ?", kBlockings, kAnyBlocking);

    QCheckBox& CHKLISTAENDPRINCIPAL = content("CHKLISTAENDPRINCIPAL", "endereço Principal ?");
    QCheckBox& CHKDEMAISENDERECOS = content("CHKDEMAISENDERECOS", "demais endereços  ?");
    QCheckBox& CHKLISTAADICIONAIS = content("CHKLISTAADICIONAIS", "dados adicionais ?");
    QCheckBox& CHKDADOSdasOBSERVACOES = content("CHKDADOSdasOBSERVACOES", "dados das Observações ?");
    QCheckBox& CHKLISTAPADROES = content("CHKLISTAPADROES", "dados dos padrões ?");
    QCheckBox& CHKLISTAPAGAMENTO = content("CHKLISTAPAGAMENTO", "dados de pagamento ?");
    QCheckBox& CHKLISTACONTABEIS = content("CHKLISTACONTABEIS", "contas contábeis ?");

    // Two whole names side by side would not fit the screen.
    TextRange& narrowed(TextRange& range) {
        for (QLineEdit* edit : {&range.first, &range.last})
            edit->setFixedWidth(cities.first.sizeHint().width());
        return range;
    }

    void list() override {
        const Order& order = kOrders[LBXORDEMdeEMISSAO.index()];
        showSelection(order.title);
        showBlocking("Bloqueio pagamento ?", RADBLOQPAGFOR);
        showSituation(RADSITUATIFOR);
        showSelection(suppliers, apportionment, cities, states, names);
        listParties(order,
                    {"Fornecedores", {}, RADTPdeESPACAMENTO.index() == 1, RADQUEBRAdePAGINA.index() == 1});
    }

    bool isSelected() const override {
        return suppliers.contains(text("CODIGOFOR")) && apportionment.contains(text("CODTCCFOR")) &&
               cities.contains(text("CIDADEFOR")) && states.contains(text("ESTADOFOR")) &&
               names.contains(text("RAZSOCFOR")) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATIFOR.index(), text("SITUATIFOR")) &&
               OBR_SELECIONA_ITEM_BLOQUEADO(RADBLOQPAGFOR.index(), ABREFLAG(flg13BLOQPAGFOR));
    }

    void printParty() override {
        TmanCONTAEND addresses(table);
        if (CHKDEMAISENDERECOS.isChecked() || CHKDADOSdasOBSERVACOES.isChecked())
            addresses.LEITURAdosENDERECOS();
        printIdentification("FOR");
        print({{"Fantasia", text("NOMEFANFOR")}});
        print({{"CCM", text("CCMFOR")}, {"RG", text("RGFOR")}, {"CRC", text("CRCFOR")}});
        if (CHKLISTAENDPRINCIPAL.isChecked()) printAddress();
        if (CHKDEMAISENDERECOS.isChecked()) addresses.LISTA_OUTROS_ENDERECOS(oPRINT);
        if (CHKLISTAADICIONAIS.isChecked()) {
            printLine(stamps());
            print({{"Obs", text("OBSFOR")}});
        }
        if (CHKDADOSdasOBSERVACOES.isChecked())
            printObservations(text("OBSFOR"), addresses.TEXTO(textoFORNECEDOR));
        if (CHKLISTAPADROES.isChecked()) printStandards();
        if (CHKLISTAPAGAMENTO.isChecked()) printPayment();
        if (CHKLISTACONTABEIS.isChecked())
            printLine("C.Contábil: " + text("CONTACTB") + " - C.Despesa: " + text("CTBDEBFOR") +
                      " - C.C.Débito: " + text("CENCUSFOR"));
    }

    void printAddress() {
        const QStringList street{text("ENDEREFOR"), text("NUMENDFOR"), text("COMPENDFOR"), text("CIDADEFOR")};
        const QStringList rest{text("BAIRROFOR"), text("ESTADOFOR"), text("CEPFOR"), text("HOMEPGFOR")};
        printLine("Endereço Principal: " + street.join(" / "));
        printLine(rest.join(" / "), 4);
        print(contacts("FOR"));
    }

    void printStandards() {
        print({{"Cód.Apropr", text("CODTCCFOR")},
               {"Projeto", text("CODPRJFOR")},
               {"CNAE", TzncnpjieTRATA::CNAE_EDITA(text("ATIECONFOR"))},
               {"Área", text("CODAREFOR")},
               {"Cod.Laçto", text("CODCOMFOR")},
               {"Suframa", text("INSCSUFFOR")},
               {"Cod.Vinculado", text("CODVINCFOR")}});
    }

    void printPayment() {
        const QString kind =
            TznADM::ADM_TRTIPCCCxxx(tipconCODIGOZUNOtoTEXTO, ABREFLAG(flg03TIPCCCFOR)).toString();
        print({{"Banco", text("BANPAGFOR")},
               {"Agência", text("AGEPAGFOR")},
               {"Conta corrente", kind + ": " + text("CCCPAGFOR")},
               {"Doc.Leg.Ext.", text("DOCEXTEFOR")},
               {"Pagamento", ABREFLAG(flg13BLOQPAGFOR) == "N" ? "" : "*** BLOQUEADO PARA PAGAMENTO **"}});
    }
};

}  // namespace

void CONTAFOR_LISTA() {
    TFRMCONTAFORLISTA().run();
}
