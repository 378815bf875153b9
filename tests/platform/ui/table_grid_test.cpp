#include "platform/ui/table_grid.h"

#include <QFile>
#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/tables/engine/record_file.h"
#include "platform/tables/table_files.h"
#include "platform/ui/form.h"
#include "support/ui/test_user.h"

namespace {

constexpr int CustomerCount = 20'000;

// C:\CLIENTES.DBF with so many customers, written in one go.
void makeCustomers(int count) {
    const Structure structure{"CLIENTES",
                              TableKind::Dbf,
                              {},
                              {{"CODIGO", ColumnType::Text, 8},
                               {"NOME", ColumnType::Text, 40},
                               {"CIDADE", ColumnType::Text, 25},
                               {"ESTADO", ColumnType::Text, 2},
                               {"CADASTRO", ColumnType::Date, 8},
                               {"LIMITE", ColumnType::Numeric, 12, 2},
                               {"SITUACAO", ColumnType::Text, 1}},
                              {}};
    const QString path = files::hostPath("C:\\CLIENTES.DBF");
    createRecordFile(path.toStdString(), structure, CharacterSet::Oem);
    const QStringList names{"AUTO PECAS", "COMERCIAL", "DISTRIBUIDORA", "INDUSTRIA",
                            "MERCADO",    "PADARIA",   "TRANSPORTES"};
    const QStringList places{"SAO PAULO                SP", "CAMPINAS                 SP",
                             "BELO HORIZONTE           MG", "CURITIBA                 PR"};
    QByteArray records;
    for (int i = 1; i <= count; ++i) {
        const QString name = QString("%1 BOA VISTA %2 LTDA").arg(names[i % names.size()]).arg(i);
        records += QString(" %1%2%3%4%5%6")
                       .arg(i, 8, 10, QChar('0'))
                       .arg(name, -40)
                       .arg(places[i % places.size()])
                       .arg(QDate(2010, 1, 1).addDays(i % 5000).toString("yyyyMMdd"))
                       .arg(i * 1.25, 12, 'f', 2)
                       .arg(i % 9 ? "A" : "I")
                       .toLatin1();
    }
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    QByteArray header = file.readAll();
    const int headerLength = quint8(header[8]) + 256 * quint8(header[9]);
    for (int i = 0; i < 4; ++i) header[4 + i] = char(count >> (8 * i));
    file.seek(0);
    file.write(header.left(headerLength) + records + '\x1a');
}

// A register to choose from, as every one of the suite looks.
class CustomersForm : public Form {
  public:
    explicit CustomersForm(Table& table) : Form(Close) {
        setWindowTitle("Cadastro de Clientes");
        auto search = body().group("Seleção");
        search.row("Chave", TXTCHAVE);
        GRID.setColumns({{"Código", "CODIGO", 80},
                         {"Razão Social", "NOME", 300},
                         {"Cidade", "CIDADE", 170},
                         {"UF", "ESTADO", 36},
                         {"Cadastro", "CADASTRO", 84},
                         {"Limite (R$)", "LIMITE", 90},
                         {"Situação", "SITUACAO", 80, [&](GridCell& cell) {
                              cell.text = table.text("SITUACAO") == "A" ? "Ativo" : "Inativo";
                          }}});
        GRID.setRowStyle([&](GridCell& cell) {
            if (table.text("SITUACAO") != "A") cell.color = colors::Red;
        });
        GRID.setTable(&table);
        GRID.setSearchEdit(TXTCHAVE);
        body().add(GRID);
        actions(BTNNOVO, BTNALTERA, BTNEXCLUI);
        QObject::connect(&TXTCHAVE, &QLineEdit::textChanged, this, [&](const QString& text) {
            if (!text.isEmpty()) (void)table.seekPrefix(text);
        });
        QObject::connect(&GRID, &TableGrid::chosen, this, &QDialog::accept);
        QObject::connect(&BTNALTERA, &QPushButton::clicked, this, [&] {
            ASSERT_TRUE(table.edit());
            table.set("CIDADE", "SANTOS");
            table.post();
        });
    }
    CONTROL(LineEdit, TXTCHAVE, 20);
    CONTROL(TableGrid, GRID, 20);
    CONTROL(Button, BTNNOVO, "&Novo", "document-new");
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNEXCLUI, "E&xclui", "edit-delete");
};

class TableGridTest : public testing::Test {
  protected:
    TableGridTest() {
        files::useInstallation(m_folder.path());
        makeCustomers(CustomerCount);
        table.setFile("C:\\CLIENTES.DBF");
        EXPECT_TRUE(table.open());
        table.addTemporaryTag({"NOMES", "NOME", ""});
    }
    QTemporaryDir m_folder;
    Table table;
};

}  // namespace

TEST_F(TableGridTest, ShowsAndMovesTheTable) {
    TestUser user;
    CustomersForm form(table);
    user.inForm("CustomersForm", [&] {
        TableGrid& grid = form.GRID;
        EXPECT_EQ(grid.currentRow(), 0);
        EXPECT_EQ(grid.rowTexts(0), QStringList({"00000001", "COMERCIAL BOA VISTA 1 LTDA", "CAMPINAS", "SP",
                                                 "02/01/2010", "1,25", "Ativo"}));
        for (const auto& [key, record] : {std::pair{Qt::Key_End, CustomerCount}, {Qt::Key_Home, 1}}) {
            user.key(key);
            EXPECT_EQ(user.focused(), "TXTCHAVE");
            EXPECT_EQ(table.recordNumber(), unsigned(record));
        }
        user.focus("GRID");
        user.key(Qt::Key_Down);
        EXPECT_EQ(table.recordNumber(), 2u);
        user.key(Qt::Key_End);
        EXPECT_EQ(table.recordNumber(), unsigned(CustomerCount));
        EXPECT_EQ(grid.currentRow(), grid.visibleRows() - 1);
        user.key(Qt::Key_Up);
        EXPECT_EQ(grid.currentRow(), grid.visibleRows() - 2);

        // What is typed into the grid searches; the arrows go on from what was found.
        table.setTag("NOMES");
        user.typeHere("PADARIA BOA VISTA 1500");
        EXPECT_EQ(user.focused(), "TXTCHAVE");
        EXPECT_EQ(grid.rowTexts(grid.currentRow())[1], "PADARIA BOA VISTA 15006 LTDA");
        user.key(Qt::Key_Down);
        EXPECT_EQ(grid.rowTexts(grid.currentRow())[1], "PADARIA BOA VISTA 15013 LTDA");
        EXPECT_EQ(table.text("CODIGO"), "00015013");

        user.press("BTNALTERA");
        EXPECT_EQ(grid.rowTexts(grid.currentRow())[2], "SANTOS");

        user.key(Qt::Key_Down);
        form.BTNALTERA.animateClick();  // as its shortcut does
        while (form.BTNALTERA.isDown()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        user.focus("GRID");
        EXPECT_EQ(grid.rowTexts(grid.currentRow())[2], "SANTOS");

        table.setFilter("\"VISTA 777 \" $ NOME");
        table.first();
        user.focus("GRID");
        EXPECT_EQ(grid.rowTexts(0)[0], "00000777");
        EXPECT_EQ(grid.rowTexts(1), QStringList());
        table.setFilter("NOME = \"nobody\"");
        table.first();
        user.focus("TXTCHAVE");
        EXPECT_EQ(grid.currentRow(), -1);
        table.setFilter("");
        table.goTo(5);
        user.focus("GRID");
        user.key(Qt::Key_Return);
    });
    EXPECT_EQ(form.exec(), QDialog::Accepted);
    EXPECT_EQ(table.recordNumber(), 5u);
}

TEST_F(TableGridTest, ARecordThatOthersDeleteStaysMarked) {
    Table otherStation;
    otherStation.setFile("C:\\CLIENTES.DBF");
    ASSERT_TRUE(otherStation.open());
    TestUser user;
    CustomersForm form(table);
    user.inForm("CustomersForm", [&] {
        const auto marked = [&] { return form.GRID.rowTexts(form.GRID.currentRow()).value(0); };
        user.focus("GRID");
        user.key(Qt::Key_Down);
        for (const int record : {1, 2}) {
            otherStation.goTo(record);
            EXPECT_TRUE(otherStation.remove());
        }
        otherStation.append();
        otherStation.post();
        user.key(Qt::Key_Alt);  // begins the shortcut of a button, which is for the marked record
        EXPECT_EQ(marked(), "00000002");
        EXPECT_TRUE(table.isDeleted());
        EXPECT_EQ(form.GRID.rowTexts(1).value(0), "00000003");

        form.GRID.reload();  // once he was told
        EXPECT_EQ(marked(), "00000003");
        user.press("BTNSAIDA");
    });
    form.exec();
}
