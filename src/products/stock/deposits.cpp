#include "products/stock/deposits.h"

#include "framework/codes/suite_codes.h"
#include "framework/reports/text_report.h"
#include "framework/tables/opening.h"
#include "framework/ui/messages.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/address_record.h"
#include "products/stock/positions.h"

namespace {

Table& deposits = DMESTOQUE.TBESTOQtde;

struct TmanESTOQTDE : AddressRecord {
    TmanESTOQTDE() : AddressRecord(ESTOQTDE) {}
    QString& campCODTDE = text("CODTDE");
    QString& campCODPOSTDE = text("CODPOSTDE", {.whenNew = "E"});
    QString& campTELEFOTDE = telephone("TELEFOTDE");
    QString& campFAXTDE = telephone("FAXTDE");
    QString& campESTADOTDE = text("ESTADOTDE");
    QString& campCEPTDE = cep("CEPTDE", campESTADOTDE);
    QString& campEMAILTDE = email("EMAILTDE");
    QString& campNOMETDE = text("NOMETDE", {.mandatory = "NOME DO DEPÓSITO NÃO FOI INFORMADO."});
    QString& campDESCRTDE = text("DESCRTDE");
    QString& campENDERETDE = text("ENDERETDE");
    QString& campCIDADETDE = text("CIDADETDE");
    QString& campRESPONTDE = text("RESPONTDE");
    QString& campBLOQFATTDE = text(flg01BLOQFATTDE, {.whenNew = "N"});
    QString& campCONBLOCOHTDE = text(flg02CONBLOCOHTDE, {.whenNew = "S"});

    bool checkFirst(TfmINCALT) override {
        if (campCODTDE.trimmed().isEmpty())
            return refuse(campCODTDE, "CÓDIGO DO DEPÓSITO NÃO FOI INFORMADO.");
        if (campCODTDE.trimmed().size() < 2)
            return refuse(campCODTDE, "CÓDIGO DO DEPÓSITO TEM QUE TER 2 CARACTERES. NÃO ESTÁ COMPLETO.");
        if (campCODTDE == KDEPOSITO_CENTRAL && campCODPOSTDE != "E")
            return refuse(
                campCODPOSTDE,
                "O CÓDIGO DE POSSE DO DEPÓSITO CENTRAL (01) DEVE SER PRODUTO DA EMPRESA E EM SEU PODER.");
        return true;
    }

    // What lies there is kept under its possession. Under another one nothing could take it out any more.
    bool check(TfmINCALT mode) override {
        if (isNew(mode) || !hasChanged(campCODPOSTDE)) return true;
        const OpenTables opened(ESTOQDEP.table);
        if (!opened) return false;
        const auto position = ESTOQDEP.table.newCursor();
        position->setFilter("QTDEATU <> 0 AND CODTDEDEP = " + Cursor::quoted(campCODTDE));
        return !position->first() ||
               refuse(campCODPOSTDE,
                      "O DEPÓSITO TEM PRODUTOS, E A SUA POSSE NÃO PODE SER ALTERADA.\r\n"
                      "Dê saída deles antes, ou inclua outro depósito.\r\nCódigo do Produto: " +
                          position->text("CODMATDEP"));
    }
};

struct TFRMESTOQTDEINCALT : AddressForm {
    TFRMESTOQTDEINCALT(TmanESTOQTDE& deposit, TfmINCALT mode) : AddressForm(deposit, mode) {
        setWindowTitle(isDisplay() ? "Consulta da Tabela de Depósitos de Materiais"
                                   : "Manutenção da Tabela de Depósitos dos Produtos");
        Panel general = body().tab("&Geral");
        general.row("Código do Depósito", field(deposit.campCODTDE));
        general.row("Nome do Depósito", field(deposit.campNOMETDE));
        general.row("Descrição", field(deposit.campDESCRTDE));
        general.add(choice(deposit.campCODPOSTDE, "Código de Posse",
                           {{"E", "E - Produto da Empresa e em seu Poder"},
                            {"P", "P - Produto da Empresa e em poder de Terceiros"},
                            {"T", "T - Produto de Terceiros em poder da Empresa"}},
                           nullptr, RadioGroup::Down));
        general.row("Bloqueio para Faturamento",
                    choice(deposit.campBLOQFATTDE, {}, {{"B", "Sim"}, {"N", "Não"}}, "RADBLOQFATTDE"));
        general.row("", field(deposit.campCONBLOCOHTDE, "Considera no inventário (Bloco H)",
                              "CHKCONBLOCOHTDE", "S", "N"));

        MaskedEdit& cep = masked(deposit.campCEPTDE, "!99999-999;1; ");
        LineEdit &street = field(deposit.campENDERETDE), &city = field(deposit.campCIDADETDE),
                 &state = field(deposit.campESTADOTDE);
        Panel address = body().tab("&Endereço");
        address.row("Cep", cep);
        address.row("Endereço", street);
        address.row("Município", city, "Estado", state);
        address.row("Telefone", field(deposit.campTELEFOTDE), "Fax", field(deposit.campFAXTDE));
        address.row("Responsável", field(deposit.campRESPONTDE));
        address.row("Email", field(deposit.campEMAILTDE));
        completeAddress(cep, {.street = &street, .city = &city, .state = &state});
    }
};

bool isBlocked() {
    return ABREFLAG(flg01BLOQFATTDE) == "B";
}

void printDeposit(TznPRINT& print) {
    const QString possession =
        OBR_TRCODPOSxxx(codposCODIGOZUNOtoTEXTO, deposits.text("CODPOSTDE")).toString();
    print.LINHA(1)
        .COLUNA(0, deposits.text("CODTDE"), 2)
        .COLUNA(7, deposits.text("NOMETDE"), 40)
        .COLUNA(1, possession.leftJustified(36) + " / " + (isBlocked() ? "Sim" : "Não"))
        .COLUNA(3, TRSIMNAO(ABREFLAG(flg02CONBLOCOHTDE), sdaSEM_CODIGO, trsnASSUME_SIM))
        .COLUNA(4, deposits.date("DATAINC"))
        .COLUNA(1, deposits.text("QUEMINC"), 10);
    if (!deposits.isEmpty("DESCRTDE"))
        print.LINHA(1).COLUNA(0, "     Descrição: " + deposits.text("DESCRTDE"));
}

}  // namespace

const Register ESTOQTDE{
    .table = deposits,
    .nameColumn = "NOMETDE",
    .notInformed = "CÓDIGO DO DEPÓSITO DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO DEPÓSITO INEXISTENTE NA TABELA DE DEPÓSITOS DE PRODUTOS: %1",
    .alreadyExists = "INCLUSÃO DE DEPÓSITO JÁ EXISTENTE NA TABELA DE DEPÓSITOS DE MATERIAIS.",
    .right = 121,
    .form = openRegisterForm<TmanESTOQTDE, TFRMESTOQTDEINCALT>,
    .columns = {{"Código", "CODTDE", 55}, {"Nome do Depósito", "NOMETDE", 350}, {"Posse", "CODPOSTDE", 55}},
    .criteria = {{"Código do Depósito", "CODTDE"},
                 {"Código de Posse [E, P, T]", "CODPOSTDE"},
                 {"Descrição do Depósito", "DESCRTDE"},
                 {"Nome do Depósito", "NOMETDE"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST},
    .usedBy = {{DMESTOQUE.TBESTOQdep,
                {"CODTDEDEP"},
                "PRODUTO COM O DEPÓSITO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Código do Depósito: {CODMATDEP}"}},
    .refuseDeletion = [] { return whyDepositMustStay(deposits.text("CODTDE")); },
    .deletionQuestion = "Confirma EXCLUSÃO do Depósito ? ",
    .deletionLog = "Depósito: {CODTDE}",
    .listing =
        {.title = "TABELA DE DEPÓSITOS DE PRODUTOS",
         .width = 123,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os Depósitos",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome, descrição, etc..."},
         .headings =
             {"Código   Nome do depósito                         Código de Posse  /  Bloqueio faturamento   Bloco H  Incluído em - Por",
              "------   ----------------                         ----------------------------------------   -------  -----------------"},
         .record = printDeposit,
         .total = "Total de Depósitos: "},
};

bool TDE_VERIFICAseLIBERADOparaFATURAMENTO() {
    return !isBlocked() || MENS_DBSEEK(
                               "DEPOSITO ESTÁ BLOQUEADO PARA FATURAMENTO.\r\n"
                               "NÃO PODERÁ SER LIBERADO PARA UMA NOVA COTAÇÃO DE VENDA OU PEDIDO DE VENDA.",
                               msgSEM_MENSAGEM);
}

QString possessionOfDeposit(const QString& deposit) {
    return ESTOQTDE.seek({deposit}) ? deposits.text("CODPOSTDE") : "E";
}

QString whyDepositMustStay(const QString& deposit) {
    if (deposit != KDEPOSITO_CENTRAL) return {};
    return "DEPÓSITO CENTRAL NÃO PODE SER EXCLUÍDO.\r\n"
           "O SISTEMA PRECISAR TER PELO MENOS UM CÓDIGO DE DEPÓSITO E ESTE É OBRIGATÓRIO: " +
           deposit;
}
