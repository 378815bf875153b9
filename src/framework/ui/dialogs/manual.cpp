#include "framework/ui/dialogs/manual.h"

#include <QTextBrowser>

#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"

namespace {

// Markdown from the program's own resources; wide pictures shrink to the page.
class Page : public QTextBrowser {
  public:
    QVariant loadResource(int type, const QUrl& name) override {
        constexpr int kWidth = 880;
        const QVariant found = QTextBrowser::loadResource(type, name);
        if (type != QTextDocument::ImageResource) return found;
        const QImage picture = QImage::fromData(found.toByteArray());
        return picture.width() > kWidth ? picture.scaledToWidth(kWidth, Qt::SmoothTransformation) : picture;
    }
};

// The first steps, which every program carries within itself.
class TFRMPRIMEIROSPASSOS : public Form {
  public:
    TFRMPRIMEIROSPASSOS() : Form(Close) {
        setWindowTitle("Manual do Sistema - Primeiros Passos");
        TXTMANUAL.setOpenExternalLinks(true);
        TXTMANUAL.setSource(QUrl("qrc:/docs/primeiros-passos.md"), QTextDocument::MarkdownResource);
        TXTMANUAL.setMinimumSize(960, 600);
        body().add(TXTMANUAL);
    }

  private:
    CONTROL(Page, TXTMANUAL);
};

}  // namespace

// Viewers refuse help files on the network, so they are read from a copy on this computer.
void OBR_ABRHLPWIN(ThelpQUALTEXTO manual) {
    const QString folder = znGERAL.KDIR_RAIZCOMDRIVE + "\\", local = prDIR_TEMPORARIO() + "\\";
    QStringList names{LEITURA_PARAMETRO("AJUDA", "MANUAL"), LEITURA_PARAMETRO("AJUDA", "GERAL")};
    if (manual == helpMANUALdoWINDOWS) names = QStringList(LEITURA_PARAMETRO("AJUDA", "WINDOWS"));
    if (manual == helpMANUALdoSISTEMA && !files::fileExists(folder + names.first())) {
        TFRMPRIMEIROSPASSOS().exec();
        return;
    }
    for (const QString& name : names) {
        if (!files::fileExists(folder + name)) {
            TznOBRVCL::MENSAGEM("ESTE MANUAL NÃO ESTÁ INSTALADO.\r\nArquivo procurado: " + folder + name,
                                somERRO);
            return;
        }
        if (!OBR_COPIAARQ(folder + name, local + name, msgCOM_MENSAGEM)) return;
    }
    SHELL_EXECUTA(local + names.first());
}
