#include "utilities/mail/standard_texts.h"

#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/ui/edit_grid.h"

namespace {

constexpr int kLines = 15, kLineLength = 70;

Table& texts = DMARQUIVOS.TBZUNOPTXT;

QString columnOfLine(int index) {
    return QString("TEXTO%1TXT").arg(index + 1, 2, 10, QChar('0'));
}

class TmanZUNOPTXT : public RegisterRecord {
  public:
    TmanZUNOPTXT() : RegisterRecord(ZUNOPTXT) {
        for (int i = 0; i < kLines; ++i) m_columns << &text(columnOfLine(i));
    }
    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        KTBTEXTOparaEMAIL = mode == fmINCLUSAO ? QStringList() : linesOfStandardText();
    }

    QString& CODIGOTXT = text("CODIGOTXT");
    QString& DESCRTXT = text("DESCRTXT", {.mandatory = "DESCRIÇÃO DO TEXTO NÃO FOI INFORMADO."});
    QStringList KTBTEXTOparaEMAIL;

  private:
    bool check(TfmINCALT) override {
        if (KTBTEXTOparaEMAIL.join("").trimmed().isEmpty())
            return refuse(KTBTEXTOparaEMAIL, "TEXTO DO USUÁRIO NAO FOI INFORMADO.");
        for (int i = 0; i < kLines; ++i) *m_columns[i] = KTBTEXTOparaEMAIL.value(i);
        return true;
    }

    QList<QString*> m_columns;
};

struct TFRMZUNOPTXTINCALT : RegisterForm {
    TFRMZUNOPTXTINCALT(TmanZUNOPTXT& text, TfmINCALT mode) : RegisterForm(text, mode) {
        Panel page = body();
        page.row("Código do texto", field(text.CODIGOTXT));
        page.row("Descrição do texto", field(text.DESCRTXT));
        page.group("Texto do usuário")
            .add(textLines(text.KTBTEXTOparaEMAIL,
                           *new TZNEDITGRID(kLines, kLineLength, hisSEM_COMPLEMENTO, 12), "GRDTEXTOxxTXT"));
    }
};

void printText(TznPRINT& print) {
    print.LINHA(2)
        .COLUNA(0, texts.text("CODIGOTXT"), 10)
        .COLUNA(5, texts.text("DESCRTXT"), 40)
        .COLUNA(4, texts.date("DATAINC"))
        .COLUNA(1, texts.text("QUEMINC"));
    for (const QString& line : linesOfStandardText()) print.LINHA(1).COLUNA(5, line);
}

}  // namespace

QStringList linesOfStandardText() {
    QStringList lines;
    for (int i = 0; i < kLines; ++i) lines << texts.text(columnOfLine(i));
    while (!lines.isEmpty() && lines.last().isEmpty()) lines.removeLast();
    return lines;
}

const Register ZUNOPTXT{
    .table = texts,
    .nameColumn = "DESCRTXT",
    .notInformed = "CÓDIGO DO TEXTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO TEXTO INEXISTENTE NA TABELA DE TEXTOS DO SISTEMA: %1",
    .alreadyExists = "INCLUSÃO DE TEXTO JÁ EXISTENTE NA TABELA DE TEXTOS DO SISTEMA ZUNO.",
    .right = 34,
    .form = openRegisterForm<TmanZUNOPTXT, TFRMZUNOPTXTINCALT>,
    .isDuplicable = true,
    .columns = {{"Código", "CODIGOTXT", 100}, {"Descrição", "DESCRTXT", 350}},
    .deletionTitle = "Texto: {CODIGOTXT}",
    .deletionLog = "Texto: {CODIGOTXT}",
    .listing = {.title = "TABELA DE TEXTOS DO SISTEMA ZUNO",
                .explanation = {"   Esta função irá emitir uma listagem contendo todos os Textos que",
                                "já foram informados até o momento ao sistema, contendo informações",
                                "como a data do cadastramento, quem o fez, código, descrição, etc..."},
                .headings = {"Código         Descrição do Texto                          Incluído em - Por",
                             "------         ------------------                          -----------------"},
                .showsTime = true,
                .record = printText,
                .totalColumn = 19,
                .total = "Total de Textos listados: "},
};
