#include <QRegularExpression>

#include "framework/codes/suite_codes.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"
#include "platform/ui/line_grid.h"
#include "utilities/exclusive_table.h"
#include "utilities/support/support_tools.h"

using TznOBRVCL::INTtoSTR_ESPACOS;

namespace {

// Dates are told by the length of their text, not of their place in the record.
constexpr int kLengthOfDates = 10;

QString ESPCAM_MANUT_KMENS(const Column& column) {
    using enum ColumnType;
    static const QRegularExpression name("^[A-Z][A-Z0-9_]*$");
    const auto& [text, type, length, decimals] = column;
    if (text.isEmpty()) return "NOME DO CAMPO NÃO FOI INFORMADO.";
    if (!name.match(text).hasMatch())
        return "NOME DO CAMPO PRECISA COMEÇAR COM LETRA E TER SOMENTE LETRAS, NÚMEROS E \"_\".";
    if (length == 0) return "TAMANHO DO CAMPO NÃO FOI INFORMADO.";
    if ((type == Date || type == Memo) && length != kLengthOfDates)
        return "TAMANHO DIFERENTE DO PERMITIDO (10).";
    if (type == Text && length > 1000) return "TAMANHO MAIOR QUE O PERMITIDO (1000).";
    if (type == Numeric && length > 18) return "TAMANHO MAIOR QUE O PERMITIDO (18).";
    if (type == Logical && length != 1) return "TAMANHO DIFERENTE DO PERMITIDO (1).";
    if (decimals && type != Numeric) return "DECIMAIS SOMENTE PARA CAMPO NUMÉRICO.";
    if (decimals >= length)
        return "DECIMAIS MAIOR QUE O PERMITIDO (" + INTtoSTR_ESPACOS(length - 1, 2) + ").";
    return {};
}

QString typeCode(const Column& column) {
    return QChar(char(column.type == ColumnType::Float ? ColumnType::Numeric : column.type));
}

class TFRMESPCAMINCALT : public Form {
  public:
    // A place of -1 is a new column at the end.
    TFRMESPCAMINCALT(Structure& structure, int place, const QString& records, const QString& columns)
        : m_structure(structure), m_place(place) {
        setWindowTitle("Alteração do campo solicitado");
        LBLREGARQ.setText(records);
        LBLTOTCAM.setText(columns);
        body().add(LBLREGARQ);
        body().add(LBLTOTCAM);
        body().row("Nome do campo", TXTNOMECAMPO);
        body().row("Tamanho", TXTTAMANHO, "Decimais", TXTDECIMAIS);
        body().add(RADTIPOCAM);
        const Column column = structure.columns.value(place, {{}, ColumnType::Text, 10});
        TXTNOMECAMPO.setText(column.name);
        TXTNOMECAMPO.setEnabled(place < 0);
        const bool isDateOrMemo = column.type == ColumnType::Date || column.type == ColumnType::Memo;
        TXTTAMANHO.SetASINTEGER(isDateOrMemo ? kLengthOfDates : column.length);
        TXTDECIMAIS.SetASINTEGER(column.decimals);
        RADTIPOCAM.setIndex(ESP_TRTIPOCAM(trgerCODIGOtoNUMERICO, typeCode(column)).toInt());
    }

  private:
    bool confirm() override {
        const QString code = ESP_TRTIPOCAM(trgerNUMERICOtoCODIGO, {}, RADTIPOCAM.index()).toString();
        Column column{TXTNOMECAMPO.text().trimmed().toUpper(), ColumnType(code[0].toLatin1()),
                      TXTTAMANHO.ASINTEGER(), TXTDECIMAIS.ASINTEGER()};
        const bool isTaken = m_place < 0 && m_structure.indexOf(column.name) >= 0;
        if (!APRESENTA_KMENS(isTaken ? "NOME DO CAMPO INFORMADO JÁ EXISTENTE NA ESTRUTURA."
                                     : ESPCAM_MANUT_KMENS(column))) {
            m_place < 0 ? showField(TXTNOMECAMPO) : showField(TXTTAMANHO);
            return false;
        }
        if (const int length = fixedLength(column.type, TableKind::Dbf)) column.length = length;
        if (m_place < 0)
            m_structure.columns << column;
        else
            m_structure.columns[m_place] = column;
        return true;
    }

    Structure& m_structure;
    const int m_place;
    CONTROL(QLabel, LBLREGARQ);
    CONTROL(QLabel, LBLTOTCAM);
    CONTROL(LineEdit, TXTNOMECAMPO, 10);
    CONTROL(TZNGETINTEGER, TXTTAMANHO, 4);
    CONTROL(TZNGETINTEGER, TXTDECIMAIS, 2);
    CONTROL(TZNRADIOGROUP, RADTIPOCAM, "Tipo do campo",
            {"Data", "Caracter", "Numérico", "Lógico", "Memo", "Double", "Integer"});
};

class TFRMESPESTRUTURA : public Form {
  public:
    explicit TFRMESPESTRUTURA(const Table& table) : Form(Close), structure(table.structure()) {
        setWindowTitle("Campos do Arquivo: " + table.path());
        LBLTOTREG.setText("Total de Registros: " + QString::number(table.recordCount()).rightJustified(5));
        const auto column = [this](int line) -> const Column& { return structure.columns[line]; };
        DBGCAMPOS.setColumns({
            {"Campo", 150, [=](int line) { return GridCell{.text = column(line).name, .bold = true}; }},
            {"Tipo", 100, [=](int line) { return GridCell{ESP_TRTIPOCAM.textOf(typeCode(column(line)))}; }},
            {"Tamanho", 80, [=](int line) { return GridCell{QString::number(column(line).length)}; }},
            {"Decimais", 80, [=](int line) { return GridCell{QString::number(column(line).decimals)}; }},
        });
        body().add(DBGCAMPOS);
        body().add(LBLTOTREG);
        body().add(LBLTOTCAM);
        actions(BTNNOVO, BTNALTERA, BTNEXCLUI);
        connect(&BTNNOVO, &QPushButton::clicked, this, [this] { ESP_INCALT(-1); });
        connect(&BTNALTERA, &QPushButton::clicked, this, [this] { ESP_INCALT(DBGCAMPOS.currentRow()); });
        connect(&DBGCAMPOS, &LineGrid::itemActivated, &BTNALTERA, &QPushButton::click);
        connect(&BTNEXCLUI, &QPushButton::clicked, this, [this] { remove(DBGCAMPOS.currentRow()); });
        showColumns();
    }

    Structure structure;

  private:
    void showColumns() {
        DBGCAMPOS.showLines(structure.columns.size());
        LBLTOTCAM.setText("Total de Campos: " + INTtoSTR_ESPACOS(structure.columns.size(), 3));
        BTNEXCLUI.setEnabled(structure.columns.size() > 1);
    }

    void ESP_INCALT(int place) {
        if (TFRMESPCAMINCALT(structure, place, LBLTOTREG.text(), LBLTOTCAM.text()).exec()) showColumns();
    }

    void remove(int place) {
        if (place < 0 ||
            !SIM_NAO("Confirma a exclusão do campo ? ", "Campo: " + structure.columns[place].name))
            return;
        structure.columns.removeAt(place);
        showColumns();
    }

    CONTROL(LineGrid, DBGCAMPOS, 15);
    CONTROL(QLabel, LBLTOTREG);
    CONTROL(QLabel, LBLTOTCAM);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "&Exclui", "edit-delete");
};

}  // namespace

void ESP_ESTRUTURA() {
    REGISTRA("ESP_ESTRUTURA");
    if (!mayUseRestrictedTool("Alteração da estrutura do Arquivo")) return;
    const QString path = DIALOGO_LER_ARQUIVO(arqtipoTABELADBF, "Selecione o arquivo a ser editado");
    if (path.isEmpty()) return;
    Table table(path);
    if (table.kind() == TableKind::Adt)
        return TznOBRVCL::MENSAGEM("Esta função não suporta arquivos ADT.", somERRO);
    const ExclusiveTable alone(table);
    if (!alone) return;
    TFRMESPESTRUTURA form(table);
    form.exec();
    if (form.structure.columns == table.columns()) return;
    table.close();
    const CURSORESPERA wait;
    if (!changeStructure(path, form.structure)) APRESENTA_KMENS(tableWasTaken(path));
}
