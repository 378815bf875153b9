#include <QEventLoop>
#include <QTimer>

#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/sounds.h"

namespace TznOBRVCL {

void SIS_CONTADORdeTEMPO(int milliseconds) {
    QEventLoop wait;
    QTimer::singleShot(milliseconds, &wait, &QEventLoop::quit);
    wait.exec(QEventLoop::ExcludeUserInputEvents);
}

void SIS_BEEP(TsomOPCOES sound) {
    static constexpr Sound sounds[] = {Sound::Error, Sound::Success, Sound::Finish, Sound::Hint,
                                       Sound::Question};
    if (znGERAL.KISQUERSOM) playSound(sounds[static_cast<int>(sound)]);
}

void MENSAGEM(const QString& text, TsomOPCOES sound, const QString& caption) {
    SIS_BEEP(sound);
    const bool isError = sound == somERRO;
    const QString title = !caption.isEmpty() ? caption : isError ? "Atenção..." : "Aviso...";
    dialogs::message(text, title, isError ? dialogs::Kind::Warning : dialogs::Kind::Information);
}

}  // namespace TznOBRVCL
