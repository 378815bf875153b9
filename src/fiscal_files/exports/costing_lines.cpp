#include "fiscal_files/exports/costing_lines.h"

#include "fiscal_files/text_files/fixed_fields.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "parties/collaborators.h"

using TznOBRVCL::DTOS;

namespace {

const QString kBlank = " ", kZero2 = "0.00", kZero4 = "0.0000", kZero6 = "0.000000";

QStringList times(int count, const QString& field) {
    return QStringList(count, field);
}

QStringList textsOf(const Table& table, std::initializer_list<const char*> columns) {
    QStringList texts;
    for (const char* column : columns) texts << table.text(column);
    return texts;
}

QString percent(double value) {
    return TRANSF(value, "@L 9999.9999");
}

}  // namespace

QStringList costingLineOfCustomer(const Table& customer) {
    return textsOf(customer, {"CODIGOCLI", "RAZSOCCLI", "NOMECONCLI", "CGCCLI", "INSCRCLI", "ENDERECLI",
                              "BAIRROCLI", "CIDADECLI", "ESTADOCLI", "CEPCLI", "TELEFOCLI", "FAXCLI"})
           << kBlank << textsOf(customer, {"EMAILCLI", "HOMEPGCLI", "OBSCLI"});
}

QStringList costingLineOfRawMaterial(const Table& product) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const IcmsRates icms = IDENTIFICA_ALIQUOTASdoICMS(company.text("ESTADOINS"), company.text("INSCRINS"),
                                                      product.text("CLASFISMAT"), "S");
    return textsOf(product, {"CODIGOMAT", "NOMEMAT", "CODUNIMAT"})
           << kBlank << "0" << TRANSF(product.number("ULTCUSENT"), "@L 9999999999.9999")
           << TRANSF(icms.own, "@L 999.99") << kZero4 << kZero2 << kZero4 << DTOS(product.date("DTULTENT"))
           << kBlank << product.text("GRUPOMAT");
}

QStringList costingLineOfSemiFinished(const Table& product) {
    return QStringList{product.text("CODIGOMAT"), kBlank}
           << textsOf(product, {"NOMEMAT", "CODUNIMAT"}) << kBlank << times(2, "0") << times(2, kZero2)
           << kZero4 << times(6, kZero6) << kBlank << product.text("GRUPOMAT");
}

QStringList costingLineOfFinished(const Table& product) {
    return QStringList{product.text("CODIGOMAT"), kBlank, kBlank}
           << textsOf(product, {"NOMEMAT", "CODUNIMAT"}) << kBlank << "0" << times(3, kBlank) << "0" << kZero2
           << kZero4 << kZero2 << times(6, kZero6) << "0.000" << kZero2 << times(2, kZero6) << kBlank
           << product.text("GRUPOMAT");
}

QList<QStringList> costingLinesOfSale(const TmanFATURPED& order, const Table& customer,
                                      const CostingTerms& terms) {
    const double salesmansTax = FATURVEN.seek({order.campCODVENPED}) ? FATURVEN.table.number("PERIRVEN") : 0;
    QList<QStringList> lines;
    const double goods = order.valueOfBilledGoods();
    for (const TTKTBPEMSERePRO& item : order.KTBPEDPRODUTOS) {
        if (item.PEM_ISSEMCOBRANCA) continue;  // given away beside the sale
        const double shareOfFreight =
            order.campVALFREPED == 0 ? 0 : CALCULA_PERCENTUAL(item.PEM_VALITEPEM, goods, perNORMAL);
        QStringList& line = lines.emplace_back();
        // Fields 1 to 10
        line << item.PEM_CODMATPEM << DTOS(order.campDATCONTPED) << "0"
             << "A" << (order.campVECTOPED == order.campDATCONTPED ? "V" : "P") << kBlank << times(2, kZero6)
             << TRANSF(priceOfOne(item), "@L 9999999999.999999")
             << TRANSF(item.PEM_QTDITEPEM, "@L 9999999.9999");
        // 11 to 39
        line << times(14, kZero6) << QString::number(terms.averageDays) << times(4, kZero6)
             << customer.text("RAZSOCCLI") << "999" << times(4, kZero4) << kBlank << kZero4 << kBlank
             << kZero4;
        // 40 to 50
        line << percent(item.PEM_ALIQICMPEM_AliquotaPropria) << percent(terms.contributions)
             << percent(order.campCOMIVENPED) << TRANSF(salesmansTax, "@L 9999.99") << kZero4
             << percent(shareOfFreight) << kBlank << kZero4 << kBlank << kZero4
             << percent(terms.tradeBillDiscount);
        // 51 to 62
        line << times(3, kZero4) << "0000" << times(2, kZero4) << order.campCODVENPED
             << QString::number(order.campNUMEROPED) << QString::number(lines.size()) << order.campCODCLIPED
             << kZero4 << kBlank;
    }
    return lines;
}

QString commaSeparated(QStringList fields) {
    return inOneLine(fields.replaceInStrings(",", " ").join(','));
}
