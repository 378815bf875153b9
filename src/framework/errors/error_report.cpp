#include "framework/errors/error_report.h"

#include <cxxabi.h>

#include <QTime>

#include "framework/errors/engine_error.h"
#include "framework/errors/error_form.h"
#include "framework/errors/secrets.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_error.h"

using TznOBRVCL::MENSAGEM;

bool Application::notify(QObject* receiver, QEvent* event) {
    const QEvent::Type type = event->type();
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        const std::exception_ptr error = std::current_exception();
        // No window can open while another one is being painted, as the grids do from their tables.
        if (type == QEvent::Paint) {
            QMetaObject::invokeMethod(
                this, [error] { ERR_TRATAERROS(error); }, Qt::QueuedConnection);
        } else if (!userGoesOn(error)) {
            ERR_TRATAERROS(error);
        }
        return false;
    }
}

static QString className(const std::exception& error) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, &status), std::free);
    return name ? name.get() : typeid(error).name();
}

// What the user should do before he goes on; the same for all errors that have no cure of their own.
static QString adviceFor(int engineCode) {
    switch (engineCode) {
        case TableError::NoSpace:
            return "Libere espaço no disco do servidor antes de entrar novamente no Sistema.";
        case TableError::NoIndexFile:
        case TableError::NoSuchTag:
        case TableError::CorruptFile:
            return "Ao entrar novamente, execute a \"Reorganização de Arquivos\" antes de continuar.";
    }
    return "Entre novamente no Sistema e confira o último lançamento antes de continuar.";
}

struct ErrorInWords {
    QString className, text, advice;
};

static ErrorInWords inWords(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const TableError& engine) {
        // A column that this program expects and the table does not have.
        if (engine.code() != TableError::NoSuchColumn)
            return {"TableError", ERRO_ARQUIVO_ADS(engine), adviceFor(engine.code())};
        MENSAGEM(
            "Sua empresa fez a atualização de um dos módulos do Sistema porém este que está apresentando erro está descasado em relação aos demais.\r\nSempre que fizer a atualização de um dos módulos, TODOS deverão ser atualizados para manter compatibilidade.\r\nEXIGE CORREÇÃO IMEDIATA COM RISCO DE PERDA DO BANCO DE DADOS.",
            somERRO, "ATENÇÃO - VERSÃO INCOMPATÍVEL");
        return {"TableError",
                "Base de Dados - Erro: " + engine.text() + "\r\nNome do arquivo: " + engine.table(),
                "Atualize todos os módulos do Sistema antes de entrar novamente."};
    } catch (const std::exception& other) {
        return {className(other), "Erro: " + semDADOS_SIGILOSOS(QString::fromUtf8(other.what())),
                adviceFor(0)};
    } catch (...) {
        return {"desconhecida", "Erro: sem descrição", adviceFor(0)};
    }
}

// The company's folder was there when the user began to work in it.
static bool isServerLost() {
    return !znGERAL.KDIR_EMPRESAATUAL.isEmpty() && !files::folderExists(znGERAL.KDIR_EMPRESAATUAL);
}

static void tellAboutLostServer() {
    if (!isServerLost()) return;
    MENSAGEM(
        "ESTE EQUIPAMENTO PERDEU A CONEXÃO COM O SERVIDOR.\r\nVERIFIQUE COM O ADMINISTRADOR DE REDES SE EXISTE ALGUMA IRREGULARIDADE E EM SEGUIDA \r\nENTRE NOVAMENTE NO SISTEMA.",
        somERRO, "ATENÇÃO - PERDA DE CONEXÃO COM SERVIDOR");
}

bool userGoesOn(const std::exception_ptr& error) {
    if (!QApplication::activeModalWidget()) return false;
    QString reason;
    try {
        std::rethrow_exception(error);
    } catch (const TableError& engine) {
        if (engine.code() == TableError::ValueTooWide) {
            const QString file = engine.table().isEmpty() ? QString() : "\r\nArquivo: " + engine.table();
            MENSAGEM(
                engine.text() + file +
                    "\r\n\r\nA gravação não foi concluída. Verifique as quantidades e os valores informados.",
                somERRO, "Valor fora do limite permitido");
            return true;
        }
        if (isServerLost())
            reason = "ESTE EQUIPAMENTO PERDEU A CONEXÃO COM O SERVIDOR.";
        else if (engine.code() == TableError::NoSpace)
            reason = engine.text() + "\r\nArquivo: " + engine.table();
    } catch (...) {
    }
    return !reason.isEmpty() &&
           SIM_NAO(
               reason +
                   "\r\n\r\nA última operação não foi concluída, mas o que foi digitado continua na tela.\r\n"
                   "Resolva o problema, responda Sim e tente novamente.\r\n"
                   "Se responder Não, o Sistema será encerrado.",
               "S_Deseja continuar ?");
}

static void report(const std::exception_ptr& error) {
    OCORRENCIA occurrence;
    if (const QWidget* window = QApplication::activeWindow()) {
        occurrence.KACTIVEFORMNAME =
            window->objectName().isEmpty() ? window->metaObject()->className() : window->objectName();
        occurrence.KACTIVEFORMCAPTION = window->windowTitle();
    }
    if (const QWidget* control = QApplication::focusWidget())
        occurrence.KACTIVECONTROL = control->objectName();
    if (QWidget* holder = QWidget::mouseGrabber()) holder->releaseMouse();

    const ErrorInWords words = inWords(error);
    occurrence.KCLASSEdoERRO = words.className;
    occurrence.vtTEXTOdoERRO = words.text;
    tellAboutLostServer();
    TFRMERROSYS(occurrence, words.advice).APRESENTA_ERRO_AO_USUARIO();
}

void ERR_TRATAERROS(const std::exception_ptr& error) {
    static bool isReporting = false;
    if (isReporting) return;
    isReporting = true;
    const auto done = qScopeGuard([] { isReporting = false; });
    REGISTRA("=1=>ERR_TRATAERROS: " + QTime::currentTime().toString("HH:mm:ss"));
    try {
        report(error);
    } catch (const std::exception& second) {
        std::fprintf(stderr, "%s\n", second.what());
    }
    INI_ABORTA({});
}
