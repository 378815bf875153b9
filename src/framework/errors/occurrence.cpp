#include "framework/errors/occurrence.h"

#include "framework/codes/suite_codes.h"
#include "framework/errors/secrets.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"

// Longer lines don't fit into the printed report.
static constexpr int KLARGURA = 80;

QStringList PREPARA_TEXTOdaOCORRENCIA(const OCORRENCIA& occurrence) {
    QStringList lines{"Erro encontrado", "", "Classe do erro: " + occurrence.KCLASSEdoERRO};
    for (const QString& line : QString(occurrence.vtTEXTOdoERRO).remove('\r').split('\n')) {
        qsizetype start = 0;
        do lines << line.mid(start, KLARGURA);
        while ((start += KLARGURA) < line.size());
    }
    return lines;
}

static QStringList integrations() {
    return {"Integrações existentes nesta instalação: ",
            "   Ativo: " + BOLtoSTR(znGERAL.IS_I_ATIVO) + "   Cheque: " + BOLtoSTR(znGERAL.IS_I_CHEQUE) +
                "   Contas: " + BOLtoSTR(znGERAL.IS_I_CONTAS) +
                "   Contáabil: " + INTEGRACAOtoCODIGO(znGERAL.STR_I_CONTABIL),
            "   Recon: " + BOLtoSTR(znGERAL.IS_I_RECON) + "   Fatura: " + BOLtoSTR(znGERAL.IS_I_FATURA) +
                "   Livros: " + INTEGRACAOtoCODIGO(znGERAL.STR_I_LIVROS) +
                "   Estoque: " + BOLtoSTR(znGERAL.IS_I_ESTOQUE)};
}

static QStringList openTables() {
    QStringList lines;
    for (const DataModule* module : DataModule::all()) {
        for (const Table* table : module->tables()) {
            if (!table->isOpen()) continue;
            QString position;
            try {
                position = table->tag() + " - Registro(fisico): " + ARQ_REGISTROS(*table);
            } catch (const std::exception&) {
                position = " - Registro(fisico): não disponível";  // perhaps the very table that has failed
            }
            lines << table->path() + "/" + position;
        }
    }
    return lines;
}

// "USUACESSO(014": the right whose number follows is named.
static QString routineLine(const QString& text) {
    QString line = text;
    if (text.startsWith("USUACESSO")) {
        const int function = text.mid(11, 3).trimmed().toInt();
        if (function >= 1 && function <= KTOTALdeFUNCOES) line += " - " + NOME_FLAG_USUARIO(function);
    }
    if (line.startsWith("=1=>")) return line.mid(4);
    if (line.startsWith("=2=>")) return "   " + line.mid(4);
    return "     " + line;
}

static QStringList numbered(const QStringList& texts, QString (*format)(const QString&)) {
    QStringList lines;
    for (const QString& text : texts)
        lines << QString::number(lines.size() + 1) + ") " + format(semDADOS_SIGILOSOS(text));
    return lines;
}

static QStringList titled(const QString& title, const QStringList& lines) {
    return QStringList{"", title, QString(title.size(), '=')} + lines;
}

QStringList PREPARA_DETALHESdaOCORRENCIA(const OCORRENCIA& occurrence) {
    return QStringList{""} + integrations() +
           QStringList{"",
                       "Name do Último Form......: " + occurrence.KACTIVEFORMNAME,
                       "Caption do Último Form...: " + occurrence.KACTIVEFORMCAPTION,
                       "Último Controle utilizado: " + occurrence.KACTIVECONTROL,
                       "Versão inicial de troca..: " + znGERAL.KVERSAOINICIALdaTROCA,
                       "Primeira Versão com troca: " + znGERAL.KPRIMEIRAVERSAOcomTROCA} +
           titled("Arquivos em uso", openTables()) +
           titled("Lista de Chamadas", numbered(KTBERROLOG.newestFirst(), routineLine)) +
           titled("Lista Variáveis do processamento",
                  numbered(KTBVARIAVELLOG.newestFirst(), [](const QString& value) { return value; }));
}
