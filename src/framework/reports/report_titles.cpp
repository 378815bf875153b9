#include "framework/reports/report_titles.h"

#include <QTime>

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/ranges.h"

using namespace TznOBRVCL;

// Column headings

static constexpr int KMAXIMOdeLINHASdeCABECALHO = 5;

void ReportTitles::ADDCAB(const QString& line) {
    if (KTBCABEC.size() < KMAXIMOdeLINHASdeCABECALHO) {
        KTBCABEC += line;
        return;
    }
    MENSAGEM(
        "ATENÇÃO: ESTOUROU A QUANTIDADE DISPONÍVEL PARA LINHAS DE CABEÇALHOS DO RELATÓRIO.\r\n"
        "ADDCAB - RELATÓRIO: " +
            KTITULO_PRINCIPAL,
        somERRO);
}

void ReportTitles::COMPLEMENTA_TBCABEC(int line, const QString& text) {
    if (line < 1 || line > KMAXIMOdeLINHASdeCABECALHO) return;
    while (KTBCABEC.size() < line) KTBCABEC += QString();
    KTBCABEC[line - 1] += text;
}

// Left title

bool ReportTitles::VERIFICAseTITESQestaVAZIO() const {
    return ISSTRSPACE(KTITULOdaESQUERDA);
}

void ReportTitles::append(const QString& piece) {
    if (VERIFICAseTITESQestaVAZIO())
        KTITULOdaESQUERDA = piece;
    else
        KTITULOdaESQUERDA += " - " + piece;
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& text) {
    if (ISSTRSPACE(text)) return;
    // A caption that waits for its value.
    if (KTITULOdaESQUERDA.endsWith(": "))
        KTITULOdaESQUERDA += text;
    else
        append(text);
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, const QString& text) {
    if (!ISSTRSPACE(text)) append(caption + ": " + text);
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, const QString& initial, const QString& final) {
    TITESQ_MONTA_GERAL(caption, rangeInWords(initial, final));
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, int number) {
    TITESQ_MONTA_GERAL(caption, rangeInWords(number, number));
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, int initial, int final) {
    TITESQ_MONTA_GERAL(caption, rangeInWords(initial, final));
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, int decimals, double initial, double final) {
    TITESQ_MONTA_GERAL(caption, rangeInWords(initial, final, decimals));
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, const QDate& date) {
    if (date != KDATAINICIALdoSECULO && date != KDATAFINALdoSECULO)
        TITESQ_MONTA_GERAL(caption, DtoBRANCO(date));
}

void ReportTitles::TITESQ_MONTA_GERAL(const QString& caption, const QDate& initial, const QDate& final) {
    TITESQ_MONTA_GERAL(caption, rangeInWords(initial, final));
}

void ReportTitles::TITESQ_MONTA_COLABORADOR(const QString& caption, const QString& initial,
                                            const QString& final) {
    if (initial != final || ISSTRSPACE(initial)) return TITESQ_MONTA_GERAL(caption, initial, final);
    Table& salesmen = DMFATURA.TBFATURVEN;
    const OpenTables opened(salesmen);
    QString name;
    if (salesmen.isOpen()) {
        const Position position(salesmen);
        salesmen.setTag("FATURVEN");
        if (salesmen.seek(initial)) name = salesmen.text("NOMEVEN");
    }
    TITESQ_MONTA_GERAL(caption + ": " + initial + " - " +
                       (name.isEmpty() ? "NÃO LOCALIZADO NO CADASTTRO" : name));
}

void ReportTitles::TITESQ_MONTA_SITUACAO(bool chosen, const QString& situation) {
    if (!chosen || situation.isEmpty() || m_hasAllSituations) return;
    if (m_hasSituations) {
        KTITULOdaESQUERDA += ", " + situation;
        return;
    }
    append("Situação: " + situation);
    m_hasSituations = true;
    m_hasAllSituations = situation == "Todas";
}

void ReportTitles::TITESQ_HORA() {
    append("Hora: " + QTime::currentTime().toString("hh:mm:ss"));
}

void ReportTitles::TITESQ_DATA_HORA(bool wanted) {
    if (!wanted) return;
    append("Data: " + DTOC(znGERAL.DATADIA));
    TITESQ_HORA();
}
