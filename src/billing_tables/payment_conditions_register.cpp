// Maintenance and listing of the payment conditions.
#include <numeric>

#include "billing_tables/orders_without_note.h"
#include "billing_tables/payment_conditions.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/dates.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

Table& terms = DMFATURA.TBFATURTCP;

// The form has fields for so many instalments; the others stay as they are stored.
constexpr int kTypedInstalments = 5;

class TmanFATURTCP : public RegisterRecord {
  public:
    TmanFATURTCP() : RegisterRecord(FATURTCP) {}
    QString& CODIGOTCP =
        text("CODIGOTCP", {.mandatory = "CÓDIGO DA CONDIÇÃO DE PAGAMENTO NÃO FOI INFORMADO."});
    QString& NOMETCP = text("NOMETCP", {.mandatory = "DESCRIÇÃO DA CONDIÇÃO NÃO FOI INFORMADA."});
    QString& TIPOTCP = text("TIPOTCP", {.whenNew = "D"});
    int& TOTPARCTCP = integer("TOTPARCTCP", {.whenNew = 1, .isNeeded = true});
    QString& DIASEMTCP = text("DIASEMTCP");
    QString& LIT_NFTCP = text("LIT_NFTCP");
    QString& INFOPAGTCP = text("FORMAPGTCP", {.whenNew = "V"});
    QString& MEIOPAGTCP = text("INFPAGTCP", {.whenNew = "99"});
    bool& ISABREFATUTCP = yesNo(flg01ABREFATUTCP);
    InstalmentDays KTBCONDTCP{};
    InstalmentShares KTBPERCONTCP{};

    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        KTBCONDTCP = unpackDays(CONDTCP);
        KTBPERCONTCP = unpackShares(PERCONTCP);
    }

    // The fixed date is another one each month.
    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) override {
        if (!RegisterRecord::MANUT_KMENS(mode, option)) return false;
        if (!isNew(mode) &&
            (hasChanged(TIPOTCP) || hasChanged(TOTPARCTCP) || hasChanged(CONDTCP) || hasChanged(PERCONTCP)))
            tellOfWaitingOrders(
                DMFATURA.TBFATURTCP, "OS VENCIMENTOS DE ANTES. SE ESTAVAM ERRADOS, ALTERE-OS",
                [this](const Cursor& order, const QString&) { return order.text("CODTCPPED") == CODIGOTCP; });
        return true;
    }

  private:
    QString& CONDTCP = text("CONDTCP");
    QString& PERCONTCP = text("PERCONTCP");

    bool check(TfmINCALT) override;
    bool checkNumber();
    bool checkLiteral();
    bool checkDayCounts();
    bool checkFixedDate();
    bool checkDaysOfMonth();
    bool checkShares();
    bool isLiteralADate() const { return TznDATAS::DAT_ISDATAVALIDA(TznOBRVCL::CTOD(LIT_NFTCP)); }

    // Texts that mean the same stay as they are: another station may have changed them meanwhile.
    bool write(TfmINCALT mode) override {
        if (isNew(mode) || KTBCONDTCP != unpackDays(CONDTCP)) CONDTCP = packDays(KTBCONDTCP);
        if (isNew(mode) || KTBPERCONTCP != unpackShares(PERCONTCP)) PERCONTCP = packShares(KTBPERCONTCP);
        keepTogether({&TIPOTCP, &TOTPARCTCP, &DIASEMTCP, &LIT_NFTCP, &CONDTCP, &PERCONTCP});
        return RegisterRecord::write(mode);
    }
};

bool TmanFATURTCP::check(TfmINCALT) {
    if (!checkNumber() || !checkLiteral()) return false;
    if (TIPOTCP != "F") return checkDayCounts() && checkShares();
    return (TOTPARCTCP == 1 ? checkFixedDate() : checkDaysOfMonth()) && checkShares();
}

bool TmanFATURTCP::checkNumber() {
    if (TOTPARCTCP < 1 || TOTPARCTCP > kMostInstalments)
        return refuse(
            TOTPARCTCP,
            QString("NÚMERO DE PAGAMENTOS FORA DO INTERVALO PERMITIDO ( de 1 a %1 ).").arg(kMostInstalments));
    // Whoever types 30, 60 and 90 days wants three. Those that were left over when their number was lowered stay.
    // A single payment of purchases in a fortnight may have a pay day for each half of the month.
    const InstalmentDays stored = unpackDays(CONDTCP);
    for (int i = TIPOTCP == "Q" ? qMax(2, TOTPARCTCP) : TOTPARCTCP; i < kTypedInstalments; ++i)
        if (KTBCONDTCP[i] != 0 && KTBCONDTCP[i] != stored[i])
            return refuse(
                TOTPARCTCP,
                QString("FOI INFORMADA A CONDIÇÃO DE PAGAMENTO No. %1, MAS O NÚMERO DE PAGAMENTOS É %2.")
                    .arg(i + 1)
                    .arg(TOTPARCTCP));
    return true;
}

bool TmanFATURTCP::checkLiteral() {
    if (!isLiteralADate()) return true;
    const QString given = "FOI INFORMADA UMA DATA FIXA DE VECTO (" + LIT_NFTCP + ") ";
    if (TIPOTCP != "F")
        return refuse(
            LIT_NFTCP,
            given +
                "PARA UMA CONDIÇÃO QUE IRÁ GERAR AUTOMATICAMENTE UM VENCIMENTO. NÃO PODE. SOMENTE PODERÁ SER INFORMADO UM VENCIMENTO PARA A CONDIÇÃO DE \"DATA FIXA\".");
    return KTBCONDTCP[0] == 0 ||
           refuse(
               LIT_NFTCP,
               given +
                   "PARA UMA SITUAÇÃO QUE IRÁ GERAR AUTOMATICAMENTE UM VENCIMENTO. NÃO PODE. SOMENTE PODERÁ SER INFORMADO UM LITERAL PARA O 1o. VENCIMENTO.");
}

// Of several faulty instalments the last one is named, here and for the days of the month.
bool TmanFATURTCP::checkDayCounts() {
    const InstalmentDays& days = KTBCONDTCP;
    if (TOTPARCTCP == 1) return true;
    if (std::count(days.begin(), days.begin() + TOTPARCTCP, 0) == TOTPARCTCP)
        return refuse(
            days[0],
            "NÃO FOI INFORMADA NENHUMA CONDIÇÃO DE PAGAMENTO. QUANDO INFORMADO MAIS DE UMA PARCELA PRECISA PELO MENOS UMA CONDIÇÃO.");
    if (days[0] == 0 && days[1] == 0)
        return refuse(
            days[0],
            "QUANDO INFORMADO MAIS DE UMA PARCELA PRECISA PELO MENOS A PRIMEIRA OU A SEGUNDA CONDIÇÃO DE PAGAMENTO.");
    const auto line = [&days](int i) {
        return QString("\r\nCondição de pagamento No. %1: ").arg(i + 1) +
               (days[i] ? QString("%1 dias").arg(days[i]) : QString(" não informada"));
    };
    for (int i = TOTPARCTCP - 1; i > 0; --i) {
        if (days[i] == 0) continue;
        if (days[i] < days[i - 1])
            return refuse(days[i], "No. DIAS DA CONDIÇÃO DE PAGAMENTO NÃO PODE SER MENOR QUE A ANTERIOR." +
                                       line(i - 1) + line(i));
        if (i > 1 && days[i - 1] == 0)
            return refuse(days[i - 1], "No. DIAS DA CONDIÇÃO DE PAGAMENTO ANTERIOR NÃO FOI INFORMADA." +
                                           line(i - 1) + line(i));
    }
    return true;
}

bool TmanFATURTCP::checkFixedDate() {
    const bool hasLiteral = !TznOBRVCL::ISSTREMPTY(LIT_NFTCP);
    if (KTBCONDTCP[0] != 0 && hasLiteral)
        return refuse(
            LIT_NFTCP,
            "FOI INFORMADA UMA DATA FIXA E UMA CONDIÇÃO DE PAGAMENTO. DEVERÁ SER SER APENAS UM DELES.");
    if (KTBCONDTCP[0] != 0) return checkDaysOfMonth();
    if (!hasLiteral)
        return refuse(LIT_NFTCP,
                      "NÃO FOI INFORMADA A DATA FIXA OU A CONDIÇÃO DE PAGAMENTO PARA TIPO DATA FIXA.");
    return isLiteralADate() ||
           refuse(LIT_NFTCP, "DATA FIXA DE VENCIMENTO INVÁLIDA PARA TIPO DE CONDIÇÃO DATA FIXA.");
}

bool TmanFATURTCP::checkDaysOfMonth() {
    if (isLiteralADate())
        return refuse(
            LIT_NFTCP,
            "FOI INFORMADA A DATA FIXA DE VECTO PARA CONDIÇÃO DATA FIXA COM MAIS DE UMA PARCELA. NÃO PODE.");
    const QString subject = "DIA DE VENCIMENTO DA CONDIÇÃO DE PAGAMENTO COM DATA FIXA ";
    for (int i = TOTPARCTCP - 1; i >= 0; --i) {
        const int& day = KTBCONDTCP[i];
        const QString which = QString("\r\nCondição de pagamento No. %1").arg(i + 1);
        // Those without a field repeat the day before them.
        if (day == 0 && i < kTypedInstalments) return refuse(day, subject + "NÃO PODE SER ZERO." + which);
        if (day < 0 || day > 31)
            return refuse(day, subject + "TEM QUE ESTAR NO INTERVALO DE 01 A 31." + which +
                                   QString(" - Dia informado: %1").arg(day));
    }
    return true;
}

bool TmanFATURTCP::checkShares() {
    // Those that have no field go on as the five before them began.
    const bool goOn = TOTPARCTCP > kTypedInstalments && KTBPERCONTCP[kTypedInstalments - 1] != 0;
    const InstalmentShares shares = goOn ? continuedShares(KTBPERCONTCP) : KTBPERCONTCP;
    const auto first = shares.begin(), end = first + TOTPARCTCP;
    if (std::all_of(first, end, [](double share) { return share == 0; })) return true;
    const double sum = FLOAT_ROUND(std::accumulate(first, end, 0.0), 2);
    if (sum != 100) {
        const int decimals = sum == std::floor(sum) ? 0 : 2;  // 99.99 must not read as 100
        return refuse(KTBPERCONTCP[0], "TOTAL DOS % PARA PARCELAMENTO NÃO BATEM COM 100%.\r\nInformado: " +
                                           TznOBRVCL::FLOATtoSTR_ESPACOS(sum, 0, decimals) + "%");
    }
    const auto missing = std::find_if(first, end, [](double share) { return share <= 0; });
    return missing == end ||
           refuse(
               KTBPERCONTCP[size_t(missing - first)],
               "TEM CONDIÇÃO DE PAGAMENTO SEM O RESPECTIVO % PARA PARCELAMENTO.\r\nTODAS AS CONDIÇÕES DEVERÃO TER ESSA INFORMAÇÃO.");
}

class TFRMFATURTCPINCALT : public RegisterForm {
  public:
    TFRMFATURTCPINCALT(TmanFATURTCP& condition, TfmINCALT mode) : RegisterForm(condition, mode) {
        Panel page = body();
        page.row("Condição", field(condition.CODIGOTCP));
        page.row("Descrição da Condição", field(condition.NOMETCP));
        CodeChoice kinds{{"D", "Dias"}, {"S", "Semana"}, {"Q", "Quinzena"}, {"M", "Mês"}, {"F", "Data fixa"}};
        kinds.textOf = [](const QString& code) { return FATURTCP_TRTIPOTCP.textOf(code); };
        RadioGroup& kind = choice(condition.TIPOTCP, "Tipo da Condição ", kinds);
        RadioGroup& weekday = choice(condition.DIASEMTCP, "Dia fechamento semana", weekdays());
        page.add(kind);
        page.add(weekday);
        addInstalments(page.group("Número de pagamentos"), condition);
        page.row("Literal 1o. Vecto / Data fixa", field(condition.LIT_NFTCP));
        page.row("Meio de Pagamento", means(condition.MEIOPAGTCP));
        RadioGroup& indicator = choice(condition.INFOPAGTCP, "Forma de pagamento",
                                       indicators(condition.INFOPAGTCP), "RADINFOPAGTCP");
        page.add(indicator);
        if (isNew()) proposeIndicator(indicator, kind);
        page.add(field(condition.ISABREFATUTCP, "Abre faturamento para alteração ?", "CHKABREFATUTCP"));

        weekday.setEnabled(condition.TIPOTCP == "S");
        connect(&kind, &RadioGroup::indexChanged, &weekday, [&weekday](int place) {
            weekday.setEnabled(FATURTCP_TRTIPOTCP(trgerNUMERICOtoCODIGO, {}, place) == "S");
        });
    }

  private:
    static CodeChoice weekdays() {
        CodeChoice days(TznADM::ADM_TRDIASEMTCP);
        days.captions.replaceInStrings(" feira", "");
        days.textOf = {};
        return days;
    }

    // An older condition may have none of them, which counts as the last one. It keeps what it has while that
    // one is chosen.
    CodeChoice indicators(const QString& stored) const {
        CodeChoice codes{
            {"V", "0 - Pagamento a Vista"}, {"P", "1 - Pagamento a Prazo"}, {"N", "Sem Pagamento"}};
        codes.textOf = [](const QString& code) {
            return TRINFOPAGxxx(trinfopagCODIGOZUNOtoTEXTOCOMPLETO, code).toString();
        };
        if (isDisplay()) return codes;
        codes.placeOf = [](const QString& code) {
            return TRINFOPAGxxx(trinfopagCODIGOtoNUMERICO, code).toInt();
        };
        codes.codeAt = [placeOf = codes.placeOf, stored](int place) {
            return place == placeOf(stored) ? stored
                                            : TRINFOPAGxxx(trinfopagNUMERICOtoCODIGO, {}, place).toString();
        };
        return codes;
    }

    // With days, a fixed date, or from the end of a week or month on it is paid on term, until the user chooses
    // otherwise.
    void proposeIndicator(RadioGroup& indicator, RadioGroup& kind) {
        const auto propose = [this, &indicator, &kind] {
            const bool isOnTerm =
                kind.index() != 0 ||
                std::ranges::any_of(m_days, [](const TZNGETINTEGER* day) { return day->ASINTEGER() != 0; });
            if (indicator.index() == m_proposed) indicator.setIndex(isOnTerm);
            m_proposed = isOnTerm;
        };
        connect(&kind, &RadioGroup::indexChanged, &indicator, propose);
        for (const TZNGETINTEGER* day : std::as_const(m_days))
            connect(day, &QLineEdit::textChanged, &indicator, propose);
    }

    QWidget& means(QString& code) {
        if (isDisplay())
            return adopt(*new QLabel(TRMEIOPAGxxx(trmeiopagCODIGOZUNOtoTEXTOCOMPLETO, code).toString()),
                         "LBLMEIOPAGTCP");
        ChoiceBox& box = adopt(*new ChoiceBox, "CMBMEIOPAGTCP");
        bind(
            box, code, [&] { PREPARA_COMBOBOXdaFORMAdoPAGTO(box, code); },
            [&] { code = TRMEIOPAGxxx(trmeiopagNUMERICOtoCODIGOZUNO, {}, box.currentIndex()).toString(); });
        return box;
    }

    void addInstalments(Panel group, TmanFATURTCP& condition) {
        const auto day = [&](int i) -> QWidget& {
            m_days << new TZNGETINTEGER(3);
            return cell(*m_days.last(), "TXTCONDTCP", i, condition.KTBCONDTCP[i]);
        };
        const auto share = [&](int i) -> QWidget& {
            return cell(*new TZNGETFLOAT(3, 2), "TXTPERCONTCP", i, condition.KTBPERCONTCP[i]);
        };
        group.row("Parcelas", field(condition.TOTPARCTCP), "[ máximo 24 parcelas ]");
        group.headings("", "1a.", "2a.", "3a.", "4a.", "5a.");
        group.cells("Condições de pagamento (em dias)", day(0), day(1), day(2), day(3), day(4));
        group.cells("% para parcelamento", share(0), share(1), share(2), share(3), share(4));
    }

    template <class Value>
    QWidget& cell(QLineEdit& edit, const char* prefix, int i, Value& value) {
        adopt(edit, prefix + QByteArray::number(i + 1)).setReadOnly(isDisplay());
        bind(edit, value);
        return edit;
    }

    QList<TZNGETINTEGER*> m_days;
    int m_proposed = 0;  // the place of the indicator that follows from the days
};

Register::Use use(Table& table, const char* column, const char* where, const char* record,
                  const QString& condition = {}) {
    return {table,
            {column},
            QString(where) +
                " com a condição de pagamento solicitada ainda cadastrada. NÃO PODE SER EXCLUÍDA.\r\n" +
                record,
            condition};
}

void printCondition(TznPRINT& print) {
    print.LINHA(2)
        .COLUNA(0, terms.text("CODIGOTCP"), 3)
        .COLUNA(2, terms.text("NOMETCP"), 40)
        .COLUNA(1, terms.text("LIT_NFTCP"), 10)
        .COLUNA(2, FATURTCP_TRTIPOTCP.textOf(terms.text("TIPOTCP")))
        .COLUNA(1, terms.text("FORMAPGTCP"), 1)
        .COLUNA(5, terms.text("INFPAGTCP"), 2)
        .COLUNA(5, terms.number("TOTPARCTCP"), "99")
        .COLUNA(5, daysInShort(terms.text("CONDTCP")), 15)
        .COLUNA(2, TRSIMNAO(ABREFLAG(flg01ABREFATUTCP), sdaSEM_CODIGO, trsnASSUME_NAO));
}

}  // namespace

const Register FATURTCP{
    .table = terms,
    .nameColumn = "NOMETCP",
    .notInformed = "CONDIÇÃO DE PAGAMENTO NÃO FOI INFORMADA.",
    .notFound = "CONDIÇÃO DE PAGAMENTO INEXISTENTE NA TABELA DE CONDIÇÕES DE PAGAMENTOS: %1",
    .alreadyExists = "INCLUSÃO DE CONDIÇÃO JÁ EXISTENTE NA TABELA DE CONDIÇÕES DE PAGAMENTOS.",
    .right = 5,
    .form = openRegisterForm<TmanFATURTCP, TFRMFATURTCPINCALT>,
    .columns = {{"Condição", "CODIGOTCP", 85},
                {"Tipo", "TIPOTCP", 55},
                {"Descrição da Condição", "NOMETCP", 350}},
    .criteria = {{"Condição de Pagamento", "CODIGOTCP"},
                 {"Descrição da Condição", "NOMETCP"},
                 {"Literal 1o. Vecto/Data fixa", "LIT_NFTCP"},
                 {"Tipo da Condição [D,S,Q,M,F]", "TIPOTCP"}},
    .usedBy = {use(DMCONTAS.TBCONTACLI, "CODTCPCLI", "Cadastro de Clientes",
                   "Código do cliente: {CODIGOCLI}"),
               use(DMCONTAS.TBCONTASER, "CODTCPSER", "Arquivo de Serviços por Cliente",
                   "Cliente/Servico: {CODCLICON}/{CODSERCON}"),
               use(DMFATURA.TBFATURCTV, "CODTCPCTV", "Cadastro de Cotações de Vendas",
                   "No. da Cotação de Venda: {NUMCOTCTV}", "SITUACTV = 'A'"),
               use(DMFATURA.TBFATURPED, "CODTCPPED", "Cadastro de Pedidos de Vendas",
                   "No. Pedido de Venda: {NUMEROPED}", "SITUAPED = 'N'"),
               use(DMESTOQUE.TBESTOQpdc, "CODTCPPDC", "Cadastro de Pedidos de Compras",
                   "No. Pedido de Compra: {NUMEROPDC}", "SITUAPDC = 'A'")},
    .deletionQuestion = "Confirma EXCLUSÃO da Condição de Pagamento ? ",
    .deletionLog = "Condição: {CODIGOTCP}",
    .listing =
        {.title = "TABELA DE CONDIÇÕES DE PAGAMENTOS",
         .width = 113,
         .explanation = {"   Esta função irá emitir uma listagem contendo todas as condições",
                         "de pagamentos que já foram informados até o momento ao sistema, contendo",
                         "as informações de código, descrição, tipo da condição e demais dados a",
                         "ela relacionados."},
         .headings =
             {"                                              Literal/    Tipo  da    Dados Pagto  No. de   Condições",
              "Código/Descrição da Condição                  Data Fixa   Condição     Inf. Forma  Pagtos   Pagamento       Abre?",
              "---  -----------------------                  ---------   --------     ---- -----  ------   ---------       -----"},
         .record = printCondition,
         .totalColumn = 40,
         .total = "Total de Condições listadas: "},
};
