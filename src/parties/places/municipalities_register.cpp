// How municipalities are maintained, queried and listed.
#include "company/company_record.h"
#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/opening.h"
#include "framework/text/contact_data.h"
#include "parties/places/countries.h"
#include "parties/places/free_trade_zones.h"
#include "parties/places/municipalities.h"
#include "parties/places/postal_codes.h"

namespace {

Table& municipalities = DMCONTAS.TBCONTAMUN;
Table& services = DMLIVROS.TBLIVROsmu;

class TFRMCONTAMUNINCALT : public RegisterForm {
  public:
    TFRMCONTAMUNINCALT(TmanCONTAMUN& municipality, TfmINCALT mode)
        : RegisterForm(municipality, mode), m_municipality(municipality) {
        if (!isDisplay()) addSearch();
        Panel page = body();
        page.row("Nome do Município", TXTCIDADEMUN);
        page.row("Estado", TXTESTADOMUN, nameOf(municipality.campESTADOMUN));
        page.row("Pais (BACEN)", TXTCODPAISMUN, LBLNOMPAISMUN);
        page.group("Códigos do Município")
            .row("Código Zuno", field(municipality.campCODZUNOMUN), "IBGE", TXTCODIBGEMUN, "SIAFI",
                 TXTCODSIAFMUN);
        page.row(field(municipality.ISRETISSMUN, "Tem Retenção do ISS ?"));
        if (isDisplay()) addFreeTradeZone();

        connect(&TXTCODPAISMUN, &QLineEdit::textChanged, this,
                [this](const QString& country) { LBLNOMPAISMUN.setText(TRPAISES(country)); });
        if (isDisplay()) return;
        setMandatory(TXTCODIBGEMUN);
        lookUp(TXTCODPAISMUN, [this] { SELECIONA_PAIS(TXTCODPAISMUN); });
        whenLeft(TXTCODPAISMUN,
                 [this] { return PAIS_DBSEEK(TXTCODPAISMUN.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
        connect(&TXTESTADOMUN, &QLineEdit::textChanged, this,
                [this](const QString& state) { setMandatory(TXTCODPAISMUN, state == "EX"); });
    }

  private:
    // Any postal code of the municipality leads to its IBGE code.
    void addSearch() {
        const bool isAllowed = TEM_PESQUISAdeCEP();
        Panel search = body().group(isAllowed ? "Somente para pesquisa" : "Pesquisa desabilitada");
        search.row(isAllowed ? "Informe qualquer Cep do Município." : "\"Instalação do Sistema Zuno\"",
                   TXTCEPdePESQUISA);
        TXTCEPdePESQUISA.setEnabled(isAllowed);
        lookUp(TXTCEPdePESQUISA, PESQUISA_CEPnaINTERNET);
        whenLeft(TXTCEPdePESQUISA, [this] { return searchCode(); });
    }

    bool searchCode() {
        const QString cep = TXTCEPdePESQUISA.text();
        if (TXTCEPdePESQUISA.isBlank() || cep == m_searched) return true;
        if (!VALIDA_CEP(cep, TXTESTADOMUN.text(), tpinfOPCIONAL)) return APRESENTA_KMENS(KMENS_GERAL);
        m_searched = cep;
        const PostalAddress found = PESQUISA_CEP(cep, msgCOM_MENSAGEM);
        if (!found.isFound()) return true;
        if (TXTCIDADEMUN.text().trimmed().isEmpty()) TXTCIDADEMUN.setText(found.city);
        if (TXTESTADOMUN.text().trimmed().isEmpty()) TXTESTADOMUN.setText(found.state);
        if (found.city.isEmpty() ||
            VERIFICAseMESMO_MUNICIPIO(found.city, TXTCIDADEMUN.text(), msgSEM_MENSAGEM))
            TXTCODIBGEMUN.setText(found.ibgeCode);
        return true;
    }

    void addFreeTradeZone() {
        const auto* zone =
            VERIFICAseMUNICIPIOdeZONA_FRANCA(m_municipality.campCIDADEMUN, m_municipality.campESTADOMUN);
        const auto label = [this](const QString& text, const char* name) -> QLabel& {
            return adopt(*new QLabel(text), name);
        };
        body().row("Município é Zona Franca ?", label(zone ? "Sim" : "Não", "LBLZONAFRANCA"));
        body().row("Código Gia", label(zone ? zone->giaCode.toString() : "---", "LBLCODIGOGIA"));
        body().row("Benefício", label(zone ? zone->benefit.toString() : "---", "LBLBENEFICIO"));
    }

    TmanCONTAMUN& m_municipality;
    QString m_searched;
    CONTROL(MaskedEdit, TXTCEPdePESQUISA, "99999-999;1; ");
    CONTROL(QLabel, LBLNOMPAISMUN);
    LineEdit& TXTCIDADEMUN = field(m_municipality.campCIDADEMUN);
    LineEdit& TXTESTADOMUN = field(m_municipality.campESTADOMUN);
    LineEdit& TXTCODPAISMUN = field(m_municipality.campCODPAISMUN);
    LineEdit& TXTCODIBGEMUN = field(m_municipality.campCODIBGEMUN);
    LineEdit& TXTCODSIAFMUN = field(m_municipality.campCODSIAFMUN, 4, "TXTCODSIAFMUN");
};

bool maintainMunicipality(TfmINCALT mode) {
    const bool done = openRegisterForm<TmanCONTAMUN, TFRMCONTAMUNINCALT>(mode);
    if (done) PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();  // it may be the company's own
    return done;
}

// Deletion

QString companysOwn() {
    const QString name = municipalities.text("CIDADEMUN");
    if (DMARQUIVOS.TBEMPREINS.text("CIDADEINS") != name) return {};
    return "A PRÓPRIA EMPRESA ESTÁ CADASTRADA COM O MUNICÍPIO SOLICITADO PARA EXCLUSÃO. NÃO PODE SER EXCLUÍDO.\r\nMunicípio: " +
           name;
}

// Where no customer needs to have an address: building sites, and whatever else is looked after.
QString siteOfContract() {
    Table& contracted = DMCONTAS.TBCONTASER;
    const QString code = municipalities.text("CODZUNOMUN");
    const OpenTables opened(Tables{&contracted});
    if (code.isEmpty() || !contracted.isOpen()) return {};
    const auto service = contracted.newCursor();
    return service->locate({"MUNPRESER"}, {code})
               ? "SERVIÇO DE CONTRATO COM O MUNICÍPIO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nCliente: " +
                     service->text("CODCLICON")
               : QString();
}

QString servicesWarning() {
    if (!TBZNTABELAS(services.number()).ISTBEXISTE) return {};
    const OpenTables opened(services);
    if (!opened || !services.locate({"CODMUNSMU"}, {municipalities.text("CODZUNOMUN")})) return {};
    return "CÓDIGO DO MUNICÍPIO DA ZUNO AINDA INFORMADO NA TABELA DE SERVIÇOS MUNICIPAIS.\r\nServiço no município: " +
           services.text("CODSERSMU") + "\r\nServiço para faturamento: " + services.text("CODFATSMU") +
           "\r\n";
}

Register::Use use(Table& table, const QStringList& columns, const QString& who, const QString& record) {
    return {table, columns,
            who + " COM O MUNICÍPIO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n" + record};
}

// Listing

void printMunicipality(TznPRINT& print) {
    const QString name = municipalities.text("CIDADEMUN"), state = municipalities.text("ESTADOMUN");
    const auto* zone = VERIFICAseMUNICIPIOdeZONA_FRANCA(name, state);
    print.LINHA(1)
        .COLUNA(0, name, 25)
        .COLUNA(2, state, 2)
        .COLUNA(4, municipalities.text("CODPAISMUN"), 4)
        .COLUNA(2, municipalities.text("CODZUNOMUN"), 5)
        .COLUNA(5, municipalities.text("CODIBGEMUN"), 7)
        .COLUNA(3, municipalities.text("FLAG_MUN"), 4)
        .COLUNA(8, TRSIMNAO(municipalities.text("RETISSMUN"), sdaSEM_CODIGO, trsnASSUME_NAO), 3)
        .COLUNA(7, zone ? "Sim" : "Não", 3)
        .COLUNA(5, zone ? zone->giaCode.toString() : " --- ")
        .COLUNA(5, zone ? zone->benefit.toString() : "---");
}

void printFreeTradeZones(TznPRINT& print) {
    print.LINHA(3).COLUNA(
        0, "*****  LISTAGEM DOS MUNICÍPIOS TRATADOS COMO ZONA FRANCA OU DE LIVRE COMÉRCIO  *****");
    print.LINHA(2).COLUNA(
        0,
        "De acordo com a Tabela 12 - Relação de Municipios ZFM/ALC Válidos do Manual Pre-Formatado da Nova Gia");
    print.LINHA(1);
    for (const FreeTradeMunicipality& row : KTBMUNICIPIOSZF)
        print.LINHA(1)
            .COLUNA(0, row.name.toString(), 25)
            .COLUNA(2, row.state.toString(), 2)
            .COLUNA(53, row.giaCode.toString())
            .COLUNA(5, row.benefit.toString());
    print.LINHA(2).COLUNA(24, QString("Total de Municípios de Zona Franca: %1").arg(KTBMUNICIPIOSZF.size()));
}

}  // namespace

const Register CONTAMUN{
    .table = municipalities,
    .nameColumn = "CIDADEMUN",
    .notInformed = "NOME DO MUNICÍPIO NÃO FOI INFORMADO.",
    .notFound = "NOME DO MUNICÍPIO INEXISTENTE NA TABELA DE MUNICÍPIOS: %1",
    .alreadyExists = "INCLUSÃO DE MUNICÍPIO JÁ EXISTENTE NA TABELA DE MUNICÍPIOS.",
    .right = 116,
    .form = maintainMunicipality,
    .columns = {{"Nome do Município", "CIDADEMUN", 220},
                {"Estado", "ESTADOMUN", 85},
                {"Código Zuno", "CODZUNOMUN", 100},
                {"Código IBGE", "CODIBGEMUN", 100},
                {"Código SIAFI", "FLAG_MUN", 90}},
    .criteria = {{"Código da Zuno", "CODZUNOMUN"},
                 {"Código do IBGE", "CODIBGEMUN"},
                 {"Código do País", "CODPAISMUN"},
                 {"Código do SIAFI", "FLAG_MUN"},
                 {"Estado", "ESTADOMUN"},
                 {"Nome do Município", "CIDADEMUN"}},
    .relatedTables = {&DMARQUIVOS.TBEMPREINS},
    .usedBy =
        {use(DMCONTAS.TBCONTAADM, {"CIDADEADM", "ESTADOADM"}, "ADMINISTRADORA",
             "Administradora: {CODIGOADM}"),
         use(DMCONTAS.TBCONTAAGE, {"CIDADE", "ESTADO"}, "AGÊNCIA BANCÁRIA", "Agência: {AGENCIA}"),
         use(DMCONTAS.TBCONTACLI, {"CIDADECLI", "ESTADOCLI"}, "CLIENTE", "Cliente: {CODIGOCLI}"),
         use(DMCONTAS.TBCONTAEND, {"CIDADEEND", "ESTADOEND"}, "ARQUIVO DE ENDEREÇOS",
             "Codigo: {CLIFOREND} - Tipo endereco: {TIPOEND}"),
         use(DMCONTAS.TBCONTAFOR, {"CIDADEFOR", "ESTADOFOR"}, "FORNECEDOR", "Fornecedor: {CODIGOFOR}"),
         use(DMESTOQUE.TBESTOQfab, {"CIDADE", "ESTADO"}, "FABRICANTE", "Fabricante: {CODFAB}"),
         use(DMESTOQUE.TBESTOQtde, {"CIDADETDE", "ESTADOTDE"}, "DEPÓSITO DE PRODUTOS", "Depósito: {CODTDE}"),
         use(DMFATURA.TBFATURTRA, {"CIDTRANS", "ESTTRANS"}, "TRANSPORTADORA", "Transportadora: {CODTRANS}"),
         use(DMFATURA.TBFATURVEN, {"CIDADEVEN", "ESTADOVEN"}, "COLABORADOR", "Colaborador: {CODIGOVEN}")},
    .refuseDeletion =
        [] {
            const QString reason = companysOwn();
            return reason.isEmpty() ? siteOfContract() : reason;
        },
    .warning = servicesWarning,
    .deletionQuestion = "Confirma EXCLUSÃO do Município ? ",
    .deletionLog = "Município: {CODZUNOMUN}",
    .listing =
        {.title = "TABELA DE MUNICÍPIOS",
         .width = 113,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os",
                         "Municípios cadastrados no sistema, contendo as Informações de",
                         "estado, código do Município, Zona Franca e Retenção de ISS",
                         "   A emissão será sempre ordenada pelo Município,",
                         " para facilitar a consulta e conferência dos mesmos. ",
                         "   Após a listagem dos Municípios cadastrados serão listados também",
                         "os municípios tratados pelo Sistema como de Zona franca ou de livre",
                         "comércio para efeito de desconto de Zona Franca."},
         .headings =
             {QString(70, ' ') + "Retenção  Zona",
              "Nome do Município        Estado  Pais  Cód.Zuno  Cód.IBGE  SIAFI      I.S.S.    Franca   Cód.GIA   Benefício",
              "-----------------        ------  ----  --------  --------  -----      ------    ------   -------   ---------"},
         .record = printMunicipality,
         .totalColumn = 24,
         .total = "Total de Municípios Cadastrados: ",
         .end = printFreeTradeZones},
};
