#include "billing_tables/labels/label_printer.h"
#include "finance/registers/apportionment_codes.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/ui/messages.h"
#include "parties/customers.h"
#include "parties/suppliers.h"
#include "platform/files/ansi_text.h"
#include "utilities/listings/customer_marking.h"
#include "utilities/listings/listings.h"
#include "utilities/listings/selections.h"

namespace {

// The form comes again after each selection, until the user leaves it; all labels go into one report.
class LabelForm : public SelectionForm {
  public:
    LabelForm(const QString& parties, Table& listed)
        : SelectionForm("Emissão de Etiquetas para " + parties), table(listed) {
        TXTNUMETI.SetASINTEGER(1);
    }

    void run() {
        const OpenTables tables(
            Tables{&DMARQUIVOS.TBARQINS, &DMMALA.TBMALAETI, &DMCONTAS.TBCONTAEND, &table});
        if (!tables) return;
        const Printout printout{
            .title = windowTitle().toUpper(), .explanation = explanation(), .header = opccabecSEM_CABECALHO};
        labels.oPRINT.run(printout, [this] {
            if (!labels.ETI_MONTACOMBOBOX(CMBNOMEETI)) return false;
            for (bool goesOn = true; goesOn && !labels.oPRINT.wasStopped() && exec() == Accepted;) {
                labels.POSICIONA_ETIQUETA(CMBNOMEETI.currentText());
                goesOn = printSelection();
                labels.oPRINT.IMPINICIALIZA(-1);  // the form takes no input beside a progress bar
            }
            labels.ETI_ENCERRA();
            finish();
            return true;
        });
    }

  protected:
    virtual QStringList explanation() const = 0;
    virtual bool printSelection() = 0;  // false: it was the last one
    virtual void finish() {}

    bool checkSelection() override {
        return TXTNUMETI.ASINTEGER() > 0 || refuse(TXTNUMETI, "No. DE ETIQUETAS NÃO FOI INFORMADO.");
    }

    RadioGroup& addressChoice() {
        return choice("RADQUALEND", "Endereço", {"de Cobrança", "de Entrega", "Outro endereço", "Principal"});
    }

    // All records of the table; false when the user has stopped it.
    bool forEachRecord(const QString& waitMessage, const std::function<void()>& use) {
        labels.oPRINT.IMPINICIALIZA(int(table.recordCount()), waitMessage);
        for (bool found = table.first(); found; found = table.next()) {
            if (labels.oPRINT.INTERROMPE_EMISSAO()) return false;
            use();
        }
        return true;
    }

    // Whether there is one at least: the user may leave envelopes out.
    bool printCopies(const LabelAddress& address) {
        const int before = labels.labelsAdded();
        for (int copy = 0; copy < TXTNUMETI.ASINTEGER(); ++copy)
            if (!labels.ETI_EMITE(address)) break;
        return labels.labelsAdded() > before;
    }

    void startAnew(RangeField& codes) {
        codes.first.clear();
        codes.last.clear();
        TXTNUMETI.SetASINTEGER(1);
    }

    Table& table;
    TemiETIQUETAS labels;
    ChoiceBox& CMBNOMEETI = single("CMBNOMEETI", "Etiqueta utilizada", *new ChoiceBox);
    TZNGETINTEGER& TXTNUMETI = single("TXTNUMETI", "No. Etiquetas", *new TZNGETINTEGER(3));
};

struct TFRMCONTACLIETIQUETAS : LabelForm {
    TFRMCONTACLIETIQUETAS() : LabelForm("Clientes", CONTACLI.table) {
        TXTNUMETI.setToolTip("[repete para o mesmo cliente]");
        CONTATCC.offerIn(*this, apportionment.first);
        CONTATCC.offerIn(*this, apportionment.last);
        actions(BTNMARCARoCLIENTE);
        connect(&BTNMARCARoCLIENTE, &QPushButton::clicked, this, CONTACLI_MARCAR);
    }

    enum Marks { Normal, Marked, IssuedAgain };
    TextRange& salesmen = codes(
        {"CODVENCLI", "Código do Vendedor", "CÓDIGO DO VENDEDOR INICIAL MAIOR QUE CÓDIGO FINAL."}, FATURVEN);
    ApportionmentRange& apportionment = addRange<ApportionmentRange>(
        {"CODTCCCLI", "Código da Apropriação", kApportionmentsReversed},
        *new TznGETCODIGO(maskOf(tpediApropriacao)), *new TznGETCODIGO(maskOf(tpediApropriacao)));
    TextRange& customers = codes(
        {"CODIGOCLI", "Código do Cliente", "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CÓDIGO FINAL."}, CONTACLI);
    RadioGroup& RADSELECAOdosMARCADOS =
        choice("RADSELECAOdosMARCADOS", "Seleção cliente", {"Normal", "Marcados", "Reemissão"});
    RadioGroup& RADSITUATICLI = choice("RADSITUATICLI", "Situação do Cliente", kSituations);
    RadioGroup& RADBLOQFATCLI =
        choice("RADBLOQFATCLI", "Bloqueio para faturamento ?", kBlockings, kAnyBlocking);
    RadioGroup& RADPERCONCLI = choice("RADPERCONCLI", "Cobrança por Contrato", kContracts);
    RadioGroup& RADQUALEND = addressChoice();
    RadioGroup& RADLISTACODIGO =
        choice("RADLISTACODIGO", "Lista Código cliente", {"Sem código", "Com código"});
    RadioGroup& RADSEGLINETI = choice("RADSEGLINETI", "2a. Linha",
                                      {"Nome do Contato", "Telefone empresa", "Grupo do cliente",
                                       "Observação do cliente", "Nenhuma informação"});
    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão",
               {"Código do cliente", "CNPJ do cliente", "Alfabética da Razão Social"});
    CONTROL(Button, BTNMARCARoCLIENTE, "Marcar / Desmarcar clientes");

    QStringList explanation() const override {
        return {"   Esta função irá permitir a emissão de etiquetas para endereçamento",
                "com os dados existentes atualmente no Cadastro de Clientes. Poderá",
                "ser escolhido o tipo de etiqueta a ser utilizado, bem como o endereço",
                "do cliente (principal, de cobrança, de entrega, etc...).",
                "   Poderá ainda haver seleção pelo código do vendedor cadastrado para",
                "cada cliente, se o mesmo tem contrato de manutenção ou não, poderá",
                "ser informado um intervalo de códigos de clientes para seleção ou",
                "emitir etiquetas marcadas pela emissão de Notas fiscais."};
    }

    bool isSelected() const {
        return salesmen.contains(table.text("CODVENCLI")) && customers.contains(table.text("CODIGOCLI")) &&
               apportionment.contains(table.text("CODTCCCLI")) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATICLI.index(), table.text("SITUATICLI")) &&
               SELECIONA_MARCADOSouDESMARCADOS(RADSELECAOdosMARCADOS.index(), ABREFLAG(flg09MARCADOCLI)) &&
               OBR_SELECIONA_ITEM_BLOQUEADO(RADBLOQFATCLI.index(), ABREFLAG(flg03BLOQFATCLI)) &&
               SELECIONA_COBRANCAporCONTRATO(RADPERCONCLI.index(), ABREFLAG(flg06PERCONCLI));
    }

    bool printSelection() override {
        static constexpr const char* kSortedBy[] = {"CODIGOCLI", "CGCCLI", "RAZSOCCLI"};
        struct Row {
            QByteArray key;
            QString code;
            LabelAddress address;
        };
        labels.ISLISTACODIGO = RADLISTACODIGO.index() == 1;
        labels.SEGLINETI = TemiETIQUETAS::SecondLine(RADSEGLINETI.index());
        std::vector<Row> rows;
        const bool isComplete =
            forEachRecord("Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(table) + "...", [&] {
                if (!isSelected()) return;
                rows.push_back({files::toAnsi(table.rawText(kSortedBy[RADORDEMEMISSAO.index()])),
                                table.text("CODIGOCLI"),
                                labels.CLIFOR_PREPERA_CAMPOS(endCOBRANCA + RADQUALEND.index(), table)});
            });
        if (!isComplete) return true;
        if (rows.empty()) {
            APRESENTA_KMENS("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.");
            return true;
        }

        std::ranges::stable_sort(rows, {}, &Row::key);  // equal ones stay in the order of their codes
        labels.oPRINT.IMPINICIALIZA(int(rows.size()), "Aguarde. Emitindo as etiquetas solicitadas...");
        for (const Row& row : rows) {
            if (labels.oPRINT.INTERROMPE_EMISSAO()) break;
            if (printCopies(row.address) && RADSELECAOdosMARCADOS.index() == Marked)
                labels.oPRINT.issue([code = row.code] { CLIENTE_MARCARouDESMARCAR(code, "E"); });
        }
        return RADSELECAOdosMARCADOS.index() == Normal;
    }
};

struct TFRMCONTAFORETIQUETAS : LabelForm {
    TFRMCONTAFORETIQUETAS() : LabelForm("Fornecedores", CONTAFOR.table) {
        TXTNUMETI.setToolTip("[repete para o mesmo fornecedor]");
    }

    TextRange& suppliers = codes(
        {"CODIGOFOR", "Código do Fornecedor", "CÓDIGO DO FORNECEDOR INICIAL MAIOR QUE FINAL."}, CONTAFOR);
    RadioGroup& RADQUALEND = addressChoice();
    RadioGroup& RADLISTACODIGO =
        choice("RADLISTACODIGO", "Lista Código fornecedor", {"Sem código", "Com código"});
    RadioGroup& RADSITUATIFOR = choice("RADSITUATIFOR", "Situação do fornecedor", kSituations);
    RadioGroup& RADBLOQPAGFOR =
        choice("RADBLOQPAGFOR", "Bloqueio para pagamento ?", kBlockings, kAnyBlocking);

    int found = 0;  // by the last selection

    QStringList explanation() const override {
        return {"   Esta função irá permitir a emissão de etiquetas para endereçamento",
                "com os dados existentes atualmente no Cadastro de Fornecedores.",
                " Poderá ser escolhido o tipo de etiqueta a ser utilizado, bem como",
                "o endereço (principal, de cobrança, de entrega, etc...).",
                "   Poderá ainda haver seleção de fornecedores que deverão ser",
                "listados por um intervalo de códigos, para escolha dos mesmos."};
    }

    bool printSelection() override {
        labels.ISLISTACODIGO = RADLISTACODIGO.index() == 1;
        found = 0;
        forEachRecord("Aguarde. Emitindo as etiquetas...", [this] {
            if (!suppliers.contains(table.text("CODIGOFOR")) ||
                !TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATIFOR.index(), table.text("SITUATIFOR")) ||
                !OBR_SELECIONA_ITEM_BLOQUEADO(RADBLOQPAGFOR.index(), ABREFLAG(flg13BLOQPAGFOR)))
                return;
            printCopies(labels.CLIFOR_PREPERA_CAMPOS(endCOBRANCA + RADQUALEND.index(), table));
            ++found;
        });
        startAnew(suppliers);
        return true;
    }

    void finish() override {
        if (found == 0) APRESENTA_KMENS("ETIQUETA NÃO DISPONÍVEL NA CONDIÇÃO SOLICITADA.");
    }
};

struct TFRMFATURVENETIQUETAS : LabelForm {
    TFRMFATURVENETIQUETAS() : LabelForm("Colaboradores", FATURVEN.table) {}

    TextRange& collaborators = codes(
        {"CODIGOVEN", "Código do Colaborador", "CÓDIGO DO COLABORADOR INICIAL MAIOR QUE FINAL."}, FATURVEN);

    QStringList explanation() const override {
        return {"   Esta função irá permitir a emissão de etiquetas para endereçamento",
                "com os dados existentes atualmente no Cadastro de Colaboradores.",
                "Poderá ser escolhido o tipo de etiqueta a ser utilizado, bem",
                "como a quantidade delas para cada colaborador.",
                "   Poderá ainda haver seleção de colaboradores que deverão ser listados,",
                "por um intervalo de códigos, para escolha dos mesmos.",
                QString("Total de Colaboradores: %1").arg(table.count())};
    }

    bool printSelection() override {
        forEachRecord("Aguarde. Emitindo as etiquetas...", [this] {
            if (!collaborators.contains(table.text("CODIGOVEN"))) return;
            printCopies({.ETI_1aL_CARGO = table.text("CODCARVEN"),
                         .ETI_2aL_VARIOS = table.text("NOMEVEN"),
                         .ETI_3aL_ENDERECO = table.text("ENDEREVEN"),
                         .ETI_4aL_CEP = table.text("CEPVEN"),
                         .ETI_4aL_CIDADE = table.text("CIDADEVEN"),
                         .ETI_4aL_ESTADO = table.text("ESTADOVEN")});
        });
        startAnew(collaborators);
        return true;
    }
};

}  // namespace

void CONTACLI_ETIQUETAS() {
    REGISTRA("=1=>CONTACLI_ETIQUETAS");
    if (USUACESSO(4)) TFRMCONTACLIETIQUETAS().run();
}

void CONTAFOR_ETIQUETAS() {
    REGISTRA("=1=>CONTAFOR_ETIQUETAS");
    if (USUACESSO(3)) TFRMCONTAFORETIQUETAS().run();
}

void FATURVEN_ETIQUETAS() {
    REGISTRA("=1=>FATURVEN_ETIQUETAS");
    TFRMFATURVENETIQUETAS().run();
}
