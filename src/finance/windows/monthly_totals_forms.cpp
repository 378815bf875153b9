#include "finance/windows/monthly_totals_forms.h"

#include "company/password_prompt.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/query_form.h"
#include "framework/ui/record_view.h"
#include "framework/ui/setting_fields.h"

namespace {

constexpr int KDIREITOdeALTERACAO = 112;
constexpr const char* kTitle = "Manutenção do Arquivo de Totais Pagos/Recebidos";
Table& totals = DMCONTAS.TBCONTAATL;

const struct Value {
    const char *column, *caption;
    bool isOfBilling;
    const char* whenNegative;  // null: a date
} kValues[] = {
    {"CONACUMES", "Total Acumulado", false, "CONTAS A PAGAR - VALOR DO TOTAL ACUMULADO MENOR DO QUE ZERO."},
    {"BAIACUMES", "Total Acumulado Baixado", false,
     "CONTAS A PAGAR - VALOR DO TOTAL ACUMULADO BAIXADO MENOR DO QUE ZERO."},
    {"CONBASMES", "Total  utilizado como Base", false,
     "CONTAS A PAGAR - VALOR DO TOTAL UTILIZADO COMO BASE MENOR DO QUE ZERO."},
    {"BAIBASMES", "Total  Baixado utilizado como Base", false,
     "CONTAS A PAGAR - VALOR DO TOTAL BAIXADO UTILIZADO COMO BASE MENOR DO QUE ZERO."},
    {"DATULTPAG", "Data Último Pagto", false, nullptr},
    {"DATULTPRE", "Data Última Previsão de Pagto", false, nullptr},
    {"FATACUMES", "Total Acumulado", true, "FATURAMENTO - VALOR DO TOTAL ACUMULADO MENOR DO QUE ZERO."},
    {"FATBASMES", "Total  utilizado como Base", true,
     "FATURAMENTO - VALOR DO TOTAL UTILIZADO COMO BASE MENOR DO QUE ZERO."},
    {"DATULTFAT", "Data último faturamento", true, nullptr},
};

// The root of a CNPJ and a party's code stay as they are.
QString document(const char* column) {
    const QString number = totals.text(column);
    if (TzncnpjieTRATA::CGC_SEM_EDICAO(number).isEmpty()) return number;
    return TzncnpjieTRATA::CGC_EDITA(number).trimmed();
}

// Whose totals they are, and a control for each of them.
void layOut(Panel page, const std::function<QWidget&(const Value&)>& control) {
    const auto shown = [](const char* name, const QString& text) -> QLabel& {
        auto* label = new QLabel(text);
        label->setObjectName(name);
        return *label;
    };
    Panel whose = page.group("Identificação do total");
    whose.row("CNPJ Cli./Forn.", shown("LBLCODIGOTOT", document("CODIGOTOT")));
    whose.row("Código Cli./Forn.", shown("LBLCLIFORTOT", totals.text("CLIFORTOT")));
    whose.row("Tipo", shown("LBLTIPCODTOT",
                            OBR_TRTIPCODxxx(tipcodCODIGOZUNOtoTEXTO, totals.text("TIPCODTOT")).toString()));
    whose.row("Mês de Referência", shown("LBLMESREFTOT", totals.text("MESREFTOT")));
    whose.row("CNPJ da Empresa", shown("LBLFLAG_TOT", document("FLAG_TOT")));
    Panel commitments = page.group("Valores do Contas a Pagar / Receber");
    Panel billing = page.group("Valores do Faturamento");
    for (const Value& value : kValues)
        (value.isOfBilling ? billing : commitments).row(value.caption, control(value));
}

struct TFRMCONTAATLMOSTRA : RecordView {
    TFRMCONTAATLMOSTRA() : RecordView(totals) {
        setWindowTitle("Consulta do Arquivo de Totais Pagos/Recebidos");
        layOut(body(), [this](const Value& total) -> QWidget& { return value(total.column); });
        body().row("Registro", recordPlace());
    }
};

class TFRMCONTAATLINCALT : public Form {
  public:
    TFRMCONTAATLINCALT() {
        setWindowTitle(kTitle);
        layOut(body(), [this](const Value& value) -> QWidget& {
            const QByteArray name = QByteArray("TXT") + value.column;
            if (!value.whenNegative) return m_fields.add(adopt(*new TZNGETDATA, name), value.column);
            m_amounts.append({&adopt(*new TZNGETFLOAT(9, 2), name), value.whenNegative});
            return m_fields.add(*m_amounts.last().first, value.column);
        });
        m_fields.show();
    }

  protected:
    bool confirm() override {
        for (const auto& [field, whenNegative] : std::as_const(m_amounts))
            if (field->ASFLOAT() < 0) return refuseField(*this, *field, whenNegative);
        return m_fields.store();
    }

  private:
    SettingFields m_fields{totals, iniCONTASINI};
    QList<std::pair<TZNGETFLOAT*, const char*>> m_amounts;
};

void CONTAATL_INCALT() {
    REGISTRA("CONTAATL_INCALT");
    if (!totals.atEnd() && USUACESSO(KDIREITOdeALTERACAO) && SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO))
        TFRMCONTAATLINCALT().exec();
}

QList<GridColumn> columns() {
    return {{"CNPJ Cli./Forn.", "CODIGOTOT", 135},
            {"Código", "CLIFORTOT", 90},
            {"Tipo", "TIPCODTOT", 55},
            {"Referência", "MESREFTOT", 90},
            {"CNPJ Empresa", "FLAG_TOT", 135}};
}

void COM_CONTAATLCONSULTA() {
    CSEXECUTA({.table = totals,
               .criteria = {{"CNPJ do Cliente/Fornecedor", "CODIGOTOT"},
                            {"CNPJ da Empresa", "FLAG_TOT"},
                            {"Código do Cliente/Fornecedor", "CLIFORTOT"},
                            {"Mês de Referência [AAAA/MM]", "MESREFTOT"},
                            {"Tipo [C)Liente/F)ornecedor]", "TIPCODTOT"}},
               .columns = columns() << GridColumn{"Base Acum. Fatura", "FATACUMES", 130},
               .PROC_ONCLICK = [] { TFRMCONTAATLMOSTRA().exec(); }});
}

struct TFRMCONTAATLMANUT : Form {
    TFRMCONTAATLMANUT() : Form(Close) {
        setWindowTitle(kTitle);
        DBGCONTAATL.setColumns(columns());
        DBGCONTAATL.setTable(&totals);
        body().add(DBGCONTAATL);
        actions(BTNALTERA, BTNCONSULTA);
        connect(&DBGCONTAATL, &TableGrid::chosen, this, CONTAATL_INCALT);
        connect(&BTNALTERA, &QPushButton::clicked, this, CONTAATL_INCALT);
        connect(&BTNCONSULTA, &QPushButton::clicked, this, COM_CONTAATLCONSULTA);
    }
    CONTROL(TableGrid, DBGCONTAATL);
    CONTROL(Button, BTNALTERA, "&Altera", "document-edit");
    CONTROL(Button, BTNCONSULTA, "&Consulta", "edit-find");
};

}  // namespace

void CONTAATL_MANUT() {
    REGISTRA("=1=>CONTAATL_MANUT");
    const OpenTables tables(totals);
    if (!tables) return;
    totals.first();
    TFRMCONTAATLMANUT().exec();
}
