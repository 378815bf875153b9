#include "parties/administrators.h"

#include "framework/reports/text_report.h"
#include "parties/addresses/address_form.h"
#include "parties/addresses/address_record.h"

namespace {

Table& administrators = DMCONTAS.TBCONTAADM;

struct TmanCONTAADM : AddressRecord {
    TmanCONTAADM() : AddressRecord(CONTAADM) {}
    QString& campCODIGOADM = text("CODIGOADM");
    QString& campNOMEADM = text("NOMEADM", {.mandatory = "NOME DA ADMINISTRADORA NÃO FOI INFORMADO."});
    QString& campTELEFOADM = telephone("TELEFOADM");
    QString& campFAXADM = telephone("FAXADM");
    QString& campEMAILADM = email("EMAILADM");
    QString& campESTADOADM = text("ESTADOADM");
    QString& campCEPADM = cep("CEPADM", campESTADOADM);
    QString& campCIDADEADM = city("CIDADEADM", campESTADOADM, tpinfOBRIGATORIO);
    QString& campENDEREADM =
        text("ENDEREADM", {.mandatory = "ENDEREÇO DA ADIMINSTRADORA NÃO FOI INFORMADO."});
    QString& campBAIRROADM = text("BAIRROADM");
    QString& campCGCADM = cnpjOrCpf("CGCADM");
    QString& campINSCRADM = stateRegistration("INSCRADM", campESTADOADM);
    QString& campCONTATOADM = text("CONTATOADM");
    QString& campOBSADM = text("OBSADM");
};

struct TFRMCONTAADMINCALT : AddressForm {
    TFRMCONTAADMINCALT(TmanCONTAADM& company, TfmINCALT mode) : AddressForm(company, mode) {
        MaskedEdit& cep = masked(company.campCEPADM, "!99999-999;1; ");
        LineEdit &street = field(company.campENDEREADM), &district = field(company.campBAIRROADM),
                 &city = field(company.campCIDADEADM), &state = field(company.campESTADOADM);
        Panel page = body();
        page.row("Código", field(company.campCODIGOADM));
        page.row("Nome", field(company.campNOMEADM));
        page.row("Cep", cep, "Bairro", district);
        page.row("Endereço", street);
        page.row("Município", city, "Estado", state);
        page.row("Telefone", field(company.campTELEFOADM), "Fax", field(company.campFAXADM));
        page.row("Email", field(company.campEMAILADM));
        page.row("C.N.P.J./C.P.F.", field(company.campCGCADM), "Inscrição Estadual",
                 field(company.campINSCRADM));
        page.row("Nome do contato", field(company.campCONTATOADM));
        page.row("Observações", field(company.campOBSADM));
        completeAddress(cep, {&street, &district, &city, &state});
    }
};

void printAdministrator(TznPRINT& print) {
    const auto text = [](const char* column) { return administrators.text(column); };
    print.LINHA(2)
        .COLUNA(0, text("CODIGOADM"), 14)
        .COLUNA(1, text("NOMEADM"), 40)
        .COLUNA(1, text("CONTATOADM"), 30)
        .COLUNA(1, text("TELEFOADM"), 20)
        .COLUNA(1, administrators.date("DATAINC"))
        .COLUNA(1, text("QUEMINC"));
    print.LINHA(1).COLUNA(
        0, "Endereço: " + QStringList{text("ENDEREADM"), text("CIDADEADM"), text("ESTADOADM"), text("CEPADM"),
                                      "Fax: " + text("FAXADM")}
                              .join(" - "));
    if (!administrators.isEmpty("EMAILADM")) print.LINHA(1).COLUNA(0, "E-Mail: " + text("EMAILADM"));
    if (!administrators.isEmpty("OBSADM")) print.LINHA(1).COLUNA(0, "Observações: " + text("OBSADM"));
}

}  // namespace

const Register CONTAADM{
    .table = administrators,
    .nameColumn = "NOMEADM",
    .notInformed = "CÓDIGO DA ADMINISTRADORA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA ADMINISTRADORA INEXISTENTE NA TABELA DE ADMINISTRADORAS: %1",
    .alreadyExists = "INCLUSÃO DE ADMINISTRADORA JÁ EXISTENTE NA TABELA DE ADMINISTRADORAS.",
    .right = 118,
    .form = openRegisterForm<TmanCONTAADM, TFRMCONTAADMINCALT>,
    .columns = {{"Código", "CODIGOADM", 85}, {"Nome", "NOMEADM", 350}},
    .queryColumns = {{"Código", "CODIGOADM", 100}, {"Nome", "NOMEADM", 350}},
    .criteria = {{"Código", "CODIGOADM"},
                 {"C.N.P.J.", "CGCADM"},
                 {"Endereço", "ENDEREADM"},
                 {"Estado", "ESTADOADM"},
                 {"Município", "CIDADEADM"},
                 {"Nome", "NOMEADM"},
                 {"Observações", "OBSADM"}},
    .relatedTables = {&DMCONTAS.TBCONTAMUN, &DMLIVROS.TBLIVROEST},
    .usedBy = {{DMCONTAS.TBCONTACLI,
                {"CODADMCLI"},
                "CLIENTE COM A ADMINISTRADORA SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\n"
                "Código do cliente: {CODIGOCLI}"}},
    .deletionQuestion = "Confirma EXCLUSÃO da Administradora ? ",
    .deletionLog = "Administradora: {CODIGOADM}",
    .listing =
        {.title = "TABELA DE ADMINISTRADORAS",
         .width = 130,
         .explanation = {"   Esta função irá efetuar uma listagem das administradoras cadastrados",
                         "até o presente momento. ",
                         "   O relatório poderá também ser emitido em ordem de código da",
                         "administradora ou em ordem alfabética do seu nome, conforme opções a",
                         "serem informadas em seguida."},
         .headings =
             {QString(109, ' ') + "Data  da",
              "Código         Nome da administradora                   Nome do contato                Telefone              Inclusão  Por quem",
              "------         ----------------------                   ---------------                --------              --------  --------"},
         .whose = "da administradora",
         .record = printAdministrator,
         .totalColumn = 39,
         .total = "Total de administradoras listadas: "},
};
