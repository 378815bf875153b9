#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "reports_fiscal/boxed_form.h"
#include "reports_fiscal/guides/guide_sheets.h"
#include "reports_fiscal/note_columns.h"

using namespace fiscalReports;

namespace {

constexpr const char* kValue = "@E 9999,999,999.99";

// What both papers say; what is empty is left out.
struct GpsTexts {
    const GpsGuide& guide;
    const Table& company = DMARQUIVOS.TBEMPREINS;
    QString cnpj = TzncnpjieTRATA::CGC_EDITA(company.text("CGCINS")),
            address = PREP_ENDERECO_EMPRESA(prependEMPRESA);
    QString value = TRANSF(guide.KVALORdoIMPOSTO, kValue);
    QString fine = guide.KVALORdaMULTA != 0 ? TRANSF(guide.KVALORdaMULTA, kValue) : "";
    QString total = guide.ISGPSCOMTOTAL ? TRANSF(guide.KVALORdoIMPOSTO + guide.KVALORdaMULTA, kValue) : "";
    QString due = "Vcto: " + TznOBRVCL::DTOC(guide.KVECTOdoGPS);
    QString remark = guide.KOBSGPS.isEmpty() ? QString() : "Obs.: " + guide.KOBSGPS;
    // Up to the edge of the guide, whatever the name.
    QString customer =
        guide.KCNPJdaEMPRESA.isEmpty()
            ? QString()
            : guide.KRAZAOSOCIAL.left(50) + " - CNPJ: " + TzncnpjieTRATA::CGC_EDITA(guide.KCNPJdaEMPRESA);
};

QList<FormLine> valuesOnly(const GpsTexts& of) {
    QList<FormLine> lines = {
        {0, {{54, of.guide.KCODRECEITA}}},
        {2, {{54, of.guide.KMESCOMPETENCIA}}},
        {2, {{50, of.cnpj}}},
        {2, {{1, znGERAL.KRAZAOSOCIAL.left(35)}, {50, of.value}}},
        {1, {{1, of.address.left(35)}}},
        {1, {{1, of.company.text("BAIRROINS") + "  " + of.company.text("TELEMPINS")}}},
        {2, {{1, of.guide.KRAZAOSOCIAL.left(35)}}},
        {4, {{50, of.fine}}},
        {2, {{50, of.total}}},
        {1},
    };
    for (const QString& text :
         {of.guide.KVECTOdoGPS.isValid() ? of.due : "", of.guide.KTITNUMNFPED, of.remark, of.customer})
        if (!text.isEmpty()) lines << FormLine{1, {{1, text}}};
    return lines;
}

QList<FormLine> wholeGuide(const GpsTexts& of) {
    constexpr CellStyles bold = CellStyle::Bold, caption = CellStyle::Bold | CellStyle::Cpi17,
                         title = CellStyle::Cpi12, small = CellStyle::Cpi20;
    const FormBoxes field{{45, 60, 79}, 2};
    const QString district = of.company.text("BAIRROINS") + " - " + of.company.text("TELEMPINS");
    return {
        {0, {}, {{{1, 45}, 6}, field}},
        {1, {{46, "3. Código de Pagamento", caption}, {61, of.guide.KCODRECEITA, bold}}},
        {1, {{2, "Ministério da Previdência e Assistência Social-MPAS", title}}, {field}},
        {1,
         {{5, "Instituto Nacional do Seguro Social - INSS", title},
          {46, "4. Competência", caption},
          {61, of.guide.KMESCOMPETENCIA, bold}}},
        {1, {}, {field}},
        {1,
         {{7, "GUIA DA PREVIDÊNCIA SOCIAL - GPS"}, {46, "5. Identificador", caption}, {61, of.cnpj, bold}}},
        {1, {}, {{{1, 45}, 6}, field}},
        {1,
         {{2, "1. Nome ou Razão Social / Fone / Endereço: ", caption},
          {46, "6. Valor do INSS", caption},
          {61, of.value, bold}}},
        {1, {{2, znGERAL.KRAZAOSOCIAL.left(38), bold}}, {field}},
        {1, {{2, of.address.left(38), bold}, {46, "7. ", caption}}},
        {1, {{2, district.left(43), bold}}, {field}},
        {1, {{2, of.guide.KRAZAOSOCIAL.left(38), bold}, {46, "8. ", caption}}},
        {1, {}, {{{1, 17, 45, 60, 79}, 3}}},
        {1, {{2, "2. Vencimento", caption}, {46, "9. Valores de Outras", caption}}},
        {1, {{2, "( Uso Exc. INSS )", caption}, {46, "  Entidades", caption}}},
        {1, {}, {{{1, 45}, 5}, field}},
        {1,
         {{2, "ATENÇÃO: É vedada a utilização de GPS para recolhimento de receita de valor inferior", small},
          {46, "10. ATM/Multa e Juros", caption},
          {61, of.fine, bold}}},
        {1,
         {{2, "ao estipulado em Resolução publicada pelo INSS. A receita que resultar valor inferior",
           small}},
         {{field.borders, 3}}},
        {1,
         {{2, "deverá ser adicionada à contribuição ou importância correspondente nos meses", small},
          {46, "11. Total", caption},
          {61, of.total, bold}}},
        {1, {{2, "subsequentes, até que o total seja igual ou superior ao valor minimo fixado.", small}}},
        {1, {}, {{{1, 79}, 5}}},
        {1, {{2, of.due, bold}, {46, "12. Autenticação Bancária", caption}}},
        {1, {{2, of.guide.KTITNUMNFPED, bold}}},
        {of.remark.isEmpty() ? 0 : 1, {{2, of.remark, bold}}},
        {of.customer.isEmpty() ? 0 : 1, {{2, of.customer, bold}}},
    };
}

}  // namespace

void setPaperOfGps(TznPRINT& oPRINT, GuidePaper paper) {
    setGuidePaper(oPRINT, 80, paper == GuidePaper::PrePrinted ? kLinesOfContinuousForm : 60);
}

void GPS_EMITE(TznPRINT& oPRINT, const GpsGuide& guide, GuidePaper paper) {
    const GpsTexts texts{guide};
    if (paper == GuidePaper::PrePrinted) {
        beginGuide(oPRINT, {});
        printForm(oPRINT, valuesOnly(texts));
    } else {
        beginGuide(oPRINT, "GUIAGPS-_-" + guide.customer + "-_-" + guide.KMESCOMPETENCIA + "_" +
                               QString::number(guide.KNUMNFPED));
        const QList<FormLine> copy = wholeGuide(texts);
        printForm(oPRINT, copy + QList<FormLine>{{10}} + copy);
    }
    endGuide(oPRINT);
}
