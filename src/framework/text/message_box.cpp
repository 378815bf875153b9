#include <QApplication>
#include <QMessageBox>

#include "framework/text/conversions.h"

namespace TznOBRVCL {

void SIS_BEEP(TsomOPCOES) {
    QApplication::beep();
}

void MENSAGEM(const QString& text, TsomOPCOES sound, const QString& caption) {
    SIS_BEEP(sound);
    const bool isError = sound == somERRO;
    const QString title = !caption.isEmpty() ? caption : isError ? "Atenção..." : "Aviso...";
    QMessageBox box(isError ? QMessageBox::Warning : QMessageBox::Information, title, text, QMessageBox::Ok,
                    QApplication::activeWindow());
    box.exec();
}

}  // namespace TznOBRVCL
