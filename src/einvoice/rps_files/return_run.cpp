#include "einvoice/nfse/city_runs.h"
#include "einvoice/rps_files/note_listing.h"
#include "einvoice/rps_files/remittance_layouts.h"
#include "einvoice/rps_files/rps_files.h"
#include "fiscal_files/text_files/file_reader.h"
#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/numbers.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"

namespace {

const Table& company = DMARQUIVOS.TBEMPREINS;
constexpr const char* kAmount = "@E 999,999,999,999.99";

const QStringList kExplanation = {"   Esta função, irá ler um Arquivo com as Notas Fiscais emitidas pela",
                                  "Prefeitura a partir dos lotes de RPSs gerados pelo Sistema de",
                                  "Faturamento já enviados anteriormente.",
                                  "   Com esse arquivo serão atualizados alguns dados que foram gerados",
                                  "quando da emissão da nota fiscal, como No. da nota, data da emissão,",
                                  "código de verificação, etc...",
                                  "   Se o Faturamento estiver integrado com o módulo de Conta a Receber",
                                  "o(s) respectivo(s) compromisso(s) de recebimento também será",
                                  "atualizado com o número da NFeS obtido do arquivo retorno da",
                                  "Prefeitura."};

bool isEqual(double first, double second) {
    return FLOAT_ROUND(first, 2) == FLOAT_ROUND(second, 2);
}

class TleRETORNORPS {
  public:
    void AEX_MESMOLERETORNORPS();

  private:
    bool VALIDACAOdoHEADEReTRAILLERdoARQUIVO();
    void listTotalsThatDiffer();
    void readNotes();
    QString objectionTo(const ReturnedNote& note, const StoredOrder& order) const;
    bool isReplaced(const ReturnedNote& note) const;
    void LE_REGISTROdaNOTA(ReturnedNote note, int orderNumber);
    void IMPRIME_TOTAISdoPROCESSAMENTO();

    const QString& m_city = znGERAL.vtCODIGOdoIBGEdaEMPRESA;
    TznPRINT oPRINT;
    TmanZUNOPLAY m_reader;
    ReturnFile m_file;
    Totals m_stored, m_known;
    int KNFCOMERRO = 0;
    bool m_mustBeReadAgain = false;
};

void TleRETORNORPS::AEX_MESMOLERETORNORPS() {
    if (!VALIDA_PREFEITURA_COM_NFeS(tpprefeitCOM_TEXTO)) return;
    const Printout printout{
        .title = "LEITURA DE RETORNO COM NFe DE SERVIÇO",
        .width = kWidthOfNoteListing,
        .explanation = kExplanation + QStringList{"   Município: " + company.text("CIDADEINS")},
        .headings = headingsOfNoteListing()};
    oPRINT.run(printout, [this] {
        if (!chooseAndRead(m_reader)) return false;
        oPRINT.TITESQ_HORA();
        m_file = readReturnFile(m_city, m_reader.oSTRDADOS,
                                m_reader.KNOMEdoARQUIVOaSERLIDO.endsWith(".ERR", Qt::CaseInsensitive));
        if (VALIDACAOdoHEADEReTRAILLERdoARQUIVO()) {
            readNotes();
            m_reader.FINALIZA_LEITURAcomEsemMODELO(m_mustBeReadAgain ? renaposNAO_RENOMEIA : renaposRENOMEIA);
        }
        IMPRIME_TOTAISdoPROCESSAMENTO();
        return true;
    });
}

bool TleRETORNORPS::VALIDACAOdoHEADEReTRAILLERdoARQUIVO() {
    const auto refuse = [&](const QStringList& lines) {
        for (const QString& line : lines) oPRINT.LINHA(1).COLUNA(0, line);
        return false;
    };
    if (m_file.lacksHeader)
        return refuse(
            {"ARQUIVO RETORNO DE NOTAS FISCAIS SEM REGISTRO DE CABEÇALHO (TIPO 1 ou 10). NÃO PODE SER LIDO."});
    for (const QString& registration : std::as_const(m_file.registrations))
        if (!isSameRegistration(m_city, registration, company.text("CCMINS")))
            return refuse({"ARQUIVO RETORNO DE NOTAS FISCAIS NÃO PERTENCE A EMPRESA EM PROCESSAMENTO.",
                           "     - CCM da empresa: " + company.text("CCMINS"),
                           "     - CCM da arquivo: " + registration});
    if (m_file.lacksTrailer)
        return refuse(
            {"ARQUIVO RETORNO SEM REGISTRO TRAILLER DO ARQUIVO (TIPO 9 ou 90). NÃO PODE SER LIDO."});
    if (isEqual(m_file.informedTotal, m_file.computedTotal)) return true;
    listTotalsThatDiffer();
    return false;
}

void TleRETORNORPS::listTotalsThatDiffer() {
    constexpr int kIndent = 19;
    oPRINT.LINHA(2).COLUNA(
        kIndent, "Totais informados no Trailler NÃO BATEM com o Apurado na leitura. Arquivo foi rejeitado.");
    oPRINT.LINHA(1).COLUNA(kIndent, "Em seguida são apresentados os valores obtidos: ");
    oPRINT.LINHA(2).COLUNA(kIndent, "Item consistido           ");
    for (const char* heading : {"           Apurado", "         Informado", "         Diferença"})
        oPRINT.COLUNA(2, heading);
    oPRINT.LINHA(2).COLUNA(kIndent, "Valor do Serviço........: ");
    for (const double value :
         {m_file.computedTotal, m_file.informedTotal, m_file.computedTotal - m_file.informedTotal})
        oPRINT.COLUNA(2, value, kAmount);
}

void TleRETORNORPS::readNotes() {
    TznBARRA bar;
    bar.INICIALIZA(int(m_file.notes.size()), "Aguarde. Lendo as Notas Fiscais emitidas...");
    for (const ReturnedNote& note : std::as_const(m_file.notes)) {
        bar.SO_CONTA();
        LE_REGISTROdaNOTA(note, orderOfSentRps(note));
    }
}

QString TleRETORNORPS::objectionTo(const ReturnedNote& note, const StoredOrder& order) const {
    if (note.rejection) return "REMESSA REJEITADA COM ERRO (REG.2): " + *note.rejection;
    if (order.campNUMEROPED == 0)
        return QString("NÚMERO DO RPS INEXISTENTE NO CADASTRO DE PEDIDOS DE VENDAS: %1").arg(note.rps);
    if (note.nfse.number == 0) return "REGISTRO SEM O NÚMERO DA NOTA FISCAL. NÃO CONSIDERADO.";
    if (note.isCancelled && order.campNUMNFEPED != 0 && order.campNUMNFEPED != note.nfse.number)
        return "NOTA SUBSTITUÍDA. O PEDIDO JÁ TEM OUTRA. No. da NFeS: " + numberAtCity(order);
    // A file that does not say whose it is: every company has an RPS of that number, but hardly of that
    // value.
    const double value = note.KVALSERPED.value_or(0);
    if (m_file.registrations.isEmpty() && !order.isCancelled() && !note.isCancelled &&
        !isEqual(value, order.campVALSERPED) && !isEqual(value, order.campVALCONTPED))
        return "VALOR DA NOTA DIFERENTE DO PEDIDO (R$ " + moneyText(order.campVALSERPED) +
               "). VERIFIQUE SE O ARQUIVO PERTENCE A EMPRESA.";
    return {};
}

// By another one of the same RPS, which stands behind it.
bool TleRETORNORPS::isReplaced(const ReturnedNote& note) const {
    return std::ranges::any_of(
        m_file.notes, [&](const ReturnedNote& other) { return other.rps == note.rps && !other.isCancelled; });
}

void TleRETORNORPS::LE_REGISTROdaNOTA(ReturnedNote note, int orderNumber) {
    TmanFATURPED order;
    const bool isFound =
        orderNumber != 0 && (loadOrder(order, orderNumber) || loadOrder(order, orderNumber, cadFATURHPE));
    if (isFound && !note.KVALSERPED) note.KVALSERPED = order.campVALCONTPED;
    QString remark = objectionTo(note, order);
    if (!remark.isEmpty()) {
        ++KNFCOMERRO;
    } else if (const NfseStorage storage = storeNfse(order, note.nfse); storage == NfseStorage::Failed) {
        ++KNFCOMERRO;
        m_mustBeReadAgain = true;
        remark = "NÃO FOI POSSÍVEL ATUALIZAR O PEDIDO. LEIA O ARQUIVO NOVAMENTE.";
    } else {
        const bool isNew = storage == NfseStorage::Stored;
        (isNew ? m_stored : m_known).add({*note.KVALSERPED});
        remark = isNew ? "Considerado" : "Pedido Já atualizado anteriormente";
        if (note.isCancelled && !order.isCancelled() && !isReplaced(note))
            remark += "\r\nNOTA CANCELADA NA PREFEITURA. CANCELE TAMBÉM O PEDIDO DE VENDA.";
        if (!note.isCancelled) remark = (QStringList{remark} + adviceOnValidNote(order)).join("\r\n");
    }
    listNote(oPRINT, order.campNUMEROPED, note).COLUNA(2, note.isCancelled ? "Cancelado" : "Emitido");
    oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 10, remark);
}

void TleRETORNORPS::IMPRIME_TOTAISdoPROCESSAMENTO() {
    constexpr int kIndent = 10;
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(kIndent, ideempNAO_IDENTIFICA_EMPRESA);
    oPRINT.LINHA(2).COLUNA(0, "Município Sede da empresa......: " + company.text("CIDADEINS"));
    oPRINT.LINHA(1).COLUNA(0, "Código IBGE do Município.......: " + m_city);
    oPRINT.LINHA(1).COLUNA(0, "CCM Empresa no Municipio.......: " + company.text("CCMINS"));
    oPRINT.LINHA(2).COLUNA(0, "Nome do arquivo lido...........: " + m_reader.KNOMEdoARQUIVOaSERLIDO);

    const auto count = [&](int lines, const char* caption, qsizetype number) -> TznPRINT& {
        return oPRINT.LINHA(lines).COLUNA(kIndent, caption).COLUNA(0, double(number), "@E 9999,999");
    };
    count(2, "Total de Registros Lidos................: ", m_reader.oSTRDADOS.size());
    count(1, "   - Registros de Notas Fiscais.........: ", m_file.notes.size());
    count(1, "   - Registros de Ítens das Notas.......: ", m_file.KREGdeITENSdaNF);
    count(1, "   - Registros Não Tratados.............: ", m_file.KREGnaoTRATADOS);
    count(1, "   - Registros de Controle..............: ", m_file.KREGdeCONTROLE);
    count(2, "Total de Notas Fiscais lidas............: ", m_stored.count + m_known.count + KNFCOMERRO);
    count(1, "   - Notas Fiscais Com Erro.............: ", KNFCOMERRO);
    count(1, "   - Notas Fiscais Já atualizadas.......: ", m_known.count)
        .COLUNA(0, " [em arquivo lido anteriormente]");
    count(1, "   - Notas Fiscais Consideradas.........: ", m_stored.count);
    oPRINT.LINHA(2)
        .COLUNA(kIndent, "Valor Já atualizado anteriormente.......: ")
        .COLUNA(0, m_known[0], kAmount);
    oPRINT.LINHA(1)
        .COLUNA(kIndent, "Valor Considerado do período............: ")
        .COLUNA(0, m_stored[0], kAmount);
    oPRINT.LINHA(1)
        .COLUNA(kIndent, "Valor Cancelado do período..............: ")
        .COLUNA(0, m_file.KAPURADO_VALORdoCANCELADO, kAmount);
}

}  // namespace

void AEX_LERETORNORPS() {
    REGISTRA("=1=>AEX_LERETORNORPS");
    if (!USUACESSO(KFUNCAO_REMESSAdeRPS)) return;
    if (const OpenTables tables(tablesOfOrderChanges()); tables) TleRETORNORPS().AEX_MESMOLERETORNORPS();
}
