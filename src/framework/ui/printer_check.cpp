#include "framework/ui/printer_check.h"

#include <QTime>

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "platform/pages/page_output.h"
#include "platform/ui/form.h"

static constexpr const char* KNOMESdeMATRICIAIS[] = {"LX-300",  "LX-810",  "FX-880",  "FX-890",  "FX-1170",
                                                     "FX-2170", "LQ-1170", "LQ-2170", "OKIDATA", "MATRICIAL"};

static bool isDotMatrix(const QString& name) {
    return std::any_of(std::begin(KNOMESdeMATRICIAIS), std::end(KNOMESdeMATRICIAIS),
                       [&](const char* model) { return name.contains(model); });
}

namespace {

// Which printer the documents go to. Whoever wants copies or both sides of the paper says so where a document is
// printed from its preview: here it would be forgotten.
struct TFRMSETUPIMPRESSORA : Form {
    TFRMSETUPIMPRESSORA() {
        setWindowTitle("Setup da Impressora");
        const QStringList printers = installedPrinters();
        LBXIMPRESSORAS.setLines(printers);
        LBXIMPRESSORAS.setCurrentRow(std::max(int(printers.indexOf(defaultPrinter())), 0));
        connect(&LBXIMPRESSORAS, &QListWidget::itemDoubleClicked, &BTNOK, &QPushButton::click);
        body().add(LBXIMPRESSORAS);
        setEnterButton(BTNOK);
    }
    CONTROL(ListBox, LBXIMPRESSORAS, 50, 8);
};

}  // namespace

QString IDENTIFICA_IMPRESSORA_PADRAO(const QStringList& installed, const QString& chosen) {
    if (installed.isEmpty()) return "Impressora: Nenhuma disponível";
    const qsizetype place = installed.indexOf(chosen);
    if (place < 0) return "Impressora: Não tem impressora Padrão";
    return QString("Impressora Padrão: %1 (%2a. de %3): %4")
        .arg(chosen)
        .arg(place + 1)
        .arg(installed.size())
        .arg(isDotMatrix(chosen) ? "Matricial" : "Gráfica");
}

QString IDENTIFICA_IMPRESSORA_PADRAO() {
    REGISTRA("=1=>IDENTIFICA_IMPRESSORA_PADRAO");
    return IDENTIFICA_IMPRESSORA_PADRAO(installedPrinters(), defaultPrinter());
}

bool VERIFICAseIMPRESSORAehMATRICIAL() {
    return isDotMatrix(defaultPrinter());
}

bool VERIFICAsePRINTEROK() {
    REGISTRA("VERIFICAsePRINTEROK: " + QTime::currentTime().toString("hh:mm:ss"));
    const QStringList printers = installedPrinters();
    if (printers.contains(defaultPrinter())) return true;
    const QString refusal = "\r\nNão pode portanto solicitar a emissão de um relatório.";
    if (printers.isEmpty())
        TznOBRVCL::MENSAGEM("Este equipamento não tem nenhuma impressora configurada para uso." + refusal,
                            somERRO, "Nenhuma impressora disponível.");
    else
        TznOBRVCL::MENSAGEM(
            "Este equipamento não tem nenhuma impressora definida como padrão.\r\nImpressoras disponíveis: " +
                QString::number(printers.size()) + refusal,
            somERRO, "Não tem impressora Padrão.");
    return false;
}

void SETUPdaIMPRESSORA() {
    REGISTRA("=1=>SETUPdaIMPRESSORA");
    if (installedPrinters().isEmpty()) {
        TznOBRVCL::MENSAGEM(
            "O SETUP DE IMPRESSORAS DO WINDOWS NÃO ESTÁ DISPONÍVEL PARA USO.\r\n"
            "Total de impressoras Instaladas: 0\r\n\r\n"
            "Acesse a Configuração de Impressoras do seu micro e verifique se tem alguma impressora instalada. Tendo, verifique se a impressora que está configurada como padrão se está realmente disponível.\r\n"
            "Não sendo possível encontrar o problema, teste reiniciar o computador.",
            somERRO);
        return;
    }
    TFRMSETUPIMPRESSORA form;
    if (form.exec()) setDefaultPrinter(form.LBXIMPRESSORAS.currentItem()->text());
}
