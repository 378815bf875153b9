#include "finance/commitments/settlement_records.h"

#include "finance/registers/entry_codes.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"

static bool finish(Table& table, Deletion deletion) {
    return deletion == Deletion::CheckOnly || removeRecord(table);
}

static bool EXCLUSAO_CHEQUEdoCONTAS(const Cursor& commitment, Deletion deletion) {
    if (!znGERAL.IS_I_CHEQUE || !VALIDA_CODIGO_UTILIZADO_PARA(commitment.text("CODTCOCOM"), "C")) return true;
    Table &cheques = DMARQUIVOS.TBCHEQUCHE, &history = DMARQUIVOS.TBCHEQUHCH;
    const OpenTables openCheques(cheques), openHistory(history);
    if (!openCheques || !openHistory) return false;

    const QString party = commitment.text("CLIFORCOM"), reference = commitment.text("REFECOM");
    const int number = commitment.integer("NUMCHECOM");
    const QString whose = "\r\nCompromisso: " + party + " / " + reference + "\r\n";
    const auto locate = [&](Table& table) {
        return table.locate({"CODFORCHE", "REFECHE", "NUMCHE"}, {party, reference, number});
    };
    const auto isVoid = [&](const Table& table, const char* otherwise) {
        const QString situation = table.text("SITUACHE");
        return situation == u"N" || situation == u"C" ||
               MENS_DBSEEK(otherwise + ("\r\nNÃO PODE EXCLUIR/REVERTER A BAIXA DO COMPROMISSO." + whose) +
                               "Cheque No.: " + QString::number(number),
                           msgSEM_MENSAGEM);
    };
    if (!locate(cheques))
        return !locate(history) ||
               isVoid(history, "CHEQUE JÁ EMITIDO E AINDA NÃO FOI CANCELADO NO HISTÓRICO.");
    if (number != 0) return isVoid(cheques, "CHEQUE JÁ EMITIDO E AINDA NÃO FOI CANCELADO.");
    if (cheques.text("AGRUPACHE") == u"S") {
        KMENS_GERAL =
            "CHEQUE AINDA NÃO FOI EMITIDO PORÉM JÁ ESTÁ AGRUPADO.\r\nNÃO PODE EXCLUIR/REVERTER ANTES DE DESFAZER O AGRUPAMENTO." +
            whose +
            QString("No. ORDEM do Cheque: %1\r\nNo. ORDEM do Total: %2")
                .arg(cheques.integer("ORDEM_CHE"))
                .arg(cheques.integer("AGRUPANUM"));
        return false;
    }
    const bool isPrepared = cheques.text("SITUACHE") == u"I" || cheques.text("SITUACHE") == u"A";
    return !isPrepared || finish(cheques, deletion);
}

static bool EXCLUSAO_LACTOdoRECON(const Cursor& commitment, Deletion deletion) {
    if (!znGERAL.IS_I_RECON || commitment.isEmpty("CODCCCCOM")) return true;
    const QStringList key{commitment.text("CODCCCCOM"), commitment.text("CODTCOCOM"),
                          commitment.text("NUMDOCCOM")};
    // Without a number it may be an entry of anybody, so it must say whose it is.
    const auto seek = [&](Table& entries) {
        return key[2].isEmpty() ? entries.locate({"CODCONTA", "CODCOMLAN", "REFLAN", "CLIFORLAN", "REFELAN"},
                                                 {key[0], key[1], key[2], commitment.text("CLIFORCOM"),
                                                  commitment.text("REFECOM")})
                                : entries.seek(key[0], key[1], key[2]);
    };
    for (Table* entries : {&DMARQUIVOS.TBRECONLAN, &DMARQUIVOS.TBRECONHLA}) {
        const OpenTables tables(*entries);
        if (!tables) return false;
        if (!seek(*entries)) continue;
        if (entries->text("RECONBAN") == u"N") return finish(*entries, deletion);
        KMENS_GERAL =
            "LANÇAMENTO JÁ RECONCILIADO. NÃO PODE EXCLUIR/REVERTER A BAIXA DO COMPROMISSO.\r\nLacto: " +
            key.join(" / ");
        return false;
    }
    return true;
}

bool undoSettlement(const Cursor& commitment, Deletion deletion) {
    return commitment.text("SITUACOM") == u"A" ||
           (EXCLUSAO_CHEQUEdoCONTAS(commitment, deletion) && EXCLUSAO_LACTOdoRECON(commitment, deletion));
}
