#include "reports_commercial/analysis/diagram_series.h"

#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "platform/ui/style.h"
#include "reports_commercial/analysis/diagram_window.h"

TgrfGRAFICOS::TgrfGRAFICOS(int seriesCount) : m_series{{{}, colors::Blue, {}}, {{}, colors::Red, {}}} {
    m_series.resize(seriesCount);
}

void TgrfGRAFICOS::ATUALIZA_TITULOdaSERIE(TnumserieTRATADA series, const QString& title) {
    m_series[series].title = title;
}

void TgrfGRAFICOS::MONTA_SERIES(TnumserieTRATADA series, const QString& key, double value) {
    const bool isDay = KTIPOdaSERIE == tipserDATA;
    const bool isEmpty = (isDay ? key.left(2) : key).trimmed().isEmpty();
    const QString label = isEmpty ? "--" : isDay ? key.mid(3) : key;
    Point& point = m_points[isDay && !isEmpty ? label.mid(3) + label.left(2) : label];
    point.label = label;
    point.totals[series] = FLOAT_ROUND(point.totals[series] + value, 2);
}

Diagram TgrfGRAFICOS::CARREGA_SERIES() const {
    QList<Point> points;
    for (const auto& entry : m_points) points << entry.second;
    if (KTIPOdeORDENACAO == tipoordCRESCENTEdeVALOR)
        std::ranges::stable_sort(points, std::greater(), [](const Point& point) { return point.totals[0]; });
    if (KLIMITECOLUNAS > 0) points = points.mid(0, KLIMITECOLUNAS);
    const bool isInThousands = KVALORLIMITE != 0 && std::ranges::any_of(points, [this](const Point& point) {
                                   return std::ranges::max(point.totals) > KVALORLIMITE;
                               });
    Diagram diagram{.labels = {}, .series = m_series};
    for (const Point& point : points) diagram.labels << point.label;
    for (qsizetype place = 0; place < diagram.series.size(); ++place) {
        DiagramSeries& series = diagram.series[place];
        if (isInThousands) series.title += " (em milhares)";
        for (const Point& point : points) series.values << point.totals[place] / (isInThousands ? 1000 : 1);
    }
    return diagram;
}

void TgrfGRAFICOS::APRESENTA_GRAFICO() const {
    REGISTRA("APRESENTA_GRAFICO");
    if (m_points.empty())
        APRESENTA_KMENS("NÃO EXISTE NENHUMA SÉRIE DISPONÍVEL PARA A APRESENTAÇÃO DO GRÁFICO.");
    else
        showDiagramWindow(KFORMTITULO, CARREGA_SERIES());
}
