#include "nfe_model/text_utilities.h"

#include <QFile>
#include <QLibrary>

#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

bool TagNaLista(const QString& text, const QString& list) {
    const QStringList entries = list.split('|', Qt::SkipEmptyParts);
    return std::any_of(entries.begin(), entries.end(),
                       [&](const QString& entry) { return text.startsWith(entry); });
}

QString AjustaNumeroEndereco(bool fill, const QString& number) {
    const QString text = number.trimmed();
    return fill && !text.isEmpty() && ValidaSomenteDigitos(text) ? text.rightJustified(3, '0') : text;
}

QByteArray HexParaBinario(const QByteArray& digits) {
    const QByteArray text = digits.trimmed();
    QByteArray bytes;
    for (qsizetype i = 0; i + 1 < text.size(); i += 2) {
        bool ok = false;
        const int byte = text.mid(i, 2).toInt(&ok, 16);
        bytes += ok ? char(byte) : ' ';
    }
    return bytes;
}

QString DiretorioComBarra(const QString& folder) {
    const QString path = folder.trimmed();
    return path.isEmpty() || path.endsWith('\\') ? path : path + '\\';
}

bool AnexarEmArquivo(const QString& path, const QString& text, bool append, bool lineBreak) {
    const QByteArray content = files::toAnsi(text) + (lineBreak ? "\r\n" : "");
    if (!append) return files::writeFile(path, content);
    // In one piece, so that what others add at the same time stays whole.
    QFile file(files::hostPath(path));
    return file.open(QIODevice::Append | QIODevice::Unbuffered) && file.write(content) == content.size();
}

bool HaArquivosNaMascara(const QString& pattern) {
    return !files::list(pattern).isEmpty();
}

QFunctionPointer ObterFuncaoEModulo(const QString& library, const char* function, QLibrary& module) {
    module.setFileName(library);
    return module.resolve(function);
}

QFunctionPointer ObterFuncaoDeBiblioteca(const QString& library, const char* function) {
    QLibrary module;
    return ObterFuncaoEModulo(library, function, module);
}
