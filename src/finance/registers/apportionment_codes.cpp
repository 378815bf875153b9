#include "finance/registers/apportionment_codes.h"

#include "finance/registers/ledger_account_form.h"
#include "finance/registers/uses.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/code_masks.h"

namespace {

Table& codes = DMCONTAS.TBCONTATCC;

QStringList grades() {
    return maskOf(tpediApropriacao).section(';', 0, 0).split('.');
}

bool isAnalytic(const QString& code) {
    return STRINGtoCODTCCEDITADO(code).count('.') == grades().size() - 1;
}

// Companies with these codes in common have a counter each.
int highestReducedCode() {
    int highest = 0;
    const auto code = codes.newCursor();
    for (bool found = code->first(); found; found = code->next())
        highest = std::max(highest, code->integer("CODREDUTCC"));
    return highest;
}

struct TmanCONTATCC : RegisterRecord {
    TmanCONTATCC() : RegisterRecord(CONTATCC) {}
    QString& campCODIGOTCC = text("CODIGOTCC");
    QString& campDESCRTCC = text("DESCRTCC", {.mandatory = "DESCRIÇÃO DA APROPRIAÇÃO NÃO FOI INFORMADA."});
    QString& campCONTA_TCC = text("CONTA_TCC");

    bool checkFirst(TfmINCALT mode) override {
        if (!isNew(mode) || TznOBRVCL::ISSTREMPTY(campCODIGOTCC)) return true;
        const QString code = STRINGtoCODTCCEDITADO(campCODIGOTCC);
        const QStringList parts = code.split('.');
        const bool hasGap = campCODIGOTCC.left(code.size()).contains(' ');
        if (hasGap || parts.last().size() != grades()[parts.size() - 1].size()) {
            return refuse(campCODIGOTCC, "CÓDIGO DA APROPRIAÇÃO COM GRAU INCOMPLETO.\r\nFormato: " +
                                             grades().join('.').replace('a', '9'));
        }
        campCODIGOTCC = code;
        return true;
    }

    // The receivables module lets analytic codes be typed by a short number.
    bool writeRelated(TfmINCALT mode) override {
        if (!isNew(mode) || !isAnalytic(campCODIGOTCC)) return true;
        Table& company = DMARQUIVOS.TBEMPREINS;
        const OpenTables tables(company);
        if (!tables || !LOCK_REG(company)) return false;
        const int reduced = std::max(company.integer("CODREDUAPR"), highestReducedCode()) + 1;
        company.set("CODREDUAPR", reduced);
        company.post();
        return writeColumn(codes, "CODREDUTCC", reduced);
    }
};

struct TFRMCONTATCCINCALT : LedgerAccountForm {
    TFRMCONTATCCINCALT(TmanCONTATCC& code, TfmINCALT mode) : LedgerAccountForm(code, mode) {
        Panel page = body();
        page.row("Código da Apropriação", masked(code.campCODIGOTCC, maskOf(tpediApropriacao)));
        page.row("Descrição", field(code.campDESCRTCC));
        addLedgerAccount(page, code.campCONTA_TCC);
    }
};

void printCode(TznPRINT& print) {
    const QString code = codes.text("CODIGOTCC");
    const int indent = 2 * qMin(int(STRINGtoCODTCCEDITADO(code).count('.')), 4);
    print.LINHA(1).COLUNA(0, code, 25).COLUNA(2, SPACE(indent) + codes.text("DESCRTCC"), 48);
    print.COLUNA(2, codes.text("CONTA_TCC"), 20);
    if (codes.integer("CODREDUTCC")) print.COLUNA(5, codes.number("CODREDUTCC"), "99999");
}

}  // namespace

const Register CONTATCC{
    .table = codes,
    .nameColumn = "DESCRTCC",
    .notInformed = "CÓDIGO DA APROPRIAÇÃO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA APROPRIAÇÃO INEXISTENTE NA TABELA DE APROPRIAÇÃO: %1",
    .alreadyExists = "INCLUSÃO DE CÓDIGO JÁ EXISTENTE NA TABELA DE APROPRIAÇÃO.",
    .right = 136,
    .form = openRegisterForm<TmanCONTATCC, TFRMCONTATCCINCALT>,
    .columns = {{"Apropriação", "CODIGOTCC", 120}, {"Descrição", "DESCRTCC", 350}},
    .criteria = {{"Código da Apropriação", "CODIGOTCC"},
                 {"Conta Contábil", "CONTA_TCC"},
                 {"Descrição", "DESCRTCC"}},
    .usedBy = usesInCommitmentsAnd(
        "CODTCCCOM", {useIn(DMCONTAS.TBCONTARFI, "CODTCCRFI"), useIn(DMCONTAS.TBCONTACLI, "CODTCCCLI"),
                      useIn(DMCONTAS.TBCONTAFOR, "CODTCCFOR"), useIn(DMFATURA.TBFATURPED, "CODTCCPED")}),
    .showsFirstUseOnly = true,
    .deletionLog = "Apropriação: {CODIGOTCC}",
    .listing =
        {.title = "TABELA DE APROPRIAÇÃO",
         .width = 110,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os códigos",
                         "de apropriação, com sua descrição e sua conta contábil."},
         .headings =
             {"Apropriação                Descrição                                         Conta Contábil        Reduzido",
              "-----------                ---------                                         --------------        --------"},
         .record = printCode,
         .total = "Total de Apropriações listadas: "},
};

void PREPVAR_APROPRIACAO() {
    REGISTRA("PREPVAR_APROPRIACAO");
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables tables(DMARQUIVOS.TBEMPREINS);
    if (!tables) return;
    const QString digits = company.text("QTDDIGIAPR");  // two for each grade
    QStringList parts;
    for (int grade = 0; grade < company.integer("GRAUTCCEMP") && 2 * grade < digits.size(); ++grade)
        if (const int count = digits.mid(2 * grade, 2).toInt(); count > 0) parts << QString(count, 'a');
    TznOBRVCL::KAPROP_PICTURE = parts.isEmpty() ? QString() : parts.join('.') + ";1; ";
    TznOBRVCL::KAPROP_PICTURE = maskOf(tpediApropriacao);
    TznOBRVCL::KAPROP_TAMdoCODIGO = int(grades().join('.').size());
}

QString STRINGtoCODTCCEDITADO(const QString& code) {
    QString rest = CAMPOEDITADOtoSTRING(code, -1);
    QStringList parts;
    for (const QString& grade : grades()) {
        if (rest.isEmpty()) break;
        parts << rest.left(grade.size());
        rest.remove(0, grade.size());
    }
    return parts.join('.') + rest;  // a word that is longer than the mask stays whole
}

bool CONTATCC_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (QStringList{"BRANCO", "RATEIO", "LIMPAR", "SERIE"}.contains(CAMPOEDITADOtoSTRING(code, -1)))
        return true;
    if (mandatory == tpinfDEPENDE && znGERAL.KISCODTCCOBRIGATORIO) mandatory = tpinfOBRIGATORIO;
    const QString edited = STRINGtoCODTCCEDITADO(code);
    return (!edited.isEmpty() && CONTATCC.seek({code})) || CONTATCC.DBSEEK(edited, option, mandatory);
}

bool CONSITENCIAdeCODIGOTCC_ANALITICO(const QString& code, TtpinfOBRIG mandatory) {
    KMENS_GERAL.clear();
    if (!CONTATCC_DBSEEK(code, msgSEM_MENSAGEM, mandatory)) return false;
    if (TznOBRVCL::ISSTREMPTY(code) || isAnalytic(code)) return true;
    KMENS_GERAL = "CÓDIGO DA APROPRIAÇÃO INFORMADO NÃO É ANALÍTICO: " + STRINGtoCODTCCEDITADO(code);
    return false;
}
