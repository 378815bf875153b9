#include "company/password_prompt.h"
#include "framework/tables/files.h"
#include "framework/tables/upkeep/table_copies.h"
#include "framework/text/conversions.h"
#include "framework/ui/progress.h"
#include "platform/files/stored_path.h"
#include "platform/ui/form.h"
#include "utilities/exclusive_table.h"
#include "utilities/support/support_tools.h"

using TznOBRVCL::MENSAGEM;

namespace {

const QString kBothNames = "OS DOIS NOMES DOS ARQUIVOS PRECISAM SER INFORMADOS.";

class TFRMESPARQUIVO : public Form {
  public:
    // True: done, and the names are emptied.
    using Work = std::function<bool(const QString& first, const QString& second)>;
    struct Texts {
        QString caption, first, second;
    };

    TFRMESPARQUIVO(const Texts& texts, TarqTIPOCRIA kind, Work work, bool repeats = true)
        : m_work(std::move(work)), m_repeats(repeats) {
        setWindowTitle(texts.caption);
        addName(texts.first, TXTKARQATUAL, BTNOPENLER1, kind);
        addName(texts.second, TXTKARQNOVO, BTNOPENLER2, kind);
        setEnterButton(BTNOK);
    }

  private:
    void addName(const QString& label, LineEdit& name, Button& choice, TarqTIPOCRIA kind) {
        body().row(label, name, choice);
        name.setMaxLength(260);  // a path that was cut would be another file's
        connect(&name, &QLineEdit::textEdited, this, [&name] {
            const int cursor = name.cursorPosition();
            name.setText(name.text().toUpper());
            name.setCursorPosition(cursor);
        });
        connect(&choice, &QPushButton::clicked, this, [&name, kind] {
            const QString path =
                DIALOGO_LER_ARQUIVO(kind, "Selecione o arquivo para opção solicitada", name.text());
            if (!path.isEmpty()) name.setText(path.toUpper());
        });
    }

    bool confirm() override {
        bool isDone = false;
        showingTableErrors(
            [&] { isDone = m_work(TXTKARQATUAL.text().trimmed(), TXTKARQNOVO.text().trimmed()); });
        if (isDone) {
            TXTKARQATUAL.clear();
            TXTKARQNOVO.clear();
        }
        showField(TXTKARQATUAL);
        return isDone && !m_repeats;
    }

    const Work m_work;
    const bool m_repeats;
    CONTROL(LineEdit, TXTKARQATUAL, 40);
    CONTROL(LineEdit, TXTKARQNOVO, 40);
    CONTROL(Button, BTNOPENLER1, "Escolhe...", "document-open");
    CONTROL(Button, BTNOPENLER2, "Escolhe...", "document-open");
};

bool areSameFile(const QString& one, const QString& other) {
    return files::absolutePath(one).compare(files::absolutePath(other), Qt::CaseInsensitive) == 0;
}

void RENOMEIAouCOPIAdeARQUIVO(const QString& function, const QString& caption,
                              const TFRMESPARQUIVO::Work& work) {
    REGISTRA("RENOMEIAouCOPIAdeARQUIVO - Função: " + function);
    const auto checkedWork = [&](const QString& from, const QString& to) {
        if (from.isEmpty() || to.isEmpty()) return APRESENTA_KMENS(kBothNames);
        if (!files::fileExists(from))
            return APRESENTA_KMENS("ARQUIVO SOLICITADO INEXISTENTE NO DISCO.\r\nARQUIVO: " + from);
        if (!work(from, to)) return false;
        MENSAGEM("Função efetuada com sucesso:" + function, somSUCESSO);
        REGISTRA(function + ": " + from + " para " + to);
        return true;
    };
    TFRMESPARQUIVO({caption, "Nome ATUAL do arquivo", "NOVO nome do arquivo"}, arqtipoQUALQUER, checkedWork)
        .exec();
}

QString objectionToMerge(const QString& receiving, const QString& copied) {
    const auto isTable = [](const QString& name) { return name.endsWith(".ADT") || name.endsWith(".DBF"); };
    if (receiving.isEmpty() || copied.isEmpty()) return "OS DOIS NOMES DAS TABELAS PRECISAM SER INFORMADOS.";
    if (areSameFile(receiving, copied)) return "OS DOIS NOMES DAS TABELAS NÃO PODEM SER IGUAIS.";
    if (!isTable(receiving))
        return "TABELA RECEPTORA PRECISA SER DE UM DOS FORMATOS DE TABELA TRATADOS PELO SISTEMA.\r\nTABELA: " +
               receiving;
    if (!tableExists(receiving)) return "TABELA RECEPTORA INEXISTENTE NO DISCO.\r\nTABELA: " + receiving;
    if (!isTable(copied))
        return "TABELA A SER COPIADA PRECISA SER DE UM DOS FORMATOS DE TABELA TRATADOS PELO SISTEMA.\r\nARQUIVO: " +
               copied;
    if (!tableExists(copied)) return "TABELA A SER COPIADA INEXISTENTE NO DISCO.\r\nTABELA: " + copied;
    if (receiving.right(3) != copied.right(3))
        return "TABELA RECEPTORA E TABELA A SER COPIADA PRECISAM SER DO MESMO TIPO DE TABELA.";
    return {};
}

bool merge(const QString& receiving, const QString& copied) {
    if (!APRESENTA_KMENS(objectionToMerge(receiving, copied))) return false;
    Table table(receiving);
    const ExclusiveTable alone(table, msgSEM_MENSAGEM);
    if (!alone) {
        return APRESENTA_KMENS(
            "TABELA RECEPTORA NÃO ESTÁ DISPONÍVEL PARA EXECUTAR O MERGE.\r\n"
            "PRECISAR SER UTILIZADO EM MODO EXCLUSIVO.");
    }
    if (!ARQ_APPENDFROM(table, copied, arqtipoTABELAGERAL))
        return APRESENTA_KMENS("Não foi possível efetuar o MERGE das tabelas.");
    MENSAGEM("MERGE efetuado com sucesso.", somSUCESSO);
    return true;
}

bool isUnreadable(const Table& table, int column) {
    try {
        if (table.isEmpty(column)) return false;
        const QVariant value = table.value(column);
        return table.columns()[column].type == ColumnType::Date && value.toDate().isNull();
    } catch (const TableError&) {
        return true;
    }
}

void emptyUnreadableValues(Table& table) {
    const DeletedRecordsVisible all;
    table.setTag({});
    visitRecords(table, "Aguarde. Reestruturando o Arquivo solicitado...", [&] {
        for (int column = 0; column < table.columns().size(); ++column)
            if (isUnreadable(table, column) && (table.isEditing() || table.edit())) table.clear(column);
        if (table.isEditing()) table.post();
    });
}

QString objectionToComparison(const QString& first, const QString& second) {
    if (first.isEmpty() || second.isEmpty()) return kBothNames;
    if (areSameFile(first, second)) return "NÃO PODE COMPARAR O ARQUIVO COM ELE MESMO.";
    if (!tableExists(first)) return "ARQUIVO ATUAL INFORMADO INEXISTENTE NO DISCO.\r\nARQUIVO: " + first;
    return tableExists(second) ? QString()
                               : "ARQUIVO HISTÓRICO INFORMADO INEXISTENTE NO DISCO.\r\nARQUIVO: " + second;
}

void VALIDACAO_MESMOESTRUTURAS(const QString& first, const QString& second) {
    const QList<Column> from = readStructure(first).columns, to = readStructure(second).columns;
    const QString ofFirst = "\r\nNome do arquivo: " + first, ofSecond = "\r\nArquivo Histórico: " + second;
    if (from.size() != to.size()) {
        const QString total = "\r\n   - Total de campos na estrutura: %1";
        return MENSAGEM("ENCONTRADA DIFERENÇA ENTRE AS ESTRUTURAS INFORMADAS." + ofFirst +
                            total.arg(from.size()) + ofSecond + total.arg(to.size()),
                        somERRO);
    }
    const auto described = [](const Column& column) {
        return column.name + " - Tamanho: " + QString::number(column.length);
    };
    for (int place = 0; place < from.size(); ++place) {
        if (from[place] == to[place]) continue;
        MENSAGEM("Estruturas dos arquivos abaixo estão imcompatíveis." + ofFirst + ofSecond +
                     "\r\nCampo Origem: " + described(from[place]) +
                     "\r\nCampo Destino: " + described(to[place]),
                 somERRO);
    }
    if (from != to) return;
    MENSAGEM("NÃO ENCONTRADA DIFERENÇA ENTRE AS ESTRUTURAS INFORMADAS." + ofFirst + ofSecond +
                 "\r\nTotal de campos na estrutura: " + QString::number(from.size()),
             somSUCESSO);
}

}  // namespace

bool mayUseRestrictedTool(const QString& tool) {
    return SOLICITAaSENHAdoUSUARIO("FERRAMENTAS", "Restrito - " + tool);
}

QString tableWasTaken(const QString& path) {
    return "O ARQUIVO FOI ABERTO POR OUTRA ESTAÇÃO. TENTE NOVAMENTE.\r\nARQUIVO: " + path;
}

void RENOMEIA_ARQUIVO() {
    if (!mayUseRestrictedTool("Muda nome de arquivo")) return;
    RENOMEIAouCOPIAdeARQUIVO("RENOMEIA", "Muda nome de arquivo", [](const QString& from, const QString& to) {
        if (files::fileExists(to)) return APRESENTA_KMENS("NOVO NOME INFORMADO JÁ EXISTENTE NO DISCO.");
        return OBR_RENOMEIAARQ(from, to, renoSEM_MENSAGEMdeERRO) ||
               APRESENTA_KMENS("NÃO FOI POSSÍVEL RENOMEAR O ARQUIVO. VERIFIQUE ESPAÇO NO DISCO.");
    });
}

void COPIA_ARQUIVO() {
    if (!mayUseRestrictedTool("Cópia de arquivo")) return;
    RENOMEIAouCOPIAdeARQUIVO("COPIA", "Cópia de arquivo", [](const QString& from, const QString& to) {
        return (!files::fileExists(to) ||
                SIM_NAO("NOVO NOME INFORMADO JÁ EXISTE NO DISCO.\r\nDEVERÁ SER SUBSTITUIDO ?", "Confirme")) &&
               OBR_COPIAARQ(from, to, msgCOM_MENSAGEM);
    });
}

void MERGEdeARQUIVOS() {
    REGISTRA("MERGEdeARQUIVOS");
    if (!mayUseRestrictedTool("Merge de Tabelas")) return;
    TFRMESPARQUIVO({"Merge de tabelas", "Nome da tabela RECEPTORA", "Nome da tabela A SER COPIADA"},
                   arqtipoTABELAGERAL, merge)
        .exec();
}

void ESP_REESTRUTURA() {
    REGISTRA("=1=>ESP_REESTRUTURA");
    if (!mayUseRestrictedTool("Recriação de Tabela")) return;
    const QString path = DIALOGO_LER_ARQUIVO(arqtipoTABELADBF, "Selecione o arquivo a ser reestruturado");
    if (path.isEmpty()) return;
    Table table(path);
    const ExclusiveTable alone(table);
    if (!alone) return;
    const Structure structure = table.structure();
    emptyUnreadableValues(table);
    table.close();
    if (changeStructure(path, structure))
        MENSAGEM("Reestruturação concluída com sucesso.", somSUCESSO);
    else
        APRESENTA_KMENS(tableWasTaken(path));
}

void RECUPERACAOdeREGISTROS() {
    if (!mayUseRestrictedTool("Recuperação de registros") ||
        !SIM_NAO(
            "   Esta função irá tentar recuperar registros de arquivos escolhido logo após confirmada esta mensagem.",
            "Recuperar arquivo ?"))
        return;
    const QString path = DIALOGO_LER_ARQUIVO(arqtipoTABELADBF, "Arquivo para recuperação");
    if (path.isEmpty()) return;
    Table table(path);
    const ExclusiveTable alone(table);
    if (!alone) return;
    {
        const DeletedRecordsVisible all;
        table.setTag({});
        for (bool found = table.first(); found; found = table.next())
            if (table.isDeleted() && !table.recall()) return MENSAGEM(tableWasTaken(path), somERRO);
    }
    MENSAGEM("Recuperação dos registros concluída com sucesso.", somSUCESSO);
}

void VALIDACAO_ESTRUTURAS() {
    REGISTRA("=1=>VALIDACAO_ESTRUTURAS");
    if (!mayUseRestrictedTool("Validação de estruturas")) return;
    const auto compare = [](const QString& first, const QString& second) {
        if (!APRESENTA_KMENS(objectionToComparison(first, second))) return false;
        VALIDACAO_MESMOESTRUTURAS(first, second);
        return true;
    };
    TFRMESPARQUIVO({"Validação de Estrutura", "Nome do arquivo (com extensão)",
                    "Nome do Arquivo Histórico (com extensão)"},
                   arqtipoTABELAGERAL, compare, false)
        .exec();
}
