#include "framework/state/ini.h"

#include <QFile>

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/files/stored_path.h"
#include "platform/tables/table.h"

static constexpr const char* fileNames[] = {
    "CHEQUEINI.INI", "CONTASINI.INI", "CTGERALINI.INI", "ZUNOINST.INI", kCompanySettings,
    "ESTOQINI.INI",  "FATURAINI.INI", "LIVROSINI.INI",  "ORCAMINI.INI", "RECONINI.INI"};

// The trace goes into reports that leave the company.
static QString forTrace(const QString& key, const QString& value) {
    static const QStringList secrets = {"PASSWORD", "SENHA", "TOKEN", "CHAVE"};
    for (const QString& secret : secrets) {
        if (key.contains(secret, Qt::CaseInsensitive)) return "***";
    }
    return value;
}

TiniTRATA::TiniTRATA(TiniARQUIVOS file)
    : KNOMEdoARQUIVO_INI((file == iniZUNOINST ? znGERAL.KDIR_RAIZCOMDRIVE : znGERAL.KDIR_EMPRESAATUAL) +
                         "\\" + fileNames[int(file)]) {}

TiniTRATA::TiniTRATA(TiniARQUIVOS file, const Table& shared)
    : KNOMEdoARQUIVO_INI(files::absolutePath(shared.path()).section('\\', 0, -2) + "\\" +
                         fileNames[int(file)]) {}

QString TiniTRATA::LEITURA_INI(const QString& section, const QString& key, const QString& valueWhenMissing) {
    REGISTRA("LEITURA_INI: " + section + " - " + key + " - " + forTrace(key, valueWhenMissing));
    if (!files::folderExists(KNOMEdoARQUIVO_INI.section('\\', 0, -2) + "\\")) {
        TznOBRVCL::MENSAGEM(
            "O SISTEMA NÃO ESTÁ CONSEGUINDO ENCONTRAR A PASTA EM QUE SE ENCONTRA O ARQUIVO DE CONFIGURAÇÕES.\r\nArquivo procurado: " +
                KNOMEdoARQUIVO_INI +
                "\r\nVerifique se o mapeamento está correto ou se a pasta não está protegida contra gravação.",
            somERRO);
        return {};
    }
    return IniFile(KNOMEdoARQUIVO_INI).value(section, key, valueWhenMissing);
}

bool TiniTRATA::GRAVACAO_INI(const QString& section, const QString& key, const QString& value) {
    REGISTRA("GRAVACAO_INI: " + section + " - " + key + " - " + forTrace(key, value));
    if (IniFile(KNOMEdoARQUIVO_INI).setValue(section, key, value)) return true;
    TznOBRVCL::MENSAGEM(
        "O SISTEMA NÃO ESTÁ CONSEGUINDO GRAVAR UM PARÂMETRO NO ARQUIVO DE CONFIGURAÇÕES.\r\n"
        "Arquivo em uso: " +
            KNOMEdoARQUIVO_INI +
            "\r\nVerifique se o mapeamento está correto ou se a pasta não está protegida contra gravação.",
        somERRO);
    return false;
}

// The delivered settings never change while the program runs.
static QString deliveredSetting(const QString& section, const QString& key) {
    static const QMap<QString, QString> settings = [] {
        QMap<QString, QString> values;
        QFile file(":/resources/settings.ini");
        QString current;
        if (file.open(QIODevice::ReadOnly)) {
            for (const QString& line : QString::fromUtf8(file.readAll()).split('\n')) {
                if (line.startsWith('[')) current = line.mid(1, line.indexOf(']') - 1);
                const qsizetype equals = line.indexOf('=');
                if (equals > 0 && !line.startsWith(';'))
                    values[current + '/' + line.left(equals)] = line.mid(equals + 1);
            }
        }
        return values;
    }();
    return settings.value(section + '/' + key);
}

QString LEITURA_PARAMETRO(const QString& section, const QString& key) {
    const QString delivered = deliveredSetting(section, key);
    if (znGERAL.KDIR_RAIZCOMDRIVE.isEmpty()) return delivered;
    return IniFile(znGERAL.KDIR_RAIZCOMDRIVE + "\\ZUNOINST.INI").value(section, key, delivered);
}
