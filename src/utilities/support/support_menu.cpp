#include "utilities/support/support_menu.h"

#include "company/password_prompt.h"
#include "company/tax_data.h"
#include "fiscal_files/text_files/size_check.h"
#include "framework/net/ftp_client.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/dialogs/option_menu.h"
#include "platform/files/file_operations.h"
#include "utilities/cleanup/cleanup_run.h"
#include "utilities/cleanup/cleanups.h"
#include "utilities/support/support_tools.h"
#include "utilities/support/usage_log_reports.h"

using TznOBRVCL::MENSAGEM;

namespace {

struct Option {
    const char* line;
    std::function<void()> run = {};  // none: a group
};

void showMenu(const QList<Option>& options) {
    TznOPCOES menu;
    for (const Option& option : options) menu.ADD_OPCAO(option.line);
    while (menu.MOSTRA_MENU()) {
        // The tables that these tools are taken to are often damaged ones.
        if (const auto& run = options[menu.KOPCAOESCOLHIDA - 1].run) showingTableErrors(run);
    }
}

std::function<void()> opens(const QString& address) {
    return [address] { INTERNET_EXPLORER(address); };
}

std::function<void()> opensSetting(const char* key) {
    return opens(LEITURA_PARAMETRO("SITESDEINTERESSE", key));
}

void switchTestMode() {
    if (!SOLICITAaSENHAdoUSUARIO("MODOTESTE", "Processa em Modo Teste")) return;
    const OpenTables opened(DMARQUIVOS.TBZUNOPINS, ABRE_NAO_TEM_INDICE);
    if (!opened || !GRAVAFLAG(flg09MODOTESTE, znGERAL.KISMODOTESTE ? "N" : "S")) return;
    znGERAL.KISMODOTESTE = !znGERAL.KISMODOTESTE;
    MENSAGEM(znGERAL.KISMODOTESTE ? "PASSANDO A PROCESSAR EM MODO DE TESTE"
                                  : "DESATIVANDO O MODO TESTE DE PROCESSAR",
             somSUCESSO);
}

struct Sweep {
    int companies = 0, kept = 0, removed = 0;
    QStringList refused;

    void clean(const QString& folder) {
        static const QStringList endings{"OLD", "BAK", "NTX", "TXT", "REM", "RET"},
            beginnings{"DBFAUX", "INDAUX"};
        for (const QString& name : files::list(folder + "\\*", files::Entries::Files)) {
            if (!endings.contains(name.right(3).toUpper()) && !beginnings.contains(name.left(6).toUpper()))
                ++kept;
            else if (OBR_DELETEARQ(folder + "\\" + name))
                ++removed;
            else
                refused << folder + "\\" + name;
        }
    }

    QString summary() const {
        const auto shown = [](qsizetype count) { return TRANSF(double(count), "@E 9999,999"); };
        const QString text = "Total de Empresas: " + shown(companies) +
                             "\r\nArquivos Pesquisados: " + shown(kept + removed + refused.size()) +
                             "\r\nArquivos Mantidos: " + shown(kept) +
                             "\r\nArquivos Eliminados: " + shown(removed);
        if (refused.isEmpty()) return text;
        constexpr int named = 15;
        return text + "\r\nArquivos que não puderam ser eliminados: " + shown(refused.size()) + "\r\n   - " +
               refused.mid(0, named).join("\r\n   - ") + (refused.size() > named ? "\r\n   ..." : "");
    }
};

void LIMPEZA_TEMPORARIOS() {
    REGISTRA("LIMPEZA_TEMPORARIOS");
    if (!SOLICITAaSENHAdoUSUARIO(KSENHAdaLIMPEZA, "Limpeza de arquivos temporários") ||
        !SIM_NAO(
            "   Esta função irá limpar TODOS os arquivos temporários de TODAS as\r\n"
            "empresas existentes do Sistema. É importante que todas as leituras de\r\n"
            "RETORNOS bem como os envios de REMESSAS já tenham sido efetuados pois\r\n"
            "esses tipos de arquivos também serão eliminados.\r\nSerão excluídos os arquivos abaixo: \r\n"
            "   - Com extensão: *.OLD, *.BAK, *.NTX, *.TXT, *.REM e *.RET\r\n   - Com prefixo: DBFAUX*.* e INDAUX*.*",
            "Confirma limpeza dos arquivos ?"))
        return;
    const OpenTables opened(DMARQUIVOS.TBZUNOEMPR);
    if (!opened) return;
    const auto company = DMARQUIVOS.TBZUNOEMPR.newCursor();
    Sweep sweep;
    TznBARRA bar;
    bar.INICIALIZA(int(company->count()), "Aguarde. Limpando arquivos auxiliares...");
    for (bool found = company->first(); found; found = company->next()) {
        bar.SO_CONTA();
        ++sweep.companies;
        if (!company->isEmpty("EMPDIRETOR"))
            sweep.clean(znGERAL.KDIR_RAIZSEMDRIVE + "\\" + company->text("EMPDIRETOR"));
    }
    bar.ENCERRA();
    MENSAGEM(sweep.summary(), sweep.refused.isEmpty() ? somSUCESSO : somERRO,
             "Eliminação de Arquivos Temporários concluído");
}

}  // namespace

void ESP_EXCLUSIVO_ZUNO() {
    REGISTRA("=1=>ESP_EXCLUSIVO_ZUNO");
    showMenu({
        {"1)Tratamento de Arquivos"},
        {"2)Alteração de Estrutura", ESP_ESTRUTURA},
        {"2)Cópia de arquivo", COPIA_ARQUIVO},
        {"2)Edição de Arquivo", ESP_EDICAOARQUIVO},
        {"2)Merge de arquivos", MERGEdeARQUIVOS},
        {"2)Muda nome de arquivo", RENOMEIA_ARQUIVO},
        {"2)Reestruturação de Arquivo", ESP_REESTRUTURA},
        {"2)Script SQL no ADS Server", ESP_SCRIPTsqlADSSERVER},
        {"2)Validação de Arquivo Texto (TXT)", AEX_VALIDAARQTXT},
        {"1)Log de utilização do Sistema Zuno"},
        {"2)Consulta no video", ZUNOPLOG_CONSULTA},
        {"2)Limpeza do Log de Utilização", LIMPA_ZUNOPLOG},
        {"2)Relatório Geral de utilização", [] { ZUNOPLOG_LISTA(rellogGERAL); }},
        {"2)Relatório de Controle de Acesso", [] { ZUNOPLOG_LISTA(rellogCONTROLE_ACESSO); }},
        {"1)Testes de Conexão"},
        {"2)Conexão com o ADSERVER", ESP_CONEXAO_COM_ADS},
        {"2)Teste de Remessa de E-mail", ESP_TESTEdeEMAIL},
        {"2)Teste de Remessa com FTP",
         [] {
             if (mayUseRestrictedTool("Teste de Remessa com FTP")) TESTA_REMESSAdeARQUIVO();
         }},
        {"2)Teste de Rede (Ping)", ESP_PINGREDE},
        {"2)Velocidade de Conexão (Internet)", opensSetting("velocidade_conexao")},
        {"Apresentação da Tabela ASC", ESP_CALCULOSDATA},
        {"Cálculos com Datas", ESP_CALCULOSDATA},
        {"Limpeza de Arquivos Temporários", LIMPEZA_TEMPORARIOS},
        {"Processa em Modo teste", switchTestMode},
        {"Recuperação de Registros", RECUPERACAOdeREGISTROS},
        {"Validação de Estrutura", VALIDACAO_ESTRUTURAS},
    });
}

void ACESSA_SITESdeINTERESSE() {
    REGISTRA("=1=>ACESSA_SITESdeINTERESSE");
    showMenu({
        {"Consulta de Protestos - CPF/CNPJ", opensSetting("Consulta_Protestos")},
        {"Consulta Códigos de Classificação Fiscal (NCM)", opens(znGERAL.KURL_CONSULTAdosNCMS)},
        {"Portal da Nota Fiscal Eletrônica - Geral", opensSetting("PortalNF_Geral")},
        {"Portal da Nota Fiscal Eletrônica - Status Serviço", opensSetting("PortalNF_Status")},
        {"Posto Fiscal Eletrônico - S.P.", opensSetting("Sefaz_SP")},
        {"Prefeitura Municipal de Barueri", opensSetting("PM_Barueri")},
        {"Prefeitura Municipal de São Paulo", opens(znGERAL.KURL_PMSP_ACESSOaoSITE)},
        {"Secretaria da Fazenda - SEFAZ - R.S.", opensSetting("Sefaz_RS")},
        {"Secretaria da Receita Federal do Brasil", opensSetting("Receita_Federal")},
        {"Site Oficial do SINTEGRA", opensSetting("Sintegra")},
        {"SPED fiscal e Contabil", opensSetting("Site_Sped")},
        {"Nota Fiscal de Serviço Eletrônica (Nacional)", opens(znGERAL.KURL_NFSE_ACESSOaoSITE)},
    });
}
