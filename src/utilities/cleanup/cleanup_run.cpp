#include "utilities/cleanup/cleanup_run.h"

#include "company/password_prompt.h"
#include "framework/codes/dates.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "framework/tables/upkeep/table_copies.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/input_controls.h"
#include "platform/tables/change_group.h"
#include "platform/ui/form.h"

using TznOBRVCL::DTOC;

namespace {

// Each group of changes waits for the disk once.
constexpr int kRecordsOfGroup = 200;

class TFRMZNLIMPEZAPRINCIPAL : public Form {
  public:
    TFRMZNLIMPEZAPRINCIPAL(const CleanedTable& cleaned) {
        setWindowTitle("Limpeza Periódica de Arquivos");
        Panel last = body().group("Dados da última Limpeza");
        last.row("Data que foi acionada", LBLDATLIMSEL);
        last.row("Data limite utilizada", LBLDATNOVSEL);
        last.row("Executada pelo Usuário", LBLQUELIMSEL);
        Panel now = body().group("Dados da Limpeza Atual");
        now.row("Data do Dia", LBLDATADIA);
        now.row("Dias para Limpeza", LBLDIASPRAZO);
        now.row("Data Limite", LBLDTLIMITE);
        now.row("Total de registros antes da limpeza:", LBLTOTREGATUAL);
        body().group("Confirme a Data Limite").row("Nova Data Limite", TXTNOVADATA);

        const QDate proposal =
            TznDATAS::DATA_TO_DATA(dtPRIMEIRAdatadoMES, znGERAL.DATADIA.addDays(-cleaned.days));
        LBLDIASPRAZO.setNum(cleaned.days);
        LBLDTLIMITE.setText(DTOC(proposal));
        LBLTOTREGATUAL.setText(TRANSF(cleaned.table.recordCount(), "@T 9,999,999,999"));
        TXTNOVADATA.SetASDATETIME(proposal);
        INT_APRESENTA_ULTIMA_LIMPEZA(cleaned);
    }

    CONTROL(TZNGETDATA, TXTNOVADATA);

  private:
    void INT_APRESENTA_ULTIMA_LIMPEZA(const CleanedTable& cleaned) {
        TmanLIMPEZAARQINS last;
        last.LE_DADOSLIMPEZA(cleaned.installation.rawText(cleaned.column));
        const bool history = cleaned.isHistory;
        LBLDATLIMSEL.setText(DTOC(history ? last.KHIS_DATAdaLIMPEZA : last.KARQ_DATAdaLIMPEZA));
        LBLDATNOVSEL.setText(DTOC(history ? last.KHIS_DATAllimiteUTILIZADA : last.KARQ_DATAllimiteUTILIZADA));
        LBLQUELIMSEL.setText(history ? last.KHIS_USUARIOdaLIMPEZA : last.KARQ_USUARIOdaLIMPEZA);
    }

    QString LIMPEZA_MANUT_KMENS() const {
        const QDate limit = TXTNOVADATA.ASDATETIME();
        if (limit.isNull()) return "NOVA DATA LIMITE PARA A LIMPEZA NÃO FOI INFORMADA.";
        return limit > znGERAL.DATADIA ? "NOVA DATA LIMITE MAIOR QUE A DATA DE HOJE. NÃO PODE." : "";
    }

    bool confirm() override {
        if (APRESENTA_KMENS(LIMPEZA_MANUT_KMENS())) return true;
        showField(TXTNOVADATA);
        return false;
    }

    CONTROL(QLabel, LBLDATLIMSEL);
    CONTROL(QLabel, LBLDATNOVSEL);
    CONTROL(QLabel, LBLQUELIMSEL);
    CONTROL(QLabel, LBLDATADIA, DTOC(znGERAL.DATADIA));
    CONTROL(QLabel, LBLDIASPRAZO);
    CONTROL(QLabel, LBLDTLIMITE);
    CONTROL(QLabel, LBLTOTREGATUAL);
};

bool userGivesUpHistory() {
    constexpr int right = 35;
    if (!USUACESSO(right) ||
        !SIM_NAO(
            "   Você está pedindo para fazer Limpeza de um Cadastro Histórico. É\r\n"
            "importante lembrar que após essa função ser executada NÃO SERÁ\r\n"
            "MAIS POSSÍVEL a Recuperação dos registros eliminados, por nenhuma\r\nopção disponível no Sistema.",
            "N_Confirma Limpeza do HISTÓRICO ?") ||
        !SIM_NAO("   Como Não será mais possível a Recuperação dos registros eliminados\r\n"
                 "neste instante, é importante que se tenha um BackUp desta posição.\r\n"
                 "Se o mesmo Já foi tirado confirme afirmativamente abaixo.\r\ndisponível no Sistema.",
                 "N_Já foi tirado um BackUp antes da Limpeza do HISTÓRICO ?"))
        return false;
    TznOBRVCL::MENSAGEM(
        "Para efetuar a Limpeza do Histórico será solicitado em seguida uma SENHA própria para isso.\r\n"
        "Caso essa opção seja realmente necessária entre em contato com a ZUNO para obtenção dessa senha.",
        somSUCESSO);
    return SOLICITAaSENHAdoUSUARIO(KSENHAdaLIMPEZA, "Limpeza do Cadastro Histórico");
}

const QStringList kHistoryExplanation{
    "   Este programa irá eliminar do Cadastro Histórico, todos os",
    "registros la existentes, Baixados/Emitidos anterirmente a uma",
    "data limite a ser confirmada em seguida.",
    "   Referência para a limpeza: Mesma data da limpeza do cadastro principal.",
    "Elimina somente os ANTERIORES a data limite mantendo os demais.",
    "   E importante observar, que os registros eliminados por esta",
    "função, não poderão mais ser acessados pelo sistema. Portanto",
    "antes da confirmação abaixo, certifique-se que os mesmos não serão",
    "mais necessários no futuro."};

bool standOnSameValues(const Table& one, const Table& other) {
    for (int place = 0; place < one.columns().size(); ++place)
        if (one.value(place) != other.value(place)) return false;
    return true;
}

}  // namespace

QString TarqLIMPEZA::description() const {
    return OBTENCAOdoNOMEdoARQUIVO(m_cleaned.table);
}

bool TarqLIMPEZA::INICIA_LIMPEZA() {
    REGISTRA("INICIA_LIMPEZA");
    if (m_cleaned.table.recordCount() == 0)
        return APRESENTA_KMENS("NÃO EXISTEM REGISTROS DISPONÍVEIS NO ARQUIVO PARA FAZER A LIMPEZA.");
    if (m_cleaned.history && !ARQ_IS_ESTRUTURAS_IGUAIS(m_cleaned.table, *m_cleaned.history)) return false;
    return !m_cleaned.isHistory || userGivesUpHistory();
}

void TarqLIMPEZA::EXECUTA(const QStringList& explanation, const std::function<Totals()>& clean) {
    if (!INICIA_LIMPEZA()) return;
    const bool isHistory = m_cleaned.isHistory;
    oPRINT.run(
        {.title = isHistory ? "LIMPEZA DE ARQUIVO HISTÓRICO" : "LIMPEZA PERIÓDICA DE ARQUIVO",
         .width = 100,
         .explanation = isHistory ? kHistoryExplanation : explanation},
        [&] {
            if (!SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO) || !askLimit() || !GRAVA_DADOSLIMPEZA())
                return false;
            ENCERRA_PROCEDIMENTOdeLIMPEZA(clean());
            return true;
        });
}

bool TarqLIMPEZA::askLimit() {
    TFRMZNLIMPEZAPRINCIPAL form(m_cleaned);
    if (!form.exec()) return false;
    KDATALIMITEparaLIMPEZA = form.TXTNOVADATA.ASDATETIME();
    return true;
}

// Readers look into the history only for days before the stored limit, and check-ups miss nothing that is
// older than the history's own. So a limit is stored before the first record moves, and it never goes back.
bool TarqLIMPEZA::GRAVA_DADOSLIMPEZA() {
    Table& installation = m_cleaned.installation;
    ChangeGroup onTheDisk;
    if (!LOCK_REG(installation)) return false;
    TmanLIMPEZAARQINS last;
    last.LE_DADOSLIMPEZA(installation.rawText(m_cleaned.column));
    const auto half = [](const QDate& day, const QString& user, const QDate& limit) {
        return DTOC(day) + SIS_LEFTF(user, 10) + DTOC(limit);
    };
    const auto thisRun = [&](const QDate& lastLimit) {
        return half(znGERAL.DATADIA, znGERAL.CODIGOUSU, std::max(lastLimit, KDATALIMITEparaLIMPEZA));
    };
    const QString record =
        m_cleaned.isHistory
            ? half(last.KARQ_DATAdaLIMPEZA, last.KARQ_USUARIOdaLIMPEZA, last.KARQ_DATAllimiteUTILIZADA) +
                  thisRun(last.KHIS_DATAllimiteUTILIZADA)
            : thisRun(last.KARQ_DATAllimiteUTILIZADA) +
                  half(last.KHIS_DATAdaLIMPEZA, last.KHIS_USUARIOdaLIMPEZA, last.KHIS_DATAllimiteUTILIZADA);
    installation.set(m_cleaned.column, record);
    installation.post();
    onTheDisk.commit();
    return true;
}

QList<quint32> TarqLIMPEZA::recordsToGo(const std::function<bool()>& mayGo) {
    Table& table = m_cleaned.table;
    // Records that only wait for the packing count as removed.
    std::optional<DeletedRecordsVisible> deleted;
    if (table.kind() == TableKind::Dbf) deleted.emplace();
    QList<quint32> records;
    visitRecords(table, "Aguarde. Pesquisando o " + description() + "...", [&] {
        ++KLIMPEZAregLIDOS;
        if (table.isDeleted())
            ++KLIMPEZAregDELETADOS;
        else if (mayGo())
            records << table.recordNumber();
        else
            ++KLIMPEZAregMANTIDOS;
    });
    return records;
}

// Clean-ups of former versions could stop between the copy and the removal.
bool TarqLIMPEZA::copyToHistory() {
    if (!m_cleaned.history) return true;
    Table &table = m_cleaned.table, &history = *m_cleaned.history;
    const QString number = history.tags().first().key;
    return (history.seek(table.value(number)) && standOnSameValues(table, history)) ||
           ARQ_GRAVA_REG(table, history);
}

void TarqLIMPEZA::LIMPA(const std::function<bool()>& mayGo, const std::function<bool()>& remove) {
    const QList<quint32> records = recordsToGo(mayGo);
    TznBARRA bar;
    bar.INICIALIZA(int(records.size()), "Aguarde. Efetuando a limpeza do " + description() + "...");
    // Removals from a history reach tables that others work with, and must not hold them for long.
    const int atOnce = m_cleaned.isHistory ? kRecordsOfGroup / 10 : kRecordsOfGroup;
    for (qsizetype done = 0; done < records.size(); done += atOnce) {
        m_notRemoved = int(records.size() - done);
        if (bar.RECUPERA_FLAGINTERROMPE()) return;
        const QList<quint32> some = records.mid(done, atOnce);
        ChangeGroup group;
        for (const quint32 record : some) {
            bar.SO_CONTA();
            if (!m_cleaned.table.goTo(record) || !copyToHistory() || !remove()) return;
        }
        group.commit();
        KLIMPEZAregDELETADOS += int(some.size());
    }
    m_notRemoved = 0;
}

void TarqLIMPEZA::ENCERRA_PROCEDIMENTOdeLIMPEZA(const Totals& totals) {
    REGISTRA("ENCERRA_PROCEDIMENTOdeLIMPEZA");
    if (KLIMPEZAregDELETADOS > 0) {
        TBZNTABELAS(m_cleaned.table.number()).ISTEVEEXCLUSAO = true;
        REORGANIZACAOdeARQUIVOS_MARCADOS();
    }
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    oPRINT.CHARcomCABEC(2, oPRINT.COLESQ, "Arquivo utilizado para Limpeza..: " + description());
    oPRINT.CHARcomCABEC(1, oPRINT.COLESQ,
                        "Data Limite utilizada...........: " + DTOC(KDATALIMITEparaLIMPEZA));
    oPRINT.LINHA(1);
    for (const auto& [caption, count] : totals)
        oPRINT.CHARcomCABEC(1, oPRINT.COLAUX,
                            caption.isEmpty() ? caption : caption + TRANSF(count, "@E 9999,999"));
    if (m_notRemoved) {
        oPRINT.CHARcomCABEC(
            2, oPRINT.COLESQ,
            QString("LIMPEZA INTERROMPIDA. EXECUTE-A NOVAMENTE. Registros que faltam: %1").arg(m_notRemoved));
    }
}
