#include "utilities/cleanup/code_change.h"

#include <QHash>
#include <deque>

#include "framework/reports/count_lines.h"
#include "framework/state/hooks.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/pictures.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "utilities/exclusive_table.h"

static constexpr int kCodeInKey = 10;

static QString descriptionOf(const char* table) {
    return TBNOMEARQ(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(table)).description;
}

static QString labelOf(const char* table, const QString& path) {
    return ARQUIVO_TRATAMENTOdoNOME(path, dirTIRAARQUIVO) + " - " + descriptionOf(table);
}

// Empty where a key is of something else.
static QString codeIn(const Table& table, const CodeUse& use) {
    if (use.placeInList >= 0) return table.text(use.column).split(';').value(use.placeInList);
    if (!use.keyPrefix) return table.text(use.column);
    const QString key = table.rawText(use.qualifier) + table.rawText(use.column), prefix = use.keyPrefix;
    return key.startsWith(prefix) ? withoutTrailingBlanks(key.mid(prefix.size(), kCodeInKey)) : QString();
}

static void setCode(Table& table, const CodeUse& use, const QString& code) {
    if (use.placeInList >= 0) {
        QStringList texts = table.text(use.column).split(';');
        texts[use.placeInList] = code;
        return table.set(use.column, texts.join(';'));
    }
    if (!use.keyPrefix) return table.set(use.column, code);
    const qsizetype place = qstrlen(use.keyPrefix) - table.rawText(use.qualifier).size();
    table.set(use.column,
              table.rawText(use.column).replace(place, kCodeInKey, code.leftJustified(kCodeInKey)));
}

static bool hasTwin(const Table& table, const CodeUse& use, const QString& newCode) {
    if (use.uniqueWith.isEmpty()) return false;
    QVariantList values{newCode};
    for (const QString& column : use.uniqueWith) values << table.text(column);
    return table.newCursor()->locate(QStringList{use.column} + use.uniqueWith, values);
}

// The files of a run, each held for this station alone from the first change to the last.
class TznALTERACODIGO::Files {
  public:
    // Null: another station has it, which was shown.
    Table* open(const QString& path) {
        const auto [place, isNew] = m_tables.try_emplace(path, path);
        if (isNew) m_holds.emplace_back(place->second);
        return place->second.isOpen() ? &place->second : nullptr;
    }

    struct Visit {
        CodeUse use;
        QList<Table*> tables;  // several for the monthly files
    };
    QList<Visit> visits;

  private:
    std::map<QString, Table> m_tables;
    std::deque<ExclusiveTable> m_holds;
};

void TznALTERACODIGO::ALTERACAOdeCODIGOemSERIE_INICIO(const std::function<void()>& change) {
    REGISTRA("ALTERACAOdeCODIGOemSERIE_INICIO");
    QStringList lines{"   Esta opção irá permitir a alteração dos Códigos ou de alguns",
                      "campos pré-determinados em série."};
    if (m_uses.mainTable == QLatin1String("CONTAMUN")) {
        lines += {"   Poderá ser utilizada para criar um novo código ou transferir",
                  "todos os registros de um determinado código para outro já existente",
                  "como projeto, apropriação, grupo de produtos ou município."};
    }
    lines += {"   Outras informações sobre como isso será feito poderão ser obtidas",
              "no botão de ajuda disponibilizado na tela de parâmetros a ser", "apresentada em seguida.",
              "   ATENÇÃO: Esta opção somente poderá ser executada em modo exclusivo,",
              "sem nenhum outro usuário utilizando o sistema."};
    oPRINT.run({.title = "ATUALIZAÇÃO DE CÓDIGOS/CAMPOS EM SÉRIE", .width = 90, .explanation = lines}, [&] {
        oPRINT.TITESQ_INICIALIZA("Arquivo principal: " + descriptionOf(m_uses.mainTable));
        change();
        return true;
    });
}

// A word in both fields asks for something else than a change of this code: the forms know what.
static bool isCommand(const TKTBCODIGOSparaALTERACAO& pair) {
    const QString word = CAMPOEDITADOtoSTRING(pair.ALT_CODIGOATUAL, 10);
    return pair.ALT_CODIGOATUAL == pair.ALT_CODIGONOVO && (word == "LIMPAR" || word == "SERIE");
}

QString TznALTERACODIGO::CONSISTE_CODIGOS_INFORMADOS(const Pair& pair) const {
    if (isCommand(pair)) return {};
    const QString &current = pair.ALT_CODIGOATUAL, &wanted = pair.ALT_CODIGONOVO;
    if (TznOBRVCL::ISSTREMPTY(current)) return "NÃO FOI INFORMADO O CÓDIGO ATUAL DA ALTERAÇÃO.";
    if (TznOBRVCL::ISSTREMPTY(wanted)) return "NÃO FOI INFORMADO O NOVO CÓDIGO PARA A ALTERAÇÃO.";
    if (current == wanted) return "NOVO CÓDIGO NÃO PODE SER IGUAL AO CÓDIGO ATUAL.";
    QString ofCurrent, ofWanted;
    for (const Pair& other : m_pairs) {
        if (other.state != pair.state) continue;
        const auto told = [&](const char* which) {
            return which +
                   (" JÁ INFORMADO EM OUTRA ALTERAÇÃO ANTERIOR.\r\nCódigo Atual: " + other.ALT_CODIGOATUAL) +
                   "\r\nNovo Código: " + other.ALT_CODIGONOVO;
        };
        if (other.ALT_CODIGONOVO == current) ofCurrent = told("CÓDIGO ATUAL");
        if (other.ALT_CODIGOATUAL == wanted || other.ALT_CODIGONOVO == wanted) ofWanted = told("NOVO CÓDIGO");
    }
    return ofCurrent.isEmpty() ? ofWanted : ofCurrent;
}

void TznALTERACODIGO::ATUALIZA_MATRIZdeCODIGOS(const Pair& pair) {
    const auto same = std::ranges::find_if(m_pairs, [&](const Pair& other) {
        return other.ALT_CODIGOATUAL == pair.ALT_CODIGOATUAL && other.state == pair.state;
    });
    if (same == m_pairs.end())
        m_pairs << pair;
    else
        *same = pair;
}

bool TznALTERACODIGO::hasPairs() const {
    return !m_pairs.isEmpty() || APRESENTA_KMENS("NENHUM CÓDIGO FOI AINDA INFORMADO PARA ALTERAÇÃO.");
}

bool TznALTERACODIGO::CONFIRMA_LIMPEZAdeCODIGOS() {
    if (!hasPairs() ||
        !SIM_NAO("Confirma a limpeza dos códigos já informados para a alteração ?", "Confirme"))
        return false;
    m_pairs.clear();
    return true;
}

void TznALTERACODIGO::printLine(const QString& text) {
    oPRINT.CHARcomCABEC(1, oPRINT.COLESQ, text);
}

void TznALTERACODIGO::printPairs() {
    oPRINT.LINATU = 9999;
    oPRINT.TEXTO_CENTRALIZADO_COM_HIFENS(2, "Códigos informados para alteração");
    oPRINT.LINHA(1);
    for (const Pair& pair : m_pairs) {
        printLine("    de: " + pair.ALT_CODIGOATUAL + "   para: " + pair.ALT_CODIGONOVO +
                  (pair.state.isEmpty() ? "" : " - " + pair.state));
    }
    oPRINT.TEXTO_CENTRALIZADO_COM_HIFENS(2, "Arquivos considerados para alteração");
    oPRINT.LINHA(1);
}

// False when one of them is in use.
bool TznALTERACODIGO::openAll(Files& files) {
    const auto foldersOfOthers = hooks.foldersOfSharers(*DataModule::find(m_uses.mainTable));
    const bool keepsOwnCodes = std::ranges::none_of(m_pairs, &Pair::ALT_TRANSFERENCIAdeCODIGO);
    for (const CodeUse& use : m_uses.uses) {
        if (use.isOwnCode && keepsOwnCodes) continue;
        Table& component = *DataModule::find(use.table);
        component.close();
        const bool isIntegrated = TBZNTABELAS(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(use.table)).ISTBEXISTE;
        Files::Visit visit{use, {}};
        // This company's files, and those of others that have their codes from the same main table.
        for (const QString& file : ARQUIVOSdaTABELA(component, foldersOfOthers(use.table))) {
            const QString path = files::absolutePath(file).toUpper();
            const QString label = labelOf(use.table, path);
            if (!tableExists(path)) {
                m_counts.notIntegrated
                    << (isIntegrated ? "Não localizado: " + path + " - " : "Não integrado: ") + label;
            } else if (Table* table = files.open(path); !table) {
                ++m_counts.inUse;
                printLine("Em uso: " + label);
            } else if (table->columnIndex(use.column) < 0 ||
                       (use.qualifier && table->columnIndex(use.qualifier) < 0)) {
                ++m_counts.outdated;
                printLine("Versão defesada: " + label);
            } else {
                ++m_counts.considered;
                visit.tables << table;
            }
        }
        if (!visit.tables.isEmpty()) files.visits << visit;
    }
    return m_counts.inUse == 0;
}

int TznALTERACODIGO::ALTERA_UM_ARQUIVO(Table& table, const CodeUse& use, bool onlyCounts) {
    REGISTRA("ALTERA_UM_ARQUIVO: " + table.fileName());
    const bool isMain = qstrcmp(use.table, m_uses.mainTable) == 0;
    QHash<std::pair<QString, QString>, QString> newCodes;
    for (const Pair& pair : m_pairs)
        if (use.isOwnCode)
            newCodes[{pair.ownCode, {}}] = pair.ownCode.isEmpty() ? QString() : pair.newOwnCode;
        else if (!isMain || !pair.ALT_TRANSFERENCIAdeCODIGO)
            newCodes[{pair.ALT_CODIGOATUAL, pair.state}] = pair.ALT_CODIGONOVO;
    const bool remembersCode = isMain && table.columnIndex("CODANTACLI") >= 0;

    int count = 0;
    table.setTag({});  // the code may be part of the key
    visitRecords(table, "Aguarde. Pesquisando: " + descriptionOf(use.table), [&] {
        ++m_counts.read;
        const QString code = codeIn(table, use),
                      qualifier = use.qualifier ? table.text(use.qualifier) : QString();
        if (use.letters && (qualifier.isEmpty() || !QLatin1String(use.letters).contains(qualifier))) return;
        const QString newCode = newCodes.value({code, use.letters || use.keyPrefix ? QString() : qualifier});
        if (newCode.isEmpty() || hasTwin(table, use, newCode)) return;
        ++count;
        if (onlyCounts) return;
        if (!table.edit())
            throw TableError(table.refusal(), "O registro não pode ser alterado", table.path());
        if (remembersCode && table.isEmpty("CODANTACLI")) table.set("CODANTACLI", code);
        setCode(table, use, newCode);
        table.post();
    });
    return count;
}

void TznALTERACODIGO::changeAll(const Files& files, bool onlyCounts) {
    QStringList lines;
    ChangeGroup group;
    for (const auto& [use, tables] : files.visits) {
        int count = 0;
        for (Table* table : tables) count += ALTERA_UM_ARQUIVO(*table, use, onlyCounts);
        m_counts.changed += count;
        lines << "Pesquisado: " + labelOf(use.table, tables.last()->path()) +
                     " - existentes: " + QString::number(count);
    }
    group.commit();
    if (!onlyCounts && m_uses.mainTable == QLatin1String("CONTACLI")) movePictures();
    for (const QString& line : lines) printLine(line);
}

// They have the codes as their names, and lie beside each company's orders.
void TznALTERACODIGO::movePictures() const {
    const QStringList others = hooks.foldersOfSharers(DMCONTAS.TBCONTACLI)("FATURPED");
    for (const QString& folder : QStringList{QString()} + others)
        for (const Pair& pair : m_pairs)
            TmanIMAGEM::renamePicture(m_uses.mainTable, pair.ALT_CODIGOATUAL, pair.ALT_CODIGONOVO, folder);
}

bool TznALTERACODIGO::hasOldCode(const QString& path) const {
    const auto code = std::ranges::find_if(
        m_uses.uses, [this](const CodeUse& use) { return qstrcmp(use.table, m_uses.mainTable) == 0; });
    Table table(path);
    if (!tableExists(path) || !table.open(OpenMode::Shared, IndexUse::Ignore)) return false;
    for (bool found = table.first(); found; found = table.next())
        if (std::ranges::count(m_pairs, codeIn(table, *code), &Pair::ALT_CODIGOATUAL) > 0) return true;
    return false;
}

// Companies with customers in common may have products of their own: the customers' prices name those of both.
QString TznALTERACODIGO::warningOfOtherRegisters() const {
    const Table& main = *DataModule::find(m_uses.mainTable);
    const QString own = files::absolutePath(main.path()).toUpper();
    QMap<QString, bool> registers;
    QStringList common;
    for (const CodeUse& use : m_uses.uses) {
        const Table& table = *DataModule::find(use.table);
        for (const QString& folder : hooks.foldersOfSharers(table)(m_uses.mainTable)) {
            const QString path = (folder + main.fileName()).toUpper();
            if (path == own) continue;
            if (!registers.contains(path)) registers[path] = hasOldCode(path);
            if (registers[path]) common << descriptionOf(use.table);
        }
    }
    common.removeDuplicates();
    return common.isEmpty()
               ? QString()
               : "\r\n\r\nOUTRAS EMPRESAS TÊM ESSES CÓDIGOS NUM CADASTRO PRÓPRIO E UTILIZAM TAMBÉM ESTES ARQUIVOS:\r\n" +
                     common.join("\r\n") + "\r\nALTERE OS CÓDIGOS EM SEGUIDA TAMBÉM NELAS.";
}

bool TznALTERACODIGO::ATUALIZA_CODIGOS_INFORMADOS(bool KISFAZESTIMATIVA) {
    REGISTRA("ATUALIZA_CODIGOS_INFORMADOS");
    if (!hasPairs()) return false;
    if (!KISFAZESTIMATIVA &&
        !SIM_NAO(QString("Confirma as alterações informadas ?\r\nTotal de Códigos à alterar: %1")
                         .arg(m_pairs.size()) +
                     warningOfOtherRegisters(),
                 "Confirme"))
        return false;
    m_counts = {};
    printPairs();
    bool onlyCounts = KISFAZESTIMATIVA;
    {
        Files files;
        // A table that was left out would keep codes that no longer exist, and no later run could reach them.
        if (!openAll(files) && !std::exchange(onlyCounts, true)) {
            APRESENTA_KMENS(
                "EXISTEM ARQUIVOS EM USO. NENHUM CÓDIGO FOI ALTERADO.\r\n"
                "Será feita somente uma estimativa. Tente novamente quando estiverem liberados.");
        }
        changeAll(files, onlyCounts);
    }
    if (!m_counts.notIntegrated.isEmpty()) {
        oPRINT.TEXTO_CENTRALIZADO_COM_HIFENS(2, "Arquivos Não integrados ao Sistema");
        oPRINT.LINHA(1);
        for (const QString& line : m_counts.notIntegrated) oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ, line);
    }
    IMPRIME_TOTAISdoPROCESSAMENTO(onlyCounts);
    if (!onlyCounts) m_pairs.clear();
    return true;
}

void TznALTERACODIGO::takeSeries(const Series& series) {
    m_series = series;
    if (series.faults.isEmpty()) return;
    for (const QString& fault : series.faults) oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ, fault);
    APRESENTA_KMENS(
        "NÃO É POSSÍVEL FAZER A ATUALIZAÇÃO DOS CÓDIGOS EM FUNÇÃO DOS ERROS APRESENTADOS.\r\n"
        "VERIFIQUE O RELATÓRIO DE OCORRÊNCIAS LISTADO A SEGUIR.");
    m_counts = {};
    m_counts.read = series.read;
    IMPRIME_TOTAISdoPROCESSAMENTO(true);
}

void TznALTERACODIGO::IMPRIME_TOTAISdoPROCESSAMENTO(bool onlyCounted) {
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(5, ideempNAO_IDENTIFICA_EMPRESA);
    const auto& [considered, inUse, outdated, read, changed, notIntegrated] = m_counts;
    printCounts(oPRINT, {{2, "Total de Códigos à alterar..................: ", int(m_pairs.size())},
                         {2, "Total de arquivos pesquisados...............: ",
                          int(notIntegrated.size()) + considered + inUse + outdated},
                         {1, "   - Total de arquivos Considerados.........: ", considered},
                         {1, "   - Total de arquivos Não Integrados.......: ", int(notIntegrated.size())},
                         {1, "   - Total de arquivos Em Uso...............: ", inUse},
                         {1, "   - Total de arquivos com Versão Defasada..: ", outdated}});
    if (m_series) {
        const int withoutGroup = m_series->KTOTCLIENTESsemGRUPO,
                  unchanged = m_series->KTOTCLIENTESsemALTERACAO,
                  doubles = m_series->KTOTDUPLICIDADEdeCODIGOS;
        printCounts(
            oPRINT,
            {{2, "Total de ocorrencias encontradas............: ", withoutGroup + unchanged + doubles},
             {1, "   - Total de Clientes SEM Grupo............: ", withoutGroup},
             {1, "   - Total de Clientes SEM Alteração........: ", unchanged, " [Grupo = código cliente]"},
             {1, "   - Gerando Duplicidade de código..........: ", doubles, " [Grupo já existente]"}});
    }
    printCounts(oPRINT, {{2, "Total de registros pesquisados..............: ", read},
                         {1,
                          onlyCounted ? "   - Registros possíveis de alteração.......: "
                                      : "   - Alterações efetuadas...................: ",
                          changed},
                         {1, "   - Registros Não enquadrados..............: ", read - changed}});
    oPRINT.ENCERRA_FOLHA(9999);
}

bool TznALTERACODIGO::SAIDAdaALTERACAO_CODIGO() const {
    REGISTRA("SAIDAdaALTERACAO_CODIGO");
    return m_pairs.isEmpty() || SIM_NAO("Deseja Realmente abandonar as alterações informadas ?", "Confirme");
}
