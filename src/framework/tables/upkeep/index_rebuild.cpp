#include "framework/tables/upkeep/index_rebuild.h"

#include "framework/state/ini.h"
#include "framework/state/modules.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/progress.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_files.h"

namespace {

class Rebuild {
  public:
    explicit Rebuild(TidxPARAM which) : m_which(which) {}
    void run();
    QStringList notRebuilt;

  private:
    void rebuildMonths(Table& component);
    void rebuildOne(Table& table);
    bool rebuildFile(Table& table);

    TidxPARAM m_which;
    TznBARRA m_bar;
};

void Rebuild::run() {
    TiniTRATA settings(iniZUNOINST);
    const QString module = OBR_TRznSISTEMAS(trznsTIPOtoTEXTOREDUZIDO);
    m_bar.INICIALIZA(settings.LEITURA_INI("ARQUIVOS", module, "50").toInt(),
                     "Aguarde. Reorganizando os arquivos do sistema...");
    for (const Structure& structure : Structure::all()) {
        const int number = structure.facts["number"].toInt();
        if (!number || !TBZNTABELAS(number).ISTBEXISTE) continue;
        const QString when = structure.facts["rebuild"];
        if (when == "never" || (when == "after deletions" && !TBZNTABELAS(number).ISTEVEEXCLUSAO)) continue;
        Table& table = *DataModule::find(structure.name);
        temARQUIVOSmensais(number) ? rebuildMonths(table) : rebuildOne(table);
    }
    settings.GRAVACAO_INI("ARQUIVOS", module, QString::number(m_bar.KTOTALdePASSADASdaBARRA()));
    m_bar.ENCERRA();
}

// Works on the twelve files without moving the component from the one that it stands for.
void Rebuild::rebuildMonths(Table& component) {
    if (m_which == idxREORGANIZA_MARCADOS) component.close();
    int month = 0;
    for (const QString& path : ARQUIVOSdaTABELA(component)) {
        if (!TBDELEMESES[++month] && m_which == idxREORGANIZA_MARCADOS) continue;
        Table file(path);
        file.setNumber(component.number());
        TBZNTABELAS(file.number()).ISTEVEEXCLUSAO = true;
        rebuildOne(file);
    }
}

static QString tagOf(const Table& table) {
    return ARQUIVO_TRATAMENTOdoNOME(table.fileName(), dirSEMEXTENSAO);
}

void Rebuild::rebuildOne(Table& table) {
    m_bar.SO_CONTA();
    TTBZNTABELAS& state = TBZNTABELAS(table.number());
    if (m_which != idxREORGANIZA_TODOS && !state.ISTEVEEXCLUSAO) return;
    const QString description = OBTENCAOdoNOMEdoARQUIVO(table);
    m_bar.ATUALIZA_TITULO_BARRA("Reorganizando: " + description +
                                (description.endsWith("Mês") ? " " + tagOf(table).right(2) : QString()));
    REGISTRA("Reorganizando: " + table.path());
    if (m_which == idxREORGANIZA_MARCADOS) table.close();
    const QString name = ARQUIVO_TRATAMENTOdoNOME(table.path(), dirSEMEXTENSAO) + " - " + description;
    try {
        if (rebuildFile(table))
            state.ISTEVEEXCLUSAO = false;
        else
            notRebuilt.append(name);
    } catch (const TableError& error) {
        if (error.code() == TableError::NoSpace) throw;
        notRebuilt.prepend(name + ": " + error.text());  // the others need their indexes all the same
    }
}

// False when somebody has the table open, this program included, or when there is no such file.
bool Rebuild::rebuildFile(Table& table) {
    if (table.isOpen() || !tableExists(table.path()) ||
        !ABRE_SEM_INDICE(table, OpenMode::Exclusive, msgSEM_MENSAGEM)) {
        return false;
    }
    const CatalogueEntry& entry = TBNOMEARQ(table.number());
    QList<Tag> tags;
    if (!entry.key1.isEmpty()) tags += {tagOf(table), entry.key1, {}, false};
    if (const Structure* structure = Structure::expected(entry.file)) tags += structure->tags.mid(1);
    try {
        table.pack();
        if (!tags.isEmpty()) table.setTags(tags);
    } catch (...) {
        table.close();
        throw;
    }
    table.close();
    return true;
}

void showNotRebuilt(const QStringList& tables) {
    QString text =
        "A REORGANIZAÇÃO NÃO FOI COMPLETA POIS EXISTE ALGUM OUTRO MÓDULO SENDO UTILIZADO NO MOMENTO.\r\n"
        "Os arquivos abaixo não foram reorganizados:\r\n";
    for (const QString& table : tables.mid(0, 5)) text += "   - " + table + "\r\n";
    if (tables.size() > 5) text += QString("   - Entre outros (no total: %1)").arg(tables.size());
    TznOBRVCL::MENSAGEM(text, somSUCESSO, "Tente novamente a Reorganização");
}

}  // namespace

void ARQ_INDEXA_GERAL(TopcCONFIRMA confirmation, TidxPARAM which) {
    REGISTRA("ARQ_INDEXA_GERAL");
    if (confirmation == opcCOM_CONFIRMACAO &&
        !SIM_NAO("   Esta opção, irá Reorganizar os arquivos de acordo\r\n"
                 "com a ordem necessária a cada um deles.\r\n"
                 "   Normalmente esses índices são mantidos automaticamente\r\n"
                 "pelo sistema, sendo necessário esta opção somente para\r\n"
                 "casos de perdas eventuais dos mesmos. ",
                 "Confirma Reorganização dos Arquivos ?")) {
        return;
    }
    Rebuild rebuild(which);
    rebuild.run();
    znGERAL.KQUALINDEXARGERAL = idxINICIALIZA;
    if (!rebuild.notRebuilt.isEmpty()) {
        showNotRebuilt(rebuild.notRebuilt);
    } else if (confirmation == opcCOM_CONFIRMACAO) {
        TznOBRVCL::MENSAGEM("Reorganização dos arquivos concluída com sucesso...", somSUCESSO);
    }
}

void REORGANIZACAOdeARQUIVOS_MARCADOS() {
    REGISTRA("REORGANIZACAOdeARQUIVOS_MARCADOS");
    ARQ_INDEXA_GERAL(opcSEM_CONFIRMACAO, idxREORGANIZA_MARCADOS);
}
