#include "finance/registers/entry_codes.h"

#include "finance/registers/uses.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/edit_grid.h"

namespace {

Table& codes = DMCONTAS.TBCONTATCO;

// As the bank's statement shows them: payments are debits.
const CodeChoice kKinds{{"C", "Crédito (recebimento)"}, {"D", "Débito (pagamento)"}};
const CodeChoice kUses{{"N", "Nenhuma"},
                       {"R", "Cobrança bancária"},
                       {"D", "Débito automático"},
                       {"T", "Cartão de crédito"},
                       {"P", "Cheque pré-datado"},
                       {"C", "Cheque"},
                       {"A", "Arquivo de pagamentos"}};
const CodeChoice kPayments{{"N", "Não definido"},
                           {"S", "Boleto em cobrança"},
                           {"C", "Crédito em conta"},
                           {"D", "Transferência"},
                           {"B", "Tributos e concessionárias"}};

QString captionOf(const CodeChoice& choice, const char* column) {
    return choice.captions.value(choice.placeOf(codes.text(column)), codes.text(column));
}

struct TmanCONTATCO : RegisterRecord {
    TmanCONTATCO() : RegisterRecord(CONTATCO) {}
    QString& campCODIGOTCO = text("CODIGOTCO");
    QString& campNOMECOMTCO = text("NOMECOMTCO", {.mandatory = "NOME DO LANÇAMENTO NÃO FOI INFORMADO."});
    QString& campTIPOLANTCO = text("TIPOLANTCO", {.whenNew = "C"});
    QString& campCODOPCTCO = text("CODOPCTCO", {.whenNew = "N"});
    QString& campTPPGARQTCO = text("TPPGARQTCO", {.whenNew = "N"});
    int& campCODHCOMTCO = integer("CODHCOMTCO");
    bool& ISBXSEMREMTCO = yesNo(flg03BXSEMREMTCO);

    bool check(TfmINCALT) override {
        return CONTBHIS_DBSEEK(campCODHCOMTCO, msgSEM_MENSAGEM, tpinfOPCIONAL) || refuse(campCODHCOMTCO);
    }
};

struct TFRMCONTATCOINCALT : RegisterForm {
    TFRMCONTATCOINCALT(TmanCONTATCO& entry, TfmINCALT mode) : RegisterForm(entry, mode) {
        Panel page = body();
        page.row("Código do Lançamento", field(entry.campCODIGOTCO));
        page.row("Nome do Lançamento", field(entry.campNOMECOMTCO));
        page.row("Tipo", choice(entry.campTIPOLANTCO, {}, kKinds));
        page.row("Utilizado para", list(entry.campCODOPCTCO, kUses));
        page.row("Tipo de pagamento no arquivo", list(entry.campTPPGARQTCO, kPayments));
        TZNGETINTEGER& history = field(entry.campCODHCOMTCO);
        page.row("Histórico padrão", history);
        page.row("", field(entry.ISBXSEMREMTCO, "Baixa o cartão de crédito sem remessa", "CHKBXSEMREMTCO"));
        if (!isDisplay()) CONTBHIS.offerIn(*this, history);
    }
};

void printCode(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, codes.text("CODIGOTCO"), 6)
        .COLUNA(2, codes.text("NOMECOMTCO"), 40)
        .COLUNA(2, captionOf(kKinds, "TIPOLANTCO"), 21)
        .COLUNA(2, captionOf(kUses, "CODOPCTCO"), 21)
        .COLUNA(2, captionOf(kPayments, "TPPGARQTCO"), 26);
}

}  // namespace

const Register CONTATCO{
    .table = codes,
    .nameColumn = "NOMECOMTCO",
    .notInformed = "CÓDIGO DO LANÇAMENTO BANCÁRIO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO LANÇAMENTO BANCÁRIO INEXISTENTE NA TABELA DE LANÇAMENTOS BANCÁRIOS: %1",
    .alreadyExists = "INCLUSÃO DE CÓDIGO JÁ EXISTENTE NA TABELA DE LANÇAMENTOS BANCÁRIOS.",
    .right = 13,
    .form = openRegisterForm<TmanCONTATCO, TFRMCONTATCOINCALT>,
    .columns = {{"Código", "CODIGOTCO", 70},
                {"Tipo", "TIPOLANTCO", 170,
                 [](GridCell& cell) { cell.text = captionOf(kKinds, "TIPOLANTCO"); }},
                {"Descrição", "NOMECOMTCO", 350}},
    .criteria = {{"Código do Lançamento", "CODIGOTCO"},
                 {"Nome do Lançamento", "NOMECOMTCO"},
                 {"Tipo [C)rédito/D)ébito]", "TIPOLANTCO"}},
    .usedBy = usesInCommitmentsAnd(
        "CODTCOCOM", {useIn(DMCONTAS.TBCONTACLI, "CODCOMCLI"), useIn(DMCONTAS.TBCONTAFOR, "CODCOMFOR"),
                      useIn(DMFATURA.TBFATURPED, "CODTCOPED"), useIn(DMCONTAS.TBCONTAINS, "CODCOMP")}),
    .showsFirstUseOnly = true,
    .deletionLog = "Lançamento: {CODIGOTCO}",
    .listing =
        {.title = "TABELA DE LANÇAMENTOS BANCÁRIOS",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os códigos",
                         "de lançamento bancário, com seu tipo e sua utilização."},
         .headings =
             {"Código  Nome do Lançamento                        Tipo                   Utilizado para         Tipo de pagamento",
              "------  ------------------                        ----                   --------------         -----------------"},
         .record = printCode,
         .total = "Total de Lançamentos listados: "},
};

bool CONTATCO_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (mandatory == tpinfDEPENDE && znGERAL.IS_I_CONTAS) mandatory = tpinfOBRIGATORIO;
    return CONTATCO.DBSEEK(code, option, mandatory);
}

bool VALIDA_CODIGO_UTILIZADO_PARA(const QString& code, const QString& uses) {
    return !TznOBRVCL::ISSTRSPACE(code) && CONTATCO.seek({code}) && !codes.isEmpty("CODOPCTCO") &&
           uses.contains(codes.text("CODOPCTCO"));
}

static constexpr const char* kProposed = "proposedHistory";

bool CONTATCO_NALINHA(const QString& type, const QString& code, QLabel& name, TfmINCALT mode,
                      TZNEDITGRID* history) {
    name.clear();
    if (TznOBRVCL::ISSTRSPACE(code)) return true;
    if (!CONTATCO.DBSEEK(code)) return false;
    const bool isPayable = type == u"P";
    if (codes.text("TIPOLANTCO") == (isPayable ? u"C" : u"D")) {
        return APRESENTA_KMENS(QString("CÓDIGO DO LANÇAMENTO BANCÁRIO INFORMADO NÃO É DE %1: %2")
                                   .arg(isPayable ? "PAGAMENTO" : "RECEBIMENTO", code));
    }
    name.setText(codes.text("NOMECOMTCO"));

    if (mode != fmINCLUSAO || !history) return true;
    // That of a mistyped code gives way, typed lines don't.
    const auto lines = [history] { return history->RECUPERA_GRIDdeEDICAOcomCOMPLEMENTO(saidaREDUZIDA); };
    if (!lines().isEmpty() && lines() != history->property(kProposed).toStringList()) return true;
    history->PREPARA_GRIDdeEDICAO({CONTBHIS_PESQNOME(codes.integer("CODHCOMTCO"))});
    history->setProperty(kProposed, lines());
    return true;
}
