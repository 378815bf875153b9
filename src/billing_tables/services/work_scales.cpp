#include "billing_tables/services/work_scales.h"

#include "billing_tables/services/service_form.h"
#include "framework/reports/text_report.h"

namespace {

Table& scales = DMCONTAS.TBCONTAETC;

// CALENDETC is "M": all days count but the marked ones; "S": only the marked ones; "N": whole months are due.
class TmanCONTAETC : public RegisterRecord {
  public:
    TmanCONTAETC() : RegisterRecord(CONTAETC) {}
    QString& campCODIGOETC = text("CODIGOETC", {.mandatory = "CÓDIGO DA ESCALA NÃO FOI INFORMADO."});
    QString& campNOMEETC = text("NOMEETC", {.mandatory = "NOME DA ESCALA NÃO FOI INFORMADO."});
    QString& campDESCRETC = text("DESCRETC");
    double& campFATORETC =
        number("FATORETC", {.whenNew = 7.0, .mandatory = "MÉDIA DE DIAS MENSAL NÃO FOI INFORMADA."});
    QString& campCALENDETC = text("CALENDETC", {.whenNew = "N"});
    TTRATAdiadaSEMANA oTRATAdiadaSEMANA;

    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        oTRATAdiadaSEMANA.PREPARA_MATRIZdeDIAS(cmpsCAMPOtoMATRIZ, campDIASSEMETC);
    }

  private:
    QString& campDIASSEMETC = text("FLAG_ETC");

    bool check(TfmINCALT) override {
        return campCALENDETC != "S" || oTRATAdiadaSEMANA.VERIFICAseTEMdiaINDICADO() ||
               refuse(
                   oTRATAdiadaSEMANA.KTBDIASdaSEMANA[0].marked,
                   "CÁLCULO PROPORCIONAL POR \"DIAS INDICADOS\" SEM A INFORMAÇÃO DO(S) DIA(S) DA SEMANA A SER CONSIDERADO.");
    }

    bool write(TfmINCALT mode) override {
        QString noHours;
        oTRATAdiadaSEMANA.packInto(campDIASSEMETC, noHours);
        return RegisterRecord::write(mode);
    }
};

struct TFRMCONTAETCINCALT : ServiceForm {
    TFRMCONTAETCINCALT(TmanCONTAETC& scale, TfmINCALT mode) : ServiceForm(scale, mode) {
        Panel page = body();
        page.row("Código", field(scale.campCODIGOETC));
        page.row("Nome da Escala", field(scale.campNOMEETC));
        page.row("Descrição da Escala", field(scale.campDESCRETC));
        page.row("Média de dias mensal", field(scale.campFATORETC, 2, 2));
        page.add(choice(
            scale.campCALENDETC, "Cálculo proporcional",
            {{"M", "Total de dias do período"}, {"S", "Dias indicados no período"}, {"N", "Não se aplica"}}));
        addWeekdays(page.group("Dias da Semana para cálculo proporcional"), scale.oTRATAdiadaSEMANA,
                    WithoutHours);
    }
};

void printScale(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, scales.text("CODIGOETC"), 5)
        .COLUNA(4, scales.text("NOMEETC"), 40)
        .COLUNA(8, scales.text("CALENDETC"), 1)
        .COLUNA(9, scales.number("FATORETC"), "@E 99.99")
        .COLUNA(8, scales.date("DATAINC"))
        .COLUNA(1, scales.text("QUEMINC"));
    if (!scales.isEmpty("DESCRETC")) print.LINHA(1).COLUNA(12, "Descrição: " + scales.text("DESCRETC"));
}

}  // namespace

bool isProportionalScale() {
    const QString calculation = scales.text("CALENDETC");
    return calculation == "M" || calculation == "S";
}

int chargeableDays(const QDate& first, const QDate& last) {
    const QString weekdays = scales.rawText("FLAG_ETC");  // Sunday first
    const bool markedOnesCount = scales.text("CALENDETC") != "M";
    int days = 0;
    for (QDate day = first; day <= last; day = day.addDays(1))
        days += (weekdays[day.dayOfWeek() % 7] == 'S') == markedOnesCount;
    return days;
}

const Register CONTAETC{
    .table = scales,
    .nameColumn = "NOMEETC",
    .notInformed = "CÓDIGO DA ESCALA DO SERVIÇO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA ESCALA INEXISTENTE NA TABELA DE ESCALAS DE TRABALHO: %1",
    .alreadyExists = "INCLUSÃO DE ESCALA JÁ EXISTENTE NA TABELA DE ESCALAS DE TRABALHO.",
    .right = 156,
    .form = openRegisterForm<TmanCONTAETC, TFRMCONTAETCINCALT>,
    .columns = {{"Código", "CODIGOETC", 70}, {"Nome da Escala", "NOMEETC", 350}},
    .criteria = {{"Código da Escala", "CODIGOETC"},
                 {"Cálculo proporcional [S,M,N]", "CALENDETC"},
                 {"Descrição da Escala", "DESCRETC"},
                 {"Nome da Escala", "NOMEETC"}},
    // Without its scale a service would be due in full even for the month in which it starts or ends.
    .usedBy = {{DMCONTAS.TBCONTASER,
                {"CODETCSER"},
                "SERVIÇO DO CLIENTE COM A ESCALA SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\n"
                "Cliente/Serviço: {CODCLICON} / {CODSERCON}"}},
    .deletionLog = "Escala: {CODIGOETC}",
    .listing =
        {.title = "TABELA DE ESCALAS DE TRABALHO",
         .width = 103,
         .explanation = {"   Esta função irá emitir uma listagem contendo todas as Escalas",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome, descrição, etc..."},
         .headings =
             {"Código   Nome da Escala                            Proporcional  Media mensal   Incluído em - Por",
              "------   --------------                            ------------  ------------   -----------------"},
         .record = printScale,
         .total = "Total de Escalas listadas: "},
};
