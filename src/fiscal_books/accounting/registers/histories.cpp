#include "fiscal_books/accounting/registers/histories.h"

#include <QRegularExpression>

#include "company/tax_data.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"

using namespace TznOBRVCL;

namespace {

Table& histories = DMCTGERAL.TBCONTBHIS;
const QString kMissing = "HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: ";

struct TmanCONTBHIS : RegisterRecord {
    TmanCONTBHIS() : RegisterRecord(CONTBHIS) {}
    int& campCODIGOHIS = integer("CODIGOHIS", {.mandatory = "CÓDIGO DO HISTÓRICO PADRÃO NÃO FOI INFORMADO."});
    QString& campDESCPADHIS = text("DESCPADHIS", {.mandatory = "TEXTO DO HISTÓRICO NÃO FOI INFORMADO."});

    // The installation remembers the last code that was added.
    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        const int last = isNew(mode) && m_installation ? ABREFLAG(flg22a24PRXCODHIS).toInt() : 0;
        if (last > 0) campCODIGOHIS = last % 999 + 1;
    }
    bool writeRelated(TfmINCALT mode) override {
        return !isNew(mode) || !m_installation ||
               GRAVAFLAG(flg22a24PRXCODHIS, INTtoSTR_ZEROS(campCODIGOHIS, 3));
    }

  private:
    const OpenTables m_installation{DMARQUIVOS.TBZUNOPINS};
};

struct TFRMCONTBHISINCALT : RegisterForm {
    TFRMCONTBHISINCALT(TmanCONTBHIS& history, TfmINCALT mode) : RegisterForm(history, mode) {
        body().row("Histórico", field(history.campCODIGOHIS));
        body().row("Texto do Histórico", field(history.campDESCPADHIS));
    }
};

struct TFRMCOMPLEMENTO : Form {
    explicit TFRMCOMPLEMENTO(const QString& line) {
        setWindowTitle("Informe o Complemento solicitado");
        body().row("Texto da descrição ou Histórico", LBLTEXTO);
        body().row("Informe o complemento", TXTCOMPLEMENTO);
        body().row("Esc deixa o texto como está");  // "100% ALGODÃO"
        LBLTEXTO.setTextFormat(Qt::PlainText);
        LBLTEXTO.setText(line);
        TXTCOMPLEMENTO.setLength(qMax(1, KTAMANHOdoHISTORICO + 1 - int(withoutTrailingBlanks(line).size())));
        BTNCANCELA.hide();
        setEnterButton(BTNOK);
    }
    CONTROL(QLabel, LBLTEXTO);
    CONTROL(LineEdit, TXTCOMPLEMENTO);
};

// Each symbol once, from the left; one that the user types himself is part of his text.
void askComplements(QString& line) {
    const QString& symbol = znGERAL.KSIMBOLOdeCOMPLEMENTACAO;
    for (qsizetype at = 0; !symbol.isEmpty() && (at = line.indexOf(symbol, at)) >= 0;) {
        TFRMCOMPLEMENTO form(line);
        const QString complement = form.exec() ? form.TXTCOMPLEMENTO.text().trimmed() : symbol;
        line = line.replace(at, symbol.size(), complement).left(KTAMANHOdoHISTORICO);
        at += complement.size();
    }
}

bool isCode(const QString& text) {
    static const QRegularExpression code("^[0-9]{1,3} *$");
    return code.match(text).hasMatch();
}

std::optional<QString> textOf(int code) {
    const OpenTables opened(histories);
    if (!opened) return {};
    const Position position(histories);
    return CONTBHIS.seek({code}) ? std::optional(histories.text("DESCPADHIS")) : std::nullopt;
}

bool isNamedIn(const QString& codesOrText, const QString& code) {
    return std::ranges::any_of(codesOrText.split(','), [&](const QString& piece) {
        return isCode(piece.trimmed()) && piece.toInt() == code.toInt();
    });
}

// Notes and entries would have its number in place of the text.
const char* const kNamed = "HISTÓRICO UTILIZADO EM: {} - %1.\r\nNÃO PODE SER EXCLUÍDO.";

void printHistory(TznPRINT& print) {
    print.KTITULOdaESQUERDA = print.saidaORDEMdeEMISSAO ? "Ordem de emissão: Alfabética do Texto"
                                                        : "Ordem de emissão: Código do Histórico";
    print.LINHA(1)
        .COLUNA(16, INTtoSTR_ESPACOS(histories.integer("CODIGOHIS"), 3))
        .COLUNA(8, histories.text("DESCPADHIS"));
}

}  // namespace

const Register CONTBHIS{
    .table = histories,
    .nameColumn = "DESCPADHIS",
    .notInformed = "CÓDIGO DO HISTÓRICO DO LANÇAMENTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO HISTÓRICO INEXISTENTE NO CADASTRO DE HISTÓRICOS PADRÃO: %1",
    .alreadyExists = "INCLUSÃO DE HISTÓRICO JÁ EXISTENTE NO ARQUIVO.",
    .right = 10,
    .form = openRegisterForm<TmanCONTBHIS, TFRMCONTBHISINCALT>,
    .columns = {{"Histórico", "CODIGOHIS", 85}, {"Texto", "DESCPADHIS", 350}},
    .criteria = {{"Histórico", "CODIGOHIS"}, {"Texto do Histórico", "DESCPADHIS"}},
    .usedBy = {{DMLIVROS.TBLIVROFIS, {"OBSPADFIS"}, QString(kNamed).arg("{CODIGOFIS}"), {}, isNamedIn},
               {DMCTGERAL.TBCONTBDET, {"HISPADDET"}, QString(kNamed).arg("{CODEVEDET}"), {}, isNamedIn}},
    .showsFirstUseOnly = true,
    .deletionTitle = "Histórico: {CODIGOHIS}",
    .deletionLog = "Histórico: {CODIGOHIS}",
    .listing = {.title = "LISTAGEM DOS HISTÓRICOS PADRÃO",
                .explanation = {"   Esta função irá emitir uma listagem contendo todos os Históricos",
                                "padrão que já foram informados até o momento ao sistema, contendo as",
                                "informações de código e o texto do histórico.",
                                "   Em seguida será apresentada uma opção da ordem desejada para a",
                                "emissão da listagem, que poderá ser pelo próprio código do histórico",
                                "ou em ordem alfabética do texto informado."},
                .headings = {"               Código      Texto", "               ------      -----"},
                .whose = "do Histórico",
                .record = printHistory,
                .total = "Total de Históricos listados: "},
};

bool CONTBHIS_DBSEEK(int code, TmsgOPCAO option, TtpinfOBRIG mandatory) {
    if (code == 0) return CONTBHIS.DBSEEK({}, option, mandatory);
    const OpenTables opened(histories);
    return opened && CONTBHIS.DBSEEK(QString::number(code), option);
}

QString CONTBHIS_PESQNOME(int code, const QString& complement, TsdaGERAL output) {
    QString text = code > 0 ? textOf(code).value_or(QString()) : QString();
    if (!complement.isEmpty())
        text = STUFF_COMPLEMENTA(text, complement.trimmed(), znGERAL.KSIMBOLOdeCOMPLEMENTACAO,
                                 KTAMANHOdoHISTORICO);
    return output == sdaCOM_CODIGO ? INTtoSTR_ESPACOS(code, 3) + " - " + text : text;
}

bool HISTORICO_TRATA_PADRAOeCOMPLEMENTO(QString& line, bool asksComplement, TmsgOPCAO option,
                                        TtpinfOBRIG mandatory) {
    if (TznOBRVCL::ISSTRSPACE(line))
        return mandatory != tpinfOBRIGATORIO || MENS_DBSEEK("HISTÓRICO NÃO FOI INFORMADO.", option);
    if (isCode(line)) {
        const std::optional<QString> text = textOf(line.toInt());
        if (!text) return MENS_DBSEEK(kMissing + QString::number(line.toInt()), option);
        line = *text;
    }
    if (asksComplement) askComplements(line);
    return true;
}

QStringList HISTORICO_PREPARA_STRINGtoMATRIZ(const QString& text, TmsgOPCAO option) {
    if (ISSTREMPTY(text)) return {};
    QStringList lines = text[0].isDigit() && text.contains(',')
                            ? STRINGtoARRAY_COM_DELIMITADOR(text, ',')
                            : STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(text);
    for (QString& line : lines) HISTORICO_TRATA_PADRAOeCOMPLEMENTO(line, false, option);
    return lines;
}

bool HISTORICO_CONSISTE_TEXTO(const QString& typed) {
    KMENS_GERAL.clear();
    const QString text = withoutTrailingBlanks(typed);
    if (text.isEmpty() || !SIS_TIRASTRING(text, -1).isEmpty() || !VERIFICA_SEehARRAY(text, ',')) return true;
    QStringList missing = STRINGtoARRAY_COM_DELIMITADOR(text, ',');
    missing.removeIf([](const QString& piece) { return isCode(piece) && textOf(piece.toInt()); });
    return missing.isEmpty() || MENS_DBSEEK(kMissing + missing.join(", "), msgSEM_MENSAGEM);
}

QString CONTBHIS_ESCOLHE() {
    QLineEdit chosen;
    CONTBHIS.MANUT(&chosen, "DESCPADHIS");
    return chosen.text();
}
