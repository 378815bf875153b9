// The list of a model's layouts, the form of one, and that of one of its fields.
#include "fiscal_files/text_files/layouts.h"
#include "framework/registers/value_form.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/ui/line_grid.h"
#include "platform/ui/table_grid.h"

namespace {

Table& layouts = DMARQUIVOS.TBZUNOPLAY;

QString isRequiredInWords(const TTBLAYCAM& field) {
    return field.isRequired ? "Sim" : "Não";
}

struct TFRMLAYATUCAMPO : ValueForm {
    explicit TFRMLAYATUCAMPO(TTBLAYCAM& place) {
        setWindowTitle(place.E1_CABEC);
        auto [limits, typed] = body().columns<2>();
        limits = limits.group("Tamanho Máximo");
        limits.row("Campo", QString::number(place.E1_CAMTAMMAX));
        limits.row("Decimais", QString::number(place.E1_DECTAMMAX));
        limits.row("Obrigatório ?", isRequiredInWords(place));
        typed = typed.group("Definição do campo");
        typed.row("Inicio", field(place.E1_INICIO, 4, "TXTINICIO"));
        typed.row("Tamanho", field(place.E1_TAMCAM, 3, "TXTTAMCAM"));
        if (place.E1_DECTAMMAX != 0)
            typed.row("Decimais", field(place.E1_DECCAM, 1, "TXTDECCAM"));
        else
            place.E1_DECCAM = 0;
    }
};

class TFRMZUNOPLAYINCALT : public ValueForm {
  public:
    explicit TFRMZUNOPLAYINCALT(FileLayout& layout);

  protected:
    bool confirmValues() override;

  private:
    void addFields(Panel page);
    void LAY_ATUCAMPO();

    FileLayout& m_layout;
    const int KTAMREGLAYANT = m_layout.TAMREGLAY;
    QList<int> m_faultyFields;

    // Takes a path that is too long, so that it is refused and not cut.
    LineEdit& TXTNOMARQLAY = field(m_layout.NOMARQLAY, 255, "TXTNOMARQLAY");
    CONTROL(LineGrid, GRDCAMPOS, 5);
    CONTROL(Button, BTNCAMPO, "C&ampo", "document-edit");
};

TFRMZUNOPLAYINCALT::TFRMZUNOPLAYINCALT(FileLayout& layout) : ValueForm("ZUNOPLAY"), m_layout(layout) {
    setWindowTitle("Parâmetros do Arquivo Externo");
    Panel page = body();
    page.row("Nome do LayOut", field(layout.NOMELAY, "TXTNOMELAY"));
    page.row("Descrição do Arquivo Externo", field(layout.DESCRLAY, "TXTDESCRLAY"));
    page.row("Nome do Arquivo Externo para leitura", TXTNOMARQLAY);
    setMandatory(TXTNOMARQLAY);
    lookUp(TXTNOMARQLAY, [this] {
        const QString chosen = DIALOGO_LER_ARQUIVO(
            arqtipoQUALQUER, "Selecione o Arquivo Externo para Leitura", TXTNOMARQLAY.text());
        if (!chosen.isEmpty()) TXTNOMARQLAY.setText(chosen);
    });
    if (layout.TBLAYCAM.isEmpty()) {
        GRDCAMPOS.hide();
        BTNCAMPO.hide();
    } else {
        addFields(page);
    }
}

void TFRMZUNOPLAYINCALT::addFields(Panel page) {
    page.row("Tamanho Registro", field(m_layout.TAMREGLAY, "TXTTAMREGLAY"));
    page.add(GRDCAMPOS);
    actions(BTNCAMPO);
    const QList<TTBLAYCAM>& fields = m_layout.TBLAYCAM;
    const auto number = [&fields](const char* title, int TTBLAYCAM::*member) {
        return LineColumn{
            title, 60,
            [&fields, member](int line) { return GridCell{QString::number(fields[line].*member)}; },
            Qt::AlignRight};
    };
    GRDCAMPOS.setColumns(
        {{"Campo", 190, [&fields](int line) { return GridCell{fields[line].E1_CABEC}; }},
         number("Inicio", &TTBLAYCAM::E1_INICIO),
         number("Tam.", &TTBLAYCAM::E1_TAMCAM),
         number("Max.", &TTBLAYCAM::E1_CAMTAMMAX),
         number("Dec.", &TTBLAYCAM::E1_DECCAM),
         number("Max.", &TTBLAYCAM::E1_DECTAMMAX),
         {"Obr.", 50, [&fields](int line) { return GridCell{isRequiredInWords(fields[line])}; }},
         {"ERRO", 80, [this](int line) {
              return GridCell{m_faultyFields.contains(line) ? "<=====" : "", Qt::red};
          }}});
    GRDCAMPOS.showLines(fields.size());
    connect(&BTNCAMPO, &QPushButton::clicked, this, &TFRMZUNOPLAYINCALT::LAY_ATUCAMPO);
    connect(&GRDCAMPOS, &LineGrid::itemActivated, this, &TFRMZUNOPLAYINCALT::LAY_ATUCAMPO);
}

void TFRMZUNOPLAYINCALT::LAY_ATUCAMPO() {
    const int line = GRDCAMPOS.currentRow();
    if (line < 0) return;
    TTBLAYCAM place = m_layout.TBLAYCAM[line];
    if (!TFRMLAYATUCAMPO(place).exec()) return;
    m_layout.TBLAYCAM[line] = place;
    GRDCAMPOS.showLines(m_layout.TBLAYCAM.size());
}

bool TFRMZUNOPLAYINCALT::confirmValues() {
    REGISTRA("ZUNOPLAY_MANUT_KMENS");
    if (m_layout.TAMREGLAY == 0 && KTAMREGLAYANT != 0 &&
        !SIM_NAO("Confirma Eliminação dos Parâmetros ? ", "Confirme"))
        return false;
    const LayoutFaults faults = faultsOf(m_layout);
    m_faultyFields = faults.fields;
    GRDCAMPOS.showLines(m_layout.TBLAYCAM.size());
    return faults.message.isEmpty() ? m_layout.GRAVACAO_LAYOUT() : refuse(m_layout.NOMELAY, faults.message);
}

// The table shows the layouts of one model, and stands on the chosen one after OK.
class TFRMZUNOPLAYMANUT : public Form {
  public:
    explicit TFRMZUNOPLAYMANUT(const FileModel& model);
    CONTROL(QCheckBox, CHKLISTAOK, "Lista os registros lidos que não apresentarem erro ?");

  private:
    void LAYOUT_EXCLUSAO();
    void choose();

    const FileModel& m_model;
    CONTROL(TableGrid, DBGLAYOUTS, 8);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
    CONTROL(Button, BTNLEITURA, "&Leitura", "document-open");
};

void LAYOUT_INCALT(FileLayout layout) {
    REGISTRA("LAYOUT_INCALT");
    TFRMZUNOPLAYINCALT(layout).exec();
}

TFRMZUNOPLAYMANUT::TFRMZUNOPLAYMANUT(const FileModel& model) : Form(Close), m_model(model) {
    setWindowTitle("Lay Outs de Arquivos Externos");
    body().add(DBGLAYOUTS);
    body().add(CHKLISTAOK);
    actions(BTNNOVO, BTNALTERA, BTNEXCLUI, BTNLEITURA);
    DBGLAYOUTS.setColumns({{"Nome do Lay Out", "NOMELAY", 254}, {"Nome do Arquivo", "NOMARQLAY", 384}});
    DBGLAYOUTS.setTable(&layouts);
    const auto alter = [&model] { LAYOUT_INCALT(FileLayout::current(model)); };
    connect(&BTNNOVO, &QPushButton::clicked, this, [&model] { LAYOUT_INCALT(FileLayout::blank(model)); });
    connect(&BTNALTERA, &QPushButton::clicked, this, alter);
    connect(&DBGLAYOUTS, &TableGrid::chosen, this, alter);
    connect(&BTNEXCLUI, &QPushButton::clicked, this, &TFRMZUNOPLAYMANUT::LAYOUT_EXCLUSAO);
    connect(&BTNLEITURA, &QPushButton::clicked, this, &TFRMZUNOPLAYMANUT::choose);
}

void TFRMZUNOPLAYMANUT::LAYOUT_EXCLUSAO() {
    REGISTRA("LAYOUT_EXCLUSAO");
    if (!VALIDA_EXCLUSAO(layouts, -1, {}, exeexclusaoSOMENTECONSISTE)) return;
    if (layouts.count() == 1) {
        APRESENTA_KMENS(
            "EXISTE SOMENTE UM REGISTRO PARA DEFINIÇÃO DESTE LAY OUT.\r\nNÃO PODE SER EXCLUÍDO.\r\nMODELO: " +
            m_model.code);
        return;
    }
    const QString name = layouts.text("NOMELAY");
    if (!SIM_NAO("Confirma EXCLUSÃO do Lay Out Selecionado ? ", "N_" + m_model.code + ": " + name) ||
        !removeRecord(layouts))
        return;
    GRAVALOG(eventoEXCLUSAO, "LayOut:" + m_model.code + "|" + name);
    layouts.first();
    DBGLAYOUTS.reload();
}

void TFRMZUNOPLAYMANUT::choose() {
    if (layouts.integer("TAMREGLAY") == 0 && !m_model.fields.isEmpty())
        APRESENTA_KMENS("FALTAM PARÂMETROS DE INSTALAÇÃO PARA IDENTIFICAÇÃO DOS CAMPOS.");
    else
        accept();
}

struct TFRMLAYLEEXTERNO : ValueForm {
    TFRMLAYLEEXTERNO(const QString& file, int numberOfFile, int& expected) {
        setWindowTitle("Confirme o arquivo esperado para a leitura");
        body().row("Arquivo", file);
        body().row("Número informado no arquivo lido", QString::number(numberOfFile));
        body().row("Número do arquivo esperado", field(expected, 6, "TXTNUMARQLAY_CONFIRMADO"));
    }
};

bool CRIACAOdoLAYOUT_EXTERNO(const FileModel& model) {
    FileLayout layout = FileLayout::blank(model);
    layout.NOMELAY = model.name;
    layout.NOMARQLAY = model.defaultFile;
    if (!layout.GRAVACAO_LAYOUT()) return false;
    TznOBRVCL::MENSAGEM("Lay-out externo foi criado com sucesso!", somSUCESSO);
    return true;
}

}  // namespace

std::optional<FileLayout> chooseLayout(const FileModel& model, bool* listsGood) {
    const OpenTables opened(layouts);
    if (!opened) return {};
    const Position position(layouts);
    layouts.setFilter("MODELOLAY = " + Table::quoted(model.code));
    if (!layouts.first() && !CRIACAOdoLAYOUT_EXTERNO(model)) return {};
    TFRMZUNOPLAYMANUT form(model);
    form.CHKLISTAOK.setVisible(listsGood);
    form.CHKLISTAOK.setChecked(listsGood && *listsGood);
    const bool isChosen = form.exec();
    if (listsGood) *listsGood = form.CHKLISTAOK.isChecked();
    return isChosen ? std::optional(FileLayout::current(model)) : std::nullopt;
}

int askForFileNumber(const QString& file, int numberOfFile, int expected) {
    return TFRMLAYLEEXTERNO(file, numberOfFile, expected).exec() ? expected : 0;
}
