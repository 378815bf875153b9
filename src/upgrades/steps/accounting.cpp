// The steps of the accounting tables.
#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/file_names.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

bool hasAccounting() {
    return znGERAL.STR_I_CONTABIL != defintSEM_INTEGRACAO;
}

bool hasOwnAccounting() {
    return znGERAL.STR_I_CONTABIL == defintCOM_INTEGRACAO_LOCAL;
}

bool hasBalances() {
    return TBZNTABELAS(ARQUIVO_IDENTIFICAseuNUMEROdeTAG("CONTBSAL")).ISTBEXISTE;
}

void fillAddress(Table& record) {
    if (record.columnIndex("END") >= 0) record.set("ENDEREINS", record.text("END"));
}

void supplyStatesAndMunicipalities(TverTROCAVERSAO& change, Table& record) {
    const QString folder = ARQUIVO_TRATAMENTOdoNOME(record.text("ZUNONS"), dirDIRETORIO_COMPLETO);
    for (const char* table : {"LIVROEST", "CONTAMUN"}) change.COPIAARQVER(table, folder + table + ".DBF");
    change.fillRecords(record, [&](Table& settings) { settings.set("TABEST", folder + "LIVROEST"); });
}

// The line within the batch gets a third digit.
Fill widenEntryKey(const char* column) {
    return everyRecord([=](Table& entry) {
        const QString key = entry.text(column);
        entry.set(column, SIS_LEFTF(key, 4) + key.right(2).rightJustified(3));
    });
}

void fillReferenceAccount(Table& account) {
    account.set("CODFCONPLA", account.text("CODSPEDPLA"));
}

}  // namespace

// clang-format off
const TableUpgrade TverCONTBINS{
    .name = "CONTBINS",
    .files = {{"CONTBINS", "CADPLA", StopWithOwnAccounting}},
    .steps = {
        {5, has("ANOFEC"),
         "add FAXINS C20, add TELEMPINS C20, add CEPINS C9, add CPFRESPINS C14, add BAIRROINS C25, "
         "add CARIMCGC C250, add DOCUMTIT C32, add ENDEREINS C50, rename INSCR INSCRINS C16, "
         "rename CGC CGCINS C14, rename ESTSEDE ESTADOINS C2, rename LOCAL CIDADEINS C25, drop ANOFEC",
         everyRecord(fillAddress)},
        {6, lacks("TABEST"),
         "add TABEST C30",
         supplyStatesAndMunicipalities},
        {7, has("CONTADOR"),
         "drop ARQ_SAI, drop BAIRROINS, drop CARIMCGC, drop CEPINS, drop CGCINS, drop CIDADEINS, "
         "drop CONTADOR, drop CPFRESPINS, drop CRCCONTA, drop DOCUMTIT, drop DTREG, drop DTULTBACK, "
         "drop DTULTREC, drop ENDEREINS, drop ESTADOINS, drop FAXINS, drop INSCRINS, drop LOCALREG, "
         "drop NOMEESCR, drop NOMETIT, drop NUMREG, drop QUALIFTIT, drop TELEMPINS, drop DRIVEINS"},
        {8, lacks("CONTAEANO"),
         "rename CONTAR CONTAEANO C20, rename GRAUS GRAUSINS N2, rename HISTFEC HISTEANO N3, "
         "rename LIVRO LIVROULINS N5, rename MESFECEXE MESFECEXEC C2, rename PRIMESATU PRIMESATUC C7, "
         "rename ULTEXEFEC ULTEXEFECC C4, rename ULTMESATU ULTMESATUC C7, drop TOTEMPCON"},
    },
    .gate = hasAccounting,
};

const TableUpgrade TverCONTBLOG{
    .name = "CONTBLOG",
    .files = {{"CONTBLOG", "CADPLA", StopWithOwnAccounting}},
    .steps = {
        {1, hasOtherWidth("CHAGERLAN", 7),
         "retype CHAGERLAN C7",
         widenEntryKey("CHAGERLAN")},
        {2, hasOtherWidth("CHAVESIST", 32),
         "retype CHAVESIST C32"},
        {3, has("VALORLAN"),
         "rename VALORLAN VALLANLOG N12.2"},
    },
    .gate = hasAccounting,
};

const TableUpgrade TverCONTBINT{
    .name = "CONTBINT",
    .files = {{"CONTBINT", "CADPLA", Create}},
    .steps = {
        {1, lacks("DATAALT"),
         "rename CHAVE CHAVELAN C7, rename DATA DATALAN C6, rename HIST HISTLAN C40, rename TIPO TIPLANCON C1, "
         "rename VALOR VALORLAN N14.2, add DATAALT D, add QUEMALT C10, add ORIGEMLAN C1, add FLAG_LAN C10",
         widenEntryKey("CHAVELAN")},
    },
    .gate = hasOwnAccounting,
};

const TableUpgrade TverCONTBCSC{
    .name = "CONTBSAL",
    .files = {{"CONTBSAL", "CADPLA"}},
    .steps = {
        {2, lacks("CODCTBSAL"),
         "rename CONTA CODCTBSAL C20, drop GRAU"},
    },
    .gate = hasBalances,
};

const TableUpgrade TverCONTBPLA{
    .name = "CONTBPLA",
    .files = {namedBy("CADPLA", "CONTBPLA", StopWithOwnAccounting)},
    .steps = {
        {6, lacks("DATAALT"),
         "add CODSPEDPLA C20, add QUEMALT C10, add DATAALT D, retype FLAG_PLA C20, "
         "rename TIPO TIPOPLA C1, rename GRAU GRAUPLA C1, rename NIVEL GRUPOPLA C1, "
         "rename NOME NOMEPLA C40"},
        {7, lacks("CODFCONPLA"),
         "add CODFCONPLA C20, rename CONTA CODIGOPLA C20",
         everyRecord(fillReferenceAccount)},
        {8, lacks("CODAGLUPLA"),
         "add CODAGLUPLA C20"},
    },
};

const TableUpgrade TverCONTBLXX{
    .name = "CONTBLXX",
    .files = {{"CONTBLXX", "CADPLA"}},
    .steps = {
        {2, hasDecimals("TOTHIST"),
         "retype TOTHIST N1"},
    },
};

const TableUpgrade TverCONTBHIS{
    .name = "CONTBHIS",
    .files = {namedBy("CADHIST", "CONTBHIS", StopWithOwnAccounting)},
    .steps = {
        {1, lacks("QUEMALT"),
         "add QUEMALT C10, add DATAALT D, add QUEMINC C10, add DATAINC D, rename CODIGO CODIGOHIS N3, "
         "rename TEXTO DESCPADHIS C40"},
    },
};

const TableUpgrade TverCONTBH00{
    .name = "CONTBH00",
    .files = {{"CONTBH00", "CADPLA", Create}},
    .steps = {
        {2, hasOtherWidth("CHAVEH00", 32),
         "retype CHAVEH00 C32"},
    },
    .gate = hasAccounting,
};
// clang-format on
