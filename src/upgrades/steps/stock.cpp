// The steps of the tables of products and stock.
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "upgrades/steps/table_upgrades.h"
#include "upgrades/versions/version_change.h"

using enum WhenMissing;

namespace {

bool hasStock() {
    return znGERAL.IS_I_ESTOQUE;
}

// The program reads the FCI percentage in MATVALOR1, where it stays; the new column has no room for 100.
void unpackProductRates(Table& product) {
    if (const double imported = product.number("MATVALOR1"); imported >= 0 && imported < 100)
        product.set("PERCFCIMAT", imported);
    product.set("ALIICMMAT", TznOBRVCL::STR_FLOAT_GERAL(SUBSTRF(product.text("FLAG_MAT"), 7, 5)));
    blankPositions(product, "FLAG_MAT", 7, 5);
}

void fillUnitValues(Table& movement) {
    movement.set("VALUNIMOV", movement.number("CUSUNIT"));
    movement.set("VALUNIMOE", movement.number("CUSUNIMOE"));
}

void fillOrigin(Table& movement) {
    if (movement.isEmpty("ORIGEMMOV"))
        movement.set("ORIGEMMOV", movement.text("TIPOMOV") == "E" ? "50" : "60");
}

// Whose stock each deposit holds. One that is unknown holds the company's own.
class DepositPositions {
  public:
    static constexpr const char* own = "E";

    explicit DepositPositions(TverTROCAVERSAO& change) {
        const auto deposits = change.opened({"ESTOQTDE", "CADMAT"});
        for (bool found = deposits && deposits->last(); found; found = deposits->prior())
            m_positions.insert(deposits->text("CODTDE"), deposits->text("CODPOSTDE"));
    }
    QString of(const QString& deposit) const { return m_positions.value(deposit, own); }

  private:
    QHash<QString, QString> m_positions;
};

// For the tables of balances, whose columns differ only in their ending.
Fill positionsByDeposit(const QString& ending) {
    return [=](TverTROCAVERSAO& change, Table& balances) {
        const DepositPositions positions(change);
        change.fillRecords(balances, [&](Table& balance) {
            const QString position = positions.of(balance.text("CODTDE" + ending));
            const bool isOwn = position == DepositPositions::own;
            balance.set("CODPOS" + ending, position);
            balance.set("CLIFOR" + ending, isOwn ? "" : "CLIENTE");
            balance.set("TIPCOD" + ending, isOwn ? "N" : "C");
        });
    };
}

void fillMovementPositions(TverTROCAVERSAO& change, Table& movements) {
    const DepositPositions positions(change);
    change.fillRecords(movements, [&](Table& movement) {
        const QString position = positions.of(movement.text("CODTDEMOV"));
        const bool isEntry = movement.text("TIPONFMOV") == "E";
        if (position != DepositPositions::own && movement.isEmpty("CLIFORMOV"))
            movement.set("CLIFORMOV", isEntry ? "FORNEC" : "CLIENTE");
        movement.set("CODPOSMOV", position);
        movement.set("TIPCODMOV", movement.isEmpty("CLIFORMOV") ? "N" : isEntry ? "F" : "C");
    });
}

// A company without deposits has all its stock in the first one.
void ESTOQDEP_CRIACAOARQ(TverTROCAVERSAO& change, Table& balances) {
    const auto products = change.opened(TverESTOQMAT.files.first());
    for (bool found = products && products->first(); found; found = products->next()) {
        balances.append();
        balances.set("CODMATDEP", products->text(presentName(*products, {"CODMAT", "CODIGOMAT"})));
        balances.set("CODTDEDEP", "01");
        balances.set("DATAINC", znGERAL.DATADIA);
        balances.set("QUEMINC", znGERAL.CODIGOUSU);
        if (products->columnIndex("CODLOC") >= 0) balances.set("CODLOCDEP", products->text("CODLOC"));
        for (const char* column : {"DTULTENT", "DTULTSAI", "QTDEANT", "QTDEATU", "QTDEENT", "QTDEEXE",
                                   "QTDEPED", "QTDESAI", "VALATUMOE", "VALESTANT", "VALESTATU", "VALESTEXE",
                                   "VALESTREP", "VALREPMOE", "ULTCOTAC", "ULTCUSENT", "ULTCUSMOE"})
            balances.set(column, products->value(column));
        balances.post();
    }
    positionsByDeposit("DEP")(change, balances);
}

}  // namespace

// clang-format off
const TableUpgrade TverESTOQMAT{
    .name = "ESTOQMAT",
    .files = {namedBy("CADMAT", "ESTOQMAT")},
    .steps = {
        {14, lacks("CODBARMAT"),
         "add CODBARMAT C13"},
        {15, lacks("DESMAXMAT"),
         "drop CODFAB, drop CODLOC, drop FABMATCOD, add DESMAXMAT N5.2"},
        {16, lacks("PERREDIPI"),
         "add STRPERMAT N7.3, add STRVALMAT N12.2, add PERREDIPI N5.2"},
        {17, lacks("ULTVALENT"),
         "add ULTVALENT N14.4, add ULTVALMOE N14.4"},
        {18, lacks("CUSTABMAT"),
         "add QTDEJACOT N12.3, add CUSTABMAT N14.4"},
        {19, lacks("QTDEJACOM"),
         "drop QTDECMP, add DATGERIN86 D, add NUMCTCMAT N6, retype NUMSOLEMI N6, add DATPDCMAT D, "
         "add RECPDCMAT D, add ULTPDCMAT N6, add QTDPDCMAT N6, add DATCTCMAT D, add RECCTCMAT D, "
         "add ULTCTCMAT N6, add QTDCTCMAT N6, add QTDEJACOM N12.3"},
        {20, lacks("FATCORMAT"),
         "rename SITTRIMAT SITTRI1MAT C3, add SITTRI2MAT C3, add SITUAMAT C1, add FATCORMAT N11.3",
         everyRecordGets("SITUAMAT", "A")},
        {21, lacks("CODPRJMAT"),
         "add CODPRJMAT C10, add CODTCCMAT C8"},
        {22, lacks("ALIPISVMAT"),
         "add ALIPISVMAT N10.4, add ALIIPIVMAT N10.4, add ALIFINVMAT N10.4"},
        {23, lacks("MATVALOR1"),
         "add MATVALOR1 N12.2, retype CODTCCMAT C25"},
        {24, lacks("NUMFCIMAT"),
         "add NUMFCIMAT C36, rename PESOBRU PESOBRUMAT N10.5, rename PESOLIQ PESOLIQMAT N10.5, "
         "rename CLASFISC CLASFISMAT C2, rename CLASMAT CODTMAMAT C2, rename CODUNI CODUNIMAT C6, "
         "rename CODMAT CODIGOMAT C14"},
        {25, lacks("NUMSOLDMAT"),
         "add NUMSOLDMAT N6, add IMAGEMMAT C40, rename SITUAMAT SITUATIMAT C1, "
         "rename SITUSOL SITSOLCMAT C1, rename NUMSOLEMI NUMSOLCMAT N6"},
        {26, lacks("CODCESTMAT"),
         "add CODCESTMAT C7, add PERCFCIMAT N5.2, drop CODTRIB, drop TIPOMAT, retype FLAG_MAT C40, "
         "rename ALIQIPI ALIQIPIMAT N5.2, rename ESTMAX ESTMAXMAT N11.3, rename ESTMIN ESTMINMAT N11.3",
         everyRecord(unpackProductRates)},
    },
};

const TableUpgrade TverESTOQEXP{
    .name = "ESTOQEXP",
    .files = {{"ESTOQEXP", "CADMAT"}},
    .steps = {
        {1, lacks("QUEMALT"),
         "add DATAALT D, add QUEMALT C10, add FLAG_EXP C10, retype CODMAT C14, retype COMPMAT C14"},
        {2, lacks("EXPVALOR1"),
         "add EXPVALOR1 N12.2, rename CODMAT CODMATEXP C14"},
    },
};

const TableUpgrade TverESTOQSAL{
    .name = "ESTOQSAL",
    .files = {{"ESTOQSAL", "CADMAT"}},
    .steps = {
        {3, lacks("CODTDESAL"),
         "add CODTDESAL C2",
         everyRecordGets("CODTDESAL", "01")},
        {4, lacks("CODPOSSAL"),
         "add CODPOSSAL C1, add CLIFORSAL C10, add DATAINC D, add QUEMINC C10, add TIPCODSAL C1, "
         "rename CODMAT CODMATSAL C14",
         positionsByDeposit("SAL")},
    },
};

const TableUpgrade TverESTOQMOV{
    .name = "ESTOQMOV",
    .files = {{"ESTOQMOV", "CADMAT"},
              {.name = "ESTOQHMO", .column = "CADMAT", .whenMissing = CreateLikeFirst, .firstStep = 10}},
    .steps = {
        {8, lacks("CODTDEMOV"),
         "add CODTDEMOV C2",
         everyRecordGets("CODTDEMOV", "01")},
        {9, lacks("SGCODTDEMV"),
         "add SGCODTDEMV C2"},
        {10, lacks("VALUNIMOV"),
         "add VALUNIMOE N14.4, add VALUNIMOV N14.4",
         everyRecord(fillUnitValues)},
        {11, lacks("CODPRJMOV"),
         "add CODPRJMOV C10, rename CODTCC CODTCCMOV C8"},
        {12, lacks("MOVVALOR1"),
         "add MOVVALOR1 N14.4",
         everyRecord(fillOrigin)},
        {13, lacks("TOTPARMOV"),
         "add TOTPARMOV N2"},
        {14, lacks("CODVENMOV"),
         "add CODVENMOV C11, add NUMRETMOV N6"},
        {15, lacks("MOVVALOR2"),
         "add MOVVALOR2 N12.2, retype CUSMEDENT N15.6, retype CUSMEDMOE N15.6, retype CUSUNIT N20.6, "
         "retype CUSUNIMOE N15.6, retype VALUNIMOV N20.6, retype QTDEMOV N12.4"},
        {16, lacks("MOVVALOR3"),
         "add MOVVALOR3 N12.2, retype CODTCCMOV C25"},
        {17, lacks("TIPCODMOV"),
         "add TIPCODMOV C1, add CODPOSMOV C1, rename TIPOMOV TIPONFMOV C1, rename CODMAT CODMATMOV C14, "
         "rename CODFOR CLIFORMOV C10",
         fillMovementPositions},
    },
};

const TableUpgrade TverESTOQHMO{
    .name = "ESTOQHMO",
    .files = {{"ESTOQMOV", "CADMAT"}, {"ESTOQHMO", "CADMAT", CreateLikeFirst}},
};

const TableUpgrade TverESTOQCLF{
    .name = "ESTOQCLF",
    .files = {namedBy("TABCLF", "ESTOQCLF")},
    .steps = {
        {4, lacks("APUINSSCLF"),
         "add APUINSSCLF C1, retype NOMECLF C80, rename CODCLF CODNCMCLF C12"},
        {5, lacks("ALITOTNCLF"),
         "add ALITOTNCLF N5.2, add ALITOTICLF N5.2, add CODEXCECLF N3"},
        {6, lacks("ALIFEDNCLF"),
         "add ALIFEDNCLF N5.2, add ALIESTNCLF N5.2, add ALIMUNNCLF N5.2, add CHVIBPTCLF C10, "
         "add VERIBPTCLF C10, rename CLASFISC CODIGOCLF C2, rename ALITOTICLF ALIFEDICLF N5.2"},
        {7, lacks("CODCESTCLF"),
         "add CODCESTCLF C7"},
    },
};

const TableUpgrade TverESTOQINS{
    .name = "ESTOQINS",
    .files = {{"ESTOQINS", "CADMAT"}},
    .steps = {
        {18, lacks("TABTEC"),
         "add TABTEC C30, retype FLAG_EST C40",
         everyRecordGets("TABTEC", "CONTBTEC")},
        {19, lacks("MESFECEXEE"),
         "rename MESFECEXE MESFECEXEE C2, rename PRIMESATU PRIMESATUE C7, rename ULTMESATU ULTMESATUE C7"},
    },
    .gate = hasStock,
};

const TableUpgrade TverESTOQDEP{
    .name = "ESTOQDEP",
    .files = {
        {.name = "ESTOQDEP", .column = "CADMAT", .whenMissing = Create, .firstRecords = ESTOQDEP_CRIACAOARQ}},
    .steps = {
        {1, lacks("QTDEINVEN"),
         "add DATAINVEN D, add QUEMINVEN C10, add QTDEINVEN N12.3"},
        {2, lacks("QTDEJACOT"),
         "add QTDEJACOT N12.3"},
        {3, lacks("QTDEJACOM"),
         "add QTDEJACOM N12.3"},
        {4, lacks("CODPOSDEP"),
         "add CODPOSDEP C1, add CLIFORDEP C10, add TIPCODDEP C1, rename CODLOC CODLOCDEP C5",
         positionsByDeposit("DEP")},
    },
};

const TableUpgrade TverESTOQUNI{
    .name = "ESTOQUNI",
    .files = {namedBy("TABUNI", "ESTOQUNI")},
    .steps = {
        {2, lacks("UNIVALOR1"),
         "add UNIVALOR1 N12.2, rename CODUNI CODIGOUNI C6, retype NOMEUNI C40, "
         "rename CLIUNI CODRELAUNI C100"},
    },
};

const TableUpgrade TverESTOQRED{
    .name = "ESTOQRED",
    .files = {{"ESTOQRED", "TABCLF", Create}},
    .steps = {
        {1, lacks("STRPERRED"),
         "add STRPERRED F, add STRVALRED F"},
        {2, lacks("AICMINTRED"),
         "add AICMINTRED F, add AICMPRORED F, add AICMFNCRED F, add PICMFCPRED F"},
    },
};

const TableUpgrade TverESTOQCRE{
    .name = "ESTOQCRE",
    .files = {{"ESTOQCRE", "CADMAT", Create}},
    .steps = {
        {1, lacks("CODUNICRE"),
         "add CODUNICRE C6, add CODRELACRE C100, add FATCORCRE F, rename CODIGOCRE CLIFORCRE C10"},
    },
};
// clang-format on
