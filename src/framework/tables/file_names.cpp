#include "framework/tables/file_names.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

// Where the extension begins: the first dot of the file's name, never one of a folder or a server. The end
// when there is none.
static qsizetype extensionStart(const QString& path) {
    const qsizetype dot = path.indexOf('.', path.lastIndexOf('\\') + 1);
    return dot < 0 ? path.size() : dot;
}

static QString withMonth(QString name, int month) {
    const qsizetype place = extensionStart(name) - 2;
    return place < 0 ? name : name.replace(place, 2, TznOBRVCL::INTtoSTR_ZEROS(month, 2));
}

QString ARQUIVO_TRATAMENTOdoNOME(const QString& path, TdirFUNCAO part, int month) {
    if (path.trimmed().isEmpty()) return {};
    const qsizetype last = path.lastIndexOf('\\');
    switch (part) {
        case dirDIRETORIO_COMPLETO:
            return path.left(last + 1);
        case dirDIREMPRESA:
            return path.left(std::max<qsizetype>(last, 0)).section('\\', -1);
        case dirTIRARAIZ:
            if (!path.startsWith('\\')) return {};
            return path.indexOf('\\', 1) < 0 ? path.mid(1) : path.section('\\', 0, 1);
        case dirTIRAARQUIVO:
            return path.mid(last + 1).trimmed();
        case dirINCLUE_MES:
            return withMonth(path.trimmed(), month);
        case dirSEMEXTENSAO:
            return path.left(extensionStart(path));
    }
    return {};
}

QString ARQUIVO_TRATAMENTOdaEXTENSAO(const QString& path) {
    const QString name = withoutTrailingBlanks(path);
    const qsizetype dot = extensionStart(name);
    if (dot == name.size()) return name + ".TXT";
    return dot == name.size() - 1 ? name.left(dot) : name;
}

static void replaceFirst(QString& text, const QString& part, const QString& value) {
    const qsizetype place = text.indexOf(part);
    if (place >= 0) text.replace(place, part.size(), value);
}

QString ARQUIVO_AJUSTEdoNOMEcomCURINGA(const QString& path, int number) {
    REGISTRA("ARQUIVO_AJUSTEdoNOMEcomCURINGA: " + path);
    const qsizetype start = path.lastIndexOf('\\') + 1, dot = extensionStart(path);
    QString name = path.mid(start, dot - start).toUpper();
    if (name.isEmpty()) name = "ARQDDMMAA";
    const QDate day = znGERAL.DATADIA;
    replaceFirst(name, "DD", day.toString("dd"));
    replaceFirst(name, "MM", day.toString("MM"));
    replaceFirst(name, "AAAA", day.toString("yyyy"));
    replaceFirst(name, "AA", day.toString("yy"));
    const qsizetype first = name.indexOf('X');
    if (first >= 0 && number) {
        const qsizetype width = name.lastIndexOf('X') - first + 1;
        name.replace(first, width, QString::number(number).rightJustified(width, '0'));
    }
    name.replace("/", "--");
    return ARQUIVO_TRATAMENTOdaEXTENSAO(path.left(start) + name + path.mid(dot));
}

bool isTableFile(const QString& name) {
    return name.endsWith(".DBF", Qt::CaseInsensitive) || name.endsWith(".ADT", Qt::CaseInsensitive);
}
