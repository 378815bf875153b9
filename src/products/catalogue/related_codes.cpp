#include "products/catalogue/related_codes.h"

#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"
#include "framework/ui/pick_list.h"
#include "framework/ui/ranges.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "products/catalogue/related_code_record.h"

using TznOBRVCL::ISSTRSPACE;

namespace {

Table& relations = DMESTOQUE.TBESTOQcre;

const Register& partiesOf(const QString& kind) {
    return kind == "C" ? CONTACLI : CONTAFOR;
}

class TFRMESTOQCREINCALT : public RegisterForm {
  public:
    TFRMESTOQCREINCALT(TmanESTOQCRE& relation, TfmINCALT mode)
        : RegisterForm(relation, mode), m_relation(relation) {
        setWindowTitle(isDisplay() ? "Consulta Arquivo de Códigos de Produtos Relacionados"
                                   : "Manutenção do Arquivo de Códigos de Produtos Relacionados");
        Panel page = body();
        page.row("Nosso Código de produto", field(relation.campCODMATCRE),
                 nameOf(relation.campCODMATCRE, "LBLNOMEMAT"));
        page.row("Código Produto Relacionado", field(relation.campCODMATREL));
        page.row("Tipo Relacionamento", RADTIPCODCRE);
        page.row("Cliente/Fornecedor", TXTCLIFORCRE, LBLNOMECLIFOR);
        LBLNOMECLIFOR.setMinimumWidth(fieldSize(LBLNOMECLIFOR, 40).width());  // has the city, too
        page.row("Nosso código de Unidade", field(relation.campCODUNICRE), nameOf(relation.campCODUNICRE));
        page.row("Fator de Conversão", field(relation.campFATCORCRE, 7, 3));
        page.group("Unidades relacionadas (utilizadas pelo fornecedor)").add(field(relation.campCODRELACRE));

        if (!isDisplay()) lookUp(TXTCLIFORCRE, [this] { parties().MANUT(&TXTCLIFORCRE); });
        connect(&TXTCLIFORCRE, &QLineEdit::editingFinished, this,
                [this] { TXTCLIFORCRE.setText(parties().asStored(TXTCLIFORCRE.text())); });
        connect(&TXTCLIFORCRE, &QLineEdit::textChanged, this, &TFRMESTOQCREINCALT::showParty);
        connect(&RADTIPCODCRE, &RadioGroup::indexChanged, this, &TFRMESTOQCREINCALT::showParty);
    }

  private:
    bool isCustomer() const { return RADTIPCODCRE.index() == 0; }
    const Register& parties() const { return isCustomer() ? CONTACLI : CONTAFOR; }
    void showParty() {
        const Table& party = parties().table;
        LBLNOMECLIFOR.clear();
        if (party.isOpen() && !ISSTRSPACE(TXTCLIFORCRE.text()) && parties().seek({TXTCLIFORCRE.text()}))
            LBLNOMECLIFOR.setText(party.text(parties().nameColumn) + " - " +
                                  party.text(isCustomer() ? "CIDADECLI" : "CIDADEFOR"));
    }

    TmanESTOQCRE& m_relation;
    RadioGroup& RADTIPCODCRE = choice(m_relation.campTIPCODCRE, "", {{"C", "Cliente"}, {"F", "Fornecedor"}});
    LineEdit& TXTCLIFORCRE = field(m_relation.campCLIFORCRE);
    CONTROL(QLabel, LBLNOMECLIFOR);
};

void printProduct(TznPRINT& print, const QString& product) {
    const QString unit = ESTOQMAT.seek({product}) ? ESTOQMAT.table.text("CODUNIMAT") : QString();
    print.LINHA(2).COLUNA(0, "Produto: " + ESTOQMAT.PESQNOME(product) + " (" + unit + ")").LINHA(1);
}

void printRelation(TznPRINT& print) {
    const QString kind = relations.text("TIPCODCRE");
    print.LINHA(1)
        .COLUNA(0, relations.text("CODMATREL"), 20)
        .COLUNA(1, OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoLITERAL, kind).toString())
        .COLUNA(3, partiesOf(kind).PESQNOME(relations.text("CLIFORCRE")), 53);
    if (relations.isEmpty("CODUNICRE")) return;
    print.LINHA(1).COLUNA(0, "Unidade  Fator conversão  Unidades relacionadas");
    print.LINHA(1)
        .COLUNA(0, relations.text("CODUNICRE"), 6)
        .COLUNA(6, relations.number("FATCORCRE"), "@E 9999,999.999")
        .COLUNA(2, relations.text("CODRELACRE"), 54);
}

}  // namespace

const Register ESTOQCRE{
    .table = relations,
    .nameColumn = "CODMATREL",
    .alreadyExists = "INCLUSÃO DE RELACIONAMENTO JÁ EXISTENTE NO ARQUIVO.",
    .isKeyShared = true,
    .right = 150,
    .form = openRegisterForm<TmanESTOQCRE, TFRMESTOQCREINCALT>,
    .columns = {{"Nosso Produto", "CODMATCRE", 125},
                {"Tipo", "TIPCODCRE", 55},
                {"Empresa", "CLIFORCRE", 100},
                {"Relacionado", "CODMATREL", 170}},
    .queryColumns = {{"Produto", "CODMATCRE", 125},
                     {"Tipo", "TIPCODCRE", 85},
                     {"Empresa", "CLIFORCRE", 100},
                     {"Relacionado", "CODMATREL", 170}},
    .criteria = {{"Código do Produto", "CODMATCRE"},
                 {"Código da Empresa", "CLIFORCRE"},
                 {"Produto Relacionado", "CODMATREL"},
                 {"Tipo de Relacionamento [C/F]", "TIPCODCRE"}},
    .relatedTables = {&DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR, &DMESTOQUE.TBESTOQmat},
    .deletionLog = "Cod.Mat.Relac.:{CODMATCRE}",
};

bool TmanESTOQCRE::seekSameCode() const {
    return relations.locate({"CODMATCRE", "TIPCODCRE", "CLIFORCRE", "CODMATREL"},
                            {campCODMATCRE, campTIPCODCRE, campCLIFORCRE, campCODMATREL});
}

bool TmanESTOQCRE::check(TfmINCALT mode) {
    const bool hasUnit = !ISSTRSPACE(campCODUNICRE), hasRelatedUnits = !ISSTRSPACE(campCODRELACRE);
    if (!hasUnit && hasRelatedUnits)
        return refuse(
            campCODUNICRE,
            "FORAM INFORMADAS UNIDADES RELACIONADAS SEM O RESPECTIVO NOSSO CÓDIGO DA UNIDADE. NÃO PODE.");
    if (hasUnit && !hasRelatedUnits)
        return refuse(
            campCODRELACRE,
            "FOI INFORMADO O NOSSO CÓDIGO DA UNIDADE SEM AS RESPECTIVAS UNIDADES RELACIONADAS. NÃO PODE.");
    if (hasUnit && campCODUNICRE == campCODRELACRE)
        return refuse(
            campCODRELACRE,
            "O NOSSO CÓDIGO DA UNIDADE INFORMADO É IGUAL AS UNIDADES RELACIONADAS. NÃO PRECISA FAZER ISSO.");
    if (!hasUnit && campFATCORCRE != 0)
        return refuse(
            campCODUNICRE,
            "FOI INFORMADO UM FATOR DE CORREÇÃO SEM O RESPECTIVO NOSSO CÓDIGO DA UNIDADE. NÃO PODE.");
    if (!isNew(mode) && hasChanged(campCODMATREL) && seekSameCode())
        return refuse(campCODMATREL, ESTOQCRE.alreadyExists);
    return true;
}

// A relation that is included once more gets the new units.
bool TmanESTOQCRE::write(TfmINCALT mode) {
    if (!isNew(mode) || !seekSameCode()) return RegisterRecord::write(mode);
    TmanESTOQCRE stored;
    stored.PREPVAR(fmALTERACAO);
    stored.campCODUNICRE = campCODUNICRE;
    stored.campCODRELACRE = campCODRELACRE;
    stored.campFATCORCRE = campFATCORCRE;
    return stored.write(fmALTERACAO);
}

bool TmanESTOQCRE::CONSISTE_RELACIONAMENTO(TfmINCALT mode) {
    if (!CONSISTE(mode)) return false;
    if (!isNew(mode) || !ESTOQCRE.seek({campCODMATCRE, campTIPCODCRE, campCLIFORCRE})) return true;
    return SIM_NAO(ESTOQCRE.alreadyExists + "\r\nNosso código do produto: " + campCODMATCRE +
                       "\r\nCódigo do " +
                       OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoTEXTO, campTIPCODCRE).toString().trimmed() + ": " +
                       campCLIFORCRE + "\r\nCódigo do produto JÁ relacionado: " + relations.text("CODMATREL"),
                   "Confirma a inclusão de novo relacionamento ?");
}

QString PESQ_CODIGO_RELACIONADO(const QString& product, const QString& kind, const QString& party,
                                TtpinfOBRIG mandatory, TcontCAMPO whenEmpty) {
    const OpenTables opened(relations);
    if (opened && ESTOQCRE.seek({product, kind, party}) && !relations.isEmpty("CODMATREL"))
        return relations.text("CODMATREL");
    if (mandatory == tpinfOBRIGATORIO) return product;
    return whenEmpty == contCOMPLEMENTO_PADRAO ? "-----" : "";
}

void ESTOQCRE_MANUT() {
    if (!USUACESSO(ESTOQCRE.right)) return;
    PickList list = ESTOQCRE.pickList();
    list.title = "Informação dos Códigos de Produtos Relacionados";
    MNTEXECUTA(list);
}

void ESTOQCRE_LISTA() {
    REGISTRA("=1=>ESTOQCRE_LISTA");
    const OpenTables opened(relations, {&CONTACLI.table, &CONTAFOR.table, &ESTOQMAT.table});
    if (!opened) return;
    TznPRINT print;
    const Printout printout{.title = "ARQUIVO DE CÓDIGOS DE PRODUTOS RELACIONADOS",
                            .explanation = {"   Esta função emitirá uma listagem do Arquivo de Códigos de",
                                            "Produtos Relacionados com Clientes e Fornecedores.",
                                            "   Está listagem poderá ser solicitada com opção de seleção de",
                                            "de código de produto."},
                            .headings = {"Código Relacionado   Tipo  Código da Empresa/Razão social",
                                         "------------------   ----  ------------------------------"}};
    print.run(printout, [&] {
        TgetGERAL range;
        range.KCABECdaJANELA = "Seleção por Código do Produto";
        range.KCABEClimiteINI = "Produto inicial";
        range.KCABEClimiteFIN = "Produto final";
        range.KTAMANHOdoCAMPO = 14;
        if (!range.GET_GERAL(getTIPO_CARACTER)) return false;

        print.IMPINICIALIZA(int(relations.recordCount()),
                            "Aguarde. Imprimindo o " + OBTENCAOdoNOMEdoARQUIVO(relations) + "...");
        print.TITESQ_MONTA_GERAL("Produto", range.vtLIMINISTR, range.vtLIMFINSTR);
        QString previous;
        for (bool found = relations.first(); found && !print.INTERROMPE_EMISSAO(); found = relations.next()) {
            const QString product = relations.text("CODMATCRE");
            if (!SELECIONA_STRINGnoINTERVALO(product, range.vtLIMINISTR, range.vtLIMFINSTR)) continue;
            if (std::exchange(previous, product) != product) printProduct(print, product);
            printRelation(print);
            ++print.KREGLISTADOS;
        }
        if (print.KREGLISTADOS)
            print.LINHA(2).COLUNA(24, "Total de itens: " + TRANSF(print.KREGLISTADOS, "99999"));
        return true;
    });
}
