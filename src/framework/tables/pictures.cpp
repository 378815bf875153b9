#include "framework/tables/pictures.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/ui/picture_box.h"

using TznOBRVCL::MENSAGEM;

// What fits into the column that keeps the name.
static constexpr int KTAMANHOdoNOME = 40;

// A code may hold letters that mean something else in a path: "12/3" becomes "12%2F3".
static QString fileNameOf(const QString& registry, const QString& name) {
    QString safe;
    for (const QChar letter : name.trimmed().toUpper()) {
        const bool isSafe = letter >= ' ' && !QString("\\/:*?\"<>|").contains(letter);
        safe += isSafe ? QString(letter)
                       : '%' + QString::number(letter.unicode(), 16).toUpper().rightJustified(2, '0');
    }
    if (!safe.contains(".JPG")) safe += ".JPG";
    return registry + "_" + safe;
}

static QString fileOf(const QString& registry, const QString& name) {
    return znGERAL.KDIR_EMPRESAATUAL + "\\" + fileNameOf(registry, name);
}

static QImage readPicture(const QString& file) {
    return QImage::fromData(files::readFile(file).value_or(QByteArray()), "JPG");
}

// A picture that the user has chosen, known to be one before anything is stored.
struct Chosen {
    QString file;
    QByteArray content;
    QImage image;
};

static std::optional<Chosen> choosePicture(const QString& previousFile) {
    const QString file =
        DIALOGO_LER_ARQUIVO(arqtipoJPG, "Informe a Imagem a ser anexada ao Cadastro...", previousFile);
    if (file.isEmpty()) return {};
    Chosen chosen{file, files::readFile(file).value_or(QByteArray()), {}};
    chosen.image = QImage::fromData(chosen.content, "JPG");
    if (!chosen.image.isNull()) return chosen;
    MENSAGEM(
        "O SISTEMA NÃO ESTÁ CONSEGUINDO UTILIZAR A IMAGEM INFORMADA. EMBORA TENHA EXTENSÃO \".JPG\" PODE SER QUE NÃO ESTEJA NESTE FORMATO.\r\nImagem informada: " +
            file + "\r\nVerifique se o formato está correto.",
        somERRO);
    return {};
}

static bool store(const Chosen& chosen, const QString& file) {
    if (files::writeFile(file, chosen.content)) return true;
    MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO COPIAR O ARQUIVO SOLICITADO.\r\nOrigem: " + chosen.file +
                 "\r\nDestino: " + file,
             somERRO);
    return false;
}

// "FOTO.JPG", or "FOTO-2.JPG" when another picture has that name. The same picture needs no second file.
static QString freeName(const QString& registry, const QString& name, const QByteArray& content) {
    const qsizetype extension = name.toUpper().lastIndexOf(".JPG");
    QString candidate = name;
    for (int number = 2; files::fileExists(fileOf(registry, candidate)) &&
                         files::readFile(fileOf(registry, candidate)) != content;
         ++number) {
        const QString ending = '-' + QString::number(number) + name.mid(extension);
        candidate = name.left(std::min(extension, KTAMANHOdoNOME - ending.size())) + ending;
    }
    return candidate;
}

QString TmanIMAGEM::IMG_CADASTRAMENTOdeIMAGEM_GERAL(const QString& registry, const QString& previousName,
                                                    PictureBox& box) {
    REGISTRA("IMG_CADASTRAMENTOdeIMAGEM_GERAL: " + registry);
    const auto chosen = choosePicture(previousName.isEmpty() ? QString() : fileOf(registry, previousName));
    if (!chosen) return {};
    QString name = chosen->file.section('\\', -1);
    // One that is stored already was chosen again.
    if (name.startsWith(registry + "_", Qt::CaseInsensitive)) name.remove(0, registry.size() + 1);
    if (!name.toUpper().contains(".JPG")) name += ".JPG";
    if (name.size() > KTAMANHOdoNOME) {
        MENSAGEM("TAMANHO DO NOME DA IMAGEM MAIOR QUE O PERMITIDO DE 40 CARACTERES.\r\nImagem informada: " +
                     name + "\r\nTamanho do nome:" + QString::number(name.size()),
                 somERRO);
        return {};
    }
    name = freeName(registry, name, chosen->content);
    if (!store(*chosen, fileOf(registry, name))) return {};
    box.setImage(chosen->image);
    return name;
}

bool TmanIMAGEM::IMG_CADASTRAMENTOdeIMAGEM_CLIENTE(const QString& registry, const QString& customerCode,
                                                   PictureBox& box) {
    REGISTRA("IMG_CADASTRAMENTOdeIMAGEM_CLIENTE: " + registry);
    const auto chosen = choosePicture(fileOf(registry, customerCode));
    if (!chosen || !store(*chosen, fileOf(registry, customerCode))) return false;
    box.setImage(chosen->image);
    return true;
}

void TmanIMAGEM::IMG_APRESENTACAOdeIMAGEM(const QString& registry, const QString& name, PictureBox& box) {
    REGISTRA("IMG_APRESENTACAOdeIMAGEM");
    const QString file = fileOf(registry, name);
    if (name.trimmed().isEmpty() || !files::fileExists(file)) return;
    const QImage image = readPicture(file);
    if (!image.isNull()) return box.setImage(image);
    MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO UTILIZAR A IMAGEM CADASTRADA.\r\nImagem cadastrada: " + file +
                 "\r\nVerifique se foi eliminada da pasta ou sofreu algum tipo de alteração.",
             somERRO);
}

void TmanIMAGEM::IMG_EXCLUSAOdeIMAGEM(const QString& registry, const QString& name, PictureBox& box) {
    REGISTRA("IMG_EXCLUSAOdeIMAGEM");
    if (name.trimmed().isEmpty() ||
        !SIM_NAO("Confirma EXCLUSÃO da Imagem solicitada ?", "N_Imagem: " + name.trimmed()))
        return;
    const QString file = fileOf(registry, name);
    if (!files::removeFile(file)) {
        MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO EXCLUIR A IMAGEM SOLICITADA.\r\nImagem solicitada: " + file,
                 somERRO);
        return;
    }
    const QString standard = znGERAL.KDIR_RAIZCOMDRIVE + "\\LOCALdaIMAGEM.JPG";
    const QImage image = readPicture(standard);
    box.setImage(image);
    if (image.isNull() && files::fileExists(standard)) {
        MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO CARREGAR A IMAGE PADRÃO.\r\nImagem padrão: " + standard +
                     "\r\nVerifique se foi eliminada da pasta ou sofreu algum tipo de alteração.",
                 somERRO);
    }
}

void TmanIMAGEM::discardPicture(const QString& registry, const QString& name) {
    files::removeFile(fileOf(registry, name));
}

void TmanIMAGEM::renamePicture(const QString& registry, const QString& from, const QString& to,
                               const QString& folder) {
    const QString place = folder.isEmpty() ? znGERAL.KDIR_EMPRESAATUAL + "\\" : folder;
    const QString picture = place + fileNameOf(registry, from);
    if (files::fileExists(picture) && !files::moveFile(picture, place + fileNameOf(registry, to)))
        MENSAGEM("O SISTEMA NÃO ESTÁ CONSEGUINDO COPIAR O ARQUIVO SOLICITADO.\r\nOrigem: " + picture,
                 somERRO);
}
