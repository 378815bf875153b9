#include "billing_tables/trade_bill_layout.h"

#include "billing_tables/billing_parameters.h"
#include "framework/registers/value_form.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"

using namespace TznOBRVCL;

namespace {

Table& installation = DMARQUIVOS.TBARQINS;

constexpr int KDIREITO_LAYOUT = 145;
constexpr int kCustomerCode = flagAt(65), kLongestNature = 40, kLongestWords = 80;

enum Tab { General, Invoice, Addressee, Words };

// The numbers in LAYDUPINS, in the order in which the form shows them.
struct Measure {
    int TdupLAYOUT::*value;
    int place;
    Tab tab;
    const char *control, *label;
};
using L = TdupLAYOUT;
constexpr Measure kMeasures[] = {
    {&L::GER_13a14COLINIXX, flagAt(13, 2), General, "TXTCOLINIXX", "Colunas até o Bloco de identificação :"},
    {&L::FAT_11a12TAMNATXX, flagAt(11, 2), General, "TXTTAMNATXX",
     "Tamanho do campo Natureza de Operação [40] :"},
    {&L::FAT_15a16LINDATXX, flagAt(15, 2), General, "TXTLINDATXX", "Linhas até a Data de Emissão :"},
    {&L::GER_19NUMVIAS01, flagAt(19), General, "TXTNUMVIAS01", "No. de Vias : "},
    {&L::FAT_01a02TOTLIN04, flagAt(1, 2), Invoice, "TXTTOTLIN04", "Total de Linhas até o bloco da fatura :"},
    {&L::FAT_03a04COLINIXX, flagAt(3, 2), Invoice, "TXTFATCOLINIXX",
     "Coluna para alinhamento do lado esquerdo :"},
    {&L::FAT_17a18COLNUMXX, flagAt(17, 2), Invoice, "TXTCOLNUMXX",
     "Coluna até o Valor Total da N.F. Fatura [ 0 não emite ] :"},
    {&L::FAT_05a06COLVAL03, flagAt(5, 2), Invoice, "TXTCOLVAL03",
     "Colunas até o Valor da Fatura/Duplicata :"},
    {&L::FAT_07a08COLORD05, flagAt(7, 2), Invoice, "TXTCOLORD05", "Colunas até o No. de Ordem :"},
    {&L::FAT_09a10COLVEN04, flagAt(9, 2), Invoice, "TXTCOLVEN04", "Colunas até o Vencimento da Duplicata :"},
    {&L::DES_51a52TOTLIN05, flagAt(51, 2), Addressee, "TXTTOTLIN05", "Total de Linhas até o Sacado :"},
    {&L::DES_53a54COLINIXX, flagAt(53, 2), Addressee, "TXTDESCOLINIXX", "Coluna inicial para o Sacado :"},
    {&L::DES_55a56COLCEPXX, flagAt(55, 2), Addressee, "TXTCOLCEPXX", "Colunas até o CEP do Sacado :"},
    {&L::DES_57a58COLESTXX, flagAt(57, 2), Addressee, "TXTCOLESTXX", "Colunas até o Estado do Sacado :"},
    {&L::DES_59a60COLIESXX, flagAt(59, 2), Addressee, "TXTCOLIESXX", "Colunas até a Inscrição Estadual :"},
    {&L::DES_61a62LINENDXX, flagAt(61, 2), Addressee, "TXTLINENDXX", "Linhas até o Endereço do Sacado :"},
    {&L::DES_63a64LINCGCXX, flagAt(63, 2), Addressee, "TXTLINCGCXX", "Linhas até o CNPJ do Sacado :"},
    {&L::DES_66a67LINPRAXX, flagAt(66, 2), Addressee, "TXTLINPRAXX", "LInhas até a Praça de Pagto :"},
    {&L::EXT_31a32TOTLIN02, flagAt(31, 2), Words, "TXTTOTLIN02", "Total de Linhas até o Extenso :"},
    {&L::EXT_33a34COLINIXX, flagAt(33, 2), Words, "TXTVALCOLINIXX", "Coluna inicial do Extenso :"},
    {&L::EXT_35a36TAMLIN55, flagAt(35, 2), Words, "TXTTAMLIN55", "Tamanho da Linha do extenso [80] :"},
    {&L::EXT_37a38LINEXT02, flagAt(37, 2), Words, "TXTLINEXT02", "Linhas para emissão do Extenso :"},
};

class TFRMFATURLAYDUPINCALT : public ValueForm {
  public:
    TFRMFATURLAYDUPINCALT() {
        m_layout.LAY_DUPPREPVARIAVEIS();
        setWindowTitle("LayOut da Duplicata");
        Panel pages[] = {body().tab("&Geral"), body().tab("&Faturamento"), body().tab("&Destinatário"),
                         body().tab("&Valor por Extenso")};
        pages[General].add(
            field(m_layout.GER_ISDUPAVULSA, "Duplicata emitida em folha avulsa ?", "CHKDUPAVULSA"));
        Panel lines = pages[General].group("No. de Linhas... ");
        lines.row("Total de linhas da duplicata :", field(m_layout.GER_PULADUP, 2, "TXTPULADUP"));
        lines.row("até a 1a. linha emitida :", field(m_layout.GER_PULINIDUP, 2, "TXTPULINIDUP"));
        for (const Measure& measure : kMeasures)
            pages[measure.tab].row(measure.label,
                                   field(m_layout.*measure.value, flagWidth(measure.place), measure.control));
        pages[Addressee].add(field(m_layout.DES_65ISTEMCLI_N, "Emite o código do Cliente ?", "CHKTEMCLI_N"));
    }

  private:
    bool confirmValues() override {
        REGISTRA("LAY_DUP_MANUT_KMENS");
        if (m_layout.GER_PULADUP < 1 && !m_layout.GER_ISDUPAVULSA)
            return refuse(m_layout.GER_PULADUP, "No. DE LINHAS ENTRE AS DUPLICATAS NÃO FOI INFORMADO.");
        if (m_layout.FAT_11a12TAMNATXX > kLongestNature)
            return refuse(m_layout.FAT_11a12TAMNATXX,
                          "TAMANHO DA NATUREZA DA OPERAÇÃO MAIOR QUE O PERMITIDO [40].");
        if (m_layout.EXT_35a36TAMLIN55 > kLongestWords)
            return refuse(m_layout.EXT_35a36TAMLIN55,
                          "TAMANHO DA LINHA DO EXTENSO MAIOR QUE O PERMITIDO [80].");
        if (!m_layout.hasRoomForWords())
            return refuse(m_layout.EXT_35a36TAMLIN55,
                          QString("TAMANHO DA LINHA DO EXTENSO MENOR QUE O NECESSÁRIO [%1].")
                              .arg(TdupLAYOUT::kNarrowestWords));
        return m_layout.LAY_DUPGRAVA();
    }

    TdupLAYOUT m_layout;
};

}  // namespace

void TdupLAYOUT::LAY_DUPPREPVARIAVEIS() {
    REGISTRA("LAY_DUPPREPVARIAVEIS");
    const QString packed = installation.text("LAYDUPINS");
    for (const Measure& measure : kMeasures) this->*measure.value = flagOf(packed, measure.place).toInt();
    DES_65ISTEMCLI_N = flagOf(packed, kCustomerCode) == "S";
    GER_PULADUP = installation.integer("PULADUP");
    GER_PULINIDUP = ABREFLAG(flg17a18PULINIDUP).toInt();
    GER_ISDUPAVULSA = ABREFLAG(flg06DUPAVULSA) == "S";
    GER_19NUMVIAS01 = qMax(GER_19NUMVIAS01, 1);
}

QString TdupLAYOUT::packed() const {
    QString text = withFlag({}, kCustomerCode, BOLtoSTR(DES_65ISTEMCLI_N));
    for (const Measure& measure : kMeasures)
        text =
            withFlag(text, measure.place, INTtoSTR_ESPACOS(this->*measure.value, flagWidth(measure.place)));
    return text;
}

TdupLAYOUT layoutForPlainPaper() {
    constexpr int kMargin = 5, kGap = 3;
    TdupLAYOUT layout;
    layout.GER_PULADUP = 66;  // like the pages of reports
    layout.GER_13a14COLINIXX = layout.FAT_03a04COLINIXX = layout.DES_53a54COLINIXX =
        layout.EXT_33a34COLINIXX = kMargin;
    layout.FAT_11a12TAMNATXX = kLongestNature;
    layout.FAT_15a16LINDATXX = 1;
    layout.FAT_01a02TOTLIN04 = layout.DES_51a52TOTLIN05 = layout.EXT_31a32TOTLIN02 = kGap;
    layout.FAT_17a18COLNUMXX = layout.FAT_05a06COLVAL03 = layout.FAT_07a08COLORD05 =
        layout.FAT_09a10COLVEN04 = kGap;
    layout.DES_55a56COLCEPXX = layout.DES_57a58COLESTXX = layout.DES_59a60COLIESXX = kGap;
    layout.DES_61a62LINENDXX = layout.DES_63a64LINCGCXX = layout.DES_66a67LINPRAXX = 1;
    layout.EXT_35a36TAMLIN55 = 70;
    layout.EXT_37a38LINEXT02 = 2;
    return layout;
}

bool TdupLAYOUT::LAY_DUPGRAVA() const {
    REGISTRA("LAY_DUPGRAVA");
    if (!LOCK_REG(installation)) return false;
    const QString flags =
        withFlag(installation.rawText("FLAG_FAT"), flg06DUPAVULSA, BOLtoSTR(GER_ISDUPAVULSA));
    setFlags(installation, "FLAG_FAT", withFlag(flags, flg17a18PULINIDUP, INTtoSTR_ZEROS(GER_PULINIDUP, 2)));
    installation.set("LAYDUPINS", packed());
    installation.set("PULADUP", GER_PULADUP);
    installation.post();
    return true;
}

void FATURLAY_DUPINCALT() {
    REGISTRA("=1=>FATURLAY_DUPINCALT");
    if (!USUACESSO(KDIREITO_LAYOUT)) return;
    const OpenTables tables(installation);
    if (tables) TFRMFATURLAYDUPINCALT().exec();
}
