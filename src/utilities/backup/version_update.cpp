#include "utilities/backup/version_update.h"

#include <QCoreApplication>
#include <QProgressBar>

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "platform/certificates/key_operations.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"
#include "utilities/backup/file_download.h"

using TznOBRVCL::MENSAGEM;

namespace {

const QString kFolder = "C:\\ZUNO_TROCA_VERSAO";
constexpr qint64 kUsualSize = 23'000'000, kLeastSize = 8'000'000;

// "ZnFATURA68113.exe". The version comes from the web: only its digits go into a path.
QString moduleName() {
    QString digits = znGERAL.KVERSAOatualSITE_7;
    digits.removeIf([](QChar c) { return !c.isDigit(); });
    return "Zn" + OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO) + digits + ".exe";
}

QByteArray keyOfMaker() {
    return QByteArray::fromBase64(LEITURA_PARAMETRO("ATUALIZACAO", "CHAVEPUBLICA").toLatin1());
}

bool isSignedByMaker(const QByteArray& module, const QString& address) {
    const TEvFileDownload signature = GetNetFile(address + ".sig");
    return !signature.error && isSignedBy(module, signature.content, keyOfMaker());
}

class TFRMZNATUALIZAVERSAO : public Form {
  public:
    TFRMZNATUALIZAVERSAO() {
        setWindowTitle("Baixa para atualização de Versão");
        Panel versions = body().group("Dados da nova versão:");
        versions.row("Versão deste módulo:", LBLVERSAOdoPROGRAMA);
        versions.row("Versão em Uso no Site:", LBLVERSAOdoSITENORMAL);
        body().group("Informações:").add(LBLINFORMACOES);
        Panel download = body().group("Download:");
        download.row("Andamento:", LabAndamento);
        download.add(ProgressBar1);
        ProgressBar1.setValue(0);
        BTNOK.setText("&Baixar");
        BTNOK.setObjectName("BtnBaixar");
        BTNCANCELA.setText("&Cancelar");
        BTNCANCELA.setObjectName("BtnCancelar");
        setEnterButton(BTNOK);
    }

    void reject() override {
        if (BTNOK.isEnabled()) return Form::reject();
        m_isCancelled = true;
    }

  private:
    bool confirm() override {
        BTNOK.setEnabled(false);
        BTNCANCELA.setText("&Cancelar");
        m_isCancelled = false;
        download();
        BTNOK.setEnabled(true);
        BTNCANCELA.setText("&Saída");
        return false;
    }

    void download() {
        const QString target = kFolder + "\\" + moduleName();
        QString address = LEITURA_PARAMETRO("ATUALIZACAO", "ENDERECO");
        address += (address.endsWith('/') ? "mudaver/" : "/mudaver/") + moduleName();
        const auto showAndGoOn = [this](qint64 done, qint64 total) {
            showProgress(done, total ? total : kUsualSize);
            QCoreApplication::processEvents();
            return !m_isCancelled;
        };
        const TEvFileDownload module =
            files::removeFile(target) ? GetNetFile(address, showAndGoOn) : TEvFileDownload{{}, deOverwrite};
        const QString failure = keep(module, address, target);
        if (!failure.isEmpty()) {
            return MENSAGEM(
                failure + "\r\nO SISTEMA NÃO CONSEGUIU FAZER A BAIXA DO MÓDULO DE ATUALIZAÇÃO.\r\nMódulo: " +
                    target + "\r\nTamanho baixado: " + QString::number(module.content.size()) +
                    "\r\nVerifique a ocorrência apresentada e se for o caso tente novamente.",
                somERRO, "Erro na baixa da atualização");
        }
        showProgress(module.content.size(), module.content.size());
        MENSAGEM(
            "   O arquivo de atualização foi baixado com sucesso.\r\n"
            "   Verifique agora que não tenha nenhum usuário utilizando o Sistema para iniciar a troca de versão executando o módulo baixado.\r\nPasta da baixa:" +
                kFolder,
            somSUCESSO, "Baixa concluída com Sucesso");
    }

    // Why the module was not written; empty when it was.
    static QString keep(const TEvFileDownload& module, const QString& address, const QString& target) {
        if (module.error) return textOf(*module.error);
        if (module.content.size() < kLeastSize) return textOf(deIncomplete);
        if (!isSignedByMaker(module.content, address))
            return "Não foi possível confirmar a assinatura digital do módulo baixado.";
        if (!files::makeFolder(kFolder)) return textOf(deCreateFile);
        return files::writeFile(target, module.content) ? QString() : textOf(deWriteFile);
    }

    void showProgress(qint64 done, qint64 total) {
        const auto kilobytes = [](qint64 bytes) { return TRANSF(double(bytes) / 1024, "@T 9,999,999"); };
        LabAndamento.setText(kilobytes(done) + " de " + kilobytes(total) + " KB");
        ProgressBar1.setValue(std::min(100, qRound(100.0 * double(done) / double(total))));
    }

    bool m_isCancelled = false;
    CONTROL(QLabel, LBLVERSAOdoPROGRAMA, znGERAL.KVERSAOemUSOdoEXECUTAVEL_7);
    CONTROL(QLabel, LBLVERSAOdoSITENORMAL, znGERAL.KVERSAOatualSITE_7);
    CONTROL(
        QLabel, LBLINFORMACOES,
        "   Está opção irá baixar um módulo de atualização\npara troca de versão do sistema em uso no momento.\n"
        "   Após a baixa, através do Explorer do Windows o\nmódulo deverá ser executado direcionando para o\n"
        "local de instalação do sistema.\nPasta da baixa:" +
            kFolder);
    CONTROL(QLabel, LabAndamento);
    CONTROL(QProgressBar, ProgressBar1);
};

}  // namespace

void ZN_ATUALIZAVERSAO() {
    REGISTRA("=1=>ZN_ATUALIZAVERSAO");
    const QString &running = znGERAL.KVERSAOemUSOdoEXECUTAVEL_7, &latest = znGERAL.KVERSAOatualSITE_7;
    const QString notAvailable = "Opção não disponível. Veja a mensagem abaixo.";
    if (latest == running) {
        MENSAGEM(
            "   A versão em uso pela empresa já está atualizada.\r\n"
            "Não será necessário fazer nenhuma baixa para atualização.\r\nVersão disponível no site: " +
                latest,
            somSUCESSO, "Parabéns. Sua versão já está atualizada.");
    } else if (latest.isEmpty()) {
        MENSAGEM(
            "   Não foi possível identificar qual a versão disponível no site.\r\n"
            "Quando entrar no sistema da próxima vez, tente novamente verificar.\r\n"
            "Versão em uso pela empresa: " +
                running,
            somERRO, notAvailable);
    } else if (running > latest) {
        MENSAGEM(
            "   A versão em uso no momento pela empresa está mais atualizada que a versão disponível no site para download, em \"Versões atuais em uso\".\r\n   Pode ser que tenha alguma versão mais atualizada em \"Versões Especiais\" porém esta somente poderá ser baixada com orientação da Zuno Software.\r\n\r\nVersão em uso pela empresa: " +
                running + "\r\nVersão disponivel no Site: " + latest,
            somERRO, notAvailable);
    } else if (keyOfMaker().isEmpty()) {
        MENSAGEM(
            "   Existe uma nova versão no site, mas este computador ainda não tem a chave pública da Zuno Software, sem a qual não é possível conferir se o módulo baixado é autêntico. Nada foi baixado.\r\n   Solicite a chave à ZUNO SOFTWARE e informe-a em \"CHAVEPUBLICA\", na seção [ATUALIZACAO] do arquivo ZUNOINST.INI.",
            somERRO, notAvailable);
    } else {
        TFRMZNATUALIZAVERSAO().exec();
    }
}
