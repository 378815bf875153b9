#include "reports_commercial/analysis/abc_classification.h"

#include <algorithm>

#include "framework/text/numbers.h"

QString titleOf(AbcTotaliser totaliser) {
    constexpr const char* titles[] = {
        "Código do Cliente",    "Grupo de Clientes", "Atividade Econômica", "Vendedor", "Estado",
        "Código do Fornecedor", "Código de Área",    "Administradora"};
    return titles[int(totaliser)];
}

static int monthsBetween(QDate first, QDate last) {
    return (last.year() - first.year()) * 12 + last.month() - first.month();
}

int TCLASABCGERAL::KDIFMESES() const {
    return monthsBetween(KDATAREFINI, KDATAREFFIN) + 1;
}

QString TCLASABCGERAL::ABC_MANUT_KMENS() const {
    if (KDATAREFINI.isNull()) return "MÊS INICIAL NÃO INFORMADO.";
    if (KDIFMESES() > 12) return "PERÍODO SELECIONADO MAIOR QUE O PERMITIDO( 12 MESES ).";
    for (const auto& [rank, share] : {std::pair{'A', KPERCCLASSA}, {'B', KPERCCLASSB}, {'C', KPERCCLASSC}})
        if (share == 0) return QString("PORCENTAGEM DE CLASSIFICAÇÃO \"%1\" NÃO INFORMADO.").arg(rank);
    const int sum = KPERCCLASSA + KPERCCLASSB + KPERCCLASSC;
    if (sum > 100) return "TOTAL DA PORCENTAGEM MAIOR QUE O PERMITIDO( 100% )";
    if (sum < 100) return "TOTAL DA PORCENTAGEM MENOR QUE O PERMITIDO( 100% )";
    return {};
}

void TCLASABCGERAL::ATUALIZACAO_ARQUIVO_AUXILIAR(const QString& code, const QString& name, double value,
                                                 QDate day) {
    const QString key = code.isEmpty() ? "-----" : code;
    const qsizetype place = m_places.value(key, m_rows.size());
    if (place == m_rows.size()) {
        m_places.insert(key, place);
        m_rows << AbcRow{key, name, QList<double>(KDIFMESES())};
    }
    AbcRow& row = m_rows[place];
    row.months[monthsBetween(KDATAREFINI, day)] += value;
    row.TOTPEDPER += value;
    KTOTALVALORABC += value;
}

QList<AbcRow> TCLASABCGERAL::CALCULOdaMEDIA() const {
    QList<AbcRow> rows = m_rows;
    const double total = FLOAT_ROUND(KTOTALVALORABC, 2);
    for (AbcRow& row : rows) {
        row.TOTPEDPER = FLOAT_ROUND(row.TOTPEDPER, 2);
        row.PORCABC = total == 0 ? 0 : FLOAT_ROUND(row.TOTPEDPER * 100 / total, 2);
    }
    std::ranges::stable_sort(rows, std::greater(), &AbcRow::PORCABC);

    // The row that passes a limit opens the next class, and no class stays empty. Percentages that pass 100
    // by their rounding open none.
    const AbcRow* before = nullptr;
    for (AbcRow& row : rows) {
        row.accumulated = FLOAT_ROUND(row.PORCABC + (before ? before->accumulated : 0), 2);
        if (before) {
            const int limit = before->rank == 'A' ? KPERCCLASSA : KPERCCLASSA + KPERCCLASSB;
            const bool opensClass = before->rank != 'C' && row.accumulated > limit && row.accumulated <= 100;
            row.rank = char(before->rank + opensClass);
        }
        before = &row;
    }
    return rows;
}
