#include "parties/collaborators.h"

#include "billing_tables/job_positions.h"
#include "billing_tables/orders_without_note.h"
#include "framework/net/mail_settings.h"
#include "framework/net/web_database.h"
#include "framework/reports/text_report.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/address_record.h"

namespace {

Table& collaborators = DMFATURA.TBFATURVEN;

enum class TflgFLAGVEN {
    flg01RECEMAIVEN = flagAt(1),   // gets an e-mail when the situation of a purchase request changes
    flg02ELSEINHAVEN = flagAt(2),  // his password of the site is to be reset
};
using enum TflgFLAGVEN;
inline FlagColumn columnOfFlags(TflgFLAGVEN) {
    return {DMFATURA.TBFATURVEN, "FLAG_VEN"};
}

bool isAdmitted(const QString& access) {
    return access == "T" || access == "E";
}

bool isPending() {
    return collaborators.text("PENDEQUVEN") == "S";
}

[[nodiscard]] bool setPending(bool pending) {
    return writeColumn(collaborators, "PENDEQUVEN", pending ? "S" : "N");
}

struct TmanFATURVEN : AddressRecord {
    TmanFATURVEN() : AddressRecord(FATURVEN) {}
    QString& CODIGOVEN = text("CODIGOVEN");
    QString& NOMEVEN = text("NOMEVEN", {.mandatory = "NOME DO COLABORADOR NÃO FOI INFORMADO."});
    QString& EMAILVEN = text(
        "EMAILVEN", {.valid = [this](const QString& text) { return isEmailValid(text); }, .isNeeded = true});
    QString& ENDEREVEN = text("ENDEREVEN", {.mandatory = "ENDEREÇO DO COLABORADOR NÃO FOI INFORMADO."});
    QString& NUMENDVEN =
        text("NUMENDVEN",
             {.mandatory = "NÚMERO DO IMÓVEL DO ENDEREÇO NÃO FOI INFORMADO. SE NÃO TIVER INFORME \"S/N\""});
    QString& COMPENDVEN = text("COMPENDVEN");
    QString& BAIRROVEN = text("BAIRROVEN");
    QString& ESTADOVEN = text("ESTADOVEN");
    QString& CEPVEN = cep("CEPVEN", ESTADOVEN);
    QString& CIDADEVEN = city("CIDADEVEN", ESTADOVEN, tpinfOPCIONAL);
    QString& CGCVEN = cnpjOrCpf("CGCVEN");
    QString& INSCRVEN = stateRegistration("INSCRVEN", ESTADOVEN);
    QString& RGVEN = text("RGVEN");
    QString& TELEFOVEN = text("TELEFOVEN");
    QString& FAXVEN = text("FAX_VEN");
    QString& CODCARVEN = code("CODCARVEN", FATURCAR);
    QString& OBSCARVEN = text("OBSCARVEN");
    double& COMISVEN = number("COMISVEN");
    double& PERIRVEN = number("PERIRVEN");  // 99.99: he pays none
    QString& AUTOWEBVEN = text("AUTOWEBVEN", {.whenNew = "N"});
    bool& ISRECEMAIVEN = yesNo(flg01RECEMAIVEN, {.whenNew = true});
    bool& ISELSENHAVEN = yesNo(flg02ELSEINHAVEN);

    // What the site has not heard of yet is sent again with every writing, until it has arrived.
    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) override {
        if (!AddressRecord::MANUT_KMENS(mode, option)) return false;
        if (isPending() && EQUALIZACAOdosCOLABORADORESnaWEB(fmALTERACAO)) (void)setPending(false);
        if (!isNew(mode) && hasChanged(COMISVEN))
            tellOfWaitingOrders(DMFATURA.TBFATURVEN, "OUTRA COMISSÃO. SE ELA ESTAVA ERRADA, ALTERE-OS",
                                [this](const Cursor& order, const QString&) {
                                    return order.text("CODVENPED") == CODIGOVEN &&
                                           order.number("COMIVENPED") != COMISVEN;
                                });
        return true;
    }

  private:
    bool isEmailValid(const QString& address) const {
        if (!ISRECEMAIVEN || !address.trimmed().isEmpty()) return VALIDA_CAMPOdeEMAIL(address, tpinfOPCIONAL);
        return MENS_DBSEEK("SOLICITADO PARA RECEBER MUDANCA DE SITUAÇÃO POREM O E-MAIL NÃO FOI INFORMADO.",
                           msgSEM_MENSAGEM);
    }

    // Who was never admitted to the site is unknown there.
    bool writeRelated(TfmINCALT mode) override {
        const bool concernsSite =
            isAdmitted(AUTOWEBVEN) ? hasChanged(AUTOWEBVEN) || hasChanged(NOMEVEN) || hasChanged(ISELSENHAVEN)
                                   : !isNew(mode) && hasChanged(AUTOWEBVEN);
        return !concernsSite || setPending(true);
    }
};

class TFRMFATURVENINCALT : public AddressForm {
  public:
    TFRMFATURVENINCALT(TmanFATURVEN& person, TfmINCALT mode) : AddressForm(person, mode) {
        MaskedEdit& cep = masked(person.CEPVEN, "!99999-999;1; ");
        LineEdit &district = field(person.BAIRROVEN), &street = field(person.ENDEREVEN),
                 &city = field(person.CIDADEVEN), &state = field(person.ESTADOVEN),
                 &email = field(person.EMAILVEN);
        QCheckBox& getsMails =
            field(person.ISRECEMAIVEN, "Deverá receber e-mail sobre mudança de  situação da Solicitação ?",
                  "CHKRECEMAIVEN");
        Panel page = body();
        page.row("Código", field(person.CODIGOVEN), "Nome", field(person.NOMEVEN));
        page.row("Cep", cep, "Bairro", district);
        page.row("Telefone", field(person.TELEFOVEN), "Fax", field(person.FAXVEN, "TXTFAXVEN"));
        page.row("Logradouro", street);
        page.row("Número", field(person.NUMENDVEN), "Complemento", field(person.COMPENDVEN));
        page.row("Município", city, "Estado", state);
        page.row("E-mail", email);
        page.row("C.N.P.J./C.P.F.", field(person.CGCVEN), "Inscrição Estadual", field(person.INSCRVEN),
                 "R.G.", field(person.RGVEN));
        page.row("Cargo", field(person.CODCARVEN), nameOf(person.CODCARVEN));
        page.row("Observação sobre o Cargo", field(person.OBSCARVEN));
        page.row(choice(person.AUTOWEBVEN, "Autorização para Web",
                        {{"N", "Não autorizado"},
                         {"T", "Visualiza todas solicitações"},
                         {"E", "Visualiza somente as suas"}}));
        page.row("% de Comissão", field(person.COMISVEN), "% de IRRF", field(person.PERIRVEN));
        page.row(getsMails);
        page.row(field(person.ISELSENHAVEN, "Elimina a Senha de acesso ao  Site de Solicitações de compras ?",
                       "CHKELSENHAVEN"));
        completeAddress(cep, {&street, &district, &city, &state});
        if (isDisplay()) {
            const QString pending = "Pendente de equalização do Cadastro de Colaboradores da Web ?  ";
            page.row(adopt(*new QLabel(pending + (isPending() ? "Sim" : "Não")), "LBLPENDEQUVEN"));
            return;
        }
        state.setEnabled(false);  // the municipality tells it
        setMandatory(email, person.ISRECEMAIVEN);
        connect(&getsMails, &QCheckBox::toggled, this, [&email](bool on) { setMandatory(email, on); });
    }
};

// His access to the site ends before he is deleted here; nobody could withdraw it afterwards.
bool deleteOnSite() {
    const bool mayHaveAccess = isPending() || isAdmitted(collaborators.text("AUTOWEBVEN"));
    if (!mayHaveAccess && collaborators.isEmpty("PENDEQUVEN")) return true;  // the site never heard of him
    if (mayHaveAccess && !setPending(true))
        return false;  // should he stay after all, the site has to be brought up to date
    return EQUALIZACAOdosCOLABORADORESnaWEB(fmEXCLUSAO) || !mayHaveAccess ||
           SIM_NAO(
               "O ACESSO DO COLABORADOR AO SITE DE SOLICITAÇÕES DE COMPRAS NÃO PÔDE SER ELIMINADO E PODERÁ CONTINUAR VÁLIDO.",
               "N_Exclui o Colaborador mesmo assim ?");
}

Register::Use use(Table& table, const char* column, const char* who, const char* record) {
    return {table,
            {column},
            QString(who) +
                " COM O CÓDIGO DO COLABORADOR SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n" +
                record};
}

void printCollaborator(TznPRINT& print) {
    const auto text = [](const char* column) { return collaborators.text(column); };
    print.LINHA(2)
        .COLUNA(0, text("CODIGOVEN"), 11)
        .COLUNA(2, text("NOMEVEN"), 40)
        .COLUNA(1, text("CODCARVEN"), 10)
        .COLUNA(2, text("OBSCARVEN"), 40)
        .COLUNA(1, collaborators.number("COMISVEN"), "@E 99.99")
        .COLUNA(2, collaborators.number("PERIRVEN"), "@E 99.99")
        .COLUNA(1, collaborators.date("DATAINC"));
    print.LINHA(1).COLUNA(
        0, "Endereço: " + QStringList{text("ENDEREVEN"), text("NUMENDVEN"), text("COMPENDVEN"),
                                      text("BAIRROVEN"), text("CIDADEVEN"), text("ESTADOVEN"), text("CEPVEN")}
                              .join(" / "));
    if (!(text("TELEFOVEN") + text("FAX_VEN") + text("EMAILVEN")).isEmpty())
        print.LINHA(1).COLUNA(0, "Telefone: " + text("TELEFOVEN") + " / Fax: " + text("FAX_VEN") +
                                     " / E-mail: " + text("EMAILVEN"));
}

}  // namespace

bool EQUALIZACAOdosCOLABORADORESnaWEB(TfmINCALT mode) {
    REGISTRA("EQUALIZACAOdosCOLABORADORESnaWEB");
    const QString code = collaborators.text("CODIGOVEN"), name = collaborators.text("NOMEVEN"),
                  access = collaborators.text("AUTOWEBVEN");
    TMySqlCONEXAO web;
    if (!web.MYSQL_INICIALIZA_CONEXAO(znGERAL.KTAGdeCOMPRAaserUTILIZADA)) return false;
    if (mode == fmEXCLUSAO)
        return web.MYSQL_EXECSQL("DELETE FROM T02USUARIOS WHERE T02CODIGOdoUSUARIO = ?", {code});

    const QString firstPassword = LEITURA_PARAMETRO("SOLICITACOES", "SENHAINICIAL");
    if (!web.MYSQL_ACTIVE("SELECT T02CODIGOdoUSUARIO FROM T02USUARIOS WHERE T02CODIGOdoUSUARIO = ?", {code}))
        return false;
    if (web.MYSQLQUERY.isEmpty())
        return web.MYSQL_EXECSQL(
            "INSERT INTO T02USUARIOS (T02CODIGOdoUSUARIO, T02AUTORIZACAO, T02NOMEdoUSUARIO, "
            "T02SENHAdoUSUARIO) "
            "VALUES (?, ?, ?, ?)",
            {code, access, name, firstPassword});
    if (ABREFLAG(flg02ELSEINHAVEN) != "S")
        return web.MYSQL_EXECSQL(
            "UPDATE T02USUARIOS SET T02AUTORIZACAO = ?, T02NOMEdoUSUARIO = ? WHERE T02CODIGOdoUSUARIO = ?",
            {access, name, code});
    return web.MYSQL_EXECSQL(
               "UPDATE T02USUARIOS SET T02AUTORIZACAO = ?, T02NOMEdoUSUARIO = ?, T02SENHAdoUSUARIO = ? "
               "WHERE T02CODIGOdoUSUARIO = ?",
               {access, name, firstPassword, code}) &&
           GRAVAFLAG(flg02ELSEINHAVEN, "N");
}

const Register FATURVEN{
    .table = collaborators,
    .nameColumn = "NOMEVEN",
    .notInformed = "CÓDIGO DO COLABORADOR NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO COLABORADOR INEXISTENTE NO CADASTRO DE COLABORADORES: %1",
    .alreadyExists = "INCLUSÃO DE COLABORADOR JÁ EXISTENTE NO CADASTRO: %1",
    .right = 17,
    .form = openRegisterForm<TmanFATURVEN, TFRMFATURVENINCALT>,
    .columns = {{"Código", "CODIGOVEN", 100}, {"Nome", "NOMEVEN", 350}},
    .criteria = {{"Código", "CODIGOVEN"},
                 {"Código do Cargo", "CODCARVEN"},
                 {"Comissão (%)", "COMISVEN", csNUMERO},
                 {"Estado", "ESTADOVEN"},
                 {"Logradouro", "ENDEREVEN"},
                 {"Município", "CIDADEVEN"},
                 {"Nome", "NOMEVEN"},
                 {"Número do imóvel", "NUMENDVEN"},
                 {"Observação sobre o Cargo", "OBSCARVEN"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST},
    .usedBy = {use(DMCONTAS.TBCONTACLI, "CODVENCLI", "CADASTRO DE CLIENTES", "Cliente: {CODIGOCLI}"),
               use(DMCONTAS.TBCONTACOM, "CODVENCOM", "CADASTRO DE COMPROMISSOS",
                   "Compromisso: {CLIFORCOM}/{REFECOM}"),
               use(DMCONTAS.TBCONTAARE, "CODVENARE", "TABELA DE ÁREAS DE ATUAÇÃO", "Área: {CODIGOARE}"),
               use(DMESTOQUE.TBESTOQctc, "CODVENCTC", "CADASTRO DE COTAÇÕES DE COMPRAS",
                   "No. da Cotação: {NUMEROCTC}"),
               use(DMESTOQUE.TBESTOQpdc, "CODVENPDC", "CADASTRO DE PEDIDOS DE COMPRAS",
                   "No. da Pedido: {NUMEROPDC}"),
               use(DMFATURA.TBFATURCTV, "CODVENCTV", "CADASTRO DE COTAÇÕES DE VENDAS",
                   "No. da cotação: {NUMCOTCTV}"),
               use(DMFATURA.TBFATURors, "CODTECSER", "CADASTRO DE ORDENS DE SERVIÇOS",
                   "No. da O.S.: {NUMORDSER}"),
               use(DMFATURA.TBFATURPED, "CODVENPED", "CADASTRO DE PEDIDOS DE VENDAS",
                   "Número do Pedido: {NUMEROPED}")},
    .deletionQuestion = "Confirma EXCLUSÃO do Colaborador ? ",
    .deletionLog = "Colaborador: {CODIGOVEN}",
    .beforeDeleting = deleteOnSite,
    .listing =
        {.title = "CADASTRO DE COLABORADORES",
         .width = 130,
         .explanation = {"   Esta função irá efetuar uma listagem dos colaboradores cadastrados",
                         "até o presente momento. ",
                         "   O relatório poderá também ser emitido em ordem de código do",
                         "colaborador e ou em ordem alfabética do seu nome, conforme opções a",
                         "serem informadas em seguida."},
         .headings =
             {QString(107, ' ') + "% de   % de   Data da",
              "Código       Nome                                     Cargo       Observacao sobre o cargo                 Comis.  IRF    Inclusão",
              "------       ----                                     -----       ------------------------                 ------  -----  --------"},
         .whose = "do Colaborador",
         .record = printCollaborator,
         .totalColumn = 39,
         .total = "Total de Colaboradores listados: "},
};
