// The maintenance of the chart of accounts.
#include "fiscal_books/accounting/chart/balances.h"
#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/chart/period_values.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/state/other_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "framework/ui/number_cell.h"

namespace {

Table& accounts = DMCTGERAL.TBCONTBPLA;
Table& months = DMCTGERAL.TBCONTBCSC;
Table& installation = DMCTGERAL.TBCONTBINS;
const AccountLayout& layout = znintCONTABIL.TBDEFGRAUSCTB;

QString objectionToAdding(const QString& code, const QString& type) {
    const int grade = layout.gradeOf(code);
    if (grade == 0) return "CONTA DE GRAU NÃO IDENTIFICADO - CONTA: " + code;
    if (IDENTIFICA_GRUPOdaCONTA_CONTABIL(code) == "N")
        return "GRUPO DA CONTA NÃO IDENTIFICADO - CONTA: " + code;
    if (type == "S" && grade == layout.grades())
        return "CONTA NO ÚLTIMO GRAU DO PLANO NÃO PODE SER SINTÉTICA.\r\nDEVE SER SEMPRE UMA CONTA ANALÍTICA. CONTA: " +
               code;
    if (grade > 1 && !CONTBPLA.seek({IDENTIFICA_CONTAdeGRAU_ANTERIOR(code)}))
        return "CONTA SEM O RESPECTIVO GRAU ANTERIOR - CONTA: " + code;
    if (grade > 1 && accounts.text("TIPOPLA") == "A") {
        return "NÃO SE PODE INCLUIR UMA CONTA DE GRAU SUPERIOR, QUANDO\r\n"
               " A DE GRAU ANTERIOR É UMA CONTA ANALÍTICA. CONTA: " +
               code;
    }
    return CONTBPLA.seek({code}) ? CONTBPLA.alreadyExists.arg(code) : QString();
}

struct TmanCONTBPLA : RegisterRecord {
    TmanCONTBPLA() : RegisterRecord(CONTBPLA) {}
    QString& campCODIGOPLA = text("CODIGOPLA", {.mandatory = "CÓDIGO DA CONTA CONTÁBIL NÃO FOI INFORMADO."});
    QString& campNOMEPLA = text("NOMEPLA", {.mandatory = "NOME DA CONTA CONTABIL NÃO FOI INFORMADO."});
    int& campCODREDUZ = integer("CODREDUZ");
    QString& campTIPOPLA = text("TIPOPLA");
    QString& campGRAUPLA = text("GRAUPLA");
    QString& campGRUPOPLA = text("GRUPOPLA");
    QString& campCODAGLUPLA = text("CODAGLUPLA");
    QString& campCODSPEDPLA = text("CODSPEDPLA");
    QString& campCODFCONPLA = text("CODFCONPLA");
    bool& campCTATEMCEN = yesNo(flg01CTATEMCEN);
    QString& campSUBGRUPLA = text(flg06SUBGRUPLA, {.whenNew = "N"});

    bool isAnalytic() const { return campTIPOPLA == "A"; }

    void prepareNew(const QString& code, const QString& type) {
        campCODIGOPLA = code;
        campTIPOPLA = type;
        campGRAUPLA = QString::number(layout.gradeOf(code));
        campGRUPOPLA = IDENTIFICA_GRUPOdaCONTA_CONTABIL(code);
        campCODREDUZ = isAnalytic() ? installation.integer("CODREDUZ") % 99999 + 1 : 0;
    }

    bool check(TfmINCALT mode) override {
        for (QString* referential : {&campCODSPEDPLA, &campCODFCONPLA}) {
            if (!hasChanged(*referential)) continue;
            PLA_SPEDACHAGRAU(*referential);
            *referential = referential->trimmed();
        }
        if (!isNew(mode)) return true;
        if (isAnalytic() && campCODREDUZ <= 0)
            return refuse(campCODREDUZ, "CÓDIGO REDUZIDO DA CONTA ANALÍTICA NÃO FOI INFORMADO.");
        if (CONTBPLA_REDSEEK(campCODREDUZ))
            return refuse(campCODREDUZ, "CÓDIGO REDUZIDO JÁ EXISTENTE NO PLANO DE CONTAS.");
        // Another station may have changed the accounts above it since its code was typed.
        const QString obstacle = CONTBPLA_CONTAKMENS(mode, campCODIGOPLA, campTIPOPLA);
        return obstacle.isEmpty() || refuse(campNOMEPLA, obstacle);
    }

    bool writeRelated(TfmINCALT mode) override {
        return !isNew(mode) || !isAnalytic() || writeColumn(installation, "CODREDUZ", campCODREDUZ);
    }
};

class TFRMCONTBPLADIGCONTA : public Form {
  public:
    TFRMCONTBPLADIGCONTA() {
        setWindowTitle("Inclusão de Contas");
        body().row("Código da Nova Conta", TXTCODIGOPLA);
        body().row("Tipo", RADTIPOPLA);
        setMandatory(TXTCODIGOPLA);
        RADTIPOPLA.setIndex(0);
    }
    QString code() const { return LIMPA_CONTA_CONTABIL(TXTCODIGOPLA.text()); }
    QString type() const { return RADTIPOPLA.index() == 0 ? "A" : "S"; }

  private:
    bool confirm() override {
        if (APRESENTA_KMENS(CONTBPLA_CONTAKMENS(fmINCLUSAO, code(), type()))) return true;
        showField(TXTCODIGOPLA);
        return false;
    }
    CONTROL(TznGETCODIGO, TXTCODIGOPLA, tpediContaContabil);
    CONTROL(RadioGroup, RADTIPOPLA, "", {"Analítica", "Sintética"}, RadioGroup::Across);
};

QString groupText(const QString& group) {
    return TznADM::ADM_TRGRUPOxxx(trgrupoCODIGOtoTEXTO, group).toString();
}

struct TFRMCONTBPLAINCALT : RegisterForm {
    TFRMCONTBPLAINCALT(TmanCONTBPLA& account, TfmINCALT mode) : RegisterForm(account, mode) {
        setWindowTitle("Manutenção no Plano de Contas");
        Panel page = body();
        LineEdit& code = field(account.campCODIGOPLA);
        page.row("Código da conta", code, LBLCONTA);
        LBLCONTA.setText(QStringList{"Grau: " + account.campGRAUPLA, CONTBPLA_TRTIPOPLA(account.campTIPOPLA),
                                     groupText(account.campGRUPOPLA)}
                             .join("  -  "));
        page.row("Nome da conta", field(account.campNOMEPLA));
        TZNGETINTEGER& reduced = field(account.campCODREDUZ);
        QCheckBox& hasCentre = field(account.campCTATEMCEN, "Tem Centro de Custo ?", "CHKCTATEMCEN");
        page.row("Código reduzido", reduced, hasCentre);
        page.row("Código de aglutinação para ECD", field(account.campCODAGLUPLA));
        RadioGroup& subGroup = choice(
            account.campSUBGRUPLA, "Sub Grupo Contábil",
            {{"N", "Não tem"}, {"L", "Patrimônio Líquido"}, {"C", "Conta de Compensação"}}, "RADSUBGRUPLA");
        page.add(subGroup);
        Panel referential = page.group("Conta Referencial");
        referential.row("SPED Contábil (ECD)", masked(account.campCODSPEDPLA, TznOBRVCL::PICTSPED), "FCONT",
                        masked(account.campCODFCONPLA, TznOBRVCL::PICTSPED));

        code.setEnabled(false);
        reduced.setEnabled(isNew() && account.isAnalytic());
        hasCentre.setEnabled(account.isAnalytic());
        referential.widget().setEnabled(account.isAnalytic());
        subGroup.setEnabled(!account.isAnalytic());
    }
    CONTROL(QLabel, LBLCONTA);
};

class TFRMCONTBPLAMOSTRA : public Form {
  public:
    TFRMCONTBPLAMOSTRA() : Form(Close) {
        setWindowTitle(APRESENTAaCHAVEdoREGISTRO_CONSULTADO(accounts.text("CODIGOPLA")));
        auto [left, right] = body().tab("Geral").columns<2>();
        addAccount(left.group("Conta"));
        addBalances(right.group("Saldos"));
        addReferences(right.group("Conta Referencial"));
        if (months.isOpen()) addMonths(body().tab("Saldos Mensais"));
    }

  private:
    QLabel& label(const QString& name, const QString& text) {
        return adopt(*new QLabel(text), ("LBL" + name).toLatin1().constData());
    }
    QLabel& column(const char* name) { return label(name, accounts.text(name)); }
    QLabel& amount(const QString& name, double value) {
        QLabel& shown = label(name, TRANSF(value, "@E 9999,999,999,999.99").trimmed());
        shown.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        shown.setMinimumWidth(shown.fontMetrics().horizontalAdvance("9.999.999.999.999,99"));
        return shown;
    }
    QLabel& stamp(const char* day, const char* user) {
        return label(day, OBR_DATAALT(accounts.date(day), accounts.text(user), deftamTAMANHO_VARIAVEL));
    }

    void addAccount(Panel page) {
        const QString type = accounts.text("TIPOPLA"), hasCentre = ABREFLAG(flg01CTATEMCEN);
        const bool isApportioned = hasCentre == "S" && ABREFLAG(flg02CTATEMRAT) == "S";
        page.row("Código da Conta", column("CODIGOPLA"));
        page.row("Reduzido",
                 label("CODREDUZ", type == "A" ? QString::number(accounts.integer("CODREDUZ")) : "--"));
        page.row("Nome da Conta", column("NOMEPLA"));
        page.row("Tipo da Conta", label("TIPOPLA", CONTBPLA_TRTIPOPLA(type)));
        page.row("Grupo", label("GRUPOPLA", groupText(accounts.text("GRUPOPLA"))));
        page.row("Sub Grupo", label("SUBGRUPLA", CONTBPLA_TRSUBGRUPLA(ABREFLAG(flg06SUBGRUPLA))));
        page.row("Grau", column("GRAUPLA"));
        page.row("Centro de Custo", label("CTATEMCEN", TRSIMNAO(hasCentre, sdaCOM_CODIGO, trsnASSUME_NAO) +
                                                           (isApportioned ? "   ***  Com rateio  ***" : "")));
        page.row("Código de aglutinação para ECD", column("CODAGLUPLA"));
        page.row("Incluído em - Por", stamp("DATAINC", "QUEMINC"));
        page.row("Alterado em - Por", stamp("DATAALT", "QUEMALT"));
        page.row("Registro", label("REGISTRO", ARQ_REGISTROS(accounts)));
    }

    void addBalances(Panel page) {
        const std::pair<const char*, const char*> balances[] = {
            {"Saldo de início exercício :", "SALINIEXE"}, {"Saldo Anterior :", "SALDOANT"},
            {"Total de Débitos :", "TOTALDEB"},           {"Total de Créditos :", "TOTALCRE"},
            {"Saldo Atual da Conta :", "SALDOATU"},       {"Acumulado do exercício :", "SALATUEXE"}};
        for (const auto& [caption, name] : balances) page.row(caption, amount(name, accounts.number(name)));
    }

    void addReferences(Panel page) {
        page.row("SPED Contábil (ECD)", column("CODSPEDPLA"));
        page.row("FCONT", column("CODFCONPLA"));
    }

    void addMonths(Panel page) {
        page.headings("Mês", amountHeading("Total de Débitos"), amountHeading("Total de Créditos"),
                      amountHeading("Saldo Atual"));
        page.cells("Saldo anterior :", "", "", amount("SALDOANTSM", accounts.number("SALDOANT")));
        TctbCALCMES values;
        for (int month = 1; month <= 12; ++month) {
            const QString digits = TznOBRVCL::INTtoSTR_ZEROS(month, 2), place = QString::number(month);
            values.APURACAOdosVALORESdoPERIODO("01", digits, digits);
            page.cells(label("MES" + place, digits), amount("TOTDEB" + place, values.vtplaDEBMES),
                       amount("TOTCRE" + place, values.vtplaCREMES),
                       amount("SALATU" + place, values.vtplaSALATUPLA));
        }
        values.APURACAOdosVALORESdoPERIODO("01", "01", "12");
        page.cells("Total :", amount("TOTDEBMES", values.vtplaDEBMES),
                   amount("TOTCREMES", values.vtplaCREMES));
    }

    QLabel& amountHeading(const QString& title) {
        QLabel& heading = amount("TITULO", 0);
        heading.setText(title);
        return heading;
    }
};

// A new account is given its place in the chart before the rest is asked.
bool openForm(TfmINCALT mode) {
    if (mode == fmSEMALTERACAO) return TFRMCONTBPLAMOSTRA().exec();
    const OpenTables opened(installation);
    if (!opened) return false;
    TmanCONTBPLA account;
    account.PREPVAR(mode);
    if (mode == fmINCLUSAO) {
        TFRMCONTBPLADIGCONTA place;
        if (!place.exec()) return false;
        account.prepareNew(place.code(), place.type());
    }
    return TFRMCONTBPLAINCALT(account, mode).exec();
}

// Deletion

const char* const kTypedEntry =
    "EXISTEM LANÇAMENTOS DIGITADOS PARA A CONTA SOLICITADA !\r\nLote: {LOTEDIG} - Linha: {LINHADIG}\r\n"
    "CONTA CONTÁBIL NÃO PODE SER EXCLUIDA.";
const char* const kWaitingEntry =
    "EXISTEM LANÇAMENTOS DE OUTROS MÓDULOS PARA A CONTA SOLICITADA, AINDA NÃO ATUALIZADOS NO CONTÁBIL !\r\n"
    "CONTA CONTÁBIL NÃO PODE SER EXCLUIDA.";
const char* const kNotHandedOver = "CHAGERLAN = ''";
// Documents would go on posting to it.
const char* const kNamed = "CONTA CONTÁBIL UTILIZADA EM: {}.\r\nNÃO PODE SER EXCLUIDA.";
const char* const kNamedByEvent =
    "CONTA CONTÁBIL UTILIZADA PELO EVENTO CONTÁBIL {CODEVEDET}.\r\nNÃO PODE SER EXCLUIDA.";

QString refuseOpenBalance() {
    if (!accounts.number("SALDOATU") && !accounts.number("TOTALDEB") && !accounts.number("TOTALCRE"))
        return {};
    const auto amount = [](const char* column) { return TRANSF(accounts.number(column), "@E 999999999.99"); };
    return "CONTA COM SALDO EM ABERTO. NÃO PODE SER EXCLUIDA.\r\nSaldo anterior conta: " +
           amount("SALDOANT") + "\r\nTotal de Débito: " + amount("TOTALDEB") +
           "\r\nTotal de Crédito: " + amount("TOTALCRE") + "\r\nSaldo atual conta: " + amount("SALDOATU");
}

// Accounts for parties that have none of their own, one in every 20 characters.
bool isDefaultAccount(const QString& stored, const QString& code) {
    constexpr int width = AccountLayout::KMAXIMOdoCODIGO;
    for (qsizetype at = 0; at < stored.size(); at += width)
        if (stored.mid(at, width).trimmed() == code) return true;
    return false;
}

QString refuseDeletion() {
    if (const QString reason = refuseOpenBalance(); !reason.isEmpty()) return reason;
    const auto below = cursorBy(accounts, CONTBPLA.name());
    const bool hasAccounts = below->seekPrefix(accounts.text("CODIGOPLA") + '.');
    return hasAccounts ? "CONTA SINTÉTICA AINDA TEM GRAU SUPERIOR. NÃO PODE SER EXCLUIDA." : "";
}

bool deleteMonths() {
    while (months.isOpen() && months.seek(accounts.text("CODIGOPLA")))
        if (!removeRecord(months)) return false;
    return true;
}

GridColumn balanceColumn(const char* title, const char* column) {
    return {title, column, 125, inPicture(accounts, column, "@E 999,999,999,999.99")};
}

}  // namespace

const Register CONTBPLA{
    .table = accounts,
    .nameColumn = "NOMEPLA",
    .notInformed = "CONTA CONTÁBIL NÃO FOI INFORMADA.",
    .notFound = "CONTA CONTÁBIL INFORMADA INEXISTENTE NO CADASTRO DO PLANO DE CONTAS: %1",
    .alreadyExists = "CONTA JÁ EXISTENTE NO PLANO DE CONTAS - CONTA: %1",
    .right = 1,
    .form = openForm,
    .columns = {{"Conta", "CODIGOPLA", 140},
                {"Reduz.", "CODREDUZ", 60},
                balanceColumn("Saldo Anterior", "SALDOANT"),
                balanceColumn("Saldo Atual", "SALDOATU"),
                {"Nome da conta", "NOMEPLA", 350}},
    .criteria = {{"Código da Conta", "CODIGOPLA"},
                 {"Código Reduzido", "CODREDUZ"},
                 {"Conta Referencial ECD", "CODSPEDPLA"},
                 {"Conta Referencial FCONT", "CODFCONPLA"},
                 {"Grau da Conta", "GRAUPLA"},
                 {"Grupo [A/P/R/D]", "GRUPOPLA"},
                 {"Nome da Conta", "NOMEPLA"},
                 {"Tem Centro de Custo ?", "SUBSTR( FLAG_PLA, 1, 1 )"},
                 {"Tipo [A)nalítica/S)intética]", "TIPOPLA"}},
    .relatedTables = {&months},
    .usedBy =
        {{DMCTGERAL.TBCONTBDIG, {"CONTAD"}, kTypedEntry},
         {DMCTGERAL.TBCONTBDIG, {"CONTAC"}, kTypedEntry},
         {DMCTGERAL.TBCONTBINT, {"CONTAD"}, kWaitingEntry},
         {DMCTGERAL.TBCONTBINT, {"CONTAC"}, kWaitingEntry},
         {DMCTGERAL.TBCONTBLOG, {"CONTADEB"}, kWaitingEntry, kNotHandedOver},
         {DMCTGERAL.TBCONTBLOG, {"CONTACRE"}, kWaitingEntry, kNotHandedOver},
         {DMCTGERAL.TBCONTBRAT,
          {"CONTARAT"},
          "CONTA CONTÁBIL TEM RATEIO DE CENTRO DE CUSTO DEFINIDO PARA ELA.\r\nPRECISA EXCLUIR PRIMEIRO O RATEIO."},
         {DMCTGERAL.TBCONTBDET, {"CTBDEBDET"}, kNamedByEvent},
         {DMCTGERAL.TBCONTBDET, {"CTBCREDET"}, kNamedByEvent},
         {DMCONTAS.TBCONTACLI, {"CONTACTB"}, kNamed},
         {DMCONTAS.TBCONTACLI, {"CTBCRECLI"}, kNamed},
         {DMCONTAS.TBCONTAFOR, {"CONTACTB"}, kNamed},
         {DMCONTAS.TBCONTAFOR, {"CTBDEBFOR"}, kNamed},
         {DMCONTAS.TBCONTAINS, {"CONTASINS"}, kNamed, {}, isDefaultAccount},
         {DMCONTAS.TBCONTACCC, {"CONTCTBCCC"}, kNamed},
         {DMCONTAS.TBCONTATCC, {"CONTA_TCC"}, kNamed},
         {DMESTOQUE.TBESTOQmat, {"CONTAMAT"}, kNamed},
         {DMESTOQUE.TBESTOQmat, {"CTBMATDEB"}, kNamed}},
    .showsFirstUseOnly = true,
    .refuseDeletion = refuseDeletion,
    .deletionQuestion = "Confirma EXCLUSÃO da conta ?",
    .deletionLog = "Conta: {CODIGOPLA}",
    .deleteRelated = deleteMonths,
};

QString CONTBPLA_CONTAKMENS(TfmINCALT mode, const QString& typed, const QString& type) {
    const QString code = layout.cleaned(typed);
    if (type != "A" && type != "S")
        return "TIPO DA CONTA CONTÁBIL DIFERENTE DOS PERMITIDOS: \"A\" OU \"S\" - TIPO: " + type;
    if (RegisterRecord::isNew(mode)) return objectionToAdding(code, type);
    const QString grade = QString::number(layout.gradeOf(code));
    if (grade == "0") return "CONTA DE GRAU NÃO IDENTIFICADO - CONTA: " + code;
    if (!CONTBPLA.seek({code})) return "CONTA INEXISTENTE NO PLANO DE CONTAS (EOF) - CONTA: " + code;
    return mode != fmEXCLUSAO || accounts.text("GRAUPLA") == grade
               ? QString()
               : "CONTA INEXISTENTE NO PLANO DE CONTAS (GRAU) - GRAU: " + grade + "  CONTA: " + code;
}

void CONTBPLA_MANUT(QLineEdit* field) {
    if (!TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL)) return;
    RELE_ESTRUTURAdoPLANO();
    // Whoever comes to look at the balances sees what cancellations have taken out of them in every grade.
    if (!field && znintCONTABIL.ISFAZCASCATA) CONTBPLA_CASCATA();
    CONTBPLA.MANUT(field);
}
