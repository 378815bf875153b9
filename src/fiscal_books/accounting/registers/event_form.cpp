// The form of an accounting event: kinds of value are moved into it, and each is given its entry.
#include <QDropEvent>

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/cost_centres.h"
#include "fiscal_books/accounting/registers/event_record.h"
#include "fiscal_books/accounting/registers/histories.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"

namespace {

// Names of kinds of value, sorted, which can be dragged from one such list to another.
class KindList : public ListBox {
  public:
    KindList() : ListBox(30, 8) {
        setSortingEnabled(true);
        setDragDropMode(DragDrop);
    }
    std::optional<TvalorCONTABIL> selectedKind() const {
        return currentItem() ? std::optional(ITC_TRTBEVENTOS(currentItem()->text())) : std::nullopt;
    }
    std::function<void()> whenDropped;

  private:
    void dropEvent(QDropEvent* event) override {
        if (event->source() != this && dynamic_cast<KindList*>(event->source()) && whenDropped) whenDropped();
        event->ignore();  // the item has been moved already
    }
};

void addHeader(Panel page, QWidget& code, QWidget& name, QWidget& description) {
    page.row("Código do evento", code, "Nome do evento", name);
    page.row("Descrição do evento", description);
}

class TFRMCONTBTECINCALT : public RegisterForm {
  public:
    TFRMCONTBTECINCALT(TmanCONTBTEC& event, TfmINCALT mode) : RegisterForm(event, mode), m_event(event) {
        setWindowTitle("Manutenção da Tabela de Eventos Contábeis");
        Panel header = body().group("Evento");
        addHeader(header, field(event.CODEVETEC), field(event.NOMETEC), field(event.DESCRTEC));
        auto [available, chosen] = body().columns<2>();
        available = available.group("Lançamentos Disponíveis");
        chosen = chosen.group("Lançamentos deste evento");
        addLists(available, chosen);
        m_outside = {&header.widget(), &available.widget(), &chosen.widget(), &BTNOK, &BTNCANCELA};
        addLineBox();
        showLine();
        m_box.widget().setEnabled(false);
    }

    // Esc leaves the line first.
    void reject() override { m_openLine ? closeLine() : RegisterForm::reject(); }

  private:
    void addLists(Panel available, Panel chosen) {
        for (size_t kind = 0; kind < KTBEVENTOS.size(); ++kind)
            (m_event.KTBDETEVENTOS[kind].isInUse() ? LBXEVENTO : LBXDISPONIVEIS)
                .addItem(KTBEVENTOS[kind].INF_NOMEIMP);
        LBXDISPONIVEIS.setCurrentRow(0);
        LBXEVENTO.setCurrentRow(0);
        available.add(LBXDISPONIVEIS);
        available.row(BTNINCLUI);
        chosen.add(LBXEVENTO);
        chosen.row(BTNEXCLUI, BTNDADOS);
        BTNINCLUI.setToolTip("Inclusão do lançamento selecionado no evento");
        BTNEXCLUI.setToolTip("Elimina o lançamento selecionado do evento");
        LBXEVENTO.whenDropped = [this] { move(LBXDISPONIVEIS, LBXEVENTO, fmINICIALIZA); };
        LBXDISPONIVEIS.whenDropped = [this] { move(LBXEVENTO, LBXDISPONIVEIS, fmEXCLUSAO); };
        connect(&BTNINCLUI, &QPushButton::clicked, this, LBXEVENTO.whenDropped);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, LBXDISPONIVEIS.whenDropped);
        connect(&BTNDADOS, &QPushButton::clicked, this, [this] { openLine(); });
        connect(&LBXEVENTO, &QListWidget::itemDoubleClicked, this, [this] { openLine(); });
        connect(&LBXEVENTO, &QListWidget::currentItemChanged, &LBXEVENTO, [this] { showLine(); });
    }

    void addLineBox() {
        m_box = body().group("Lançamento");
        addSide("Conta de Débito", TXTCTBDEBDET, TXTCENDEBDET, LBLNOMEDEB);
        addSide("Conta de Crédito", TXTCTBCREDET, TXTCENCREDET, LBLNOMECRE);
        m_box.row("Histórico", TXTHISPADDET, CHKCONFDET);
        m_box.row("", BTNOKLINHA, BTNSAIDALINHA);
        lookUp(TXTHISPADDET, [this] { CONTBHIS.MANUT(&TXTHISPADDET, "DESCPADHIS"); });
        BTNSAIDALINHA.setFocusPolicy(Qt::NoFocus);  // no field is checked on the way to it
        connect(&BTNOKLINHA, &QPushButton::clicked, this, [this] { storeLine(); });
        connect(&BTNSAIDALINHA, &QPushButton::clicked, this, [this] { closeLine(); });
    }

    void addSide(const char* caption, TznGETCODIGO& account, LineEdit& centre, QLabel& name) {
        m_box.row(caption, account, name);
        m_box.row("C. Custo", centre);
        account.setToolTip(
            "A conta, ou a palavra que traz a do próprio documento:\n"
            "CLIE do cliente, FORN do fornecedor, DESP da despesa, RECE da receita, BANC do banco");
        lookUp(account, [&account] { CONTBPLA_MANUT(&account); });
        whenLeft(account,
                 [this, &account, &name] { return !m_openLine || CONTBPLA_NALINHA(account, &name); });
        if (!CONTABILIDADEehLOCAL()) return;
        CONTBCEN.offerIn(*this, centre);
        whenLeft(centre, [this, &centre] {
            return !m_openLine || CONTBCEN.DBSEEK(centre.text(), msgCOM_MENSAGEM, tpinfOPCIONAL);
        });
    }

    // A kind that is moved into the event counts only when its entry has been confirmed.
    void move(KindList& from, KindList& to, TfmINCALT state) {
        const std::optional<TvalorCONTABIL> kind = from.selectedKind();
        if (!kind) return;
        m_event.KTBDETEVENTOS[*kind].EVE_FLAGALT = state;
        QListWidgetItem* item = from.takeItem(from.currentRow());
        to.addItem(item);
        to.setCurrentItem(item);
        showLine();
    }

    void showLine() {
        const std::optional<TvalorCONTABIL> kind = LBXEVENTO.selectedKind();
        const TKTBDETEVENTOS line = kind ? m_event.KTBDETEVENTOS[*kind] : TKTBDETEVENTOS();
        m_box.widget().setProperty("title", kind ? KTBEVENTOS[*kind].INF_NOMEIMP : "Lançamento");
        showAccount(TXTCTBDEBDET, line.EVE_CTBDEBDET);
        showAccount(TXTCTBCREDET, line.EVE_CTBCREDET);
        LBLNOMEDEB.setText(nameOfAccount(line.EVE_CTBDEBDET));
        LBLNOMECRE.setText(nameOfAccount(line.EVE_CTBCREDET));
        TXTCENDEBDET.setText(line.EVE_CENDEBDET);
        TXTCENCREDET.setText(line.EVE_CENCREDET);
        TXTHISPADDET.setText(line.EVE_HISPADDET);
        CHKCONFDET.setChecked(line.EVE_ISCONFDET);
    }

    static QString nameOfAccount(const QString& account) {
        if (ITC_VERIFICAseCONTA_CURINGA(account)) return "Conta Curinga";
        return account.isEmpty() ? QString() : CONTBPLA_PESQNOME(account, sdaSEM_CODIGO);
    }

    void openLine() {
        m_openLine = LBXEVENTO.selectedKind();
        if (!m_openLine) return;
        m_box.widget().setEnabled(true);
        showField(TXTCTBDEBDET);
        for (QWidget* part : m_outside) part->setEnabled(false);
    }

    void closeLine() {
        m_openLine.reset();
        for (QWidget* part : m_outside) part->setEnabled(true);
        showField(LBXEVENTO);
        m_box.widget().setEnabled(false);
        showLine();
    }

    void storeLine() {
        const TKTBDETEVENTOS line{.EVE_CTBDEBDET = accountIn(TXTCTBDEBDET),
                                  .EVE_CTBCREDET = accountIn(TXTCTBCREDET),
                                  .EVE_CENDEBDET = TXTCENDEBDET.text(),
                                  .EVE_CENCREDET = TXTCENCREDET.text(),
                                  .EVE_ISCONFDET = CHKCONFDET.isChecked(),
                                  .EVE_HISPADDET = TXTHISPADDET.text(),
                                  .EVE_FLAGALT = fmALTERACAO};
        if (!m_openLine || !APRESENTA_KMENS(TmanCONTBTEC::LINHA_KMENS(line))) return;
        m_event.KTBDETEVENTOS[*m_openLine] = line;
        closeLine();
    }

    bool confirm() override {
        m_event.hasUnconfirmedLines =
            LBXEVENTO.count() > std::ranges::count_if(m_event.KTBDETEVENTOS, &TKTBDETEVENTOS::isInUse);
        return RegisterForm::confirm();
    }

    TmanCONTBTEC& m_event;
    Panel m_box;
    QList<QWidget*> m_outside;  // disabled while a line is open
    std::optional<TvalorCONTABIL> m_openLine;
    CONTROL(KindList, LBXDISPONIVEIS);
    CONTROL(KindList, LBXEVENTO);
    CONTROL(Button, BTNINCLUI, ">");
    CONTROL(Button, BTNEXCLUI, "<");
    CONTROL(Button, BTNDADOS, "&Dados do lançamento");
    CONTROL(TznGETCODIGO, TXTCTBDEBDET, tpediContaContabil);
    CONTROL(TznGETCODIGO, TXTCTBCREDET, tpediContaContabil);
    CONTROL(QLabel, LBLNOMEDEB);
    CONTROL(QLabel, LBLNOMECRE);
    CONTROL(LineEdit, TXTCENDEBDET, 4);
    CONTROL(LineEdit, TXTCENCREDET, 4);
    CONTROL(LineEdit, TXTHISPADDET, 40);
    CONTROL(QCheckBox, CHKCONFDET, "Confirma na digitação ?");
    CONTROL(Button, BTNOKLINHA, "OK");
    CONTROL(Button, BTNSAIDALINHA, "Saida");
};

class TFRMCONTBTECMOSTRA : public RegisterForm {
  public:
    TFRMCONTBTECMOSTRA(TmanCONTBTEC& event, TfmINCALT mode) : RegisterForm(event, mode) {
        addHeader(body(), field(event.CODEVETEC), field(event.NOMETEC), field(event.DESCRTEC));
        auto [list, entry] = body().group("Lançamentos deste evento").columns<2>();
        list.add(LBXEVENTO);
        entry.row("Débito:", LBLDEBITO);
        entry.row("C. Custo:", LBLCENDEBDET);
        entry.row("Crédito:", LBLCREDITO);
        entry.row("C. Custo:", LBLCENCREDET);
        entry.row("Histórico:", LBLHISPADDET);
        entry.row("Confirma na digitação ? :", LBLCONFDET);
        for (size_t kind = 0; kind < KTBEVENTOS.size(); ++kind)
            if (event.KTBDETEVENTOS[kind].isInUse()) LBXEVENTO.addItem(KTBEVENTOS[kind].INF_NOMEIMP);
        connect(
            &LBXEVENTO, &QListWidget::currentTextChanged, &LBXEVENTO,
            [this, &event](const QString& name) { showLine(event.KTBDETEVENTOS[ITC_TRTBEVENTOS(name)]); });
        LBXEVENTO.setCurrentRow(0);
    }

  private:
    void showLine(const TKTBDETEVENTOS& line) {
        LBLDEBITO.setText(CONTBPLA_PESQNOME(line.EVE_CTBDEBDET));
        LBLCREDITO.setText(CONTBPLA_PESQNOME(line.EVE_CTBCREDET));
        LBLCENDEBDET.setText(line.EVE_CENDEBDET);
        LBLCENCREDET.setText(line.EVE_CENCREDET);
        LBLHISPADDET.setText(line.EVE_HISPADDET);
        LBLCONFDET.setText(TRSIMNAO(BOLtoSTR(line.EVE_ISCONFDET), sdaCOM_CODIGO, trsnASSUME_NAO));
    }

    CONTROL(ListBox, LBXEVENTO, 30, 8);
    CONTROL(QLabel, LBLDEBITO);
    CONTROL(QLabel, LBLCREDITO);
    CONTROL(QLabel, LBLCENDEBDET);
    CONTROL(QLabel, LBLCENCREDET);
    CONTROL(QLabel, LBLHISPADDET);
    CONTROL(QLabel, LBLCONFDET);
};

}  // namespace

bool openEventForm(TfmINCALT mode) {
    return mode == fmSEMALTERACAO ? openRegisterForm<TmanCONTBTEC, TFRMCONTBTECMOSTRA>(mode)
                                  : openRegisterForm<TmanCONTBTEC, TFRMCONTBTECINCALT>(mode);
}
