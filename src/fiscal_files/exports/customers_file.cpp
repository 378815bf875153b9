// Names and contacts of the customers, for use outside the suite.
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/text_files/file_writer.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "orders/usual_ranges.h"
#include "platform/files/spreadsheet.h"

namespace {

const QStringList kExplanation = {"   Esta função írá permitir a gravação de um arquivo contendo os",
                                  "Clientes que foram selecionados no sistema conforme os parâmetros",
                                  "fornecidos em seguida pelo usuário.",
                                  "   O forma de gravação também poderá ser escolhida em seguida entre",
                                  "as opções disponíveis:",
                                  "   - Formato texto (TXT) com tamanho fixo;",
                                  "   - Formato texto (TXT) com tamanho variável;",
                                  "   - Formato Excel (XLS)."};

constexpr struct {
    const char *column, *title;
    int width, widthInSheet;
} kColumns[] = {{"CODIGOCLI", "Código", 10, 15},   {"RAZSOCCLI", "Razão Social", 60, 60},
                {"NOMECONCLI", "Contato", 40, 40}, {"EMAILCLI", "E-mail do cliente", 60, 60},
                {"TELEFOCLI", "Telefone", 20, 20}, {"CIDADECLI", "Município", 25, 25},
                {"ESTADOCLI", "Estado", 2, 5}};

enum CustomerFileFormat { FixedText, DelimitedText, Sheet };
constexpr int kAnyBlock = 3;

class TFRMAEXGRAVACADASTROCLIENTES : public SelectionForm {
  public:
    TFRMAEXGRAVACADASTROCLIENTES() : SelectionForm("Parâmetros para a Gravação do Cadastro de Clientes") {
        remembered(included.first, "GRAVACAOCLIENTES", "DATAINCINI", iniCONFIG_EMPRESA);
        remembered(included.last, "GRAVACAOCLIENTES", "DATAINFFIN", iniCONFIG_EMPRESA);
        remembered(format, "GRAVACAOCLIENTES", "TIPOARQ", iniCONFIG_EMPRESA);
    }

    bool takes(const Table& customer) const {
        return OBR_SELECIONA_ITEM_BLOQUEADO(block.index(), ABREFLAG(flg03BLOQFATCLI)) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(situation.index(), customer.text("SITUATICLI")) &&
               included.contains(customer.date("DATAINC")) && customers.contains(customer.text("CODIGOCLI"));
    }

    DateRange& included = dates(
        {"DATAINC", "Data da Inclusão", "DATA DA INCLUSÃO INICIAL MAIOR QUE DATA FINAL.", "Data Inclusão"});
    TextRange& customers =
        codes({"CODIGOCLI", "Código Cliente", "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CÓDIGO FINAL.", "Código"},
              CONTACLI);
    RadioGroup& format =
        choice("RADFORMATOARQ", "Formato de arquivo a ser gravado",
               {OBR_TRFORMATOARQ(FixedText), OBR_TRFORMATOARQ(DelimitedText), OBR_TRFORMATOARQ(Sheet)});
    RadioGroup& situation = choice("RADSITUATICLI", "Situação do Cliente", {"Ativo", "Inativo", "Independe"});
    RadioGroup& block =
        choice("RADBLOQFATCLI", "Bloqueio para faturamento ?",
               {"Sim", "Não", "Confirma pelo usuário", "Independente do bloqueio"}, kAnyBlock);

  private:
    void layOutRest(Panel page) override { page.group("Nome completo do arquivo gravado").add(LBLNOMEARQ); }

    CONTROL(QLabel, LBLNOMEARQ, "C:\\ARQUIVOS_TEMPORARIOS\\CADASTROdeCLIENTES");
};

// Each writer has told the user of its failure.

bool writeFixed(const QString& path, const QList<QStringList>& rows) {
    TaexGRAVAEXTERNO file(217, tamREGFIXO);
    for (const QStringList& row : rows) {
        fixed::Record record;
        for (const auto& column : kColumns)
            record << fixed::text(column.title, column.width, row[record.size()]);
        file.INCLUI_REG(record);
    }
    return file.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO);
}

bool writeDelimited(const QString& path, const QList<QStringList>& rows) {
    TaexGRAVAEXTERNO file(230, tamREGVARIAVEL);
    for (const QStringList& row : rows) {
        file.INICIALIZA_PIPE(row.first());
        for (const QString& value : row.mid(1)) file.MONTA_PIPE(value);
        file.INCLUI_REG();
    }
    return file.GRAVA_ARQUIVO_EXTERNO(path, tipCOMFIMARQUIVO);
}

bool writeSheet(const QString& path, const QList<QStringList>& rows) {
    files::Spreadsheet sheet{.name = "Cadastro de Clientes", .rows = rows};
    for (const auto& column : kColumns) sheet.columns.append({column.title, column.widthInSheet});
    if (files::writeSpreadsheet(path, sheet)) return true;
    APRESENTA_KMENSdeERROcriacaoARQUIVO(path);
    return false;
}

// Returns what the report says of it.
QString writeCustomers(int format, const QList<QStringList>& rows) {
    const QString path = GERA_NOMEARQSAIDA({.folder = "TEMPORARIOS",
                                            .withCompany = false,
                                            .name = "CADASTROdeCLIENTES",
                                            .extension = format == Sheet ? ".XLS" : ".TXT"});
    const auto write = format == Sheet ? writeSheet : format == DelimitedText ? writeDelimited : writeFixed;
    return (write(path, rows) ? "Nome do Arquivo Gravado....... .: " : "Arquivo NÃO gravado.............: ") +
           path;
}

void AEX_MESMOGRAVACADASTROCLIENTES() {
    REGISTRA("AEX_MESMOGRAVACADASTROCLIENTES");
    TznPRINT report;
    report.run({.title = "GRAVAÇÃO DO CADASTRO DE CLIENTES", .width = 130, .explanation = kExplanation}, [&] {
        TFRMAEXGRAVACADASTROCLIENTES form;
        if (!form.exec()) return false;
        report.TITESQ_HORA();
        form.included.addTo(report);
        form.customers.addTo(report);

        Table& customers = CONTACLI.table;
        QList<QStringList> rows;
        int read = 0;
        visitRecords(customers, "Aguarde. Gravando arquivo com clientes selecionados...", [&] {
            ++read;
            if (!form.takes(customers)) return;
            QStringList& row = rows.emplace_back();
            for (const auto& column : kColumns) row << customers.text(column.column);
        });

        QStringList closing{"", writeCustomers(form.format.index(), rows),
                            "Formato de arquivo a ser gravado: " + OBR_TRFORMATOARQ(form.format.index())};
        if (const int block = form.block.index(); block != kAnyBlock)
            closing << "Bloqueio para o Faturamento ?...: " +
                           OBR_TRBLOQxxx.textOf(OBR_TRBLOQxxx(trgerNUMERICOtoCODIGO, {}, block).toString());
        closing << "" << counted("Total de Clientes Lidos.........: ", read)
                << counted("   - Clientes Desprezados.......: ", read - int(rows.size()))
                << counted("   - Clientes Gravados..........: ", int(rows.size()));
        report.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
        printClosingLines(report, closing);
        return true;
    });
}

}  // namespace

void AEX_GRAVACADASTROCLIENTES() {
    REGISTRA("=1=>AEX_GRAVACADASTROCLIENTES");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS)) return;
    const OpenTables tables({&DMARQUIVOS.TBARQINS, &CONTACLI.table});
    if (tables) AEX_MESMOGRAVACADASTROCLIENTES();
}
