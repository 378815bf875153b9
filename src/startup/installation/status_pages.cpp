#include "startup/installation/status_pages.h"

#include <QCoreApplication>
#include <QGuiApplication>
#include <QScreen>
#include <QTabWidget>
#include <QTimer>

#include "billing_tables/billing_parameters.h"
#include "company/tax_data.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/net/internet.h"
#include "framework/net/mail_settings.h"
#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/printer_check.h"
#include "platform/ui/form.h"
#include "platform/ui/text_color.h"

namespace {

class TFRMINSSTATUS : public Form {
  public:
    TFRMINSSTATUS();

  private:
    void fillGeneral(Panel page);
    void fillDatabase(Panel page);
    void fillCompany(Panel page);
    void fillIntegrations(Panel page);
    void fillBilling(Panel page);
    void showInternet();

    CONTROL(QLabel, LBLINTERNET, "verificando...");
    CONTROL(ListBox, LSTREGISTROS, 110, 24);
    CONTROL(ListBox, LSTDIRETORIOS, 110, 24);
};

TFRMINSSTATUS::TFRMINSSTATUS() : Form(Close) {
    setWindowTitle("Zuno Software : Status do Sistema");
    fillGeneral(body().tab("&Geral"));
    body().tab("&Registros").add(LSTREGISTROS);
    body().tab("&Diretórios").add(LSTDIRETORIOS);
    Panel company = body().tab("&Empresa"), integrations = body().tab("Integração");
    fillDatabase(body().tab("Banco Dados"));
    Panel billing = body().tab("Diversos");

    // What takes a while is looked up when somebody wants to see it, once.
    const std::vector<std::function<void()>> fillPage = {
        {},
        [this] { LSTREGISTROS.setLines(PREPARA_NUMEROdeREGISTROS()); },
        [this] { LSTDIRETORIOS.setLines(PREPARA_DIRETORIOSdosARQUIVOS()); },
        [=, this] { fillCompany(company); },
        [=, this] { fillIntegrations(integrations); },
        {},
        [=, this] { fillBilling(billing); }};
    connect(tabs(), &QTabWidget::currentChanged, this, [waiting = fillPage](int page) mutable {
        if (const auto fill = std::exchange(waiting[page], {})) fill();
    });
    QTimer::singleShot(0, this, &TFRMINSSTATUS::showInternet);
}

void TFRMINSSTATUS::showInternet() {
    repaint();
    LBLINTERNET.setText(TR_STATUS_INTERNET_TEXTO());
}

void TFRMINSSTATUS::fillGeneral(Panel page) {
    const QSize screen = QGuiApplication::primaryScreen()->size();
    page.row("Razão Social:", znGERAL.KRAZAOSOCIAL);
    page.row("1) Diretório do programa:", QCoreApplication::applicationFilePath());
    page.row("2) Diretório Raiz:", znGERAL.KDIR_RAIZCOMDRIVE);
    page.row("3) Diretório Padrão:", znGERAL.KDIR_EMPRESAPADRAO + " [diretório de entrada no Sistema]");
    page.row("4) Diretório dos dados:", znGERAL.KDIR_EMPRESAATUAL + " [Empresa atual SEM drive]");
    page.row("5) Diretório dos dados:", RECUPERA_DIRCOMPLETOcomDRIVE() + " [Empresa atual COM drive]");
    page.row("Impressão:", QString("%1 - Margem esquerda encadernação: %2")
                               .arg(IDENTIFICA_IMPRESSORA_PADRAO())
                               .arg(znGERAL.KCOLESQENC));
    page.row("Computador:", OBR_VERSAO_WINDOWS());
    page.row("Memória:", OBR_STATUSdaMEMORIA());
    page.row("Resolução monitor:", QString("%1x%2").arg(screen.width()).arg(screen.height()));
    page.row("Status da Internet:", LBLINTERNET);
    page.row("Banco de dados:", IDENTIFICA_VERSAOdoADS());
    page.row("Símbolo de complementação:", znGERAL.KSIMBOLOdeCOMPLEMENTACAO);
    page.row("Pesquisa Cep na Web ?",
             TRSIMNAO(znGERAL.KISPESQUISACEP ? "S" : "N", sdaCOM_CODIGO, trsnNAOASSUMENADA));
    page.row("Data do dia:", QString("%1 (%2 a %3)")
                                 .arg(TznOBRVCL::DTOC(znGERAL.DATADIA),
                                      TznOBRVCL::KDATAINICIALdoSECULO.toString("dd/MM/yyyy"),
                                      TznOBRVCL::KDATAFINALdoSECULO.toString("dd/MM/yyyy")));
    page.row("Usuário atual:", znGERAL.CODIGOUSU + " - " + znGERAL.KNOMEdoUSUARIO_ATUAL);
    page.row("Manual do Sistema:", LEITURA_PARAMETRO("AJUDA", "MANUAL"));
    auto* testMode = new QLabel(znGERAL.KISMODOTESTE ? "PROCESSANDO EM MODO TESTE" : "Desativado");
    if (znGERAL.KISMODOTESTE) setTextColor(*testMode, colors::Red);
    page.row("Modo Teste:", *testMode);
}

void TFRMINSSTATUS::fillDatabase(Panel page) {
    TiniTRATA file(iniZUNOINST);
    page.row("Cadastro de Empresas:", file.LEITURA_INI("EMPRESAS", "DIRTABEMP", "ZUNOEMPR.DBF"));
    Panel server = page.group("MS SQLServer");
    server.row("Database:", file.LEITURA_INI("CONEXAO", "MS_DATABASE"));
    server.row("Server:", file.LEITURA_INI("CONEXAO", "MS_SERVER"));
    server.row("UserName:", file.LEITURA_INI("CONEXAO", "MS_USERNAME"));
    const bool hasPassword = !file.LEITURA_INI("CONEXAO", "MS_PASSWORD").isEmpty();
    server.row("Password:", hasPassword ? "********" : "");
}

void TFRMINSSTATUS::fillCompany(Panel page) {
    REGISTRA("PREPARA_DADOSdaEMPRESA");
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    if (!opened) return;
    const auto text = [&](const char* column) { return company.text(column); };
    const auto date = [&](const char* column) {
        const QDate day = company.date(column);
        return day.isNull() ? "n.d." : TznOBRVCL::DTOC(day);
    };
    const auto environment = [](const QString& code) {
        return TznADM::NFe_TRAMBNFeXEMP(trambzunoCODIGOZUNOtoTEXTO, code).toString();
    };
    TtrataEMAIL mail;
    mail.IDENTIFICA_EMAILdaEMPRESA();

    page.row("Código da Empresa:", text("CODEMPINS"));
    page.row("Código de Barras - Código do fabricante:", text("CODEANINS"));
    page.row("Local Back Up:", text("LOCALBACK"));
    page.row("Último Back Up:", QString("%1 - Última Recuperação: %2 - Período: %3 dias")
                                    .arg(date("DTULTBACK"), date("DTULTREC"), text("DIASBACK")));
    page.row(
        "Endereço:",
        QStringList{PREP_ENDERECO_EMPRESA(prependEMPRESA), text("CIDADEINS"), text("ESTADOINS")}.join(" / "));
    page.row("", text("CEPINS") + " / " + text("BAIRROINS"));
    page.row("C.N.P.J.:",
             TzncnpjieTRATA::CGC_EDITA(text("CGCINS")) + " - Inscr.Estadual: " +
                 TzncnpjieTRATA::IE_EDITA(text("INSCRINS"), text("ESTADOINS"), deftamTAMANHO_FIXO));
    page.row("Ambiente SEFAZ:",
             environment(znGERAL.KNFEmAMBIENTE) + " - " + znGERAL.KNFEmVersaoAtualCompleto);
    page.row("Ambiente Serviço:",
             environment(znGERAL.KNFEsAMBIENTE) + " - versão: " + znGERAL.KNFEsVersaoAtualCompleto);
    page.row("E-mail da Empresa:", mail.vtEMAILdaEMPRESA);
    page.row("Picture de edição da Apropriação:",
             QString("%1 - Graus: %2 - máximo: %3")
                 .arg(TznOBRVCL::KAPROP_PICTURE)
                 .arg(TznOBRVCL::KAPROP_PICTURE.section(';', 0, 0).count('.') + 1)
                 .arg(TznOBRVCL::KAPROP_TAMdoCODIGO));

    static constexpr const char* documents[][2] = {{"N.F. de produto:", "NFNEMP"},
                                                   {"N.F. de contingência:", "CONEMP"},
                                                   {"N.F. de serviço:", "RPSEMP"},
                                                   {"Recibo de Locação:", "LOCEMP"}};
    Panel numbers = page.group("Modelo do documento e formulários");
    numbers.row("", "Modelo/Série/No.");
    const auto next = [&](const QString& column) { return QString::number(company.integer(column) + 1); };
    for (const auto& [name, columns] : documents) {
        const QString ending = columns;
        numbers.row(name, QStringList{company.text("MOD" + ending), company.text("SER" + ending),
                                      next("NUM" + ending)}
                              .join(" / "));
    }
    numbers.row("Recibo:", "n/d / n/d / " + next("NUMRECEMP"));
}

void TFRMINSSTATUS::fillIntegrations(Panel page) {
    REGISTRA("PREPARA_FLAGSdaINTEGRACAO");
    const auto yesNo = [](bool isOn) { return INTEGRACAOtoTEXTO(defintNAO_UTILIZADO, isOn); };
    const struct {
        const char* question;
        QString answer;
        bool isPossible;  // together with this module
    } lines[] = {{"Está integrado ao Contas a Pagar/Receber ?:", yesNo(znGERAL.IS_I_CONTAS), true},
                 {"Está integrado a Emissão de Cheques ?:", yesNo(znGERAL.IS_I_CHEQUE), false},
                 {"Está integrado a Reconciliação ?:", yesNo(znGERAL.IS_I_RECON), false},
                 {"Está integrado ao Estoque ?:", yesNo(znGERAL.IS_I_ESTOQUE), true},
                 {"Está integrado a Contabilidade ?:", INTEGRACAOtoTEXTO(znGERAL.STR_I_CONTABIL), true},
                 {"Está integrado a Escrita Fiscal ?:", INTEGRACAOtoTEXTO(znGERAL.STR_I_LIVROS), true},
                 {"Está integrado ao Ativo Imobilizado ?:", yesNo(znGERAL.IS_I_ATIVO), false}};
    for (const auto& [question, answer, isPossible] : lines) {
        auto* label = new QLabel(answer);
        setTextColor(*label, answer.contains("Sim") ? colors::Green : colors::Red);
        page.cells(isPossible ? "====>" : "", question, *label);
    }
    page.cells("====>", "Integrações possíveis deste módulo", "");
}

void TFRMINSSTATUS::fillBilling(Panel page) {
    REGISTRA("PREPARA_ESPECIFICOdeCADA_MODULO");
    const Table &module = DMARQUIVOS.TBARQINS, &company = DMARQUIVOS.TBEMPREINS,
                &installation = DMARQUIVOS.TBZUNOPINS;
    const OpenTables openedModule(DMARQUIVOS.TBARQINS),
        openedCompany(DMARQUIVOS.TBEMPREINS, ABRE_NAO_TEM_INDICE),
        openedInstallation(DMARQUIVOS.TBZUNOPINS, ABRE_NAO_TEM_INDICE);
    if (!openedModule || !openedCompany || !openedInstallation) return;

    page.row("2a. moeda para movtação Produtos:", znGERAL.KCODMOEPAD);
    page.row("2a. moeda para Preço de Venda:", znGERAL.KCODMOEMAT);
    page.row("Mês de Referência de Emissão:", module.text("MESREFFAT"));
    page.row("Destino mercadoria:",
             INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, ABREFLAG(flg19DESTMERINS)).toString());
    page.row("Empresa Contribuinte de ICMS ?:", TznADM::ADM_TRTIPOEMPICM.textOf(company.text("TIPOEMPICM")));
    page.row("Empresa Contribuinte de IPI ?:",
             TznADM::ADM_TRTIPOEMPIPI(saiipiCODIGOZUNOtoTEXTO, company.text("TIPOEMPIPI")).toString());
    page.row("Empresa no Simples Nacional ?:",
             TznADM::ADM_TRTIPOEMPSIM(simnacCODIGOZUNOtoTEXTO, company.text("TIPOEMPSIM")).toString());
    page.row("URL da Prefeitura:", TiniTRATA(iniCONFIG_EMPRESA).LEITURA_INI("INSTEMPRESA", "URLdeSERVICO"));

    TmanLIMPEZAARQINS orders, quotes, log;
    orders.LE_DADOSLIMPEZA(module.text("LIMPCOMP"));
    quotes.LE_DADOSLIMPEZA(module.text("LIMPCOTVD"));
    log.LE_DADOSLIMPEZA(installation.text("LIMPCOMP"));
    const auto row = [&](Panel& table, const char* title, auto ofTable, auto ofHistory) {
        const auto shown = [](const auto& value) {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, QDate>)
                return TznOBRVCL::DtoBRANCO(value);
            else
                return value;
        };
        table.cells(title, shown(orders.*ofTable), shown(orders.*ofHistory), shown(quotes.*ofTable),
                    shown(quotes.*ofHistory), shown(log.*ofTable));
    };
    using Cleanup = TmanLIMPEZAARQINS;
    Panel cleanups = page.group("Dados da Última Limpeza");
    cleanups.headings("", "Pedidos", "Histórico", "Cotações", "Histórico", "Log utilização");
    row(cleanups, "Data da Última Limpeza:", &Cleanup::KARQ_DATAdaLIMPEZA, &Cleanup::KHIS_DATAdaLIMPEZA);
    row(cleanups, "Usuário que acionou:", &Cleanup::KARQ_USUARIOdaLIMPEZA, &Cleanup::KHIS_USUARIOdaLIMPEZA);
    row(cleanups, "Data limite Usada:", &Cleanup::KARQ_DATAllimiteUTILIZADA,
        &Cleanup::KHIS_DATAllimiteUTILIZADA);
}

}  // namespace

void INS_STATUS() {
    REGISTRA("=1=>INS_STATUS");
    TFRMINSSTATUS().exec();
}
