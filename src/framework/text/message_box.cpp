#include <QEventLoop>
#include <QMessageBox>
#include <QTimer>

#include "framework/text/conversions.h"

namespace TznOBRVCL {

void SIS_CONTADORdeTEMPO(int milliseconds) {
    QEventLoop wait;
    QTimer::singleShot(milliseconds, &wait, &QEventLoop::quit);
    wait.exec(QEventLoop::ExcludeUserInputEvents);
}

void SIS_BEEP(TsomOPCOES) {}

void MENSAGEM(const QString& text, TsomOPCOES sound, const QString& caption) {
    const bool isError = sound == somERRO;
    const QString title = !caption.isEmpty() ? caption : isError ? "Atenção..." : "Aviso...";
    QMessageBox(isError ? QMessageBox::Warning : QMessageBox::Information, title, text, QMessageBox::Ok)
        .exec();
}

}  // namespace TznOBRVCL
