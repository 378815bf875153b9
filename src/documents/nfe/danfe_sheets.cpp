#include "documents/nfe/danfe_sheets.h"

#include "documents/nfe/danfe.h"
#include "documents/nfe/danfe_texts.h"
#include "documents/nfe/legal_form.h"
#include "framework/text/text_lists.h"
#include "nfe_model/document.h"
#include "nfe_model/document_formats.h"
#include "platform/files/file_operations.h"

using namespace DFeUtil;
using danfe::amount;

namespace {

constexpr Qt::Alignment kRight = Qt::AlignRight, kCentre = Qt::AlignHCenter;
constexpr double kLeft = LegalForm::kLeft, kWidth = LegalForm::kWidth, kPadding = LegalForm::kPadding;
constexpr double kKeyWidth = 84, kRemarksWidth = 136, kRemarksHeight = 31, kItemPadding = 0.5;
constexpr int kMostInstalments = 24, kInstalmentsInRow = 4;

struct ItemColumn {
    double width;
    const char* heading;
    Qt::Alignment alignment;  // texts on the left go on in further lines
};
constexpr ItemColumn kItemColumns[] = {
    {20, "CÓDIGO DO\nPRODUTO", Qt::AlignLeft},
    {49, "DESCRIÇÃO DO PRODUTO / SERVIÇO", Qt::AlignLeft},
    {11.5, "NCM/SH", kCentre},
    {7.5, "CST\nCSOSN", kCentre},
    {7, "CFOP", kCentre},
    {7, "UN", kCentre},
    {14, "QUANT.", kRight},
    {16, "VALOR\nUNITÁRIO", kRight},
    {15.5, "VALOR\nTOTAL", kRight},
    {14, "B. CÁLC.\nICMS", kRight},
    {12, "VALOR\nICMS", kRight},
    {10.5, "VALOR\nIPI", kRight},
    {7, "ALÍQ.\nICMS", kRight},
    {7, "ALÍQ.\nIPI", kRight},
};

PageFont font(double points, bool isBold = false) {
    return LegalForm::font(points, isBold);
}

QRectF inside(const QRectF& area) {
    return area.adjusted(kPadding, kPadding, -kPadding, -kPadding);
}

QString registration(const QString& number, const QString& state) {
    return number.isEmpty() ? QString() : FormatarIE(number, state);
}

// The first sheet has all groups; items and remarks that find no room on it go on below the heading of
// further ones.
class Sheets {
  public:
    Sheets(PageDocument& document, const TNFe& note, const TNFeDANFERaveCB& options)
        : m_document(document), m_note(note), m_options(options) {
        if (!options.Logo.isEmpty() && note.Emit.CNPJCPF == options.CNPJdoLogo)
            m_logo.loadFromData(files::readFile(options.Logo).value_or(QByteArray()));
        for (const QString& text : danfe::remarks(note, kMostInstalments))
            m_remarks += wrapText(text, m_textFont, kRemarksWidth - 2 * kPadding);
    }

    void draw() {
        newSheet();
        stub();
        heading();
        recipient();
        instalments();
        taxes();
        transport();
        const bool hasServices = m_note.Total.ISSQNtot.vServ > 0;
        items(LegalForm::kBottom - kRemarksHeight - LegalForm::kTitleHeight -
              (hasServices ? LegalForm::kTitleHeight + LegalForm::kRowHeight : 0));
        if (hasServices) serviceTax();
        additionalData();

        while (hasItemsLeft() || !m_remarks.isEmpty()) {
            newSheet();
            heading();
            if (hasItemsLeft()) items(LegalForm::kBottom);
            if (!hasItemsLeft()) furtherRemarks();
        }
        for (int index = 0; index < m_counters.size(); ++index)
            m_counters[index].first->text(m_counters[index].second,
                                          QString("FOLHA %1/%2").arg(index + 1).arg(m_counters.size()),
                                          font(10, true), kCentre);
    }

  private:
    bool hasItemsLeft() const { return m_nextItem < m_note.Det.size(); }

    void newSheet() {
        m_form.emplace(m_document.addPage());
        m_form->page.watermark(danfe::warning(
            m_note, m_options.NFeCancelada || m_options.chavesCanceladas.contains(m_note.infNFe.ID)));
        m_form->footer(m_options.Sistema);
    }

    void stub() {
        const QRectF area = m_form->take(18);
        const QRectF receipt(area.topLeft(), QSizeF(162, 9)), number(receipt.topRight(), area.bottomRight());
        m_form->page.box(receipt);
        m_form->fit(inside(receipt), danfe::receiptOfGoods(m_note, m_options.ExibirResumoCanhoto), font(6.5),
                    Qt::AlignLeft);
        m_form->field({kLeft, receipt.bottom(), 40, 9}, {0, "DATA DE RECEBIMENTO", {}});
        m_form->field({kLeft + 40, receipt.bottom(), 122, 9},
                      {0, "IDENTIFICAÇÃO E ASSINATURA DO RECEBEDOR", {}});
        m_form->page.box(number);
        m_form->fit(number, "NF-e\n" + danfe::noteNumber(m_note), font(11, true), kCentre);
        const double cut = m_form->take(4).center().y();
        m_form->page.line({kLeft, cut}, {kLeft + kWidth, cut}, {.dashed = true});
    }

    void heading() {
        const QRectF area = m_form->take(33);
        issuer({kLeft, area.top(), 80, area.height()});
        identification({kLeft + 80, area.top(), 34, area.height()});
        accessKey({area.right() - kKeyWidth, area.top(), kKeyWidth, area.height()});

        const TEmit& issuer = m_note.Emit;
        const auto [caption, protocol] = danfe::protocol(m_note);
        m_form->row({{0, "NATUREZA DA OPERAÇÃO", m_note.Ide.natOp}, {kKeyWidth, caption, protocol, kCentre}});
        m_form->row({{66, "INSCRIÇÃO ESTADUAL", registration(issuer.IE, issuer.EnderEmit.UF)},
                     {66, "INSCRIÇÃO ESTADUAL DO SUBSTITUTO TRIBUTÁRIO", issuer.IEST},
                     {0, "CNPJ / CPF", FormatarCNPJCPF(issuer.CNPJCPF)}});
    }

    void issuer(const QRectF& area) {
        m_form->field(area, {0, "IDENTIFICAÇÃO DO EMITENTE", {}});
        QRectF text = inside(area).adjusted(0, 2.2, 0, 0);
        if (!m_logo.isNull()) {
            m_form->page.picture({text.left() + 0.5, text.top(), 24, text.height()}, m_logo);
            text.setLeft(text.left() + 26);
        }
        m_form->fit({text.topLeft(), QSizeF(text.width(), 12)}, m_note.Emit.xNome, font(12, true), kCentre);
        m_form->fit(text.adjusted(0, 12, 0, 0), danfe::issuerAddress(m_note), font(8), kCentre);
    }

    void identification(const QRectF& area) {
        Page& page = m_form->page;
        const double left = area.left(), top = area.top(), middle = area.center().x();
        page.box(area);
        page.text({middle, top + 5}, "DANFE", font(14, true), kCentre);
        m_form->fit({left, top + 5.5, area.width(), 7}, "Documento Auxiliar da\nNota Fiscal Eletrônica",
                    font(8), kCentre);
        m_form->lines({left + 3, top + 12.7}, {"0 - ENTRADA", "1 - SAÍDA"}, font(8));
        const QRectF direction(left + 24.5, top + 13.2, 6, 5.5);
        page.box(direction);
        m_form->fit(direction, m_note.Ide.tpNF == tnEntrada ? "0" : "1", font(12, true), kCentre);
        m_form->fit({left, top + 19.6, area.width(), 8.6}, danfe::noteNumber(m_note), font(10, true),
                    kCentre);
        m_counters.append({&page, {middle, top + 31.2}});
    }

    void accessKey(const QRectF& area) {
        const QRectF bars(area.topLeft(), QSizeF(area.width(), 15)),
            key(bars.bottomLeft(), QSizeF(area.width(), LegalForm::kRowHeight));
        const QRectF hint(key.bottomLeft(), area.bottomRight());
        m_form->accessKeyBars(bars, m_note.infNFe.ID);
        m_form->field(key, {0, "CHAVE DE ACESSO", FormatarChaveAcesso(m_note.infNFe.ID), kCentre, true});
        m_form->page.box(hint);
        m_form->fit(
            hint,
            "Consulta de autenticidade no portal nacional da NF-e\nwww.nfe.fazenda.gov.br/portal ou no site da Sefaz Autorizadora",
            font(8), kCentre);
    }

    void recipient() {
        const TDest& party = m_note.Dest;
        const TEndereco& address = party.EnderDest;
        const TIde& note = m_note.Ide;
        const QTime departure = note.hSaiEnt.isValid() ? note.hSaiEnt : note.dSaiEnt.time();
        m_form->title("DESTINATÁRIO / REMETENTE");
        m_form->row(
            {{0, "NOME / RAZÃO SOCIAL", party.xNome},
             {40, "CNPJ / CPF",
              party.CNPJCPF.isEmpty() ? party.idEstrangeiro : FormatarCNPJCPF(party.CNPJCPF), kCentre},
             {30, "DATA DA EMISSÃO", FormatDate(note.dEmi.date()), kCentre}});
        m_form->row({{0, "ENDEREÇO", danfe::street(address)},
                     {48, "BAIRRO / DISTRITO", address.xBairro},
                     {22, "CEP", danfe::postalCode(address), kCentre},
                     {30, "DATA DA SAÍDA / ENTRADA", FormatDate(note.dSaiEnt.date()), kCentre}});
        m_form->row(
            {{0, "MUNICÍPIO", address.UF == "EX" ? address.xMun + " - " + address.xPais : address.xMun},
             {10, "UF", address.UF, kCentre},
             {38, "FONE / FAX", address.fone.isEmpty() ? QString() : FormatarFone(address.fone), kCentre},
             {40, "INSCRIÇÃO ESTADUAL", registration(party.IE, address.UF), kCentre},
             {30, "HORA DA SAÍDA / ENTRADA",
              m_options.ImprimirHoraSaida ? departure.toString("hh:mm:ss") : QString(), kCentre}});
    }

    void instalments() {
        const int count = std::min(int(m_note.Cobr.Dup.size()), kMostInstalments);
        if (count == 0) return;
        m_form->title("FATURA / DUPLICATAS");
        const double width = kWidth / kInstalmentsInRow;
        const auto write = [&](const QRectF& cell, const QStringList& texts, const PageFont& font) {
            m_form->page.box(cell);
            m_form->fit({cell.left() + kPadding, cell.top(), 11, cell.height()}, texts[0], font,
                        Qt::AlignLeft);
            m_form->fit({cell.left() + 12, cell.top(), 16, cell.height()}, texts[1], font, kCentre);
            m_form->fit(cell.adjusted(28, 0, -kPadding, 0), texts[2], font, kRight);
        };
        QRectF row = m_form->take(3);
        for (int column = 0; column < std::min(count, kInstalmentsInRow); ++column)
            write({kLeft + column * width, row.top(), width, row.height()}, {"NÚMERO", "VENCIMENTO", "VALOR"},
                  font(6));
        for (int index = 0; index < count; ++index) {
            if (index % kInstalmentsInRow == 0) row = m_form->take(4);
            const TDupCollectionItem& one = m_note.Cobr.Dup[index];
            write({kLeft + index % kInstalmentsInRow * width, row.top(), width, row.height()},
                  {one.nDup, FormatDate(one.dVenc), amount(one.vDup)}, font(8.5));
        }
    }

    void taxes() {
        const TICMSTot& total = m_note.Total.ICMSTot;
        const auto value = [](const char* caption, double sum) {
            return LegalForm::Field{32, caption, amount(sum), kRight};
        };
        m_form->title("CÁLCULO DO IMPOSTO");
        m_form->row({value("BASE DE CÁLCULO DO ICMS", total.vBC),
                     value("VALOR DO ICMS", total.vICMS),
                     value("BASE DE CÁLC. DO ICMS S.T.", total.vBCST),
                     value("VALOR DO ICMS S.T.", total.vST),
                     total.vII > 0 ? value("IMPOSTO DE IMPORTAÇÃO", total.vII)
                                   : value("VALOR APROX. TRIBUTOS", total.vTotTrib),
                     {0, "VALOR TOTAL DOS PRODUTOS", amount(total.vProd), kRight}});
        m_form->row({value("VALOR DO FRETE", total.vFrete),
                     value("VALOR DO SEGURO", total.vSeg),
                     value("DESCONTO", total.vDesc),
                     value("OUTRAS DESPESAS", total.vOutro),
                     value("VALOR TOTAL DO IPI", total.vIPI),
                     {0, "VALOR TOTAL DA NOTA", amount(total.vNF), kRight, true}});
    }

    void transport() {
        const TTransporta& carrier = m_note.Transp.Transporta;
        const TveicTransp& vehicle = m_note.Transp.veicTransp;
        m_form->title("TRANSPORTADOR / VOLUMES TRANSPORTADOS");
        m_form->row({{0, "NOME / RAZÃO SOCIAL", carrier.xNome},
                     {34, "FRETE POR CONTA", danfe::freightPayer(m_note), kCentre},
                     {20, "CÓDIGO ANTT", vehicle.RNTC, kCentre},
                     {23, "PLACA DO VEÍCULO", vehicle.placa, kCentre},
                     {9, "UF", vehicle.UF, kCentre},
                     {38, "CNPJ / CPF", FormatarCNPJCPF(carrier.CNPJCPF), kCentre}});
        m_form->row({{0, "ENDEREÇO", carrier.xEnder},
                     {60, "MUNICÍPIO", carrier.xMun},
                     {9, "UF", carrier.UF, kCentre},
                     {38, "INSCRIÇÃO ESTADUAL", registration(carrier.IE, carrier.UF), kCentre}});
        volumes();
    }

    // Several kinds of volumes share the one row.
    void volumes() {
        TVolCollectionItem all;
        const auto add = [](QString& list, const QString& text) {
            if (!list.split(", ").contains(text)) list = ARRAYtoSTRING({list, text}, ", ");
        };
        for (const TVolCollectionItem& volume : m_note.Transp.Vol) {
            all.qVol += volume.qVol;
            all.pesoB += volume.pesoB;
            all.pesoL += volume.pesoL;
            add(all.esp, volume.esp);
            add(all.marca, volume.marca);
            add(all.nVol, volume.nVol);
        }
        const auto weight = [](double kilos) {
            return kilos > 0 ? FormatFloat(kilos, "#,##0.000") : QString();
        };
        m_form->row({{20, "QUANTIDADE", all.qVol ? QString::number(all.qVol) : QString(), kRight},
                     {0, "ESPÉCIE", all.esp},
                     {36, "MARCA", all.marca},
                     {31, "NUMERAÇÃO", all.nVol},
                     {38, "PESO BRUTO", weight(all.pesoB), kRight},
                     {38, "PESO LÍQUIDO", weight(all.pesoL), kRight}});
    }

    // As many as have room above `bottom`. The table reaches down to it, unless remarks are to follow on a
    // further sheet.
    void items(double bottom) {
        const bool isFirstSheet = m_counters.size() == 1;
        m_form->title("DADOS DOS PRODUTOS / SERVIÇOS");
        const QRectF headings = m_form->take(5.6);
        // On a sheet of its own an item is drawn whatever its length, or the sheets would never end.
        for (bool isForced = !isFirstSheet; hasItemsLeft() && item(bottom, isForced); isForced = false)
            ++m_nextItem;
        if (isFirstSheet || hasItemsLeft() || m_remarks.isEmpty()) m_form->y = bottom;

        double left = kLeft;
        for (const ItemColumn& column : kItemColumns) {
            const QRectF heading(left, headings.top(), column.width, headings.height());
            m_form->page.box(heading);
            m_form->fit(heading, column.heading, font(5.5), kCentre);
            m_form->page.box({heading.bottomLeft(), QPointF(left += column.width, m_form->y)});
        }
    }

    bool item(double bottom, bool isForced) {
        const QStringList cells = danfe::itemCells(m_note.Det[m_nextItem], m_options.CasasDecimais.qCom(),
                                                   m_options.CasasDecimais.vUnCom());
        const auto wrapped = [&](int column) {
            return wrapText(cells[column], m_textFont, kItemColumns[column].width - 2 * kItemPadding);
        };
        const double line = lineHeight(m_textFont),
                     height = std::max(wrapped(0).size(), wrapped(1).size()) * line + 2 * kItemPadding;
        if (m_form->y + height > bottom && !isForced) return false;

        const QRectF row = m_form->take(height);
        double left = kLeft;
        for (int index = 0; const ItemColumn& column : kItemColumns) {
            const QRectF cell(left + kItemPadding, row.top() + kItemPadding, column.width - 2 * kItemPadding,
                              line + 0.01);
            if (column.alignment == Qt::AlignLeft)
                m_form->lines(cell.topLeft(), wrapped(index), m_textFont);
            else
                m_form->fit(cell, cells[index], m_textFont, column.alignment);
            left += column.width;
            ++index;
        }
        m_form->page.line(row.bottomLeft(), row.bottomRight(), {.width = 0.1, .colour = Qt::gray});
        return true;
    }

    void serviceTax() {
        const TISSQNtot& total = m_note.Total.ISSQNtot;
        m_form->title("CÁLCULO DO ISSQN");
        m_form->row({{0, "INSCRIÇÃO MUNICIPAL", m_note.Emit.IM},
                     {50, "VALOR TOTAL DOS SERVIÇOS", amount(total.vServ), kRight},
                     {50, "BASE DE CÁLCULO DO ISSQN", amount(total.vBC), kRight},
                     {50, "VALOR DO ISSQN", amount(total.vISS), kRight}});
    }

    void additionalData() {
        m_form->title("DADOS ADICIONAIS");
        const QRectF area = m_form->take(kRemarksHeight);
        remarks({area.topLeft(), QSizeF(kRemarksWidth, area.height())});
        m_form->field(area.adjusted(kRemarksWidth, 0, 0, 0), {0, "RESERVADO AO FISCO", {}});
    }

    void furtherRemarks() {
        const double room = LegalForm::kBottom - m_form->y - LegalForm::kTitleHeight;
        if (m_remarks.isEmpty() || room < 15) return;
        m_form->title("DADOS ADICIONAIS (CONTINUAÇÃO)");
        remarks(m_form->take(room));
    }

    void remarks(const QRectF& area) {
        m_form->field(area, {0, "INFORMAÇÕES COMPLEMENTARES", {}});
        const QRectF text = area.adjusted(kPadding, 3, 0, -0.3);
        const int room = int(text.height() / lineHeight(m_textFont)),
                  count = m_remarks.size() > room ? room - 1 : room;
        QStringList lines = m_remarks.mid(0, count);
        m_remarks = m_remarks.mid(count);
        if (!m_remarks.isEmpty()) lines << "(continua em outra folha)";
        m_form->lines(text.topLeft(), lines, m_textFont);
    }

    PageDocument& m_document;
    const TNFe& m_note;
    const TNFeDANFERaveCB& m_options;
    const PageFont m_textFont = font(6.5);
    QImage m_logo;

    std::optional<LegalForm> m_form;  // of the sheet being drawn
    size_t m_nextItem = 0;
    QStringList m_remarks;                        // the lines that are left
    QList<std::pair<Page*, QPointF>> m_counters;  // where each sheet tells how many there are
};

}  // namespace

void drawDanfe(PageDocument& document, const TNFe& note, const TNFeDANFERaveCB& options) {
    Sheets(document, note, options).draw();
}
