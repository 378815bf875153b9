#include "documents/services/service_sheets.h"

#include <QRegularExpression>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/services/municipal_services.h"
#include "documents/nfe/legal_form.h"
#include "einvoice/nfse/nfse_result.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/company_logo.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/state.h"
#include "framework/text/amount_in_words.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "orders/calculation/amounts.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/titles.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"

using namespace TznOBRVCL;
using namespace TzncnpjieTRATA;
using enum ServiceDocument;

namespace {

const Table& company = DMARQUIVOS.TBEMPREINS;
const Table& customer = DMCONTAS.TBCONTACLI;

// In the order of ServiceDocument.
constexpr struct {
    const char *title, *prefixOfFile;
} kKinds[] = {{"RECIBO PROVISÓRIO DE SERVIÇOS - RPS", "RECIBOPROVISORIO"},
              {"NOTA FISCAL DE SERVIÇOS ELETRÔNICA - NFS-e", "DANFSE"},
              {"RECIBO DE PRESTAÇÃO DE SERVIÇOS", "RECIBOSERVICO"},
              {"RECIBO DE LOCAÇÃO", "RECIBOLOCACAO"}};

const PageFont kLineFont{10, PageFont::Family::Mono};
constexpr double kMargin = 3;  // of the lines in their box
constexpr double kClosingHeight = 30;
// Three rows of amounts with their title, and the closing.
constexpr double kFootHeight = LegalForm::kTitleHeight + 3 * LegalForm::kRowHeight + kClosingHeight + 2;

QString inWords(double value) {
    TvalEXTENSO words;
    words.SIS_EXTENSO(value, 250, tipCOMCENTAVOS);
    return words.vtTBEXTENSO[0].remove('*').remove('(').remove(')').simplified();
}

class ServiceSheets {
  public:
    ServiceSheets(const TmanFATURPED& order, ServiceDocument kind) : m_order(order), m_kind(kind) {
        TnfIMPRESSAO::LE_HISTORICOS_GERAIS(m_order);
        if (isReceipt()) m_order.KHISGERALSER = m_order.KHISGERALREC;
        CONTACLI.seekOrNone({order.campCODCLIPED});
        takeLines();
    }
    void draw(PageDocument& document, const QString& copy) const;

  private:
    bool isReceipt() const { return m_kind == Receipt || m_kind == RentalReceipt; }
    void takeLines();
    void drawIssuer(LegalForm& form) const;
    void drawIdentification(LegalForm& form) const;
    void drawCustomer(LegalForm& form) const;
    void drawAmounts(LegalForm& form) const;
    void drawNotice(LegalForm& form) const;
    void drawSignature(LegalForm& form) const;

    TmanFATURPED m_order;
    const TmanCONTAAFI m_customer = customerOfNote(m_order);
    const ServiceDocument m_kind;
    QStringList m_lines;
};

void ServiceSheets::takeLines() {
    using namespace TnfIMPRESSAO;
    const double width = LegalForm::kWidth - 2 * kMargin;
    // Goods that were folded into a contract order stand among its services.
    m_order.KTBPEDSERVICOS << m_order.KTBPEDPRODUTOS;
    for (const QString& line :
         descriptionOfRps(m_order, R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(m_order), rotoriNAO_DEFINIDO))
        m_lines << (textWidth(line, kLineFont) <= width ? QStringList{line}
                                                        : wrapText(line, kLineFont, width));
}

void ServiceSheets::drawIssuer(LegalForm& form) const {
    constexpr double kTitleWidth = 62, kLogo = 24;
    const QRectF area = form.take(30);
    QRectF texts = area.adjusted(kMargin, 2, -kTitleWidth - 2, -2);
    form.page.box(area);
    if (TznADM::vtENDERECOdoLOGOdaEMPRESA == "Não Definido") TznADM::NFe_IDENTIFICA_LOGOdaEMPRESA();
    if (!TznADM::vtENDERECOdoLOGOdaEMPRESA.isEmpty()) {
        form.page.picture({texts.left(), area.top() + kMargin, kLogo, kLogo}, TznADM::vtLOGOdaEMPRESA);
        texts.setLeft(texts.left() + kLogo + kMargin);
    }
    const auto of = [](const char* column) { return company.text(column); };
    const QStringList lines{
        ARRAYtoSTRING({of("ENDEREINS"), of("NUMEROINS"), of("COMPLEINS"), of("BAIRROINS")}, ", "),
        ARRAYtoSTRING({of("CIDADEINS"), of("ESTADOINS"), ifGiven("CEP ", of("CEPINS")),
                       ifGiven("Tel. ", of("TELEMPINS"))},
                      " - "),
        ARRAYtoSTRING({"CNPJ " + TzncnpjieTRATA::CGC_EDITA(of("CGCINS")).trimmed(),
                       ifGiven("Inscrição Municipal ", of("CCMINS"))},
                      " - ")};
    form.fit({texts.topLeft(), QSizeF(texts.width(), 9)}, znGERAL.KRAZAOSOCIAL, LegalForm::font(13, true),
             Qt::AlignLeft);
    form.fit(texts.adjusted(0, 9, 0, 0), ARRAYtoSTRING(lines, "\n"), LegalForm::font(9.5), Qt::AlignLeft);

    const QRectF title(area.right() - kTitleWidth, area.top(), kTitleWidth, area.height());
    form.page.box(title, {}, QColor(240, 240, 240));
    const QString number = m_kind == Nfse ? numberAtCity(m_order).rightJustified(8, '0')
                                          : TznADM::noteNumber(m_order.campNUMNFPED);
    form.fit(title.adjusted(2, 2, -2, -14), kKinds[int(m_kind)].title, LegalForm::font(11, true),
             Qt::AlignHCenter);
    form.fit(title.adjusted(2, 16, -2, -2), "Nº " + number, LegalForm::font(18, true), Qt::AlignHCenter);
}

void ServiceSheets::drawIdentification(LegalForm& form) const {
    const QString standard =
        m_kind == RentalReceipt ? "" : CONTBHIS_PESQNOME(ABREFLAG(flg42a44CODHISNAT).toInt());
    QList<LegalForm::Field> fields{
        {0, "NATUREZA DA OPERAÇÃO", standard.isEmpty() ? m_order.campNOMENATPED : standard}};
    if (!m_order.campMESREFFAT.isEmpty())
        fields.append({24, "REFERÊNCIA", m_order.campMESREFFAT, Qt::AlignHCenter});
    fields.append({22, "PEDIDO", QString::number(m_order.campNUMEROPED), Qt::AlignHCenter});
    if (m_kind == Nfse) fields.append({20, "RPS", QString::number(m_order.campNUMNFPED), Qt::AlignHCenter});
    if (m_kind != Receipt) fields.append({14, "SÉRIE", m_order.campSERIEPED, Qt::AlignHCenter});
    const QString issued = m_kind == Nfse
                               ? ARRAYtoSTRING({DtoBRANCO(m_order.campDATEMINFE), m_order.campHOREMINFE}, " ")
                               : DTOC(m_order.campDATCONTPED);
    fields.append({m_kind == Nfse ? 36.0 : 26.0, "EMISSÃO", issued, Qt::AlignHCenter, true});
    if (m_kind == Nfse)
        fields.append({36, "CÓDIGO DE VERIFICAÇÃO", m_order.campCODVERNFEP, Qt::AlignHCenter, true});
    form.row(fields);
}

void ServiceSheets::drawCustomer(LegalForm& form) const {
    const TmanCONTAAFI& of = m_customer;
    const QString code = ABREFLAG(flg03EMICODCLINF) == "S" ? " (" + m_order.campCODCLIPED + ")" : "";
    form.take(1.5);
    form.title(m_kind == RentalReceipt ? "LOCATÁRIO" : "TOMADOR DOS SERVIÇOS");
    form.row({{0, "NOME / RAZÃO SOCIAL", of.campRAZSOCAFI + code, Qt::AlignLeft, true},
              {38, "CNPJ / CPF", TzncnpjieTRATA::CGC_EDITA(of.campCGCCPFAFI).trimmed(), Qt::AlignHCenter},
              {30, "INSCRIÇÃO MUNICIPAL", customer.text("CCMCLI"), Qt::AlignHCenter}});
    form.row({{0, "ENDEREÇO", ARRAYtoSTRING({of.campENDEREAFI, of.campNUMENDAFI, of.campCOMPENDAFI}, ", ")},
              {46, "BAIRRO", of.campBAIRROAFI},
              {22, "CEP", of.campCEPAFI, Qt::AlignHCenter}});
    form.row({{62, "MUNICÍPIO", of.campCIDADEAFI},
              {10, "UF", of.campESTADOAFI, Qt::AlignHCenter},
              {0, "E-MAIL", IDENTIFICA_EMAILS_FISCAISdoCLIENTE().vtPRIMEIRO_EMAIL_FISCALdoCLIENTE},
              {38, "INSCRIÇÃO ESTADUAL", of.campINSCRAFI, Qt::AlignHCenter}});
}

void ServiceSheets::drawAmounts(LegalForm& form) const {
    const StoredOrder& order = m_order;
    const auto amount = [](const char* caption, double value, bool isBold = false) {
        return LegalForm::Field{LegalForm::kWidth / 6, caption, moneyText(value), Qt::AlignRight, isBold};
    };
    form.take(1.5);
    form.title("VALORES (R$)");
    if (isReceipt()) {
        form.row({{0, "VALOR LÍQUIDO POR EXTENSO", inWords(order.campVALLIQPED)}});
    } else {
        const bool isKnown = !order.campMUNPREPED.isEmpty() &&
                             VERIFICAseCODIGO_ZUNO_EXISTE(order.campMUNPREPED, msgSEM_MENSAGEM);
        form.row({{0, "CÓDIGO DO SERVIÇO", LIVROSMU.PESQNOME(order.campCODSERPED)},
                  {LegalForm::kWidth / 3, "MUNICÍPIO DA PRESTAÇÃO",
                   isKnown ? CONTAMUN.table.text("CIDADEMUN") : company.text("CIDADEINS")},
                  amount("ALÍQUOTA DO ISS (%)", order.ALIQISSPED)});
    }
    form.row({amount("ISS RETIDO", order.VRETISSPED), amount("IRRF RETIDO", order.VRETIRFPED),
              amount("INSS RETIDO", order.VRETINSPED), amount("PIS RETIDO", order.VRETPISPED),
              amount("COFINS RETIDA", order.VRETFINPED), amount("CSLL RETIDA", order.VRETCSOPED)});
    QList totals{amount(m_kind == RentalReceipt ? "LOCAÇÃO" : "SERVIÇOS", order.campVALSERPED),
                 amount("DESCONTO", order.campVALDESCPED)};
    if (order.campVALMATPED != 0) totals.insert(1, amount("PRODUTOS", order.campVALMATPED));
    const double besideGoods =
        cents(order.campVALCONTPED + order.campVALDESCPED - order.campVALSERPED - order.campVALMATPED);
    if (besideGoods != 0) totals.insert(2, amount("IPI E DESPESAS", besideGoods));
    // INCISSPED is the base of the withholding only.
    const double base = order.INCISSPED != 0    ? order.INCISSPED
                        : order.VALISSCPED != 0 ? order.campVALSERPED
                                                : 0;
    if (!isReceipt())
        totals << amount("BASE DE CÁLCULO DO ISS", base) << amount("VALOR DO ISS", order.issOwed());
    totals << amount("VALOR TOTAL", order.campVALCONTPED, true)
           << amount("VALOR LÍQUIDO", order.campVALLIQPED, true);
    for (LegalForm::Field& total : totals) total.width = LegalForm::kWidth / double(totals.size());
    form.row(totals);
}

void ServiceSheets::drawNotice(LegalForm& form) const {
    const QString city = company.text("CIDADEINS");
    QString notice = "A autenticidade desta nota pode ser verificada no site da Prefeitura de " + city +
                     ", com o seu número e o código de verificação.";
    if (m_kind == Rps && m_order.campNUMNFEPED != 0)
        notice = QString("Este RPS foi substituído pela Nota Fiscal de Serviços Eletrônica Nº %1.")
                     .arg(numberAtCity(m_order));
    else if (m_order.campCONTEUDPED != "S")
        notice =
            "Este documento contém produtos: não é enviado a Prefeitura e não tem validade como nota fiscal.";
    else if (m_kind == Rps)
        notice =
            "Este RPS não tem validade como nota fiscal. Será substituído por Nota Fiscal de Serviços Eletrônica até " +
            DTOC(TznDATAS::DATA_TO_DATA(dtDATAdeSUBSTITUICAOdaRPS, m_order.campDATCONTPED)) + ".";
    form.take(1.5);
    form.title("OUTRAS INFORMAÇÕES");
    const QRectF area = form.take(12);
    form.page.box(area);
    form.fit(area.adjusted(kMargin, 0, -kMargin, 0), notice, LegalForm::font(10), Qt::AlignLeft);
}

void ServiceSheets::drawSignature(LegalForm& form) const {
    const QRectF area = form.take(kClosingHeight);
    const PageFont font = LegalForm::font(10);
    form.page.box(area);
    form.page.text(area.topLeft() + QPointF(kMargin, 7),
                   "Este recibo dá quitação do valor líquido acima mediante a comprovação do seu pagamento.",
                   font);
    const double base = area.bottom() - 7, left = area.center().x(), right = area.right() - kMargin;
    form.page.text({area.left() + kMargin, base},
                   company.text("CIDADEINS") + ", " + DTOC(m_order.campDATCONTPED), font);
    form.page.line({left, base}, {right, base});
    form.fit({left, base, right - left, 5}, znGERAL.KRAZAOSOCIAL, LegalForm::font(9), Qt::AlignHCenter);
}

void ServiceSheets::draw(PageDocument& document, const QString& copy) const {
    const double step = lineHeight(kLineFont);
    qsizetype done = 0;
    for (int sheet = 1;; ++sheet) {
        LegalForm form(document.addPage());
        drawIssuer(form);
        drawIdentification(form);
        drawCustomer(form);
        form.take(1.5);
        form.title(m_kind == RentalReceipt ? "DISCRIMINAÇÃO DA LOCAÇÃO" : "DISCRIMINAÇÃO DOS SERVIÇOS");

        const QRectF area = form.take(LegalForm::kBottom - kFootHeight - form.y);
        form.page.box(area);
        QPointF base = area.topLeft() + QPointF(kMargin, step + 1);
        const QString heading = "Qtd  " + SIS_LEFTF("Descrição", 40) +
                                QString("Valor unitário").rightJustified(17) +
                                QString("Valor total").rightJustified(17);
        form.page.text(base, heading, {kLineFont.points, kLineFont.family, true});
        for (base.ry() += step + 1; done < m_lines.size() && base.y() < area.bottom() - 1; base.ry() += step)
            form.page.text(base, m_lines[done++], kLineFont);

        const bool isLast = done == m_lines.size();
        form.footer(ARRAYtoSTRING({copy, sheet > 1 || !isLast ? QString("Folha %1").arg(sheet) : ""}, " - "));
        if (!isLast) {
            form.fit(form.take(8), "Continua na folha seguinte.", LegalForm::font(10), Qt::AlignRight);
            continue;
        }
        drawAmounts(form);
        isReceipt() ? drawSignature(form) : drawNotice(form);
        return;
    }
}

}  // namespace

void drawServiceDocument(PageDocument& document, const TmanFATURPED& order, ServiceDocument kind,
                         int copies) {
    const ServiceSheets sheets(order, kind);
    for (int copy = 1; copy <= copies; ++copy)
        sheets.draw(document, copies > 1 ? QString("%1ª via").arg(copy) : "");
}

QString pdfNameOf(const StoredOrder& order, ServiceDocument kind) {
    // The receivable leads the mailing to the NFS-e of an RPS.
    const QString reference = kind == Rps ? firstTitleOf(order) : "";
    const QString number = kind == Nfse ? numberAtCity(order) : QString::number(order.campNUMNFPED);
    QString name = QStringList{kKinds[int(kind)].prefixOfFile, order.campCODCLIPED,
                               reference.isEmpty() ? number : reference}
                       .join("-_-");
    static const QRegularExpression notInNames(R"([\\:*?"<>|])");
    return name.replace('/', "--").replace(notInNames, "_") + ".PDF";
}
