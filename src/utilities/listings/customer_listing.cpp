#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/contracts.h"
#include "company/tax_data.h"
#include "finance/registers/entry_codes.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/periodicity.h"
#include "framework/codes/suite_codes.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "products/catalogue/products.h"
#include "utilities/listings/listings.h"
#include "utilities/listings/master_listing.h"

using namespace TznOBRVCL;

namespace {

struct TFRMCONTACLILISTA : PartyListing {
    TFRMCONTACLILISTA()
        : PartyListing(
              CONTACLI.table,
              {.routine = "CONTACLI_LISTA",
               .title = "CADASTRO DE CLIENTES",
               .caption = "Parâmetros para Listagem do Cadastro de Clientes",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma listagem do Cadastro de Clientes,",
                               "contendo as informações de identificação e de endereço para  cada",
                               "um dos itens existentes.",
                               "   Em seguida serão apresentadas algumas opções de como o relatório",
                               "será ordenado; se a emissão será Normal ( com todos os itens )",
                               "ou com seleção; se haverá salto de folha, nas quebras das",
                               "chaves ordenadas, etc..."},
               .waitMessage =
                   "Aguarde. Imprimindo a Listagem do " + OBTENCAOdoNOMEdoARQUIVO(CONTACLI.table) + "...",
               .headings =
                   {"Código      Razão Social                             Nome do Contato                          CNPJ/CPF            Inscr. Estadual",
                    "------      ------------                             ---------------                          --------            ----------------"},
               .tables = Tables{&DMCONTAS.TBCONTAEND, &CONTACLI.table, &CONTACON.table, &CONTASER.table,
                                &CONTATPR.table, &FATURVEN.table} +
                         ESTOQMAT_ARQUIVOS(),
               .right = 4}) {
        TXTCIDADECLI.setMaxLength(25);  // shown no wider than the fields above it
        CONTAMUN.offerIn(*this, TXTCIDADECLI);
        CHKLISTATABELAdePRECOS.setEnabled(belongsToModule(ESTOQMAT.table));
    }

    static constexpr Order kOrders[] = {
        {"Ordem: Código do Cliente"},
        {"Ordem: Razão Social", "RAZSOCCLI"},
        {"Ordem: Município/Razão Social", "CIDADECLI+RAZSOCCLI", "CIDADECLI", " - Município: "},
        {"Ordem: Estado/Município/Razão Social", "ESTADOCLI+CIDADECLI+RAZSOCCLI", "ESTADOCLI",
         " - Estado/Município: "},
        {"Ordem: Estado/Razão Social", "ESTADOCLI+RAZSOCCLI", "ESTADOCLI", " - Estado: "},
        {"Ordem: Vendedor/Município/Razão Social", "CODVENCLI+CIDADECLI+RAZSOCCLI", "CODVENCLI",
         " - Vendedor: "},
        {"Ordem: Bairro/Cep", "BAIRROCLI+CEPCLI", "BAIRROCLI", " - Bairro: "}};

    TextRange& customers = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);
    TextRange& salesmen = codes({"CODVENCLI", "Código do Vendedor",
                                 "CÓDIGO DO VENDEDOR INICIAL MAIOR QUE VENDEDOR FINAL.", "Vendedor"},
                                FATURVEN);
    TextRange& states = texts(
        {"ESTADOCLI", "Estado (UF)", "ESTADO DO CLIENTE (UF) INICIAL MAIOR QUE ESTADO FINAL.", "Estado"}, 2);
    ApportionmentRange& apportionment = apportionments("CODTCCCLI", "Código Apropriação");
    TextRange& entries = codes({"CODTCOCLI", "Código do Lançamento",
                                "CÓDIGO DO LANÇAMENTO BANCÁRIO INICIAL MAIOR QUE CÓDIGO FINAL.", "Laçto"},
                               CONTATCO);
    DateRange& included =
        dates({"DATAINC", "Data da Inclusão", "DATA DA INCLUSÃO INICIAL MAIOR QUE DATA FINAL.", "Inclusão"});
    DateRange& changed = dates({"DATAALT", "Data da Última Alteração",
                                "DATA DA ÚLTIMA ALTERAÇÃO INICIAL MAIOR QUE DATA FINAL.", "Alteração"});
    DateRange& born = dates({"DATNASCCLI", "Data do Nascimento",
                             "DATA DO NASCIMENTO INICIAL MAIOR QUE DATA FINAL.", "Data Nascimento"});
    LineEdit& TXTQUEMINCCLI = single("TXTQUEMINCCLI", "Usuário da Inclusão", *new LineEdit(10));
    LineEdit& TXTQUEMALTCLI = single("TXTQUEMALTCLI", "Usuário da Última Alteração", *new LineEdit(10));
    LineEdit& TXTCIDADECLI = single("TXTCIDADECLI", "Município", *new LineEdit(14));

    RadioGroup& LBXORDEMdeEMISSAO =
        choice("LBXORDEMdeEMISSAO", "Ordem de emissão",
               {"Código do Cliente", "Razão Social do Cliente", "Município", "Estado / Município",
                "Estado / Razão Social do Cliente", "Código do Vendedor", "Bairro/Cep"});
    RadioGroup& RADQUEBRAdePAGINA = choice("RADQUEBRAdePAGINA", "Quebra de página", {"Sem ", "Com "});
    RadioGroup& RADTPdeESPACAMENTO = spacing();
    RadioGroup& RADSITUATICLI = choice("RADSITUATICLI", "Situação do Cliente", kSituations);
    RadioGroup& RADBLOQFATCLI =
        choice("RADBLOQFATCLI", "Bloqueio para faturamento ?", kBlockings, kAnyBlocking);
    RadioGroup& RADPERCONCLI = choice("RADPERCONCLI", "Cobrança por contrato", kContracts);
    RadioGroup& RADSEXOCLI =
        choice("RADSEXOCLI", "Sexo do Cliente", {"Masculino", "Feminino", "Independe"}, 2);

    QCheckBox& CHKLISTANOMEdeFANTASIA = content("CHKLISTANOMEdeFANTASIA", "Nome de Fantasia ?");
    QCheckBox& CHKLISTAENDPRINCIPAL = content("CHKLISTAENDPRINCIPAL", "endereço Principal ?");
    QCheckBox& CHKDEMAISENDERECOS = content("CHKDEMAISENDERECOS", "demais endereços  ?");
    QCheckBox& CHKLISTASERVICOS = content("CHKLISTASERVICOS", "dados dos serviços ?");
    QCheckBox& CHKLISTACONTRATOS = content("CHKLISTACONTRATOS", "dados dos contratos ?");
    QCheckBox& CHKRESUMOCONTRATOS = content("CHKRESUMOCONTRATOS", "Resumo dos contratos ?");
    QCheckBox& CHKLISTATABELAdePRECOS = content("CHKLISTATABELAdePRECOS", "Tabela de Preços ?");
    QCheckBox& CHKDADOSdoGERAL = content("CHKDADOSdoGERAL", "dados do Geral ?");
    QCheckBox& CHKDADOSdoRECEBIMENTO = content("CHKDADOSdoRECEBIMENTO", "dados do Recebimento ?");
    QCheckBox& CHKLISTAFATURAMENTO = content("CHKLISTAFATURAMENTO", "dados do faturamento ?");
    QCheckBox& CHKDADOSdosPARAMETROS = content("CHKDADOSdosPARAMETROS", "dados dos Parâmetros ?");
    QCheckBox& CHKDADOSdosPADROES = content("CHKDADOSdosPADROES", "dados dos Padrões ?");
    QCheckBox& CHKLISTAdadosCONTABEIS = content("CHKLISTAdadosCONTABEIS", "dados contábeis ?");
    QCheckBox& CHKDADOSdasOBSERVACOES = content("CHKDADOSdasOBSERVACOES", "dados das Observações ?");

    // What the customers were selected by is printed too.
    bool checkSelection() override {
        if (CHKTODASasACIMA.isChecked()) return true;
        if (!included.isOpen() || !changed.isOpen() ||
            !ISSTREMPTY(TXTQUEMINCCLI.text() + TXTQUEMALTCLI.text()))
            CHKDADOSdoGERAL.setChecked(true);
        if (!apportionment.isOpen() || !entries.from.isEmpty() || !salesmen.from.isEmpty())
            CHKDADOSdosPADROES.setChecked(true);
        return true;
    }

    void list() override {
        const Order& order = kOrders[LBXORDEMdeEMISSAO.index()];
        showSelection(order.title);
        showSituation(RADSITUATICLI);
        showBlocking("Bloqueio faturamento ?", RADBLOQFATCLI);
        showSelection(customers, salesmen, states, apportionment, entries, included, changed);
        oPRINT.TITESQ_MONTA_GERAL("Inclusão", TXTQUEMINCCLI.text());
        oPRINT.TITESQ_MONTA_GERAL("Alteração", TXTQUEMALTCLI.text());
        showSelection(born,
                      CONTACLI_TRPERCONCLI(trcbNUMERICOIMPtoTEXTO, {}, RADPERCONCLI.index()).toString());
        oPRINT.TITESQ_MONTA_GERAL("do município", TXTCIDADECLI.text());
        listParties(order, {"Clientes", " [Dentro da ordem de emissão escolhida]",
                            RADTPdeESPACAMENTO.index() == 1, RADQUEBRAdePAGINA.index() == 1});
    }

    bool isSelected() const override {
        return customers.contains(text("CODIGOCLI")) && states.contains(text("ESTADOCLI")) &&
               salesmen.contains(text("CODVENCLI")) && entries.contains(text("CODCOMCLI")) &&
               apportionment.contains(text("CODTCCCLI")) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATICLI.index(), text("SITUATICLI")) &&
               SELECIONA_SEXOdoCLIENTE(RADSEXOCLI.index(), ABREFLAG(flg27SEXOCLI)) &&
               equals("CIDADECLI", TXTCIDADECLI) && equals("QUEMINC", TXTQUEMINCCLI) &&
               equals("QUEMALT", TXTQUEMALTCLI) && included.contains(table.date("DATAINC")) &&
               changed.contains(table.date("DATAALT")) && born.contains(table.date("DATNASCCLI")) &&
               OBR_SELECIONA_ITEM_BLOQUEADO(RADBLOQFATCLI.index(), ABREFLAG(flg03BLOQFATCLI)) &&
               SELECIONA_COBRANCAporCONTRATO(RADPERCONCLI.index(), ABREFLAG(flg06PERCONCLI));
    }

    void printParty() override {
        TmanCONTAEND addresses(table);
        if (CHKDEMAISENDERECOS.isChecked() || CHKDADOSdasOBSERVACOES.isChecked())
            addresses.LEITURAdosENDERECOS();
        printIdentification("CLI");
        if (CHKLISTANOMEdeFANTASIA.isChecked()) print({{"Fantasia", text("NOMEFANCLI")}});
        if (CHKDADOSdoGERAL.isChecked()) printGeneral();
        if (CHKLISTAENDPRINCIPAL.isChecked()) printAddress();
        if (CHKDEMAISENDERECOS.isChecked()) addresses.LISTA_OUTROS_ENDERECOS(oPRINT);
        if (CHKDADOSdoRECEBIMENTO.isChecked()) printReceipt();
        if (CHKLISTAFATURAMENTO.isChecked()) printBilling();
        if (CHKDADOSdosPARAMETROS.isChecked()) printParameters();
        if (CHKDADOSdosPADROES.isChecked()) printStandards();
        if (CHKLISTAdadosCONTABEIS.isChecked())
            print({{"Conta Contábil do Cliente", text("CONTACTB")},
                   {"Conta de Receita", text("CTBCRECLI")},
                   {"Centro Custo Crédito", text("CENCUSCLI")}});
        if (CHKDADOSdasOBSERVACOES.isChecked()) printTexts(addresses);
        if (CHKLISTACONTRATOS.isChecked())
            printOwn(CONTACON.table, "CODCLICON", &TFRMCONTACLILISTA::printContract);
        else if (CHKRESUMOCONTRATOS.isChecked())
            printOwn(CONTACON.table, "CODCLICON", &TFRMCONTACLILISTA::printContractSummary);
        if (CHKLISTASERVICOS.isChecked())
            printOwn(CONTASER.table, "CODCLICON", &TFRMCONTACLILISTA::printService);
        if (CHKLISTATABELAdePRECOS.isChecked())
            printOwn(
                CONTATPR.table, "CODCLITPR", &TFRMCONTACLILISTA::printPrice,
                "Tabela Preços: Produto                                       Preço de Venda(R$)  % desc.  Observações:");
    }

    void printGeneral() {
        print({{"CCM", text("CCMCLI")},
               {"RG", text("RGCLI")},
               {"CRC", text("CRCCLI")},
               {"Home Page", text("HOMEPGCLI")}});
        printLine(stamps() + " - Marcado ?: " + CONTACLI_TRMARCADOCLI.textOf(ABREFLAG(flg09MARCADOCLI)));
    }

    void printAddress() {
        Details address{{"Endereço Principal", text("ENDERECLI")}};
        for (const char* column :
             {"NUMENDCLI", "COMPENDCLI", "CIDADECLI", "BAIRROCLI", "ESTADOCLI", "CEPCLI"})
            address.emplaceBack(QString(), text(column));
        print(address);
        print(contacts("CLI"));
    }

    void printReceipt() {
        const auto unlessZero = [this](const char* column, const char* picture) {
            return table.number(column) == 0 ? QString() : edited(column, picture);
        };
        print({{"Sacador", text("SACAVALCLI")},
               {"Administradora", text("CODADMCLI")},
               {"Limite Crédito", unlessZero("LIMCRECLI", "@E 999,999,999.99")},
               {"%desconto", unlessZero("PERDESCLI", "@E 99.99")}});
        print({{"Débito Automático - Banco", text("BANRECCLI")},
               {"Agência", text("AGERECCLI")},
               {"Conta", text("CCCRECCLI")},
               {"Tipo conta", TznADM::ADM_TRTIPCCCxxx(tipconCODIGOZUNOtoTEXTO, text("TIPCCCCLI")).toString()},
               {"Opção", CONTACLI_TROPCDEBCLI.textOf(text("OPCDEBCLI"))},
               {"Autorização", day("DATOPCDEB")},
               {"Cancelamento", day("DATCANDEB")}});
        print({{"Cartão Crédito - No.Referência", text("TOKCARCCLI")}, {"Validade", text("VALCARCCLI")}});
    }

    void printBilling() {
        const QString flag = ABREFLAG(flg06PERCONCLI), period = flag.isEmpty() ? "N" : flag;
        Details details{{"Isenção Zona Franca ? ", CONTACLI_TRISENTOZFCLI.textOf(ABREFLAG(flg04ISENTOZFCLI))},
                        {"Suframa", text("INSCSUFRA")},
                        {"Dados Faturamento - Cobrança por contrato",
                         CONTACLI_TRPERCONCLI(trcbCODIGOtoTEXTO, period).toString()}};
        if (period != "N" || !text("HISTMANCLI").isEmpty())
            details += Details{{"Último mês emitido-Serviço", text("ULTMESSCLI")},
                               {"Último mês emitido-Locação", text("ULTMESLCLI")},
                               {"Histórico", text("HISTMANCLI")}};
        print(details + Details{{"Detalha faturamento ?",
                                 TRSIMNAO(ABREFLAG(flg11DETFATCLI), sdaCOM_CODIGO, trsnASSUME_NAO)},
                                {"Histórico", text("HISTMANCLI")},
                                {"E-mail para Fiscal/Cobrança", text("EMAINFECLI")},
                                {"Cópia", text("EMAICOPCLI")},
                                {"Pedido fixo", text("PEDFIXCLI")},
                                {"Grupo", text("GRUPOCLI")},
                                {"Código de Fornecedor", text("CODFORCLI")},
                                {"Documento Legal", text("DOCEXTECLI")}});
    }

    void printParameters() {
        print({{"Faturamento", ABREFLAG(flg03BLOQFATCLI) == "N" ? "" : "*** BLOQUEADO PARA FATURAMENTO **"},
               {"Destino mercadoria",
                INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, ABREFLAG(flg18DESTMERCLI)).toString()},
               {"Empresa", CONTACLI_TRTIPEMPCLI.textOf(ABREFLAG(flg23TIPEMPCLI))},
               {"Cliente emite", CONTACLI_TRTIPEMICLI.textOf(ABREFLAG(flg12TIPEMICLI))},
               {"Sexo", CONTACLI_TRSEXOCLI.textOf(ABREFLAG(flg27SEXOCLI))},
               {"Dt.Nasc.", day("DATNASCCLI")},
               {"Isento IPI", ABREFLAG(flg15PCLIISEIPI)},
               {"Utiliza raiz CNPJ", ABREFLAG(flg21UTIRAIZCNPJ)},
               {"Isento Retenção de IRRF", ABREFLAG(flg07PCLIISERECIRF)},
               {"ISS", ABREFLAG(flg19PCLIISERECISS)},
               {"PIS", ABREFLAG(flg01PCLIISERECPIS)},
               {"COFINS", ABREFLAG(flg02PCLIISERECFIN)},
               {"CSLL", ABREFLAG(flg05PCLIISERECCSO)},
               {"Contr.ICMS", ABREFLAG(flg16CONTICMCLI)},
               {"Controle limite PCC", ABREFLAG(flg20UTILIMCLI)}});
    }

    void printStandards() {
        print({{"Vendedor", text("CODVENCLI")},
               {"Conta corrente", text("CODCONTACL")},
               {"C.Pagto", text("CODTCPCLI")},
               {"Cód.Apropr.", text("CODTCCCLI")},
               {"Projeto", text("CODPRJCLI")},
               {"Cod.Laçto", text("CODCOMCLI")},
               {"Área", text("CODARECLI")},
               {"CFOP", text("CODFISCLI")},
               {"CNAE", text("ATIECONCLI")}});
    }

    void printTexts(TmanCONTAEND& texts) {
        printObservations(text("OBSCLI"), texts.TEXTO(textoOBSERVACOES));
        if (isFilled(texts.TEXTO(textoBOLETO)))
            printLinePairs(0, oPRINT.LINHA(1).COLUNA(0, "Mensagem:").COLATU + 1, texts.TEXTO(textoBOLETO));
        print({{"Equip./Serviço", text("EQUIPCONT")}});
        print({{"Frase Secreta", texts.TEXTO(textoFRASE)[0]}});
    }

    // The customer's records in a table whose key begins with his code, after a blank line.
    void printOwn(Table& records, const char* owner, void (TFRMCONTACLILISTA::*printOne)(const Table&),
                  const QString& heading = {}) {
        const QString customer = text("CODIGOCLI");
        if (!records.isOpen() || !records.seek(customer)) return;
        oPRINT.INCLINHAsemCABEC(1);
        if (!heading.isEmpty()) printLine(heading);
        do (this->*printOne)(records);
        while (records.next() && records.text(owner) == customer);
    }

    void printContractSummary(const Table& contract) {
        printLine("Obs.: " + contract.text("OBSCON") + " - Contrato " + contract.text("CODIGOCON") + " / " +
                  contract.text("NUMCONTCON") + " - Vecto: " + DTOC(contract.date("DATVENCON")));
    }

    void printContract(const Table& contract) {
        using namespace TtrataPERIODICIDADES;
        const auto dayOf = [&](const char* column) { return contract.date(column).toString("dd/MM/yyyy"); };
        print({{"Contrato", contract.text("CODIGOCON") + " / " + contract.text("NUMCONTCON") + " / " +
                                contract.text("DESCRCON")},
               {"Data", dayOf("DATINICON")},
               {"Vecto", dayOf("DATVENCON")},
               {"Rescisão", dayOf("DATRESCON")},
               {"Devolvido ?", CONTACON_TRDEVOLUCCON.textOf(ABREFLAG(flg01DEVOLUCCON)) +
                                   " Data da devolução: " + dayOf("DATDEVCON")},
               {"Obs.", contract.text("OBSCON")},
               {"Periodicidade",
                TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, ABREFLAG(flg02PERIODCON)).toString()}});
    }

    void printService(const Table& service) {
        const auto number = [&](const char* column, const char* picture) {
            return TRANSF(service.number(column), picture).trimmed();
        };
        printLine(
            "Serviço " + service.text("CODSERCON") + " / " + service.text("DESCRSER") +
            " Dia: " + service.text("DIAVECTO") + " Empresa: " + service.text("CODEMPSER") + "   " +
            TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoTEXTO, service.text("TIPOSERSER")).toString());
        printLine("Inicio/Final da Cobrança: " + service.text("DATINISER") + " a " +
                      service.text("DATFINSER") + " Dentro do Mês ?: " + service.text("MESVECTO") +
                      "   Escala: " + service.text("CODETCSER") +
                      "   Turno: " + CONTASER_TRTURNOSER.textOf(service.text("TURNOSER")),
                  4);
        print({{"Moeda", service.text("CODMOESER")},
               {"Dt.Moeda", service.isEmpty("DTMOEDA") ? QString() : service.text("DTMOEDA")},
               {"Prx.Reajuste", service.text("DATPRXREA")},
               {"Qtde", number("QTDITESER", "@E 999.999")},
               {"Dias", number("DIASCON", "@E 999.999")},
               {"Hrs", number("HORASCON", "@E 999.999999")},
               {"V.Unit.", number("CUSUNICON", "@E 9999,999.999999")}});
    }

    void printPrice(const Table& price) {
        const QString product = price.text("CODMATTPR");
        const QString name = ESTOQMAT.DBSEEK(product) ? ESTOQMAT.table.text("NOMEMAT") : QString();
        oPRINT.LINHA(1)
            .COLUNA(7, product, 14)
            .COLUNA(1, name, 40)
            .COLUNA(1, price.number("PREVENTPR"), "@E 999,999,999.9999")
            .COLUNA(2, price.number("PERCPRETPR"), "@E 999.999")
            .COLUNA(2, price.text("OBSPRECTPR"));
    }
};

}  // namespace

void CONTACLI_LISTA() {
    TFRMCONTACLILISTA().run();
}
