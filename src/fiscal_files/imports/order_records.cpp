#include "fiscal_files/imports/order_records.h"

#include <QCryptographicHash>
#include <QRegularExpression>
#include <cmath>

#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "parties/customers.h"
#include "parties/places/postal_codes.h"
#include "platform/files/ansi_text.h"

QString OrderFileRecord::text(int first, int last) const {
    return files::withoutUnstorable(files::withPlainSigns(SUBSTRV(line, first, last - first + 1)));
}

double OrderFileRecord::number(int first, int last, int impliedDecimals) const {
    return TznOBRVCL::STR_FLOAT_GERAL(text(first, last)) / std::pow(10, impliedDecimals);
}

double checksumOfOrders(const QStringList& lines) {
    double header = 0, items = 0;
    for (const QString& line : lines) {
        const OrderFileRecord record{line};
        if (record.type() == "00") header = TznOBRVCL::STR_FLOAT_GERAL(record.text(3, 4) + record.text(6, 7));
        if (record.type() == "36") items += record.number(32, 37) + record.number(38, 49, 2);
    }
    return header + items;
}

// Customers

// The field is as wide as a CNPJ. A CPF fills it with its marks, or with zeros in front. By their check digits some are
// a CNPJ as well, but of a company with hundreds of branches.
static QString withoutFilling(const QString& number) {
    const auto isValid = [](const QString& each) {
        return TzncnpjieTRATA::CGC_VALIDA(each, tpinfOBRIGATORIO, msgSEM_MENSAGEM);
    };
    const QString digits = EXTRAE_NUMEROS(number);
    const bool isWide = digits.size() == 14 && digits.startsWith("000"),
               hasManyBranches = isWide && digits.mid(8, 2) != "00";
    const QString cpf = isWide ? digits.mid(3) : digits;
    return cpf.size() == 11 && (!isValid(number) || (hasManyBranches && isValid(cpf))) ? cpf : number;
}

void takeCustomerRecord(const OrderFileRecord& record, TmanCONTACLI& customer) {
    const struct {
        const char* type;
        int first, last;
        QString& field;
    } layout[] = {
        {"20", 19, 28, customer.CODIGO},
        {"20", 29, 68, customer.RAZSOC},
        {"20", 69, 82, customer.END_CGCCPF},
        {"20", 99, 138, customer.END_ENDERECO},
        {"20", 139, 163, customer.END_CIDADE},
        {"20", 164, 165, customer.END_ESTADO},
        {"21", 14, 53, customer.END_NOMEdoCONTATO},
        {"21", 54, 93, customer.OBS},
        {"21", 94, 113, customer.END_TELEFONE},
        {"21", 114, 133, customer.END_FAX},
        {"21", 143, 154, customer.CODCCCCLI},
        {"21", 155, 174, customer.END_BAIRRO},
        {"22", 14, 33, customer.END_NUMERO},
        {"22", 34, 53, customer.END_COMPLEMENTO},
    };
    for (const auto& [type, first, last, field] : layout) {
        if (record.type() != type) continue;
        const QString text = record.text(first, last);
        // What clerks know besides stays: what the file leaves blank, but for an address, and the end of a long name.
        const bool isBlank = text.isEmpty() && record.type() == "21" && &field != &customer.END_BAIRRO;
        const int width = last - first + 1;
        const bool isCutOff = field.size() > width && withoutTrailingBlanks(field.left(width)) == text;
        if (!isBlank && !isCutOff) field = text;
    }
    if (record.type() != "20") return;
    customer.END_CEP = record.text(166, 170) + "-" + record.text(171, 173);
    customer.END_CGCCPF = withoutFilling(customer.END_CGCCPF);
    const QString city = knownMunicipality(customer.END_CIDADE, customer.END_ESTADO);
    if (!city.isEmpty()) customer.END_CIDADE = city;
}

// Orders

namespace {

// "12x456" must not pass as 12, nor "12,50", whose decimals are implied, as 0.125.
double amountOf(const OrderFileRecord& record, int first, int last, int decimals, QStringList& faults) {
    static const QRegularExpression figures(R"(^ *\d*$)");
    if (!figures.match(record.text(first, last)).hasMatch())
        faults << QString("CAMPO NUMÉRICO INVÁLIDO NAS POSIÇÕES %1 A %2 (REG.%3)")
                      .arg(first)
                      .arg(last)
                      .arg(record.type());
    return record.number(first, last, decimals);
}

void REG30_ABRE(const OrderFileRecord& record, TmanFATURPED& order, QStringList& faults) {
    order.campORIGEMPED = "A";
    order.campCODTRANPED = "CORREIO";
    order.campNUMPCOPED = record.text(18, 29);
    order.campVALFREPED = amountOf(record, 30, 37, 2, faults);
    order.campCODTCPPED = record.text(38, 40);
    const QDate day = TznOBRVCL::CTOD(record.text(41, 48));
    order.campDATAPED = day.isNull() ? znGERAL.DATADIA : day;
    order.campCODFISPED1 = record.text(77, 81);
    order.campCODVENPED = record.text(82, 92);
    order.campCODCLIPED = record.text(93, 102);
    QStringList remarks{record.text(103, 142), record.text(143, 182)};
    remarks.removeAll("");
    if (!remarks.isEmpty()) order.KTBOBSPEDFISCO = remarks;
}

void REG36_ABRE(const OrderFileRecord& record, TKTBPEMSERePRO& lines, QStringList& faults) {
    const QString code =
        withoutTrailingBlanks(record.text(110, 119).leftJustified(10) + record.text(163, 166));
    // An order has one line for each product: a second one would take the place of the first.
    if (PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(lines, code))
        faults << "PRODUTO " + code + " INFORMADO MAIS DE UMA VEZ NO PEDIDO (REG.36)";
    TTKTBPEMSERePRO& line = FATURPEM_PREPITEM(lines, "M");
    line.PEM_CODMATPEM = code;
    line.PEM_QTDITEPEM = amountOf(record, 32, 37, 0, faults);
    line.PEM_CUSDIGPEM = amountOf(record, 38, 49, 2, faults);
    if (!record.text(167, 168).isEmpty()) line.PEM_CODTDEPEM = record.text(167, 168);
    line.PEM_CODFISPEM = record.text(169, 173);
}

void REG38_ABRE(const OrderFileRecord& record, TKTBPEMSERePRO& lines, QStringList& faults) {
    TTKTBPEMSERePRO& line = FATURPEM_PREPITEM(lines, "S");
    line.PEM_CODMATPEM = TznOBRVCL::INTtoSTR_ESPACOS(lines.size(), 10);
    line.PEM_ISMOVESTPEM = false;
    line.PEM_QTDITEPEM = amountOf(record, 18, 25, 3, faults);
    line.PEM_CUSDIGPEM = amountOf(record, 26, 39, 6, faults);
    line.PEM_TBDESCRMATSER = {record.text(40, 79)};
    if (!record.text(80, 119).isEmpty()) line.PEM_TBDESCRMATSER << record.text(80, 119);
}

}  // namespace

void OrderOfFile::take(const OrderFileRecord& record) {
    records << record.line.trimmed();
    if (record.type() == "30") {
        ++headers;
        return REG30_ABRE(record, order, faults);
    }
    const bool isProduct = record.type() == "36";
    TKTBPEMSERePRO& lines = isProduct ? order.KTBPEDPRODUTOS : order.KTBPEDSERVICOS;
    if (lines.size() < KMAXIMOdeITENS) return (isProduct ? REG36_ABRE : REG38_ABRE)(record, lines, faults);
    const QString tooMany =
        QString("PEDIDO COM MAIS DE %1 ITENS (REG.%2)").arg(KMAXIMOdeITENS).arg(record.type());
    if (!faults.contains(tooMany)) faults << tooMany;
}

// Senders begin with their keys anew: each year, or in each file.
OrderOfFile::Identity OrderOfFile::identity() const {
    const auto partOf = [](const QStringList& texts) {
        return QCryptographicHash::hash(texts.join('\n').toUtf8(), QCryptographicHash::Sha256)
            .toBase64()
            .left(5);
    };
    const OrderFileRecord header{records.first()};
    const QString day = header.text(41, 48);
    const bool isDated = !TznOBRVCL::CTOD(day).isNull();
    return {partOf({key}), partOf(isDated ? QStringList{header.text(93, 102), day} : records)};
}
