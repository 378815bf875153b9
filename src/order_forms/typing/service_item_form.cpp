// The services of an order, each under a number that the user chooses.
#include "billing_tables/billing_parameters.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/edit_grid.h"
#include "framework/ui/messages.h"
#include "order_forms/typing/item_form.h"
#include "orders/saving/order_fields.h"

namespace {

using Line = TTKTBPEMSERePRO;

void copyWithholdings(const Line& from, Line& to) {
    for (const auto entersBase : kProposedWithholdings) to.*entersBase = from.*entersBase;
}

// What the form has fields for; a line of a contract keeps all else.
void copyTyped(const Line& from, Line& to) {
    for (const auto amount :
         {&Line::PEM_QTDITEPEM, &Line::PEM_CUSDIGPEM, &Line::PEM_DIASCONPEM, &Line::PEM_HORASERPEM})
        to.*amount = from.*amount;
    copyWithholdings(from, to);
    to.PEM_TBDESCRMATSER = from.PEM_TBDESCRMATSER;
}

// Contracts always have them, and their orders with them.
bool hasDaysOrHours(const Line& line) {
    return line.PEM_DIASCONPEM != 0 || line.PEM_HORASERPEM != 0;
}

class TFRMPEDDIGSERVICO : public ItemForm {
  public:
    explicit TFRMPEDDIGSERVICO(TmanFATURPED& order) : ItemForm(order, ItemKind::Services) {
        auto [item, withheld] = body().columns<2>();
        item.row("No. do Item", mandatory(TXTITEMSERPEM));
        item.row("Quantidade", mandatory(field(m_line.PEM_QTDITEPEM, 6, 3, "TXTQTDITEPEM")));
        item.row("Custo Unitário (R$)", mandatory(field(m_line.PEM_CUSDIGPEM, 8, 6, "TXTCUSDIGPEM")));
        if (ABREFLAG(flg15TEMDIAHOR) == "S" || std::ranges::any_of(m_lines, hasDaysOrHours))
            item.row("No. de Dias", field(m_line.PEM_DIASCONPEM, "TXTDIASCONPEM"), "No. de Horas",
                     field(m_line.PEM_HORASERPEM, "TXTHORASERPEM"));
        item.group("Descrição do Serviço").add(mandatory(GRDDESCRSER));
        addWithholdings(withheld, m_line);
        addLines(TXTITEMSERPEM);
        whenChanged(TXTITEMSERPEM, [this] {
            const Line* line = lineOfKey();
            if (line && line->isLive() && m_number != m_loadedNumber) showLine(*line, m_number);
            return true;
        });
        // Once: from one new service to the next they stay as the user has left them.
        proposeWithholdings(m_order, m_lastNew);
    }

  private:
    void showLine(const Line& line, int number) {
        copyTyped(line, m_line);
        m_loadedNumber = m_number = number;
        showValues();
        takeValues();
        m_loaded = m_line;
    }

    void startItem() override {
        REGISTRA(QString("SER_PREP_LISTBOX - Itens: %1").arg(m_lines.size()));
        m_line.PEM_QTDITEPEM = 1;
        m_line.PEM_CUSDIGPEM = m_line.PEM_DIASCONPEM = m_line.PEM_HORASERPEM = 0;
        m_line.PEM_TBDESCRMATSER.clear();
        copyWithholdings(m_lastNew, m_line);
        showLine(m_line, freeServiceNumber(m_lines));
    }

    void loadLine(const Line& line) override {
        const int number = TznOBRVCL::STR_INT(PREPARA_NUMEROdoITEM(line.PEM_CODMATPEM));
        if (!line.isLive()) startItem();
        showLine(line.isLive() ? line : m_line, number);
        showFieldOf(&m_line.PEM_QTDITEPEM);
    }

    bool hasUnsavedItem() const override { return m_line != m_loaded; }
    Line* lineOfKey() override {
        return m_number == 0 ? nullptr : PEM_PESQUISA_SERVICOnaTABELA(m_lines, m_number);
    }
    bool endsItem(const QWidget* control) const override { return GRDDESCRSER.isAncestorOf(control); }

    // Enter through a new service without typing any: there are no more.
    void keyPressEvent(QKeyEvent* event) override {
        if (isEnter(*event) && endsItem(focusWidget())) {
            takeValues();
            if (!hasUnsavedItem() && !lineOfKey()) return BTNCANCELA.setFocus();
        }
        ItemForm::keyPressEvent(event);
    }

    bool SERdoPED_MANUT_KMENS() {
        REGISTRA("SERdoPED_MANUT_KMENS");
        if (m_line.PEM_QTDITEPEM == 0)
            return refuse(m_line.PEM_QTDITEPEM, "QUANTIDADE DE SERVIÇO NÃO FOI INFORMADA.");
        if (m_line.PEM_CUSDIGPEM == 0)
            return refuse(m_line.PEM_CUSDIGPEM, "CUSTO UNITÁRIO DO SERVIÇO NÃO FOI INFORMADO.");
        if (m_line.PEM_TBDESCRMATSER.isEmpty())
            return refuse(m_line.PEM_TBDESCRMATSER, "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.");
        const int linesOfInvoice = DMARQUIVOS.TBARQINS.integer("TOTLINDET");
        const int limit = linesOfInvoice > 0 ? linesOfInvoice : KMAXIMOdeITENS;
        return lineOfKey() || m_lines.size() < limit ||
               refuse(m_number,
                      QString("No. de SERVIÇOS INFORMADOS JÁ ATINGIU O LIMITE DE LINHAS DA NOTA FISCAL."
                              "\r\nJá informados: %1\r\nLimite de linhas: %2")
                          .arg(m_lines.size())
                          .arg(limit));
    }

    // Of a contract, and deleted. Under its number or with its text it is still that contract's bill.
    Line* typedAgain(const Line* ofNumber) {
        const auto found = std::ranges::find_if(m_lines, [&](const Line& each) {
            return !each.isLive() && !each.PEM_CODMATVIN.isEmpty() &&
                   (&each == ofNumber || each.PEM_TBDESCRMATSER == m_line.PEM_TBDESCRMATSER);
        });
        return found == m_lines.end() ? nullptr : &*found;
    }

    const Line* storeItem() override {
        if (!SERdoPED_MANUT_KMENS()) return nullptr;
        Line* line = lineOfKey();
        if (Line* known = line && line->isLive() ? line : typedAgain(line)) {
            line = known;
            line->PEM_FLAGALT = fmALTERACAO;
        } else {
            const int number = m_number != 0 ? m_number : freeServiceNumber(m_lines);
            if (line)
                *line = Line();
            else
                line = &FATURPEM_PREPITEM(m_lines, "S");
            line->PEM_TIPODOCPEM = "S";
            line->PEM_CODMATPEM = TznOBRVCL::INTtoSTR_ESPACOS(number, 10);
            m_lastNew = m_line;
        }
        copyTyped(m_line, *line);
        line->PEM_INCICMPEM = line->PEM_VALICMPEM = 0;
        line->PEM_ISMOVESTPEM = false;
        return line;
    }

    int m_number = 0, m_loadedNumber = 0;
    Line m_line, m_loaded, m_lastNew;
    TZNGETINTEGER& TXTITEMSERPEM = field(m_number, 3, "TXTITEMSERPEM");
    TZNEDITGRID& GRDDESCRSER = filledLines(m_line.PEM_TBDESCRMATSER, 5, "GRDDESCRSER");
};

}  // namespace

bool PED_DIGSERVICO(TmanFATURPED& order) {
    REGISTRA("PED_DIGSERVICO - Cliente: " + order.campCODCLIPED);
    if (order.campCODCLIPED.trimmed().isEmpty())
        return APRESENTA_KMENS(
            "CÓDIGO DO CLIENTE AINDA NÃO FOI INFORMADO. NÃO PODE INFORMAR SERVIÇOS SEM A IDENTIFICAÇÃO DO CLIENTE.");
    TFRMPEDDIGSERVICO form(order);
    form.exec();
    return true;
}
