#include "parties/party_register.h"

#include "finance/commitments/commitment_deletion.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/monthly_totals.h"
#include "framework/codes/code_decoder.h"
#include "framework/codes/suite_codes.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/files_of_sharers.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/fiscal_history.h"
#include "platform/files/file_operations.h"

static Table& partiesWith(const QString& suffix) {
    return suffix == "CLI" ? DMCONTAS.TBCONTACLI : DMCONTAS.TBCONTAFOR;
}

QList<GridColumn> partyColumns(const char* title, const QString& suffix) {
    Table& parties = partiesWith(suffix);
    const auto paint = [&parties, situation = "SITUATI" + suffix](GridCell& cell) {
        cell.color = SITUATIxxx_QUALCOLOR(parties.text(situation));
    };
    return {{title, "CODIGO" + suffix, 100, paint},
            {"Estado", "ESTADO" + suffix, 55},
            {"Razão Social", "RAZSOC" + suffix, 450}};
}

Register::Use partyUse(Table& table, const char* column, const QString& where, const QString& who,
                       const QString& condition) {
    const QString message =
        "FORAM LOCALIZADOS REGISTROS %1 PARA O %2 INFORMADO.\r\nNÃO PODERÁ SER EXCLUÍDO.\r\nCódigo do %3: {%4}";
    return {.table = table,
            .columns = {column},
            .message = message.arg(where, who, who.toLower(), column),
            .condition = condition};
}

static QString commitmentsIn(Table& commitments, const QString& party, const QString& type, bool isOwn) {
    const auto commitment = cursorByKey(commitments);
    for (bool found = commitment->seek(party); found && commitment->text("CLIFORCOM") == party;
         found = commitment->next())
        if (commitment->text("TIPOCOMCOM") == type && !(isOwn && isOfThisCompany(*commitment)))
            return "CÓDIGO SOLICITADO COM COMPROMISSOS EM OUTRA EMPRESA. NÃO PODERÁ SER EXCLUÍDO.\r\nCódigo: " +
                   party + "\r\nEmpresa: " +
                   (isOwn ? commitment->text("CODEMPCOM") : commitments.path().section('\\', 0, -2));
    return {};
}

QString commitmentsElsewhere(const Table& parties) {
    const bool isCustomer = &parties == &DMCONTAS.TBCONTACLI;
    const QString code = parties.text(isCustomer ? "CODIGOCLI" : "CODIGOFOR");
    const auto foldersOfOthers = hooks.foldersOfSharers(parties);
    for (const Register* place : {&CONTACOM, &CONTAHCO, &CONTASUS}) {
        if (!belongsToModule(place->table)) continue;
        const QStringList own = ARQUIVOSdaTABELA(place->table);
        for (const QString& path : ARQUIVOSdaTABELA(place->table, foldersOfOthers(place->table.fileName()))) {
            if (!files::fileExists(path)) continue;
            Table commitments(path);
            if (!ABRE_COM_INDICE(commitments, OpenMode::Shared, msgSEM_MENSAGEM)) return KMENS_GERAL;
            const QString found =
                commitmentsIn(commitments, code, isCustomer ? "R" : "P", own.contains(path));
            if (!found.isEmpty()) return found;
        }
    }
    return {};
}

QString stockHeldBy(const QString& kind) {
    QStringList quantities;
    for (const char* column : {"QTDEANT", "QTDEATU", "QTDEPED", "QTDEJACOT", "QTDEJACOM"})
        quantities << column + QString(" <> 0");
    return "TIPCODDEP = " + Table::quoted(kind) + " AND ( " + quantities.join(" OR ") + " )";
}

bool confirmLossOfCommitments(const Table& parties) {
    const bool isCustomer = &parties == &DMCONTAS.TBCONTACLI;
    const QString suffix = isCustomer ? "CLI" : "FOR";
    return CONFIRMA_EXCCLIFOR(parties.integer("QTDCOMA" + suffix), parties.text("CODIGO" + suffix),
                              isCustomer ? "R" : "P");
}

bool deletePartysRecords(Table& parties) {
    const bool isCustomer = &parties == &DMCONTAS.TBCONTACLI;
    const QString suffix = isCustomer ? "CLI" : "FOR", kind = isCustomer ? "C" : "F";
    const QString code = parties.text("CODIGO" + suffix);
    const Table& codes = DMESTOQUE.TBESTOQcre;
    return COM_EXCCLIFOR(code, isCustomer ? "R" : "P") && CONTAATL_EXCLUSAO(code, kind) &&
           TmanCONTAEND(parties).CONTAEND_EXCLUSAO() && CONTAAFI_EXCLUSAO(kind, code) &&
           (!TBZNTABELAS(codes.number()).ISTBEXISTE ||
            ARQ_EXECSQLLIBERA(codes, "DELETE FROM ESTOQCRE WHERE CLIFORCRE = ? AND TIPCODCRE = ?",
                              {code, kind}));
}

static constexpr QStringView none;
static constexpr CodeForms origins[] = {
    {u"D", none, u"Manutenção-Digitação"},     {u"M", none, u"Manutenção-Digitação"},
    {u"S", none, u"Pagto Simplificado"},       {u"A", none, u"Leitura de Arquivo Externo"},
    {u"X", none, u"Livros - Arquivo Digital"}, {u"", none, u"Não disponível"},
    {none, none, u"%1 - Código Inválido"}};

QString originOf(const QString& code) {
    return CodeTable(origins).decode({0, 2}, code, 0).toString();
}
