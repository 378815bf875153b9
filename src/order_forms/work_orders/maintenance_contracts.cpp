#include "order_forms/work_orders/maintenance_contracts.h"

#include "framework/registers/register_form.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "parties/customers.h"
#include "parties/suppliers.h"

namespace {

constexpr CodeForms kWarranties[] = {{u"O", u"0", u"Onsite"},
                                     {u"B", u"1", u"Balcão"},
                                     {u"N", u"2", u"Não Definido"},
                                     {u"O", u"0", u"TIPO INVÁLIDO"}};

bool allOrNone(bool first, bool second, bool third) {
    return first == second && second == third;
}

QString warrantyInWords(const QString& code) {
    return CCM_TRTIPGRTCCM.textOf(code);
}

struct TmanFATURCCM : RegisterRecord {
    TmanFATURCCM() : RegisterRecord(FATURCCM) {}
    QString& CODCONCCM = text("CODCONCCM");
    QString& CODCLICCM = code("CODCLICCM", CONTACLI, tpinfOBRIGATORIO);
    QDate& DATACCM = date("DATACCM", {.mandatory = "DATA DO CONTRATO NÃO FOI INFORMADA."});
    QDate& INIVIGCCM = date("INIVIGCCM", {.mandatory = "INICIO DA VIGÊNCIA DA GARANTIA NÃO FOI INFORMADA."});
    QString& TIPGRTCCM = text("TIPGRTCCM", {.whenNew = "O", .shown = warrantyInWords});
    int& PRZATECCM = integer("PRZATECCM");
    QString& CODEMPCCM = text("CODEMPCCM", {.whenNew = znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO});
    QString& OBSERVCCM = text("OBSERVCCM");
    int& PRZPRVCCM = integer("PRZPRVCCM");
    int& NUMNFVCCM = integer("NUMNFVCCM");
    int& NUMNFCCCM = integer("NUMNFCCCM");
    QDate& DTCOMPCCM = date("DTCOMPCCM");
    QString& CODFORCCM = code("CODFORCCM", CONTAFOR);
    QString& FORGRTCCM = text("FORGRTCCM", {.whenNew = "O", .shown = warrantyInWords});
    int& PRZFORCCM = integer("PRZFORCCM");
    int& PRZEMPCCM = integer("PRZEMPCCM");
    int& NUMNFECCM = integer("NUMNFECCM");
    QDate& DTEMISCCM = date("DTEMISCCM");
    int& PRZEXTCCM = integer("PRZEXTCCM");

    bool check(TfmINCALT) override {
        if (DATACCM > INIVIGCCM)
            return refuse(DATACCM,
                          "DATA DO CONTRATO NÃO PODE SER MAIOR QUE DATA DO INICIO DA VIGÊNCIA DA GARANTIA.");
        if (!allOrNone(NUMNFCCCM != 0, DTCOMPCCM.isValid(), !CODFORCCM.trimmed().isEmpty()))
            return refuse(NUMNFCCCM, "DADOS DA NOTA FISCAL DE COMPRA ESTÃO INCOMPLETOS.");
        if (!allOrNone(NUMNFECCM != 0, DTEMISCCM.isValid(), PRZEXTCCM != 0))
            return refuse(NUMNFECCM, "DADOS DA EXTENSÃO ESTÃO INCOMPLETOS.");
        return true;
    }

    bool write(TfmINCALT mode) override {
        m_formerMonths = !isNew(mode) && FATURCCM.seek({CODCONCCM}) ? months() : PRZEMPCCM;
        return RegisterRecord::write(mode);
    }

    // Equipment has taken the months over, which decide whether its calls are paid. Others were typed there.
    bool writeRelated(TfmINCALT) override {
        if (months() == m_formerMonths) return true;
        Table& equipment = DMFATURA.TBFATUREQU;
        const OpenTables opened(equipment);
        if (!opened) return false;
        const Position position(equipment);
        const auto unit = cursorByKey(equipment);
        for (bool found = unit->first(); found; found = unit->next())
            if (unit->text("CODCONEQU") == CODCONCCM && unit->integer("PRZEMPEQU") == m_formerMonths &&
                !(seekByKey(equipment, {unit->text("NUMSEREQU")}) &&
                  writeColumn(equipment, "PRZEMPEQU", months())))
                return false;
        return true;
    }

  private:
    static int months() { return FATURCCM.table.integer("PRZEMPCCM"); }
    int m_formerMonths = 0;
};

struct TFRMFATURCCMINCALT : RegisterForm {
    static constexpr int kPeriodDigits = 3, kNoteDigits = 9;

    TFRMFATURCCMINCALT(TmanFATURCCM& contract, TfmINCALT mode) : RegisterForm(contract, mode) {
        if (!isDisplay()) setWindowTitle("Manutenção do Cadastro de Contratos de Manutenções");
        addGeneral(body().tab("Geral"), contract);
        addWarranty(body().tab(isDisplay() ? "Contrato" : "Garantia"), contract);
    }

    // In words where it is only shown: radio buttons would hide a code that is none of theirs.
    QWidget& warranty(QString& kind, const CodeChoice& kinds) {
        if (isDisplay()) return field(kind, 13);
        return choice(kind, "", kinds);
    }

    void addGeneral(Panel page, TmanFATURCCM& contract) {
        page.row("Código do contrato", field(contract.CODCONCCM));
        page.row("Cliente", field(contract.CODCLICCM), nameOf(contract.CODCLICCM));
        page.row("Data do Contrato", field(contract.DATACCM));
        page.row("Início da Vigência da Garantia", field(contract.INIVIGCCM));
        page.row("Tipo de Garantia", warranty(contract.TIPGRTCCM, {{"O", "OnSite"}, {"B", "Balcão"}}));
        page.row("Prazo de Atendimento", field(contract.PRZATECCM, kPeriodDigits), "( Horas )");
        page.row("Código da Empresa", field(contract.CODEMPCCM));
        page.row("Observações", field(contract.OBSERVCCM));
    }

    void addWarranty(Panel page, TmanFATURCCM& contract) {
        page.row("Prazo de Manutenção Preventiva", field(contract.PRZPRVCCM, kPeriodDigits), "( Meses )");
        page.row("Nota Fiscal de Venda", field(contract.NUMNFVCCM, kNoteDigits));
        Panel purchase = page.group("Nota Fiscal de Compra");
        purchase.row("Número", field(contract.NUMNFCCCM, kNoteDigits), "Data", field(contract.DTCOMPCCM));
        purchase.row("Fornecedor", field(contract.CODFORCCM), nameOf(contract.CODFORCCM));
        purchase.row("Tipo de Garantia do Fornecedor",
                     warranty(contract.FORGRTCCM, {{"O", "OnSite"}, {"B", "Balcão"}, {"N", "Não Definido"}}));
        Panel months = page.group("Garantia ( em Meses )");
        months.row("Prazo do Fornecedor", field(contract.PRZFORCCM, kPeriodDigits), "Prazo da Empresa",
                   field(contract.PRZEMPCCM, kPeriodDigits));
        Panel extension = page.group("Extensão");
        extension.row("No. da Nota", field(contract.NUMNFECCM, kNoteDigits), "Data Emissão",
                      field(contract.DTEMISCCM), "Prazo", field(contract.PRZEXTCCM, kPeriodDigits));
    }
};

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> CCM_TRTIPGRTCCM{kWarranties, {{0, 1}, {1, 0}, {0, 2}}};

const Register FATURCCM{
    .table = DMFATURA.TBFATURCCM,
    .nameColumn = "CODCLICCM",
    .notInformed = "CÓDIGO DO CONTRATO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO CONTRATO INEXISTENTE NO CADASTRO DE CONTRATOS DE MANUTENÇÃO: %1",
    .alreadyExists = "INCLUSÃO DE CONTRATO JÁ EXISTENTE NA CADASTRO.",
    .right = 110,
    .form = openRegisterForm<TmanFATURCCM, TFRMFATURCCMINCALT>,
    .columns = {{"Código", "CODCONCCM", 100},
                {"Cliente", "CODCLICCM", 100},
                {"Data do Contrato", "DATACCM", 125},
                {"Início da Vigência", "INIVIGCCM", 125}},
    .criteria = {{"Código da Empresa", "CODEMPCCM"},
                 {"Código do Cliente", "CODCLICCM"},
                 {"Código do Contrato", "CODCONCCM"},
                 {"Data do Contrato", "DATACCM"},
                 {"Data Emissão da NF de Extensão", "DTEMISCCM"},
                 {"Início da Vigência da Garantia", "INIVIGCCM"},
                 {"Número da NF de Compra", "NUMNFCCCM"},
                 {"Número da NF de Extensão", "NUMNFECCM"},
                 {"Observações", "OBSERVCCM"},
                 {"Prazo de Atendimento", "PRZATECCM"},
                 {"Prazo de Manutenção Preventiva", "PRZPRVCCM"},
                 {"Tipo de Garantia [O/B]", "TIPGRTCCM"}},
    .usedBy =
        {{DMFATURA.TBFATUREQU,
          {"CODCONEQU"},
          "EXISTEM EQUIPAMENTOS CADASTRADOS PARA ESTE CONTRATO DE MANUTENÇÃO.\r\nNÃO PODE SER EXCLUÍDO."}},
    .deletionQuestion = "Confirma a exclusão do Contrato selecionado ? ",
    .deletionTitle = "Contrato: {CODCONCCM}",
    .deletionLog = "Contrato: {CODCONCCM}",
};
