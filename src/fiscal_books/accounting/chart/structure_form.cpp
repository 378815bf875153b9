#include "fiscal_books/accounting/chart/balance_reset.h"
#include "fiscal_books/accounting/chart/structure_change.h"
#include "framework/codes/code_tables.h"
#include "framework/state/other_modules.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"

namespace {

Table& accounts = DMCTGERAL.TBCONTBPLA;
constexpr int kGrades = AccountLayout::KMAXIMOdeGRAUS;

class TFRMCONTBPLADEFPLANO : public Form {
  public:
    explicit TFRMCONTBPLADEFPLANO(bool hasEntries) {
        setWindowTitle("Definição do Plano de Contas");
        addGroups(body().group("Identificação dos Grupos Contábeis (1o. dígito da conta contábil)"));
        auto [left, right] = body().columns<2>();
        addGrades(left.group("Graus do Plano de Contas"), hasEntries);
        Panel digits = right.group("Quantidade de dígitos em cada grau");
        addDigits(digits);
        digits.widget().setEnabled(!hasEntries);
    }

    ChartStructure structure() const {
        ChartStructure typed;
        for (int grade = 0; grade < TXTTOTGRAUSCTB.ASINTEGER(); ++grade)
            typed.layout.digits << m_digits[grade]->ASINTEGER();
        for (const RadioGroup* group : m_groups)
            typed.groups += TznADM::ADM_TRGRUPOxxx(trgrupoNUMERICOCTBtoCODIGO, {}, group->index()).toString();
        return typed;
    }

  private:
    void addGroups(Panel page) {
        page.add(*new QLabel(
            "Os grupos possíveis são os apresentados ao lado. Serão identificados pelo 1o. dígito informado para a conta contábil."));
        for (int digit = 1; digit <= 9; ++digit) {
            auto* group = new RadioGroup(
                "", {"Ativo", "Passivo", "Receita", "Despesa", "P.L.", "Compensação", "Não tem"},
                RadioGroup::Across);
            const QString number = QString::number(digit);
            page.row("Grupo " + number, adopt(*group, qPrintable("RADGRUPO" + number)));
            group->setIndex(
                TznADM::ADM_TRGRUPOxxx(trgrupoCODIGOtoNUMERICOCTB, IDENTIFICA_GRUPOdaCONTA_CONTABIL(number))
                    .toInt());
            m_groups << group;
        }
    }

    void addGrades(Panel page, bool hasEntries) {
        const quint32 count = accounts.count();
        page.row("Graus", TXTTOTGRAUSCTB, "[ de 1 até 8 ]");
        page.row("Contas do plano:", LBLREGISTROSdoPLANO);
        page.row("Lançamentos contábeis", LBLLACTOS_CONTABEIS);
        TXTTOTGRAUSCTB.SetASINTEGER(znintCONTABIL.TBDEFGRAUSCTB.grades());
        TXTTOTGRAUSCTB.setEnabled(count == 0);
        LBLREGISTROSdoPLANO.setText(count ? "Registros no Plano: " + QString::number(count)
                                          : "Plano sem Conta definida");
        LBLLACTOS_CONTABEIS.setText(hasEntries ? "Com Lançamentos contábeis" : "Sem Lançamentos contábeis");
    }

    void addDigits(Panel page) {
        for (int grade = 0; grade < kGrades; ++grade) {
            m_digits << &adopt(*new TZNGETINTEGER(2), qPrintable("TXTDIG" + QString::number(grade + 1)));
            m_digits.last()->SetASINTEGER(znintCONTABIL.TBDEFGRAUSCTB.digits.value(grade));
        }
        page.row("1º.", *m_digits[0], "2º.", *m_digits[1], "3º.", *m_digits[2], "4º.", *m_digits[3]);
        page.row("5º.", *m_digits[4], "6º.", *m_digits[5], "7º.", *m_digits[6], "8º.", *m_digits[7]);
    }

    QString DEFPLANO_MANUT_KMENS() const {
        REGISTRA("DEFPLANO_MANUT_KMENS");
        const int grades = TXTTOTGRAUSCTB.ASINTEGER();
        if (grades < 1 || grades > kGrades)
            return "NÚMERO DE GRAUS INFORMADO FORA DO LIMITE PERMITIDO (1 a 8).";
        if (m_digits[0]->ASINTEGER() != 1) return "O GRAU 1 UTILIZA SOMENTE 1 DÍGITO. NÃO PRECISA DE MAIS.";
        if (structure().layout.width() > AccountLayout::KMAXIMOdoCODIGO)
            return "O TAMANHO DA CONTA NÃO PODE SER SUPERIOR A 20 DÍGITOS.";
        for (int grade = kGrades; grade > 1; --grade) {
            const bool hasDigits = m_digits[grade - 1]->ASINTEGER() > 0;
            const QString subject = "PARA O GRAU " + QString::number(grade);
            if (grade > grades && hasDigits)
                return subject +
                       " QUE NÃO SERÁ UTILIZADO, FOI INFORMADA A QUANTIDADE DE DÍGITOS. NÃO PRECISA.";
            if (grade <= grades && !hasDigits)
                return subject + " NÃO FOI INFORMADA A QUANTIDADE DE DÍGITOS. PRECISA INFORMAR.";
        }
        return refuseRecutting(structure().layout);
    }

    bool confirm() override {
        if (APRESENTA_KMENS(DEFPLANO_MANUT_KMENS())) return VERIFICA_ATUALIZACAOdoPLANOdeCONTAS(structure());
        if (m_digits[0]->isEnabled()) showField(*m_digits[0]);
        return false;
    }

    QList<RadioGroup*> m_groups;
    QList<TZNGETINTEGER*> m_digits;
    CONTROL(TZNGETINTEGER, TXTTOTGRAUSCTB, 1);
    CONTROL(QLabel, LBLREGISTROSdoPLANO);
    CONTROL(QLabel, LBLLACTOS_CONTABEIS);
};

bool wantsChange() {
    return SIM_NAO(
        "   Esta função irá  efetuar a alteração da estrutura do plano de contas da empresa em uso no momento, de acordo com alguns critérios previamente determinados.\r\n"
        "   Todos os procedimentos para essa alteração, bem como suas restrições estão descritos no Manual do Sistema no item referente ao Cadastro de Plano de Contas.",
        "S_Confirma Alteração da Estrutura do Plano de contas ?");
}

// Nothing when a month could not be looked at, which was shown.
std::optional<bool> monthsHaveEntries() {
    for (const QString& path : ARQUIVOSdaTABELA(DMCTGERAL.TBCONTBLXX)) {
        if (!files::fileExists(path)) continue;
        Table month(path);
        if (!ABRE_SEM_INDICE(month, OpenMode::Shared)) return {};
        if (month.first()) return true;
    }
    return false;
}

bool openAlone(Table& table, OpenMode, TmsgOPCAO option) {
    return ABRE_SEM_INDICE(table, OpenMode::Exclusive, option);
}

// Only for a chart without entries: with them, the balances are theirs.
void resetBalances() {
    Table& months = DMCTGERAL.TBCONTBCSC;
    if (!CONTABILIDADEehLOCAL() || VERIFICAseARQUIVOestaVAZIO(accounts)) return;
    if (const OpenTables opened(months, openAlone); opened)
        (void)EMP_ZERA_PLANOdeCONTAS_CONTABEIS(fnNAO_ZERA_SALDOdoINICIOdoEXERCICIO, fnZERA_SALDO_ANTERIOR);
}

}  // namespace

void CONTBPLA_DEFPLANO() {
    REGISTRA("=1=>CONTBPLA_DEFPLANO");
    constexpr int KFUNCAO_ESTRUTURAdoPLANO = 142;
    if (!TznADM::VERIFICA_INTEGRACAOcomMODULO(znCTGERAL) || !USUACESSO(KFUNCAO_ESTRUTURAdoPLANO) ||
        !wantsChange())
        return;
    const OpenTables installation(DMCTGERAL.TBCONTBINS), chart(accounts, openAlone);
    if (!installation || !chart) return;
    const std::optional<bool> hasEntries = monthsHaveEntries();
    if (!hasEntries) return;
    RELE_ESTRUTURAdoPLANO();
    TFRMCONTBPLADEFPLANO form(*hasEntries);
    const ChartStructure before = form.structure();
    if (!form.exec()) return;
    RELE_ESTRUTURAdoPLANO();
    const bool hasOtherDigits = form.structure().layout != before.layout;
    if (!*hasEntries && (hasOtherDigits || form.structure().groups != before.groups)) resetBalances();
    if (hasOtherDigits) TznOBRVCL::MENSAGEM("Mudança de estrutura concluída", somSUCESSO);
}
