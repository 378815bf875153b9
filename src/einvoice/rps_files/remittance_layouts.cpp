#include "einvoice/rps_files/remittance_layouts.h"

#include "framework/codes/code_tables.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "orders/texts/text_lines.h"

using namespace fixed;
using namespace TznOBRVCL;

namespace {

using Records = QList<Record>;

// Fields

Field literal(const char* value) {
    return {"Fixo", value};
}
Field zeros(int width) {
    return number("Zeros", width, 0);
}
Field money(const char* name, double value) {
    return amount(name, 15, 2, value);
}
Field day(const char* name, const QDate& value) {
    return date(name, value, "yyyyMMdd");
}

Field postalCode(const RpsCustomer& customer) {
    return digits("CEP", 8, customer.cep);
}

TzncnpjieTRATA::CGC_FISCAL documentOf(const RpsCustomer& customer) {
    return TzncnpjieTRATA::CGC_FORMATA_FISCAL(customer.CGCCLI, cgcNUMERICO);
}
Field kindOfDocument(const RpsCustomer& customer) {
    return text("Indicador de CPF/CNPJ", 1, documentOf(customer).vtTIPOCGC_PADRAO1dig);
}
Field document(const RpsCustomer& customer) {
    return text("CPF/CNPJ", 14, documentOf(customer).numero);
}

Field nameAndCode(const RpsCustomer& customer, int width) {
    return text("Tomador", width, customer.RAZSOCCLI + " (" + customer.CODIGOCLI + ")");
}
Field municipalRegistration(const RpsCustomer& customer, int width) {
    return digits("Inscrição municipal", width, customer.KINSCRICAO_MUNICIPALdoCLIENTE);
}
Field placeOfService(const Rps& rps) {
    return text("Local da prestação", 1, rps.isRenderedElsewhere ? "2" : "1");
}
Field description(const Rps& rps) {
    return whole("Discriminação", inOneLine(rps.KDESCRICAOdosSERVICOS).left(kLongestDescription));
}

double totalOfServices(const RemittanceContent& file) {
    double total = 0;
    for (const Rps& rps : file.receipts) total += rps.order.campVALSERPED;
    return total;
}

// São Paulo

Record headerOfVersion(const RemittanceContent& file, const QString& version) {
    return {literal("1"), text("Versão", 3, version),
            digits("Inscrição municipal", 8, file.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR),
            day("Início do período", file.receipts.first().order.campDATCONTPED),
            day("Fim do período", file.to)};
}

Record taxesInSaoPaulo(const Rps& rps) {
    const StoredOrder& order = rps.order;
    return {
        money("PIS", order.VRETPISPED),
        money("COFINS", order.VRETFINPED),
        money("INSS", order.VRETINSPED),
        money("IR", order.VRETIRFPED),
        money("CSLL", order.VRETCSOPED),
        money("Carga tributária", order.TRIBTOTPED),
        amount("Percentual da carga", 5, 2, order.ALIQTOTPED),
        text("Fonte da carga", 10,
             TznADM::ADM_TRORIGALIxxx(trcargatriCODIGOtoTEXTO, order.ORIGALIPED).toString()),
        zeros(24),
        digits("Município da prestação", 7, rps.isTaxedOutsideSaoPaulo() ? rps.placeOfService.ibgeCode : ""),
        zeros(10),
        blanks(200)};
}

Record GRAVA_DETALHE_SAOPAULO(const RemittanceContent& file, const Rps& rps) {
    const StoredOrder& order = rps.order;
    const RpsCustomer& customer = rps.customer;
    Record record{literal(file.version == "001" ? "2" : "6"),
                  literal("RPS  "),
                  blanks(5),
                  number("Número do RPS", 12, order.campNUMNFPED),
                  day("Emissão", order.campDATCONTPED),
                  text("Situação", 1, rps.taxationInSaoPaulo()),
                  money("Serviços", order.campVALSERPED),
                  money("Deduções", 0),
                  number("Código do serviço", 5, STR_INT(order.campCODSERPED)),
                  amount("Alíquota", 4, 2, order.ALIQISSPED),
                  text("ISS retido", 1, rps.withholdsIss() ? "1" : "2"),
                  kindOfDocument(customer),
                  document(customer),
                  municipalRegistration(customer, 8),
                  digits("Inscrição estadual", 12, customer.ESTADOCLI == "SP" ? customer.INSCRCLI : ""),
                  nameAndCode(customer, 75),
                  text("Tipo do endereço", 3, customer.ENDERECLI),
                  text("Endereço", 50, customer.ENDERECLI.mid(3, 40)),
                  text("Número", 10, customer.NUMENDCLI),
                  text("Complemento", 30, customer.COMPENDCLI),
                  text("Bairro", 30, customer.BAIRROCLI),
                  text("Cidade", 50, customer.municipality.name),
                  text("UF", 2, customer.ESTADOCLI),
                  postalCode(customer),
                  text("E-mail", 75, customer.KEMAILdeCONTATOCLI)};
    if (file.version == "002") record << taxesInSaoPaulo(rps);
    return record << description(rps);
}

Records fileOfSaoPaulo(const RemittanceContent& file) {
    Records records{headerOfVersion(file, file.version)};
    for (const Rps& rps : file.receipts) records.append(GRAVA_DETALHE_SAOPAULO(file, rps));
    records.append(Record{literal("9"), number("Detalhes", 7, records.size() - 1),
                          money("Serviços", totalOfServices(file)), money("Deduções", 0)});
    return records;
}

// Rio de Janeiro

Record GRAVA_DETALHE_RIODEJANEIRO(const Rps& rps) {
    const StoredOrder& order = rps.order;
    const RpsCustomer& customer = rps.customer;
    return {literal("200"),
            blanks(5),
            number("Número do RPS", 15, order.campNUMNFPED),
            day("Emissão", order.campDATCONTPED),
            text("Situação", 1, order.isCancelled() ? "2" : "1"),
            kindOfDocument(customer),
            document(customer),
            municipalRegistration(customer, 15),
            digits("Inscrição estadual", 15, customer.INSCRCLI),
            nameAndCode(customer, 115),
            text("Tipo do endereço", 3, customer.ENDERECLI),
            text("Endereço", 125, customer.ENDERECLI.mid(3, 40)),
            text("Número", 10, customer.NUMENDCLI),
            text("Complemento", 60, customer.COMPENDCLI),
            text("Bairro", 72, customer.BAIRROCLI),
            text("Cidade", 50, customer.municipality.name),
            text("UF", 2, customer.ESTADOCLI),
            postalCode(customer),
            text("Telefone", 11, customer.wholeTelephone()),
            text("E-mail", 80, customer.KEMAILdeCONTATOCLI),
            number("Tributação", 2, rps.natureOfOperation()),
            text("Cidade da prestação", 50, rps.placeOrSeat().name),
            text("UF da prestação", 2, rps.placeOrSeat().state),
            zeros(2),
            text("Simples Nacional", 1, rps.isInSimples() ? "1" : "0"),
            zeros(1),
            text("Serviço federal", 4, rps.federalService),
            blanks(14),
            number("Serviço municipal", 6, STR_INT(order.campCODSERPED)),
            amount("Alíquota", 5, 2, order.ALIQISSPED),
            money("Serviços", order.campVALSERPED),
            money("Deduções", 0),
            money("Desconto condicionado", 0),
            money("Desconto incondicionado", 0),
            money("COFINS", order.VRETFINPED),
            money("CSLL", order.VRETCSOPED),
            money("INSS", order.VRETINSPED),
            money("IR", order.VRETIRFPED),
            money("PIS", order.VRETPISPED),
            zeros(15),
            money("ISS", order.VALISSCPED),
            text("ISS retido", 1, rps.withholdsIss() ? "1" : "0"),
            day("Competência", rps.withholdsIss() ? order.campVECTOPED : order.campDATCONTPED),
            blanks(35),
            zeros(15),
            blanks(30),
            description(rps)};
}

Records fileOfRio(const RemittanceContent& file) {
    Records records{Record{literal("100032"), text("CNPJ", 14, file.issuer.CGCINS),
                           digits("Inscrição municipal", 15, file.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR),
                           day("Início do período", file.receipts.first().order.campDATCONTPED),
                           day("Fim do período", file.to)}};
    for (const Rps& rps : file.receipts) records.append(GRAVA_DETALHE_RIODEJANEIRO(rps));
    records.append(Record{literal("90"), number("Detalhes", 8, records.size() - 1),
                          money("Serviços", totalOfServices(file)), money("Deduções", 0),
                          money("Descontos condicionados", 0), money("Descontos incondicionados", 0)});
    return records;
}

// Barueri

// In the order of their codes, from 01.
std::array<double, 4> withholdingsInBarueri(const StoredOrder& order) {
    return {order.VRETIRFPED, order.VRETPISPED, order.VRETFINPED, order.VRETCSOPED};
}
double withheldInBarueri(const StoredOrder& order) {
    const auto values = withholdingsInBarueri(order);
    return std::accumulate(values.begin(), values.end(), 0.0);
}

Record cancellationInBarueri(const StoredOrder& order) {
    if (!order.isCancelled()) return {literal("E"), blanks(2), zeros(7), blanks(5), zeros(8), blanks(180)};
    return {literal("C02"), number("NFS-e cancelada", 7, order.campNUMNFEPED), blanks(5),
            day("Cancelamento", order.campDATACANPED),
            text("Motivo", 180, asRunningText(order.KTBDESCRCANPED))};
}

Record GRAVA_DETALHE_BARUERI(const RemittanceContent& file, const Rps& rps) {
    const StoredOrder& order = rps.order;
    const RpsCustomer& customer = rps.customer;
    const Record receipt{literal("2RPS  "), blanks(9), number("Número do RPS", 10, order.campNUMNFPED),
                         day("Emissão", order.campDATCONTPED), text("Hora", 6, file.time.toString("hhmmss"))};
    return receipt + cancellationInBarueri(order) +
           Record{number("Código do serviço", 9, qint64(STR_FLOAT_GERAL(order.campCODSERPED))),
                  placeOfService(rps),
                  blanks(205),
                  number("Quantidade", 6, 1),
                  money("Serviços", order.campVALSERPED),
                  blanks(5),
                  money("Retenções", withheldInBarueri(order)),
                  literal("2"),
                  blanks(4),
                  kindOfDocument(customer),
                  document(customer),
                  nameAndCode(customer, 60),
                  text("Endereço", 75, customer.ENDERECLI),
                  text("Número", 9, customer.NUMENDCLI),
                  text("Complemento", 30, customer.COMPENDCLI),
                  text("Bairro", 40, customer.BAIRROCLI),
                  text("Cidade", 40, customer.municipality.name),
                  text("UF", 2, customer.ESTADOCLI),
                  postalCode(customer),
                  text("E-mail", 152, customer.KEMAILdeCONTATOCLI),
                  number("Fatura", 6, order.campNUMNFPED),
                  money("Valor da fatura", order.campVALLIQPED),
                  text("Forma de pagamento", 15, DTOC(order.campVECTOPED)),
                  text("Discriminação", kLongestDescription, rps.KDESCRICAOdosSERVICOS)};
}

Records GRAVA_RETENCOES_BARUERI(const StoredOrder& order) {
    Records records;
    int code = 0;
    for (const double value : withholdingsInBarueri(order)) {
        ++code;
        if (value != 0)
            records.append(Record{literal("3"), number("Retenção", 2, code), money("Valor", value)});
    }
    return records;
}

Records fileOfBarueri(const RemittanceContent& file) {
    Records records{Record{
        literal("1"), digits("Inscrição municipal", 7, file.issuer.KINSCRICAO_MUNICIPALdoPRESTADOR),
        literal("PMB002"), date("Remessa", file.from, "ddMMyy"), number("Arquivo", 5, file.ARQRPSPED)}};
    double withheld = 0;
    for (const Rps& rps : file.receipts) {
        records.append(GRAVA_DETALHE_BARUERI(file, rps));
        records.append(GRAVA_RETENCOES_BARUERI(rps.order));
        withheld += withheldInBarueri(rps.order);
    }
    records.append(Record{literal("9"), number("Linhas", 7, records.size() + 1),
                          money("Serviços", totalOfServices(file)), money("Retenções", withheld)});
    return records;
}

// Santana de Parnaíba

Record itemInParnaiba(const Field& identifier, const TTKTBPEMSERePRO& service) {
    QString lines;
    for (const QString& line : service.PEM_TBDESCRMATSER)
        if (!line.isEmpty()) lines += SIS_LEFTF(line, 40);
    return {literal("3"),
            identifier,
            amount("Quantidade", 15, 4, service.PEM_QTDITEPEM),
            text("Unidade", 5, "UM"),
            text("Descrição", 255, lines),
            amount("Valor unitário", 15, 4, service.PEM_CUSUNIPEM)};
}

Records GRAVA_DETALHE_3547304(const Rps& rps) {
    const StoredOrder& order = rps.order;
    const RpsCustomer& customer = rps.customer;
    const Field identifier = text("Identificador", 12, "RPS-" + TznADM::noteNumber(order.campNUMNFPED));
    Records records{
        Record{literal("2"), identifier, day("Emissão", order.campDATCONTPED), placeOfService(rps),
               money("Serviços", order.campVALSERPED), text("Atividade", 5, order.campCODSERPED),
               amount("Alíquota", 4, 2, rps.isRenderedElsewhere ? order.ALIQISSPED : 0),
               money("Base de cálculo", order.campVALSERPED), money("IR", order.VRETIRFPED),
               money("PIS", order.VRETPISPED), money("COFINS", order.VRETFINPED),
               money("CSLL", order.VRETCSOPED), money("INSS", order.VRETINSPED), document(customer),
               day("Vencimento", order.campVECTOPED), blanks(255), zeros(15), literal("001"), blanks(12)}};
    for (const auto& service : rps.items()) records.append(itemInParnaiba(identifier, service));
    records.append(Record{
        literal("4"), document(customer), identifier, text("Tomador", 50, customer.RAZSOCCLI),
        text("Inscrição municipal", 20, customer.CCMCLI), text("Inscrição estadual", 20, customer.INSCRCLI),
        text("Endereço", 50, customer.ENDERECLI + "," + customer.NUMENDCLI),
        text("Cidade", 50, customer.municipality.name), text("UF", 2, customer.ESTADOCLI),
        postalCode(customer), text("E-mail", 50, customer.KEMAILdeCONTATOCLI), blanks(50)});
    return records;
}

Records fileOfParnaiba(const RemittanceContent& file) {
    Records records{headerOfVersion(file, "001")};
    for (const Rps& rps : file.receipts) records.append(GRAVA_DETALHE_3547304(rps));
    records.append(Record{literal("9"), number("Detalhes", 7, records.size() - 1)});
    return records;
}

}  // namespace

QList<Record> recordsOf(const RemittanceContent& content) {
    if (content.city == kRioDeJaneiro) return fileOfRio(content);
    if (content.city == kBarueri) return fileOfBarueri(content);
    if (content.city == kSantanaDeParnaiba) return fileOfParnaiba(content);
    return fileOfSaoPaulo(content);
}
