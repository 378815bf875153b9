#include "fiscal_books/accounting/chart/chart.h"

#include <QScopedValueRollback>

#include "company/company_record.h"
#include "fiscal_books/accounting/writing.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "framework/ui/code_masks.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"

using namespace TznOBRVCL;

static Table& accounts = DMCTGERAL.TBCONTBPLA;
static const AccountLayout& layout = znintCONTABIL.TBDEFGRAUSCTB;

bool CONTABILIDADEehLOCAL() {
    return znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL;
}

// Codes

int AccountLayout::end(int grade) const {
    int length = qMax(grade - 1, 0);  // the dots
    for (int i = 0; i < grade; ++i) length += digits[i];
    return length;
}

QString AccountLayout::cleaned(const QString& code) const {
    const QString filled = code.left(width()).section(' ', 0, 0);
    return filled.endsWith('.') ? filled.chopped(1) : filled;
}

int AccountLayout::gradeOf(const QString& code) const {
    const qsizetype length = cleaned(code).size();
    for (int grade = 1; grade <= grades(); ++grade)
        if (end(grade) == length) return grade;
    return 0;
}

QString AccountLayout::mask() const {
    QStringList parts;
    for (int count : digits) parts << QString(count, 'a');
    return parts.isEmpty() ? QString() : parts.join('.') + ";1; ";
}

static int normalise(QString& code, const AccountLayout& of) {
    code = SIS_LEFTF(of.cleaned(code), of.width());
    return of.gradeOf(code);
}

int CONTBPLA_ACHAGRAU(QString& code) {
    return normalise(code, layout);
}

int PLA_SPEDACHAGRAU(QString& code) {
    return normalise(code, {{1, 2, 2, 2, 2, 2, 2}});
}

QString LIMPA_CONTA_CONTABIL(const QString& code, int width) {
    return width ? SIS_LEFTF(layout.cleaned(code), width) : layout.cleaned(code);
}

QString IDENTIFICA_CONTAdeGRAU_ANTERIOR(const QString& code) {
    return code.left(layout.end(qMax(layout.gradeOf(code) - 1, 0)));
}

QString IDENTIFICA_GRUPOdaCONTA_CONTABIL(const QString& code) {
    const int digit = code.left(1).toInt();
    const QString group = digit ? znintCONTABIL.TBDEFGRUPOSCTB.mid(digit - 1, 1).trimmed() : QString();
    return group.isEmpty() ? "N" : group;
}

QString STRINGtoCONTACTBEDITADA(const QString& digits) {
    QStringList grades;
    qsizetype at = 0;
    for (const int count : layout.digits) {
        if (at >= digits.size()) break;
        grades << digits.mid(at, count);
        at += count;
    }
    return layout.cleaned(grades.join('.'));
}

bool ITC_VERIFICAseCONTA_CURINGA(const QString& account) {
    static const QStringList words{"CLIE", "FORN", "DESP", "RECE", "BANC"};
    const QString word = CAMPOEDITADOtoSTRING(account, 4).toUpper();
    return words.contains(word) || word.startsWith("DRE");
}

TtipgrucredevCONTACONTABIL IDENTIFICA_CONTA_CREDORAouDEVEDORA(const QString& group) {
    return group == "A" || group == "D" || group == "L" ? tipgrucredevDEVEDORA : tipgrucredevCREDORA;
}

QString CABECALHO_CONTA_CREDORAouDEVEDORA(const QString& group, double balance) {
    const bool growsByDebits = IDENTIFICA_CONTA_CREDORAouDEVEDORA(group) == tipgrucredevDEVEDORA;
    return growsByDebits == (balance >= 0) ? "DB" : "CR";
}

TtipgrupatresCONTACONTABIL IDENTIFICA_CONTA_PATRIMONIALouRESULTADO(const QString& group) {
    if (group == "A" || group == "P") return tipgrupatresPATRIMONIAL;
    return group == "R" || group == "D" ? tipgrupatresRESULTADO : tipgrupatresNAOseAPLICA;
}

QString typeOfGrade(int grade) {
    return grade == layout.grades() ? "A" : "S";
}

QString typeInDigitalBooks(const QString& type) {
    return type == "A" ? "D" : "T";
}

QString CONTBPLA_TRTIPOPLA(const QString& type) {
    return type == "A" ? "Analítica" : type == "S" ? "Sintética" : "Código Inválido";
}

QString CONTBPLA_TRSUBGRUPLA(const QString& subGroup) {
    return subGroup == "L" ? "Patrimônio Líquido" : subGroup == "C" ? "Compensação" : "Não Tem";
}

// Loading

static void takeLayout(const Cursor& record) {
    const QString digits = record.rawText("QTDDIGPLA");
    AccountLayout loaded;
    for (int grade = 0; grade < qMin(record.integer("GRAUSINS"), AccountLayout::KMAXIMOdeGRAUS); ++grade)
        loaded.digits << qMax(digits.mid(2 * grade, 2).toInt(), 0);
    znintCONTABIL.TBDEFGRAUSCTB = loaded;
    znintCONTABIL.TBDEFGRUPOSCTB = record.rawText("DEFGRUPLA");
    KCTBPLA_TAMdoCODIGO = loaded.width();
    KCTBPLA_PICTURE = loaded.mask();
}

// What has kept it from loading; empty when it has.
static QString load() {
    const auto switchedOff = [](const char* reason, const Table& table) {
        return reason +
               QString(
                   "\r\nFOI DESATIVADA A INTEGRAÇÃO CONTÁBIL PARA PODER CONTINUAR O PROCESSAMENTO.\r\n"
                   "Arquivo procurado: ") +
               table.path();
    };
    Table &record = DMCTGERAL.TBCONTBINS, &company = DMARQUIVOS.TBEMPREINS;
    if (!files::fileExists(record.path()))
        return switchedOff("NÃO ACHOU ARQUIVO DE INSTALAÇÃO DO MÓDULO CONTÁBIL - VERIFICAR INSTALAÇÃO.",
                           record);
    const OpenTables recordOpened(record, ABRE_NAO_TEM_INDICE);
    if (!recordOpened)
        return switchedOff("NÃO CONSEGUIU ABRIR O ARQUIVO DE INSTALAÇÃO DO MÓDULO CONTÁBIL.", record);
    if (record.columnIndex("DEFGRUPLA") < 0 || record.columnIndex("GRAUSINS") < 0) {
        return "Sistema Contábil está em uma Versão defasada em relação a Escrita Fiscal que está sendo utilizada.\r\n"
               "Versão da empresa no módulo Contábil: " +
               record.text("VERSAO") +
               "\r\nEntre em contato com a ZUNO para atualizar a versão, se for o caso.";
    }
    const OpenTables companyOpened(company, ABRE_NAO_TEM_INDICE);
    if (!companyOpened)
        return switchedOff("NÃO CONSEGUIU ABRIR O ARQUIVO DE INSTALAÇÃO DA EMPRESA (EMPREINS).", company);

    takeLayout(record);
    // Financial companies refer to the central bank's chart.
    const bool isFinancial = QStringList{"C", "F", "A"}.contains(ABREFLAG(flg11QUALPJEMP));
    PICTSPED = isFinancial ? "a.a.a.aa.aa-a;1; " : "a.aa.aa.aa.aa.aa.aa;1; ";
    return {};
}

void PREPVAR_CONTABIL() {
    REGISTRA("PREPVAR_CONTABIL");
    readChartStructure = RELE_ESTRUTURAdoPLANO;
    if (!APRESENTA_KMENS(load())) znGERAL.STR_I_CONTABIL = defintSEM_INTEGRACAO;
}

void RELE_ESTRUTURAdoPLANO() {
    if (!CONTABILIDADEehLOCAL()) return;
    const QScopedValueRollback reason(KMENS_GERAL);
    const QuietlyOpenTables opened({&DMCTGERAL.TBCONTBINS});
    if (opened) takeLayout(DMCTGERAL.TBCONTBINS);
}

// Look-ups

bool CONTBPLA_DBSEEK(const QString& code, const QString& side, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (ISSTREMPTY(code)) return CONTBPLA.DBSEEK({}, option, mandatory);
    const QString account = LIMPA_CONTA_CONTABIL(code);
    const QString which = side == "D" ? "DE DÉBITO" : side == "C" ? "DE CRÉDITO" : "INFORMADA";
    return CONTBPLA.seek({account}) ||
           MENS_DBSEEK("CONTA CONTÁBIL " + which + " INEXISTENTE NO CADASTRO DO PLANO DE CONTAS: " + account,
                       option);
}

bool CONTBPLA_REDSEEK(int reduced) {
    if (reduced <= 0 || reduced >= 100000) return false;  // all synthetic accounts have 0
    const auto byReduced = cursorBy(accounts, "CONTBPLA2");
    return byReduced->seek(reduced) && accounts.goTo(byReduced->recordNumber());
}

QString CONTBPLA_PESQNOME(const QString& account, TsdaGERAL output) {
    if (!CONTABILIDADEehLOCAL()) return account;
    if (ISSTREMPTY(account)) return "<== Não informada";
    if (ITC_VERIFICAseCONTA_CURINGA(account)) return account.trimmed() + " - Conta Curinga";
    const OpenTables opened(accounts);
    const QString code = CONTA_GRAVADA(account);
    if (!opened || !CONTBPLA.seek({code})) return code + " - CONTA INEXISTENTE...";
    return CONTBPLA.PESQNOME(code, output);
}
