#include "documents/drawn_document.h"
#include "documents/nfe/legal_form.h"
#include "documents/papers/papers.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/check_digits.h"
#include "orders/usual_ranges.h"

namespace {

// The usual A4 sheet of 24 labels, in millimetres.
constexpr int kAcross = 3, kPerSheet = 24;
constexpr QPointF kFirstCorner(7.2, 12.9);
constexpr QSizeF kLabel(63.5, 33.9);
constexpr double kGap = 2.5;
// 95 modules of 0.4 mm, which leaves more than the 11 that a reader needs white on each side.
constexpr QSizeF kBars(38, 15);

struct Label {
    QString product, name, barCode;
};

struct TFRMRELCODIGOBARRASPRODUTO : SelectionForm {
    TFRMRELCODIGOBARRASPRODUTO() : SelectionForm("Emissão de Etiquetas com Código de Barras EAN 13") {
        TXTQUANTIDADE.SetASINTEGER(1);
        TXTPRIMEIRA.SetASINTEGER(1);
    }
    bool checkSelection() override {
        if (TXTQUANTIDADE.ASINTEGER() == 0)
            return refuse(TXTQUANTIDADE, "QUANTIDADE DE ETIQUETAS NÃO FOI INFORMADA.");
        return (TXTPRIMEIRA.ASINTEGER() >= 1 && TXTPRIMEIRA.ASINTEGER() <= kPerSheet) ||
               refuse(TXTPRIMEIRA, QString("A PRIMEIRA ETIQUETA DEVE ESTAR ENTRE 1 E %1.").arg(kPerSheet));
    }

    TextRange& products = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    TZNGETINTEGER& TXTQUANTIDADE = single("TXTQUANTIDADE", "Etiquetas por produto", *new TZNGETINTEGER(3));
    TZNGETINTEGER& TXTPRIMEIRA =
        single("TXTPRIMEIRA", "Primeira etiqueta livre da folha", *new TZNGETINTEGER(2));
};

// Active products that have a bar code. The user is told about those whose code no reader would take.
QList<Label> labelsOf(const TextRange& products) {
    QList<Label> labels;
    QStringList faulty;
    const auto product = cursorByKey(ESTOQMAT.table);
    for (bool found = product->first(); found; found = product->next()) {
        const Label label{product->text("CODIGOMAT"), product->text("NOMEMAT"), product->text("CODBARMAT")};
        if (label.barCode.isEmpty() || product->text("SITUATIMAT") == "N" ||
            !products.contains(label.product))
            continue;
        if (label.barCode.size() == 13 && OBR_CONSISTE_CODIGOdeBARRAS(label.barCode))
            labels << label;
        else
            faulty << label.product;
    }
    if (!faulty.isEmpty())
        APRESENTA_KMENS(QString("PRODUTOS COM CÓDIGO DE BARRAS INVÁLIDO, QUE FICARÃO SEM ETIQUETA: %1\r\n")
                            .arg(faulty.size()) +
                        faulty.mid(0, 30).join(", "));
    return labels;
}

void drawLabel(Page& page, int place, const Label& label) {
    const QRectF area(
        kFirstCorner + QPointF(place % kAcross * (kLabel.width() + kGap), place / kAcross * kLabel.height()),
        kLabel);
    const double middle = area.center().x();
    LegalForm(page).fit({area.left() + 3, area.top() + 2, area.width() - 6, 6.5}, label.name,
                        {.points = 8, .bold = true}, Qt::AlignHCenter);
    const QRectF bars({middle - kBars.width() / 2, area.top() + 9}, kBars);
    if (!page.barcode(bars, BarcodeKind::Ean, label.barCode)) return;
    const QString& code = label.barCode;
    page.text({middle, bars.bottom() + 3.6}, code.left(1) + "  " + code.mid(1, 6) + "  " + code.mid(7),
              {.points = 10}, Qt::AlignHCenter);
    page.text({middle, bars.bottom() + 7}, label.product, {.points = 7}, Qt::AlignHCenter);
}

struct LabelSheets : TznRAVEREPORT {
    QList<Label> labels;
    int copies = 1, skipped = 0;

    void RavePrint() override {
        int place = skipped;
        for (const Label& label : std::as_const(labels))
            for (int copy = 0; copy < copies; ++copy) {
                if (place == kPerSheet) {
                    FAZCABECALHO();
                    place = 0;
                }
                drawLabel(page(), place++, label);
            }
    }
};

}  // namespace

void REL_CODIGOBARRASPRODUTO() {
    REGISTRA("=1=>REL_CODIGOBARRASPRODUTO");
    const OpenTables tables(ESTOQMAT.table);
    if (!tables) return;
    LabelSheets sheets;
    sheets.ISTEMRQUIVOparaPDF = sheets.KISSEMPRE_RETRATO = true;
    sheets.AADD("   Esta função irá emitir etiquetas com o código de barras EAN 13 dos");
    sheets.AADD("produtos, em folhas A4 com 24 etiquetas de 63,5 x 33,9 mm.");
    if (!sheets.RV_OPCAOdoUSUARIOparaEMISSAO(rvArial, "ETIQUETAS COM CÓDIGO DE BARRAS",
                                             opccabecSEM_CABECALHO))
        return;
    TFRMRELCODIGOBARRASPRODUTO form;
    if (form.exec() != QDialog::Accepted) return;
    sheets.labels = labelsOf(form.products);
    sheets.copies = form.TXTQUANTIDADE.ASINTEGER();
    sheets.skipped = form.TXTPRIMEIRA.ASINTEGER() - 1;
    sheets.Execute();
    sheets.ENCERRA_EMISSAO(krREGISTRO_DISPONIVEL);
}
