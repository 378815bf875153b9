// Adds up values by month or by code into the one or two series of a diagram, and shows it.
#pragma once

#include <array>
#include <map>

#include "reports_commercial/analysis/diagram.h"

enum TnumserieTRATADA { numseriePRIMEIRA, numserieSEGUNDA };
// By value: the largest total of the first series comes first.
enum class TtipoordGRAFICO { tipoordCRESCENTEdeVALOR, tipoordCAMPO_CHAVE };
using enum TtipoordGRAFICO;
enum class TtipserSERIE { tipserDATA, tipserSTRING };
using enum TtipserSERIE;

class TgrfGRAFICOS {
  public:
    explicit TgrfGRAFICOS(int seriesCount);

    void ATUALIZA_TITULOdaSERIE(TnumserieTRATADA series, const QString& title);
    // The key is a code, or a day "dd/mm/yyyy" that stands for its month.
    void MONTA_SERIES(TnumserieTRATADA series, const QString& key, double value);

    Diagram CARREGA_SERIES() const;
    // Opens the window; without a point it tells the user so.
    void APRESENTA_GRAFICO() const;

    TtipoordGRAFICO KTIPOdeORDENACAO = tipoordCAMPO_CHAVE;
    double KVALORLIMITE = 0;  // with a point above it, all are shown in thousands; 0: never
    QString KFORMTITULO;
    TtipserSERIE KTIPOdaSERIE = tipserDATA;
    int KLIMITECOLUNAS = 0;  // the most points; 0: all

  private:
    struct Point {
        QString label;
        std::array<double, 2> totals{};
    };
    std::map<QString, Point> m_points;
    QList<DiagramSeries> m_series;
};
