#include "fiscal_files/redf/redf_file.h"

#include <limits>

#include "billing_tables/carriers.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "orders/texts/text_lines.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/ncm.h"

using namespace TznOBRVCL;

namespace {

constexpr qsizetype kLongestRecord = 350, kShortestReason = 21, kLongestDescription = 120;

QString amount(double value) {
    return TRANSF(value, "@T 999999999999.99");
}

QString shortAmount(double value) {
    return TRANSF(value, "@T 99999999999.99");
}

QString rate(double value) {
    return TRANSF(value, "@T 99.99");
}

QStringList emptyFields(int count) {
    return QStringList(count, QString());
}

QStringList recipient(const TmanCONTAAFI& party, const QString& city) {
    return {TzncnpjieTRATA::CGC_SEM_EDICAO(party.campCGCCPFAFI),
            party.campRAZSOCAFI,
            party.campENDEREAFI,
            party.campNUMENDAFI,
            party.campCOMPENDAFI,
            party.campBAIRROAFI,
            city,
            party.campESTADOAFI,
            SIS_CHRLIMPA(party.campCEPAFI, 0, chrCOMPLETO)};
}

QString descriptionWithCfop(const FiscalItem& item) {
    const QString cfop = item.cfop.isEmpty() ? "" : " (" + item.cfop.left(1) + item.cfop.mid(2, 3) + ")";
    return asRunningText(item.description).left(kLongestDescription - cfop.size()) + cfop;
}

}  // namespace

TdefmodAGRAVAR redfLayoutOf(const QString& species) {
    const QString model = fileModelOf(species);
    if (model == "01" || model == "55") return defmodMODELO_1;
    return model == "02" || model == "2D" || model == "04" ? defmodMODELO_2 : defmodMODELO_NAODEFINIDO;
}

// The writer must never cut a record: its last fields would be missing.
RedfFile::RedfFile(TdefmodAGRAVAR layout, const FiscalPeriod& period)
    : m_layout(layout), m_file(std::numeric_limits<int>::max(), tamREGVARIAVEL, frmarqUTF8) {
    write(10, {layout == defmodMODELO_1 ? "1,00" : "1.00", DMARQUIVOS.TBEMPREINS.text("CGCINS"),
               DTOC(period.first), DTOC(period.last)});
}

void RedfFile::write(int type, const QStringList& fields) {
    m_file.INICIALIZA_REG(QString::number(type) + '|');
    for (const QString& field : fields) m_file.MONTA_PIPE(field);
    m_file.INICIALIZA_REG(m_file.EXTRAI_REG().chopped(1));  // no separator follows the last field
    m_file.INCLUI_REG();
    ++m_counts[type];
}

void RedfFile::add(const FiscalDocument& document) {
    (document.isEntry() ? TOTENTRADAS : TOTSAIDAS) += document.total;
    if (m_layout == defmodMODELO_2) {
        GRAVA_20_MODELO2(document);
        GRAVA_21_ITENS(document);
        return;
    }
    GRAVA_20_MODELO1(document);
    if (document.isCancelled()) return;
    GRAVA_30_ITENS(document);
    GRAVA_40_TOTAIS(document);
    GRAVA_50_TRANSPORTE(document);
}

// Invoices

void RedfFile::GRAVA_20_MODELO1(const FiscalDocument& document) {
    const TmanCONTAAFI& party = document.party;
    const bool isAbroad = party.campESTADOAFI == "EX";
    const QStringList fields =
        QStringList{RECUPERA_NATUREZA_OPERACAO(document.cfop),
                    document.series == "D"    ? "1"
                    : document.series == "DU" ? "2"
                                              : "0",
                    document.number,
                    DTOC(document.day) + " 08:00:00",
                    "",
                    TznADM::ADM_TRTIPONFxxx(trtipntCODIGOZUNOtoCODIGOREDF, document.direction).toString(),
                    CONVERTE_CFOP4ou5toCFOP5ou4(document.CODFISORI()),
                    "",
                    ""} +
        recipient(party, isAbroad ? "EXTERIOR" : party.campCIDADEAFI) +
        QStringList{isAbroad ? "" : "BRASIL", "", SIS_CHRLIMPA(party.campINSCRAFI, 0, chrCOMPLETO)};
    if (!document.isCancelled()) return write(20, QStringList{"I", ""} + fields);

    // A long reason gives way to the other fields.
    const qsizetype room = kLongestRecord - ("20|C||" + fields.join('|')).size();
    const QString reason = document.cancellationReason.left(std::max(room, kShortestReason));
    write(20, QStringList{"C", reason.isEmpty() ? "NOTA FISCAL CANCELADA" : reason} + fields);
}

void RedfFile::GRAVA_30_ITENS(const FiscalDocument& document) {
    for (const FiscalItem& item : document.items)
        write(30, {item.code, descriptionWithCfop(item), CODIGOncmZUNOtoFISCAL(item.ncm), item.unit,
                   TRANSF(item.quantity, "@T 9999999.9999"), TRANSF(item.unitPrice, "@T 99999999999.9999"),
                   amount(item.value), item.cst, rate(item.icmsRate), rate(item.ipiRate), amount(item.ipi)});
}

void RedfFile::GRAVA_40_TOTAIS(const FiscalDocument& document) {
    write(40, {amount(document.icmsBase), amount(document.icms), amount(document.substitutionBase),
               amount(document.substitution), amount(document.goods), amount(document.freight),
               amount(document.insurance), amount(document.discount), amount(document.ipi),
               amount(document.otherExpenses), amount(document.total), amount(document.issBase),
               rate(document.issRate), amount(document.iss)});
}

void RedfFile::GRAVA_50_TRANSPORTE(const FiscalDocument& document) {
    write(50, QStringList{TRCODFRETxxx(trfreCODIGOZUNOtoREDF, document.freightMode).toString()} +
                  emptyFields(14));
}

// Notes for consumers

void RedfFile::GRAVA_20_MODELO2(const FiscalDocument& document) {
    const QString total = shortAmount(document.total);
    write(20, QStringList{document.series == "D"    ? "1"
                          : document.series == "DU" ? "3"
                                                    : "2",
                          "", document.number, DTOC(document.day), ""} +
                  recipient(document.party, document.party.campCIDADEAFI) +
                  QStringList{"", total, "0,00", "0,00", "0,00", "0,00", "", total, "", "", "2"} +
                  emptyFields(6) + QStringList{"2"} + emptyFields(3));
}

void RedfFile::GRAVA_21_ITENS(const FiscalDocument& document) {
    int place = 0;
    for (const FiscalItem& item : document.items)
        write(21, {QString::number(++place), item.code, IDENTIFICA_TIPO_RECEITA(document.CODFISORI()),
                   asRunningText(item.description).left(kLongestDescription), "",
                   TRANSF(item.quantity, "@T 99999999999.999"), shortAmount(item.unitPrice),
                   shortAmount(item.value)});
}

bool RedfFile::GRAVA_90_FINAL(const QString& path) {
    const auto figure = [](int records) { return INTtoSTR_ZEROS(records, 5); };
    write(90, QStringList{figure(count(20)), figure(count(21) + count(30)), figure(count(40))} +
                  (m_layout == defmodMODELO_1 ? QStringList{figure(count(50)), figure(0)}
                                              : QStringList{shortAmount(TOTENTRADAS + TOTSAIDAS)}));
    return m_file.GRAVA_ARQUIVO_EXTERNO(path, tipSEMFIMARQUIVO);
}
