#include "nfe_model/settings.h"

#include <QRegularExpression>
#include <QStringList>

#include "nfe_model/code_conversion.h"
#include "nfe_model/document_formats.h"
#include "nfe_model/document_numbers.h"
#include "nfe_model/errors.h"
#include "nfe_model/xml_generator.h"
#include "platform/files/file_operations.h"

int TGeralConf::FormaEmissaoCodigo() const {
    return TpEmisToStr(FormaEmissao).toInt();
}

int TGeralConf::ModeloDFCodigo() const {
    return ModeloDFToStr(ModeloDF).toInt();
}

QString TGeralConf::PathSalvar() const {
    return savePath.trimmed().isEmpty() ? DFeUtil::PathAplication() : DiretorioComBarra(savePath);
}

QString TGeralConf::FormatoAlerta() const {
    static const QRegularExpression mark("%(TAGNIVEL|TAG|ID|MSG|DESCRICAO)%");
    return alertFormat.contains(mark) ? alertFormat : defaultAlertFormat;
}

void TGeralConf::Save(const QString& name, const QString& xml, const QString& folder) const {
    const qsizetype nameStart = name.lastIndexOf('\\') + 1;
    const QString target = nameStart > 0      ? name.left(nameStart)
                           : folder.isEmpty() ? PathSalvar()
                                              : DiretorioComBarra(folder);
    static const QRegularExpression lineBreak("\r\n|\r|\n");
    QStringList lines = QString(xml).remove("<-><->").split(lineBreak);
    if (lines.last().isEmpty()) lines.removeLast();
    const QString path = target + name.mid(nameStart);
    if (!files::makeFolder(target) || !files::writeFile(path, (lines.join("\r\n") + "\r\n").toUtf8())) {
        throw ENFeException("Erro ao salvar ." + path);
    }
}

int TWebServicesConf::AmbienteCodigo() const {
    return TpAmbToStr(Ambiente).toInt();
}

int TWebServicesConf::UFCodigo() const {
    return CodigoDaUF(state);
}

void TWebServicesConf::setUF(const QString& newState) {
    if (CodigoDaUF(newState) == 0) throw ENFeException("UF inválida");
    state = newState;
}
