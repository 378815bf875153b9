#include "nfe_model/xml_generator.h"

#include <QDateTime>
#include <QRegularExpression>
#include <cmath>

#include "framework/text/decimal.h"
#include "nfe_model/document_numbers.h"
#include "nfe_model/text_utilities.h"
#include "nfe_model/xml_text.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"

namespace {

const char invalidContent[] = "Conteúdo inválido";

// Decimals of an amount; -1 for the other types.
int decimalsOf(TcnvTipoCampo type) {
    switch (type) {
        case tcDe2:
            return 2;
        case tcDe3:
            return 3;
        case tcDe4:
            return 4;
        case tcDe6:
            return 6;
        case tcDe10:
            return 10;
        default:
            return -1;
    }
}

// Of dates and times
QString pictureOf(TcnvTipoCampo type) {
    switch (type) {
        case tcDat:
            return "yyyy-MM-dd";
        case tcDatHor:
            return "yyyy-MM-ddTHH:mm:ss";
        case tcHor:
            return "HH:mm:ss";
        case tcDatCFe:
            return "yyyyMMdd";
        case tcHorCFe:
            return "HHmmss";
        case tcDatVcto:
            return "dd/MM/yyyy";
        default:
            return {};
    }
}

// The first character of a closing tag comes before the prefix.
QString prefixed(const QString& prefix, const QString& tag) {
    return tag.startsWith('/') ? '/' + prefix + tag.mid(1) : prefix + tag;
}

}  // namespace

void TGerador::write(const QString& element) {
    const QString indentation(qMax(level * Opcoes.TamanhoIdentacao, 0), ' ');
    ArquivoFormatoXML += Opcoes.IdentarXML ? indentation + element + "\r\n" : element;
}

void TGerador::wAlerta(const QString& id, const QString& tag, const QString& description,
                       const QString& message) {
    if (message.trimmed().isEmpty()) return;
    QString alert = Opcoes.FormatoAlerta;
    ListaDeAlertas << alert.replace("%TAGNIVEL%", openTags)
                          .replace("%TAG%", tag)
                          .replace("%ID%", id)
                          .replace("%MSG%", message)
                          .replace("%DESCRICAO%", description.trimmed());
}

void TGerador::closeTag(const QString& name) {
    const qsizetype opened =
        qMax(openTags.lastIndexOf('<' + name + '>'), openTags.lastIndexOf('<' + name + ' '));
    if (opened >= 0) openTags.truncate(opened);
}

void TGerador::wGrupo(const QString& tag, const QString& id, bool indent) {
    gtNivel(id);
    if (tag.contains("=\"") || tag.contains("= \"")) {
        gtCampo(TextoEntre(tag, " ", "=").trimmed(), TextoEntre(tag, "\"", "\""));
    }

    const bool closes = tag.startsWith('/');
    const bool staysOpen = !closes && !tag.endsWith('/') && !tag.startsWith('?');
    if (!TagNaLista(tag, IgnorarTagNivel)) {
        if (closes) closeTag(tag.mid(1));
        if (staysOpen) openTags += '<' + tag + '>';
    }

    if (indent && closes) --level;
    if (TagNaLista(tag, IgnorarTagIdentacao)) --level;
    write('<' + tag + '>');
    if (indent && !closes) ++level;
}

void TGerador::wGrupoNFSe(const QString& tag, const QString& id, bool indent) {
    wGrupo(prefixed(Prefixo, tag), id, indent);
}

QString TGerador::contentOf(TcnvTipoCampo type, const QVariant& value, int length, bool optional) const {
    const int decimals = decimalsOf(type);
    if (decimals >= 0) {
        const double amount = value.toDouble();
        const bool whole = Opcoes.SuprimirDecimais && amount == std::trunc(amount);
        const std::string text = decimalText(amount, whole ? 0 : decimals, Places::Round);
        const bool isZero = text.find_first_of("123456789") == std::string::npos;
        return optional && isZero ? QString() : QString::fromStdString(text);
    }
    switch (type) {
        case tcStr:
        case tcEsp:
            return value.toString().trimmed();
        case tcInt: {
            const qint64 number = value.toLongLong();
            if (optional && number == 0) return {};
            return length > 0 ? IntToStrZeros(number, length) : QString::number(number);
        }
        case tcHor:
        case tcHorCFe: {
            const QTime time = value.toTime();
            return time == QTime(0, 0) ? QString() : time.toString(pictureOf(type));
        }
        default:
            return value.toDateTime().toString(pictureOf(type));
    }
}

void TGerador::wCampo(TcnvTipoCampo type, const QString& id, const QString& tag, int min, int max,
                      int occurrences, const QVariant& value, const QString& description) {
    const QString name = tag.trimmed();
    const bool mandatory = occurrences == 1;
    const QString text = contentOf(type, value, min == max ? max : 0, occurrences == 0);
    if (type == tcEsp && !ValidaSomenteDigitos(text))
        wAlerta(id.trimmed(), name, description, invalidContent);

    const int longest = max + (decimalsOf(type) >= 0 ? 1 : 0);
    QString alert;
    if (text.isEmpty()) {
        if (mandatory && min > 0) alert = "Nenhum valor informado";
    } else if (text.size() > longest) {
        alert = "Tamanho maior que o máximo permitido [" + text + ']';
    } else if (text.size() < min && text.size() > 1) {
        alert = "Tamanho menor que o mínimo permitido [" + text + ']';
    }
    wAlerta(id.trimmed(), name, description, alert);

    if (Opcoes.SomenteValidar) return;
    gtCampo(name, text);
    const QString content = FiltraTextoXML(Opcoes.RetirarEspacos, text, Opcoes.RetirarAcentos);
    if (content.isEmpty() && !mandatory) return;
    const bool shortForm = content.isEmpty() && Opcoes.TagVaziaNoFormatoResumido;
    write(shortForm ? '<' + name + "/>" : '<' + name + '>' + content + "</" + name + '>');
}

void TGerador::wCampoNFSe(TcnvTipoCampo type, const QString& id, const QString& tag, int min, int max,
                          int occurrences, const QVariant& value, const QString& description) {
    wCampo(type, id, prefixed(Prefixo, tag.trimmed()), min, max, occurrences, value, description);
}

void TGerador::wCampoCNPJCPF(const QString& cnpjId, const QString& cpfId, const QString& number,
                             int country) {
    const QString digits = SomenteDigitos(number);
    if (country != 1058) {
        wCampo(tcStr, cnpjId, "CNPJ", 0, 0, 1, "");
    } else if (digits.size() == 11) {
        wCampo(tcStr, cpfId, "CPF", 11, 11, 1, digits);
        if (!ValidaCPF(digits)) wAlerta(cpfId, "CPF", "CPF", invalidContent);
    } else if (digits.size() == 14) {
        wCampo(tcStr, cnpjId, "CNPJ", 14, 14, 1, digits);
        if (!ValidaCNPJ(digits)) wAlerta(cnpjId, "CNPJ", "CNPJ", invalidContent);
    } else {
        wAlerta(cnpjId + '-' + cpfId, "CNPJ-CPF", "CNPJ/CPF", "Nenhum valor informado");
    }
}

void TGerador::wCampoCNPJ(const QString& id, const QString& cnpj, int country, bool mandatory) {
    if (country != 1058) {
        wCampo(tcStr, id, "CNPJ", 0, 0, 1, "");
        return;
    }
    const QString digits = SomenteDigitos(cnpj);
    wCampo(tcEsp, id, "CNPJ", 14, 14, mandatory, digits, "CNPJ(MF)");
    if (!ValidaCNPJ(digits)) wAlerta(id, "CNPJ", "CNPJ(MF)", invalidContent);
}

void TGerador::wCampoCPF(const QString& id, const QString& cpf, int country, bool mandatory) {
    if (country != 1058) {
        wCampo(tcStr, id, "CPF", 0, 0, 1, "");
        return;
    }
    const QString digits = SomenteDigitos(cpf);
    wCampo(tcEsp, id, "CPF", 11, 11, mandatory, digits, "CPF");
    if (!ValidaCPF(digits)) wAlerta(id, "CPF", "CPF", invalidContent);
}

bool TGerador::SalvarArquivo(const QString& path, TcnvFormatoGravacao fileFormat) const {
    const QByteArray content =
        fileFormat == fgXML ? ArquivoFormatoXML.toUtf8() : files::toAnsi(ArquivoFormatoTXT);
    return files::writeFile(path, content + "\r\n");
}

void TGerador::gtNivel(const QString& id) {
    currentRecord = ArquivoFormatoTXT.size();
    if (id.isEmpty()) return;
    const QString mark = '<' + id + '>';
    for (const QString& line : LayoutArquivoTXT) {
        if (line.contains(mark, Qt::CaseInsensitive)) ArquivoFormatoTXT += line + '\r';
    }
}

// Only the records of the current group take the value: a field that an earlier item left out stays empty
// there.
void TGerador::gtCampo(const QString& tag, const QString& content) {
    if (LayoutArquivoTXT.isEmpty()) return;
    const QString placeholder = '|' + tag.trimmed().toUpper() + "¨";
    QStringList records = ArquivoFormatoTXT.mid(currentRecord).split('\r');
    for (QString& record : records) {
        const qsizetype position = record.indexOf(placeholder);
        if (position >= 0) record.replace(position, placeholder.size(), '|' + content);
    }
    ArquivoFormatoTXT.truncate(currentRecord);
    ArquivoFormatoTXT += records.join('\r');
}

void TGerador::gtAjustarRegistros(const QString& key) {
    static const QRegularExpression unfilled("\\|[^|¨]*¨");
    QString adjusted;
    for (QString record : ArquivoFormatoTXT.split('\r', Qt::SkipEmptyParts)) {
        if (record.contains("¨") && LayoutArquivoTXT.contains(record)) continue;
        const qsizetype keyMark = record.indexOf("^ID^");
        if (keyMark > 0) record.replace(keyMark, 4, key);
        record.replace(unfilled, "|");
        const qsizetype mark = record.indexOf('>');
        if (mark >= 0) {
            record = record.mid(mark + 1).trimmed();
            // The letter behind the number of a record is a small one: "I05a".
            const qsizetype name = record.indexOf('|') < 0 ? record.size() : record.indexOf('|');
            if (name >= 3 && record.left(name).toUpper() != "NOTA FISCAL")
                record[name - 1] = record[name - 1].toLower();
        }
        adjusted += record + '\r';
    }
    ArquivoFormatoTXT = adjusted;
}
