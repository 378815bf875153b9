#include "framework/ui/messages.h"

#include <QDesktopServices>
#include <QFile>
#include <QGuiApplication>
#include <QRandomGenerator>
#include <QSysInfo>
#include <QUrl>
#include <QWidget>

#include "framework/state/hooks.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/run_remarks.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/ui/dialogs.h"

using TznOBRVCL::MENSAGEM;

bool SIM_NAO(const QString& text, const QString& caption) {
    TznOBRVCL::SIS_BEEP(somSIMNAO);
    const bool proposesNo = caption == "N" || caption.startsWith("N_");
    QString title = caption;
    if (title == "S" || title == "N") title = "Confirme";
    if (title.startsWith("S_") || title.startsWith("N_")) title.remove(0, 2);
    // Windows cut long titles off, so a question that stands only there is asked in the text too.
    const bool asksInTitle = title.trimmed().endsWith('?') && !text.trimmed().endsWith('?');
    return dialogs::ask(asksInTitle ? text + "\r\n\r\n" + title : text, title,
                        proposesNo ? dialogs::Answer::No : dialogs::Answer::Yes);
}

bool APRESENTA_KMENS(const QString& message, const QString& caption) {
    if (message.isEmpty()) return true;
    MENSAGEM(message, somERRO, caption);
    return false;
}

void tellAfterwards(const QString& message, const QString& caption) {
    ChangeGroup::afterwards([=] {
        if (!remarksOfRun)
            APRESENTA_KMENS(message, caption);
        else if (!message.isEmpty())
            *remarksOfRun << message;
    });
}

bool MENS_DBSEEK(const QString& message, TmsgOPCAO option, const QString& caption) {
    KMENS_GERAL = message;
    return option == msgCOM_MENSAGEM ? APRESENTA_KMENS(message, caption) : message.isEmpty();
}

static void keepTab(const QString& message) {
    const QChar tab = message.at(0);
    vtFOLDERdoERRO = tab >= '0' && tab <= '9' ? tab.digitValue() : 0;
}

bool APRESENTA_KMENScomFOLDER(const QString& message, const QString& caption, TmsgOPCAO option) {
    REGISTRA("APRESENTA_KMENScomFOLDER");
    if (message.isEmpty()) return true;
    keepTab(message);
    if (option == msgSEM_MENSAGEM) {
        KMENS_GERAL = message.mid(1);
    } else {
        MENSAGEM(message.mid(1), somERRO, caption);
    }
    return false;
}

bool CONFIRMA_KMENScomFOLDER(const QString& message) {
    REGISTRA("CONFIRMA_KMENScomFOLDER");
    if (message.isEmpty()) return true;
    keepTab(message);
    return SIM_NAO(message.mid(1), "N");
}

bool DEPENDEdeCONFIRMACAOdoUSUARIO(const QString& text, const QString& caption) {
    REGISTRA("DEPENDEdeCONFIRMACAOdoUSUARIO");
    vtISAUTORIZADOpeloUSUARIO = false;
    if (!SIM_NAO(text, "N_" + caption)) return true;
    vtISAUTORIZADOpeloUSUARIO = hooks.askPassword("CAD_USUARIO");
    return vtISAUTORIZADOpeloUSUARIO;
}

void APRESENTA_KMENSdeERROcriacaoARQUIVO(const QString& file, const QString& model) {
    KMENS_GERAL =
        "NÃO FOI POSSÍVEL CRIAR O ARQUIVO ABAIXO: \r\n" + file +
        (model.isEmpty() ? QString() : "\r\nCOM A MESMA ESTRUTURA DO ARQUIVO: " + model) +
        "   Este erro ocorre em função de alguma dificuldade que está sendo encontrada para a criação do arquivo citado.\r\n"
        "   Pode ser falta de espaço, permissão de acesso para gravação negada, erro no disco, arquivo já existente com atributo de somente leitura, etc...\r\n"
        "   Tente reinicializar a máquina para ver se resolve, caso contrário,consulte seu suporte técnico.";
    MENSAGEM(KMENS_GERAL, somERRO, "Erro de tratamento de arquivo");
}

void APRESENTA_KMENSdeERROcopiaARQUIVO(const QString& failure) {
    KMENS_GERAL =
        failure +
        "\r\n   Este erro ocorre em função de alguma dificuldade que está sendo encontrada para a criação do arquivo citado. Pode ser falta de espaço, permissão de acesso para gravação negada, erro no disco, etc...\r\n"
        "   Tente reinicializar a máquina para ver se resolve, caso contrário,consulte seu suporte técnico.";
    MENSAGEM(KMENS_GERAL, somERRO, "Erro de tratamento de arquivo");
}

struct FileKind {
    TarqTIPOCRIA kind;
    const char* filter;
};

static QStringList filters(const FileKind* begin, const FileKind* end, TarqTIPOCRIA kind, const char* other) {
    const FileKind* found = std::find_if(begin, end, [&](const FileKind& row) { return row.kind == kind; });
    return QString::fromUtf8(found != end ? found->filter : other).split('|', Qt::SkipEmptyParts);
}

QString DIALOGO_GRAVAR_ARQUIVO(TarqTIPOCRIA kind, const QString& previousName, const QString& title) {
    static constexpr FileKind kinds[] = {{arqtipoBMP, "Arquivo BitMap (*.bmp)"},
                                         {arqtipoTXT, "Arquivo Texto (*.txt)"},
                                         {arqtipoTABELADBF, "Arquivo de Banco de Dados (*.dbf)"},
                                         {arqtipoXML, "Arquivo XML (*.xml)"}};
    REGISTRA("DIALOGO_GRAVAR_ARQUIVO");
    const auto chosen =
        dialogs::saveFile(title, previousName,
                          filters(std::begin(kinds), std::end(kinds), kind, "Escolha o tipo de arquivo (*)"));
    if (!chosen) return {};
    const bool hasExtension = chosen->section('\\', -1).contains('.');
    if (kind == arqSEMEXTENSAO && hasExtension) {
        MENSAGEM("ARQUIVO NÃO PODE TER EXTENSÃO. FOI INFORMADO COM UMA EXTENSÃO.", somERRO);
        return {};
    }
    if (kind != arqSEMEXTENSAO && kind != arqtipoQUALQUER && !hasExtension) {
        MENSAGEM("ARQUIVO PRECISA DE EXTENSÃO. NÃO FOI INFORMADA NENHUMA.", somERRO);
        return {};
    }
    return *chosen;
}

QString DIALOGO_LER_ARQUIVO(TarqTIPOCRIA kind, const QString& title, const QString& previousName) {
    static constexpr FileKind kinds[] = {{arqtipoTABELAGERAL, "Arquivo de Banco de Dados (*.dbf *.adt)"},
                                         {arqtipoTABELADBF, "Arquivo de Banco de Dados (*.dbf)"},
                                         {arqtipoTABELAADT, "Arquivo de Banco de Dados (*.adt)"},
                                         {arqtipoJPG, "Arquivo de Imagem (*.jpg)"},
                                         {arqtipoXML, "N.F. Eletrônicas (*.xml)"},
                                         {arqtipoTXT, "Arquivo Texto (*.txt)|Todos os Arquivo (*)"},
                                         {arqtipoRETORNO, "Arquivo Retorno do Banco (*.ret *.txt)"},
                                         {arqtipoQUALQUER, "Todos os Arquivo (*)"},
                                         {arqtipoRDPRINT, "Arquivo de Relatórios (*.rdp)"}};
    REGISTRA("DIALOGO_LER_ARQUIVO");
    const auto chosen =
        dialogs::openFile(title, previousName, filters(std::begin(kinds), std::end(kinds), kind, ""));
    if (!chosen) return {};
    if (!files::fileExists(*chosen)) {
        MENSAGEM("ARQUIVO SOLICITADO INEXISTENTE: " + *chosen, somERRO);
        return {};
    }
    return *chosen;
}

QString DIALOGO_ESCOLHER_DIRETORIO(const QString& folder, const QString& title) {
    REGISTRA("=1=>DIALOGO_ESCOLHER_DIRETORIO");
    return dialogs::chooseFolder(title, folder).value_or(QString());
}

bool SHELL_EXECUTA(const QString& path) {
    if (QDesktopServices::openUrl(QUrl::fromLocalFile(files::hostPath(path)))) return true;
    MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO ACIONAR O MÓDULO SOLICITADO (SHELLEXECUTE).", somERRO);
    return false;
}

bool INTERNET_EXPLORER(const QString& address) {
    REGISTRA("=1=>INTERNET_EXPLORER");
    if (address.isEmpty()) {
        MENSAGEM(
            "NÃO FOI INFORMADO NENHUM ENDEREÇO URL PARA CONSULTA DE ALGUM SITE.\r\n"
            "Entre em contato com a ZUNO SOFTWARE.",
            somERRO);
        return false;
    }
    const QUrl url = QUrl::fromUserInput(address);  // "www.zuno.example" will do
    const bool isWeb = url.isValid() && (url.scheme() == "http" || url.scheme() == "https");
    if (isWeb && QDesktopServices::openUrl(url)) return true;
    MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO ABRIR O INTERNET EXPLORER.", somERRO);
    return false;
}

void OBR_TREMER(QWidget& window) {
    const QPoint place = window.pos();
    const auto offset = [] { return QRandomGenerator::global()->bounded(-5, 5); };
    for (int i = 0; i < 31; ++i) {
        window.move(place + QPoint(offset(), offset()));
        TznOBRVCL::SIS_CONTADORdeTEMPO(20);
    }
    window.move(place);
}

QString OBR_STATUSdaMEMORIA() {
    QFile file("/proc/meminfo");
    const QString memory = file.open(QIODevice::ReadOnly) ? QString::fromLatin1(file.readAll()) : QString();
    const auto kilobytes = [&](const char* name) {
        return QString::number(memory.section(name, 1, 1).section("kB", 0, 0).toLongLong());
    };
    return "Memória física Total: " + kilobytes("MemTotal:") +
           " Kb - disponível: " + kilobytes("MemAvailable:") + " Kb";
}

QString OBTEM_NOMEdoCOMPUTADOR() {
    REGISTRA("=1=>OBTEM_NOMEdoCOMPUTADOR");
    const QString name = QSysInfo::machineHostName().left(15);
    return name.isEmpty() ? "Nome computador: Não disponivel" : name;
}

QString OBR_VERSAO_WINDOWS() {
    REGISTRA("=1=>OBR_VERSAO_WINDOWS");
    return QString("S.O.: %1 ( Versão: %2 ) - %3")
        .arg(QSysInfo::prettyProductName(), QSysInfo::kernelVersion(), OBTEM_NOMEdoCOMPUTADOR());
}

QString OBR_GETENV(const QString& variable) {
    REGISTRA("OBR_GETENV");
    return qEnvironmentVariable(variable.toUtf8().constData()).left(8);
}

CURSORESPERA::CURSORESPERA() {
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
}
CURSORESPERA::~CURSORESPERA() {
    QGuiApplication::restoreOverrideCursor();
}
