#include "finance/commitments/commitment_party.h"

#include "company/tax_data.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/monthly_totals.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "parties/customers.h"
#include "parties/suppliers.h"

namespace {

Table& totals = DMCONTAS.TBCONTAATL;

// The party of a commitment, found without moving his table for anybody else.
class Party {
  public:
    Party(const QString& type, const QString& code)
        : m_isCustomer(type == u"R"),
          m_register(m_isCustomer ? CONTACLI : CONTAFOR),
          m_position(m_register.table),
          m_code(code),
          m_exists(m_register.seek({code})) {}

    bool addToBalance(int count, double reais, double currency) const {
        if (!m_exists) return true;
        Table& table = m_register.table;
        if (!LOCK_REG(table)) return false;
        const auto add = [&](const char* name, double value) {
            table.set(column(name), FLOAT_ROUND(table.number(column(name)) + value, 2));
        };
        add("QTDCOMA", count);
        add("TOTALCZ", reais);
        add("TOTALMO", FLOAT_ROUND(currency, 2));
        table.post();
        return true;
    }

    // The average starts again when one of its columns is full.
    bool countDelay(int days) const {
        if (!m_exists) return true;
        Table& table = m_register.table;
        if (!LOCK_REG(table)) return false;
        const int total = table.integer("MEDIATOT") + days, count = table.integer("MEDIACOM") + 1;
        const bool isFull = total > 99999 || count > 999 || total > 999 * count;
        table.set("MEDIATOT", isFull ? 0 : total);
        table.set("MEDIACOM", isFull ? 0 : count);
        table.set("MEDIAATR", isFull ? 0 : FLOAT_ROUND(double(total) / count, 0));
        table.post();
        return true;
    }

    bool noteNegotiation(const QDate& day, double value) const {
        Table& table = m_register.table;
        if (!m_exists || !m_isCustomer || day <= table.date("ULTNEGDAT")) return true;
        if (!LOCK_REG(table)) return false;
        table.set("ULTNEGDAT", day);
        table.set("ULTNEGVAL", value);
        table.post();
        return true;
    }

    // Nothing is ever withheld from him, so his months are not counted.
    bool isExempt() const {
        if (!m_exists) return false;
        const auto areAllSet = [](auto... flags) { return ((ABREFLAG(flags) == u"S") && ...); };
        if (!m_isCustomer) return areAllSet(flg10PFORISERECPIS, flg11PFORISERECFIN, flg12PFORISERECCSO);
        return TzncnpjieTRATA::CGC_QUAL_CONTEUDO(document()) == cnpjcpfCPF ||
               areAllSet(flg01PCLIISERECPIS, flg02PCLIISERECFIN, flg05PCLIISERECCSO);
    }

    // A commitment counts in the month in which it was paid, or else in that in which this is expected.
    PartyMonth month(const QDate& settled, const QDate& expected) const {
        return {MONTA_CHAVE_CLIFOR(m_code, document()), m_isCustomer ? "C" : "F", m_code,
                settled.isNull() ? expected : settled};
    }

  private:
    QString column(const char* name) const { return QString(name) + (m_isCustomer ? "CLI" : "FOR"); }
    QString document() const { return m_exists ? m_register.table.text(column("CGC")) : QString(); }

    const bool m_isCustomer;
    const Register& m_register;
    const Position m_position;
    const QString m_code;
    const bool m_exists;
};

// Of all parties whose CNPJ has the same root. His record stands for the months that they share.
QString firstOfCompany(const Register& parties, const QString& code) {
    const QString codeColumn = parties.keyColumns().first(), document = "CGC" + codeColumn.right(3);
    const auto party = cursorByKey(parties.table), first = cursorBy(parties.table, parties.name() + "2");
    const QString number = party->seek(code) ? MONTA_CHAVE_CLIFOR({}, party->text(document)) : QString();
    return !number.isEmpty() && first->seekPrefix(number.left(kRootOfCnpj)) ? first->text(codeColumn) : code;
}

bool isSameMonth(const QDate& one, const QDate& other) {
    return one.year() == other.year() && one.month() == other.month();
}

bool CONTAATL_ATUALIZA_VALORES_COMPROMISSOS(const Party& party, const Cursor& commitment, int sign) {
    // The base of CSLL stands for all three contributions.
    const double value = commitment.number("VALCONTCOM"), base = commitment.number("VALBASCSO");
    if ((value == 0 && base == 0) || party.isExempt()) return true;
    TinsFISCAIS taxes;
    if (!taxes.LE_DADOSFISCAIS()) return false;
    if (taxes.LIMRETPCC == 0) return true;

    const bool isSettled = !commitment.date("DATLIQCOM").isNull(), adds = sign > 0;
    const PartyMonth month = party.month(commitment.date("DATLIQCOM"), commitment.date("PRELIQCOM"));
    const Position position(totals);
    if (POSICIONAnoCLIENTEePERIODO(month, adds ? tpinfOBRIGATORIO : tpinfOPCIONAL) == MonthRecord::Missing)
        return !adds;
    if (!LOCK_REG(totals)) return false;
    const auto add = [&](const char* column, double amount) {
        totals.set(column, qMax(0.0, FLOAT_ROUND(totals.number(column) + sign * amount, 2)));
    };
    add(isSettled ? "BAIACUMES" : "CONACUMES", value);
    add(isSettled ? "BAIBASMES" : "CONBASMES", base);
    const char* latest = isSettled ? "DATULTPAG" : "DATULTPRE";
    if (adds && month.day > totals.date(latest)) totals.set(latest, month.day);
    totals.post();
    return true;
}

}  // namespace

const Register& CLIFOR_CADASTRO(const QString& type) {
    return type == u"P" || type == u"E" || type == u"F" ? CONTAFOR : CONTACLI;
}

bool CLIFOR_DBSEEK(const QString& type, const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    return type != u"N" && CLIFOR_CADASTRO(type).DBSEEK(code, option, mandatory);
}

QString CLIFOR_PESQNOME(const QString& type, const QString& code, TsdaGERAL output) {
    return type == u"N" ? INFORMAcodigoINEXISTENTE({}) : CLIFOR_CADASTRO(type).PESQNOME(code, output);
}

bool lockPartiesOfCommitments(const QString& type, QStringList codes) {
    const Register& parties = CLIFOR_CADASTRO(type);
    const Position position(parties.table);
    for (const QString& code : QStringList(codes)) codes << firstOfCompany(parties, code);
    codes.sort();
    codes.removeDuplicates();
    for (const QString& code : std::as_const(codes)) {
        if (parties.seekAndLock({code}) == Sought::Refused) return false;
        parties.table.post();
    }
    return true;
}

bool CALCULA_MEDIA_ATRASO_CLIFOR(const QString& type, const QString& code, const QDate& paid,
                                 const QDate& expected) {
    return paid <= expected || Party(type, code).countDelay(int(expected.daysTo(paid)));
}

bool ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(const Cursor& commitment, ToperaFUNCAO operation,
                                        const QDate& negotiated) {
    const QString type = commitment.text("TIPOCOMCOM"), code = commitment.text("CLIFORCOM");
    REGISTRA("ATUALIZA_SALDOdoCLIENTEouFORNECEDOR: " + type + "\\" + code);
    const Party party(type, code);
    const int sign = operation == operaSOMA ? 1 : -1;
    if (commitment.text("SITUACOM") == u"A" &&
        !party.addToBalance(sign, sign * commitment.number("VALLIQCZ"), sign * commitment.number("VALLIQMO")))
        return false;
    if (!negotiated.isNull() && !party.noteNegotiation(negotiated, commitment.number("VALLIQCZ")))
        return false;
    return CONTAATL_ATUALIZA_VALORES_COMPROMISSOS(party, commitment, sign);
}

double CONTAATL_APURA_BASE_CALCULO_PISFINCSOdoCONTAS(const TmanCONTACOM& commitment) {
    const Party party(commitment.TIPOCOMCOM, commitment.CLIFORCOM);
    TinsFISCAIS taxes;
    if (party.isExempt() || !taxes.LE_DADOSFISCAIS()) return 0;
    if (taxes.LIMRETPCC == 0) return commitment.campVALCONTCOM;

    const Position position(totals), stored(CONTACOM.table);
    double total = commitment.campVALCONTCOM, used = 0;
    const PartyMonth month = party.month(commitment.campDATLIQCOM, commitment.campPRELIQCOM);
    if (POSICIONAnoCLIENTEePERIODO(month, tpinfOPCIONAL) == MonthRecord::Found) {
        total += totals.number("CONACUMES") + totals.number("BAIACUMES");
        used = totals.number("CONBASMES") + totals.number("BAIBASMES");
    }
    const Table& former = CONTACOM.table;
    if (CONTACOM.seek({commitment.CLIFORCOM, commitment.REFECOM}) &&
        former.text("TIPOCOMCOM") == commitment.TIPOCOMCOM &&
        isSameMonth(party.month(former.date("DATLIQCOM"), former.date("PRELIQCOM")).day, month.day))
        total -= former.number("VALCONTCOM");  // it is counted already
    return FLOAT_ROUND(total, 2) > taxes.LIMRETPCC ? FLOAT_ROUND(total - used, 2) : 0;
}
