// Receivables for notes that were issued without them.
#include "fiscal_files/exports/exports.h"
#include "fiscal_files/exports/note_selection.h"
#include "fiscal_files/text_files/run_report.h"
#include "framework/state/other_modules.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"

namespace {

const QStringList kExplanation = {"   Esta função irá possibilitar a gravação de compromissos no",
                                  "Contas a Receber a partir de documentos fiscais que já foram",
                                  "emitidos anteriormente por este sistema, diretamente no módulo de",
                                  "Contas a Receber (CONTAS).",
                                  "   Para esta gravação deverá ser fornecido, um intervalo de datas",
                                  "da emissão das Notas fiscais e um intervalo de No. da nota fiscal",
                                  "ou RPS emitidas. Esse intervalo de datas deverá pertencer sempre a",
                                  "um determinado mês.",
                                  "   Somente serão gravados compromissos NÃO existentes no Cadastro",
                                  "de compromissos. Os já existentes serão desprezados."};

struct TFRMAEXGRAVACONTASaRECEBER : NotesOfAccountForm {
    TFRMAEXGRAVACONTASaRECEBER()
        : NotesOfAccountForm("Gravação de Contas a Receber a partir de Notas já emitidas") {}

    bool confirm() override {
        REGISTRA("GRVCONTAS_MANUT_KMENS");
        if (!checkOneMonth("DATA DA EMISSÃO INICIAL NÃO FOI INFORMADA.")) return false;
        if (static_cast<TZNGETINTEGER&>(notes.first).ASINTEGER() == 0)
            return refuse(notes.first, "NÚMERO DA NFeM - RPS INICIAL NÃO FOI INFORMADO.");
        return SelectionForm::confirm();
    }
};

class ReceivablesRun : SkippedNotes {
  public:
    void AEX_MESMOGRAVACONTASaRECEBER();

  private:
    bool takes(const Table& order);
    bool makesAgain(const TmanFATURPED& note);
    void GRAVA_COMPROMISSOSdoPEDIDO(const TmanFATURPED& order);
    void IMPRIME_TOTAISdoPROCESSAMENTO();

    TznPRINT oPRINT;
    TFRMAEXGRAVACONTASaRECEBER m_form;
    int KPEDPESQUISADOS = 0, KPEDCONSIDERADOS = 0, KRECTOGRAVADOS = 0, KRECTOJAEXISTENTES = 0;
    int KSEMFATURAMENTO = 0;
    std::optional<bool> m_makesAgain;
};

// Nobody owes anything for a note by which goods have come in, or were only lent; marked as below, it would
// count as billed.
bool isNoBilling(const Table& order) {
    return ABREFLAG(order, flg07TIPONFPED) == "E" || order.text("MATBASFATP") == "N";
}

bool ReceivablesRun::takes(const Table& order) {
    if (!OrderStage::of(order).isIssuedNote()) return skip(KNAOEMITIDOS);
    if (!m_form.period.contains(order.date("DATCONTPED"))) return skip(KFORAdoPERIODO);
    if (!m_form.notes.contains(order.integer("NUMNFPED"))) return skip(KNFENAOSEL);
    if (!m_form.takesAccountOf(order)) return skip(KCONTACORRENTE);
    if (isNoBilling(order)) return skip(KSEMFATURAMENTO);
    return CONTACLI.DBSEEK(order.text("CODCLIPED")) || skip(KSEMCLIENTE);
}

// What receivables charge with another title would be owed twice. Only the user knows.
bool ReceivablesRun::makesAgain(const TmanFATURPED& note) {
    const QStringList vanished = vanishedTitlesOf(note);
    if (vanished.isEmpty()) return true;
    if (!m_makesAgain)
        m_makesAgain = SIM_NAO(
            "HÁ NOTAS CUJOS COMPROMISSOS JÁ FORAM GRAVADOS E NÃO ESTÃO MAIS NO CONTAS A RECEBER.\r\n"
            "Se foram juntados com outros, ou renegociados, o cliente os deveria duas vezes.\r\nA primeira: " +
                QString("%1 - Referência: ").arg(note.campNUMNFPED) + vanished.join(", "),
            "N_Grava-os novamente ?");
    return *m_makesAgain;
}

void ReceivablesRun::GRAVA_COMPROMISSOSdoPEDIDO(const TmanFATURPED& order) {
    REGISTRA("GRAVA_COMPROMISSOSdoPEDIDO");
    if (!makesAgain(order)) {
        ++KPEDCONSIDERADOS;
        KRECTOJAEXISTENTES += int(order.KTBFATURA.size());
        return;
    }
    TmanFATURPED note = order;
    note.campMATBASFATP = "+";
    AddedReceivables added;
    const bool isWritten = allOrNothing([&] {
        return lockUnchanged(order) && lockCustomersAndProducts({note.campCODCLIPED}, {}) &&
               addMissingReceivables(note, added) && writeOrderColumns(note, {"MATBASFATP"});
    });
    if (!isWritten) {
        oPRINT.LINHA(1).COLUNA(0, QString("COMPROMISSOS NÃO GRAVADOS - Pedido: %1 - Nota: %2")
                                      .arg(order.campNUMEROPED)
                                      .arg(order.campNUMNFPED));
        return;
    }
    ++KPEDCONSIDERADOS;
    KRECTOGRAVADOS += added.written;
    KRECTOJAEXISTENTES += added.existing;
}

void ReceivablesRun::IMPRIME_TOTAISdoPROCESSAMENTO() {
    REGISTRA("IMPRIME_TOTAISdoPROCESSAMENTO");
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    printClosingLines(
        oPRINT,
        lines(KPEDPESQUISADOS, KPEDPESQUISADOS - KPEDCONSIDERADOS, "   - NFeM/NFeS Não selecionados.....: ")
            << counted("   - CFOP que não é de Faturamento..: ", KSEMFATURAMENTO));
    printClosingLines(oPRINT, {counted("Total de Pedidos Considerados.......: ", KPEDCONSIDERADOS), "",
                               counted("   - Total de Compromissos Gravados.: ", KRECTOGRAVADOS),
                               counted("   - Compromissos Já existentes.....: ", KRECTOJAEXISTENTES) +
                                   " [foram desprezados na gravação]"});
}

void ReceivablesRun::AEX_MESMOGRAVACONTASaRECEBER() {
    REGISTRA("AEX_MESMOGRAVACONTASaRECEBER");
    const Printout printout{.title = "GRAVAÇÃO DE CONTAS A RECEBER PARA O MÓDULO FINANCEIRO",
                            .width = 130,
                            .explanation = kExplanation};
    oPRINT.run(printout, [this] {
        if (!m_form.exec()) return false;
        Table& orders = DMFATURA.TBFATURPED;
        oPRINT.IMPINICIALIZA(int(orders.recordCount()), "Aguarde. Gravando o contas a receber...");
        oPRINT.TITESQ_HORA();
        m_form.period.addTo(oPRINT);
        m_form.notes.addTo(oPRINT);
        oPRINT.TITESQ_MONTA_GERAL("Conta", m_form.account.text());
        for (bool found = orders.first(); found && !oPRINT.INTERROMPE_EMISSAO(); found = orders.next()) {
            ++KPEDPESQUISADOS;
            if (!takes(orders)) continue;
            const Position position(orders);
            GRAVA_COMPROMISSOSdoPEDIDO(loadCurrentOrder(orders));
        }
        IMPRIME_TOTAISdoPROCESSAMENTO();
        return true;
    });
}

}  // namespace

void AEX_GRAVACONTASaRECEBER() {
    REGISTRA("=1=>AEX_GRAVACONTASaRECEBER");
    if (!USUACESSO(KFUNCAO_GRAVACAOdeARQUIVOS) || !TznADM::VERIFICA_INTEGRACAOcomMODULO(znCONTAS)) return;
    const OpenTables tables(tablesOfOrderChanges());
    if (tables) ReceivablesRun().AEX_MESMOGRAVACONTASaRECEBER();
}
