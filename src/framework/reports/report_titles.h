// What stands above the records on every page of a report: its titles and the headings of its columns.
#pragma once

#include <QDate>
#include <QStringList>
#include <concepts>

class ReportTitles {
  public:
    QString KTITULO_PRINCIPAL;  // centred
    QString KTITULOdaESQUERDA;  // which records and in what order: built by the TITESQ_ operations
    QString KTITULOdaDIREITA;   // "Data: " and the day the user works in

    // Column headings: one call for each line, at most five.
    void ADDCAB(const QString& line);
    void COMPLEMENTA_TBCABEC(int line, const QString& text);  // appends to a line, counted from 1
    void INICIALIZA_TBCABEC() { KTBCABEC.clear(); }
    QStringList KTBCABEC;

    // Left title. Each call appends a piece, after " - "; what the user has left open appends nothing.
    void TITESQ_INICIALIZA(const QString& text) { KTITULOdaESQUERDA = text; }
    bool VERIFICAseTITESQestaVAZIO() const;

    void TITESQ_MONTA_GERAL(const QString& text);
    void TITESQ_MONTA_GERAL(const QString& caption, const QString& text);
    void TITESQ_MONTA_GERAL(const QString& caption, const QString& initial, const QString& final);
    void TITESQ_MONTA_GERAL(const QString& caption, int number);
    void TITESQ_MONTA_GERAL(const QString& caption, int initial, int final);
    void TITESQ_MONTA_GERAL(const QString& caption, int decimals, double initial, double final);
    void TITESQ_MONTA_GERAL(const QString& caption, const QDate& date);
    void TITESQ_MONTA_GERAL(const QString& caption, const QDate& initial, const QDate& final);
    // "Caption: Sim" or "Caption: Não". Only for a true bool, which a literal text would become otherwise.
    template <std::same_as<bool> Flag>
    void TITESQ_MONTA_GERAL(const QString& caption, Flag flag) {
        TITESQ_MONTA_GERAL(caption, QString(flag ? "Sim" : "Não"));
    }
    template <std::same_as<bool> Flag>
    void TITESQ_MONTA_GERAL(const QString& textIfTrue, const QString& textIfFalse, Flag flag) {
        TITESQ_MONTA_GERAL(flag ? textIfTrue : textIfFalse);
    }

    // A range of salesmen; a single one with his name.
    void TITESQ_MONTA_COLABORADOR(const QString& caption, const QString& initial, const QString& final);
    // "Situação: Aberta, Vencida": one call for each situation that can be chosen. "Todas" ends the list.
    void TITESQ_MONTA_SITUACAO(bool chosen, const QString& situation);
    void TITESQ_HORA();
    void TITESQ_DATA_HORA(bool wanted);

  private:
    void append(const QString& piece);

    bool m_hasSituations = false, m_hasAllSituations = false;
};
