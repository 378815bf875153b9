#include "framework/tables/auxiliary_tables.h"

#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "platform/tables/table_files.h"

static const QString KINDICE = "AUXILIAR";

TauxTABELA::~TauxTABELA() {
    notingErrors("TauxTABELA", [this] { removeTemporary(); });
}

void TauxTABELA::removeTemporary() {
    oARQAUX.close();
    if (m_isTemporary) (void)deleteTable(oARQAUX.path());
}

void TauxTABELA::ADDCAMPO(const QString& name, TtipCAMPO type, int width, int decimals) {
    if (name.size() > 10) {
        TznOBRVCL::MENSAGEM(
            "TAMANHO DO NOME DO CAMPO É MAIOR QUE 10 CARACTERES. NÃO PODE. FOI TRUNCADO PARA TESTES.\r\nCampo: " +
                name,
            somERRO, "ATENÇÃO PROGRAMADOR");
    }
    constexpr ColumnType types[] = {ColumnType::Text, ColumnType::Numeric, ColumnType::Date};
    addColumn(name.left(10), types[int(type)], width, decimals);
}

void TauxTABELA::addColumn(const QString& name, ColumnType type, int width, int decimals) {
    const int fixed = fixedLength(type, TableKind::Dbf);
    m_columns.append({name, type, fixed ? fixed : width, decimals});
}

// Points the work table at the file asked for, or at a new temporary one.
QString TauxTABELA::place(const QString& path, TableKind kind) {
    removeTemporary();
    m_isTemporary = path.isEmpty();
    PREPENDENTRADA(oARQAUX, m_isTemporary ? CRIA_NOME_ARQ_TEMPORARIO(kind) : path);
    return oARQAUX.path();
}

bool TauxTABELA::openFile(const QString& key) {
    KISJA_CRIOU_TABELA_AUXILIAR = ABRE_NAO_TEM_INDICE(oARQAUX, OpenMode::Exclusive);
    if (!KISJA_CRIOU_TABELA_AUXILIAR) {
        KMENS_GERAL =
            oARQAUX.path() +
            "\r\nNÃO FOI POSSÍVEL ABRIR O ARQUIVO AUXILIAR SOLICITADO.\r\n"
            "   Pode ser falta de espaço, permissão de acesso para gravação negada, \r\n"
            "erro no disco, arquivo já existente com atributo de somente leitura, etc...\r\n"
            "   Tente reinicializar a máquina para ver se resolve, caso contrário,\r\n"
            "consulte seu suporte técnico ou a ZUNO SOFTWARE passando esse relatório de ocorrências.";
        return false;
    }
    if (!key.isEmpty()) CRIAINDICE(key);
    return true;
}

static bool removeFormer(const QString& path) {
    if (deleteTable(path)) return true;
    KMENS_GERAL = path +
                  "\r\nARQUIVO AUXILIAR A SER CRIADO JÁ EXISTENTE NO DISCO E NÃO FOI POSSÍVEL SUA EXCLUSÃO."
                  "\r\n   Tente reinicializar a máquina para ver se resolve, caso contrário,\r\n"
                  "consulte seu suporte técnico ou a ZUNO SOFTWARE passando esse relatório de ocorrências.";
    TznOBRVCL::MENSAGEM(KMENS_GERAL, somERRO);
    return false;
}

bool TauxTABELA::create(const QString& key, const QString& path, int number) {
    const QString file = place(path, TableKind::Dbf);
    REGISTRA("CRIAESTRU4MATRIZ - NOMEINF: " + path + " - NOMECRIADO: " + file);
    if (!removeFormer(file)) return false;
    try {
        createTable(file, {{}, TableKind::Dbf, {}, m_columns, {}}, CharacterSet::Ansi);
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
        APRESENTA_KMENSdeERROcriacaoARQUIVO(file);
        return false;
    }
    oARQAUX.setNumber(number);
    return openFile(key);
}

bool TauxTABELA::CRIATABELAfromMATRIZ(const QString& key, const QString& path, int number) {
    REGISTRA("CRIATABELAfromMATRIZ - Indice: " + key + " - Tabela: " + path);
    return create(key, path, number);
}

bool TauxTABELA::take(Table& model, const QString& key, const QString& path, bool withRecords) {
    const QString file = place(path, model.kind());
    if (!removeFormer(file)) return false;
    try {
        const OpenTables opened(model, ABRE_NAO_TEM_INDICE);
        if (!opened) return false;
        (withRecords ? copyTable : copyStructure)(model, file, IndexUse::Ignore);
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
        if (withRecords) {
            APRESENTA_KMENSdeERROcopiaARQUIVO("NÃO FOI POSSÍVEL COPIAR A TABELA: " + file +
                                              " - COM A MESMA ESTRUTURA DA TABELA: " + model.path());
        } else {
            APRESENTA_KMENSdeERROcriacaoARQUIVO(file, model.path());
        }
        return false;
    }
    oARQAUX.setNumber(model.number());
    return openFile(key);
}

bool TauxTABELA::CRIATABELAfromMODELO(Table& model, const QString& key, const QString& path) {
    REGISTRA("CRIATABELAfromMODELO");
    return take(model, key, path, false);
}

bool TauxTABELA::COPIATABELA(Table& model, const QString& key, const QString& path) {
    REGISTRA("COPIATABELA");
    return take(model, key, path, true);
}

bool TauxTABELA::CRIATABELAcomESTRUTURA(const Table& described, const QString& key) {
    REGISTRA("CRIATABELAcomESTRUTURA");
    ADDCAMPO("FIELD_NAME", tipCHAR, 10);
    ADDCAMPO("FIELD_TYPE", tipCHAR, 1);
    ADDCAMPO("FIELD_LEN", tipNUME, 3);
    ADDCAMPO("FIELD_DEC", tipNUME, 2);
    if (!create(key, {}, 0)) return false;
    for (const Column& column : described.columns()) {
        oARQAUX.append();
        oARQAUX.set("FIELD_NAME", column.name);
        oARQAUX.set("FIELD_TYPE", QString(IDENTIFICA_TIPOdoCAMPO(column.type)));
        oARQAUX.set("FIELD_LEN", column.length);
        oARQAUX.set("FIELD_DEC", column.decimals);
        oARQAUX.post();
    }
    oARQAUX.first();
    return true;
}

// By the letters of such a list; whatever else stands there becomes text.
static ColumnType columnType(const QString& letter) {
    const bool isKnown = letter.size() == 1 && QString("CNDLMBI").contains(letter);
    return isKnown ? ColumnType(letter[0].toLatin1()) : ColumnType::Text;
}

bool TauxTABELA::CRIATABELAfromESTRUTURA(Table& structure, const QString& key, const QString& path) {
    REGISTRA("CRIATABELAfromESTRUTURA");
    const auto row = structure.newCursor();
    for (bool found = row->first(); found; found = row->next()) {
        addColumn(row->text("FIELD_NAME"), columnType(row->text("FIELD_TYPE")), row->integer("FIELD_LEN"),
                  row->integer("FIELD_DEC"));
    }
    return create(key, path, 0);
}

bool TauxTABELA::ABRETABELAAUX(const QString& path) {
    place(path, TableKind::Dbf);
    return openFile({});
}

void TauxTABELA::CRIAINDICE(const QString& key) {
    const CURSORESPERA wait;
    oARQAUX.addTemporaryTag({KINDICE, key, {}, false});
    oARQAUX.setTag(KINDICE);
    oARQAUX.first();
}

bool TauxTABELA::VERIFICA_SE_TEM_REGISTROS(TmsgOPCAO option) {
    REGISTRA("VERIFICA_SE_TEM_REGISTROS");
    if (oARQAUX.first()) return true;
    if (option == msgCOM_MENSAGEM)
        TznOBRVCL::MENSAGEM("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.", somERRO);
    return false;
}

bool TauxTABELA::APPENDFROM_AUXILIAR(Table& target) {
    REGISTRA("APPENDFROM_AUXILIAR");
    try {
        appendRecords(oARQAUX, target);
        return true;
    } catch (const TableError& error) {
        VARIAVELREG(error.text());
        APRESENTA_KMENSdeERROcopiaARQUIVO(
            "NÃO FOI POSSÍVEL COPIAR OS DADOS DO ARQUIVO AUXILIAR PARA O ARQUIVO: " + target.path());
        return false;
    }
}

void TauxTABELA::LIMPA_AUXILIAR() {
    REGISTRA("LIMPA_AUXILIAR");
    oARQAUX.zap();
}

TindauxCRIACAO::~TindauxCRIACAO() {
    while (!m_orders.isEmpty()) notingErrors("TindauxCRIACAO", [this] { remove(m_orders.takeLast()); });
}

// The table goes back to the order that it had before.
void TindauxCRIACAO::remove(const Order& order) {
    const bool isInUse = order.table->isOpen() && order.table->tag() == order.tag;
    order.table->removeTemporaryTag(order.tag);
    if (isInUse) order.table->setTag(order.before);
}

void TindauxCRIACAO::CRIACAO_INDICE(Table& table, const QString& key, TtpcriaINDICE kind) {
    REGISTRA("CRIACAO_INDICE: " + key);
    const CURSORESPERA wait;
    if (kind == tpcriaINDICE_REPETITIVO && !m_orders.isEmpty()) remove(m_orders.takeLast());
    static int created = 0;
    const Order order{&table, QString("INDAUX%1").arg(++created), table.tag()};
    table.addTemporaryTag({order.tag, key, {}, false});
    m_orders.append(order);
    table.setTag(order.tag);
    table.first();
}
