#include <gtest/gtest.h>

#include "framework/codes/suite_codes.h"
#include "framework/registers/register_form.h"
#include "framework/tables/records.h"
#include "framework/ui/edit_grid.h"
#include "platform/tables/change_group.h"
#include "platform/ui/line_grid.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

// What a register can do beyond the simple ones, shown on the units of products: switches in the flag column,
// choices, checks of its own, records of other tables that belong to it.
namespace {

enum class TflgTEST { flg01BLOQUEIO = flagAt(1), flg03FRACIONA = flagAt(3), flg04a06TEXTO = flagAt(4, 3) };
using enum TflgTEST;
inline FlagColumn columnOfFlags(TflgTEST) {
    return {DMESTOQUE.TBESTOQuni, "FLAG_UNI"};
}

extern const Register UNITS;
bool relatedFails = false;

struct Unit : RegisterRecord {
    Unit() : RegisterRecord(UNITS) {}
    QString& campCODIGOUNI = text("CODIGOUNI");
    QString& campNOMEUNI = text("NOMEUNI", {.mandatory = "DESCRIÇÃO DA UNIDADE NÃO FOI INFORMADA"});
    double& campFATCORUNI = number("FATCORUNI", {.whenNew = 1.5});
    QString& campBLOQUEIO = text(flg01BLOQUEIO, {.whenNew = "N"});
    bool& ISFRACIONA = yesNo(flg03FRACIONA, {.whenNew = true});
    QString& campTEXTO = text(flg04a06TEXTO);

  protected:
    bool check(TfmINCALT) override {
        return campCODIGOUNI != campNOMEUNI || refuse(campNOMEUNI, "CÓDIGO IGUAL À DESCRIÇÃO.");
    }
    bool writeRelated(TfmINCALT) override {
        DMESTOQUE.TBESTOQgru.append();
        DMESTOQUE.TBESTOQgru.set("CODMATGRU", campCODIGOUNI);
        DMESTOQUE.TBESTOQgru.post();
        return !relatedFails;
    }
};

struct UnitForm : RegisterForm {
    UnitForm(Unit& unit, TfmINCALT mode) : RegisterForm(unit, mode) {
        Panel page = body().tab("&Geral");
        page.row("Código", field(unit.campCODIGOUNI));
        page.row("Fator", field(unit.campFATCORUNI));
        Panel other = body().tab("&Outros");
        other.row("Nome", field(unit.campNOMEUNI), "Texto", field(unit.campTEXTO, "TXTTEXTO"));
        other.add(choice(unit.campBLOQUEIO, "Bloqueio", OBR_TRBLOQxxx, "RADBLOQUEIO"));
        other.row(field(unit.ISFRACIONA, "Fraciona", "CHKFRACIONA"));
    }
};

const Register UNITS{.table = DMESTOQUE.TBESTOQuni,
                     .nameColumn = "NOMEUNI",
                     .notInformed = "CÓDIGO NÃO FOI INFORMADO.",
                     .notFound = "%1 INEXISTENTE.",
                     .alreadyExists = "%1 JÁ EXISTE.",
                     .form = openRegisterForm<Unit, UnitForm>,
                     .isDuplicable = true,
                     .columns = {{"Unidade", "CODIGOUNI", 85}},
                     .deletionQuestion = "Confirma ?",
                     .deletionLog = "Unidade: {CODIGOUNI}",
                     .deleteRelated = [] { return !relatedFails; }};

class RegisterTest : public testing::Test {
  protected:
    RegisterTest() {
        company.add("ESTOQUNI", {{"CODIGOUNI", "KG"}, {"NOMEUNI", "QUILO"}, {"FLAG_UNI", "SXNabc?"}});
        company.open();
        relatedFails = false;
    }
    QString flags(const QString& code) {
        return UNITS.seek({code}) ? UNITS.table.text("FLAG_UNI") : QString("missing");
    }

    Installation company{{"ESTOQUNI", "ESTOQGRU", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(RegisterTest, NewRecordsHaveDefaultsAndFlagsStandInTheirPlaces) {
    Unit unit;
    unit.PREPVAR(fmINCLUSAO);
    EXPECT_EQ(unit.campFATCORUNI, 1.5);
    unit.campCODIGOUNI = "M";
    unit.campNOMEUNI = "METRO";
    unit.campTEXTO = "z";
    ASSERT_TRUE(unit.MANUT_KMENS(fmINCLUSAO));
    EXPECT_EQ(flags("M"), "N Sz");

    ASSERT_TRUE(UNITS.seek({"KG"}));
    unit.PREPVAR(fmALTERACAO);
    EXPECT_EQ(unit.campBLOQUEIO + unit.campTEXTO, "Sabc");
    unit.ISFRACIONA = true;
    ASSERT_TRUE(unit.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(flags("KG"), "SXSabc?");
}

TEST_F(RegisterTest, AValueThatItsColumnCannotHoldIsRefusedAtItsField) {
    Unit unit;
    unit.PREPVAR(fmINCLUSAO);
    unit.campCODIGOUNI = "CX";
    unit.campNOMEUNI = "CAIXA";
    unit.campFATCORUNI = -1e15;
    EXPECT_FALSE(unit.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM));
    EXPECT_EQ(unit.faultyField(), &unit.campFATCORUNI);
    EXPECT_EQ(company.count("ESTOQUNI"), 1);
}

TEST_F(RegisterTest, RecordThatAnotherStationHasDeletedIsWrittenWhole) {
    Unit unit;
    ASSERT_TRUE(UNITS.seek({"KG"}));
    unit.PREPVAR(fmALTERACAO);
    Table otherStation(UNITS.table.path());
    ASSERT_TRUE(otherStation.open() && otherStation.seek("KG") && otherStation.remove());
    unit.ISFRACIONA = true;
    TestUser user;
    user.answer("FOI EXCLUÍDO POR OUTRO USUÁRIO", "Sim");
    ASSERT_TRUE(unit.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(flags("KG"), "S Sabc");
    EXPECT_EQ(UNITS.table.text("NOMEUNI"), "QUILO");
}

TEST_F(RegisterTest, ARecordThatTookTheCodeOfADeletedOneStaysAsItIs) {
    Unit unit;
    ASSERT_TRUE(UNITS.seek({"KG"}));
    unit.PREPVAR(fmALTERACAO);
    {
        const Installation::Station other([](Installation::Station& station) {
            Table units(UNITS.table.path());
            ASSERT_TRUE(units.open() && units.seek("KG") && units.remove());
            Installation::add(units, {{"CODIGOUNI", "KG"}, {"NOMEUNI", "OTHER"}});
            station.ready();
        });
    }
    unit.campNOMEUNI = "OWN";
    user.answer("Deseja incluí-lo novamente ?", "Não");
    EXPECT_FALSE(unit.MANUT_KMENS(fmALTERACAO));
    user.answer("Deseja incluí-lo novamente ?", "Sim");
    user.answer("KG JÁ EXISTE.");
    EXPECT_FALSE(unit.MANUT_KMENS(fmALTERACAO));
    ASSERT_TRUE(UNITS.seek({"KG"}));
    EXPECT_EQ(UNITS.table.text("NOMEUNI"), "OTHER");
    EXPECT_EQ(company.count("ESTOQUNI"), 1);
}

TEST_F(RegisterTest, OfTwoStationsThatAddTheSameCodeOneIsRefused) {
    const auto addUnits = [](const QString& station) {
        int added = 0;
        for (int code = 0; code < 200; ++code) {
            Unit unit;
            unit.PREPVAR(fmINCLUSAO);
            unit.campCODIGOUNI = QString::number(code);
            unit.campNOMEUNI = station;
            added += unit.MANUT_KMENS(fmINCLUSAO, msgSEM_MENSAGEM);
        }
        return added;
    };
    int added = 0;
    {
        const Installation::Station other([&](Installation::Station& station) {
            company.open();
            station.ready();
            addUnits("OTHER");
        });
        added = addUnits("OWN");
    }
    QSet<QString> codes;
    int own = 0;
    Table& units = DMESTOQUE.TBESTOQuni;
    for (bool found = units.first(); found; found = units.next()) {
        const QString code = units.text("CODIGOUNI");
        EXPECT_FALSE(codes.contains(code)) << code.toStdString();
        codes.insert(code);
        own += units.text("NOMEUNI") == "OWN";
    }
    EXPECT_EQ(own, added);
    EXPECT_EQ(codes.size(), 201);
}

TEST_F(RegisterTest, FormGoesToTheFaultyFieldOnItsTab) {
    user.inForm("TFRMZNMANUT", [&] {
        user.inForm("UnitForm", [&] {
            user.answer("KG JÁ EXISTE.");
            user.press("BTNOK");
            user.type("TXTCODIGOUNI", "quilo");
            user.answer("CÓDIGO IGUAL À DESCRIÇÃO.");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTNOMEUNI");
            user.type("TXTNOMEUNI", "QUILOGRAMA");
            user.choose("RADBLOQUEIO", "Confirma");
            user.press("CHKFRACIONA");
            user.type("TXTTEXTO", "xyz9");
            user.press("BTNOK");
        });
        user.press("BTNMNUDUPLICA");
        EXPECT_EQ(UNITS.table.text("CODIGOUNI"), "QUILO");
        user.press("BTNSAIDA");
    });
    UNITS.MANUT();
    EXPECT_EQ(flags("KG"), "SXNabc?");
    EXPECT_EQ(flags("QUILO"), "S Sxyz");
}

TEST_F(RegisterTest, RecordIsWrittenAndDeletedWithAllThatBelongsToItOrNotAtAll) {
    relatedFails = true;
    Unit unit;
    unit.PREPVAR(fmINCLUSAO);
    unit.campCODIGOUNI = "M";
    unit.campNOMEUNI = "METRO";
    EXPECT_FALSE(unit.MANUT_KMENS(fmINCLUSAO));
    EXPECT_EQ(flags("M"), "missing");
    EXPECT_EQ(Installation::count("ESTOQGRU"), 0);

    ASSERT_TRUE(UNITS.seek({"KG"}));
    user.answer("Confirma ?", "Sim");
    UNITS.EXCLUSAO();
    EXPECT_EQ(flags("KG"), "SXNabc?");
    relatedFails = false;
    user.answer("Confirma ?", "Sim");
    UNITS.EXCLUSAO();
    EXPECT_EQ(flags("KG"), "missing");
}

}  // namespace

TEST_F(RegisterTest, RecordThatComesIntoUseWhileTheQuestionIsOpenStays) {
    Register units = UNITS;
    units.usedBy.push_back({DMESTOQUE.TBESTOQgru, {"CODMATGRU"}, "EM USO."});
    units.warning = [] {
        Installation::add("ESTOQGRU", {{"CODMATGRU", "KG"}});
        return QString();
    };
    ASSERT_TRUE(units.seek({"KG"}));
    user.answer("Confirma ?", "Sim");
    user.answer("EM USO.");
    units.EXCLUSAO();
    EXPECT_EQ(flags("KG"), "SXNabc?");
}

TEST_F(RegisterTest, RecordThatAnotherStationIsTakingIntoUseStays) {
    Register units = UNITS;
    units.usedBy.push_back({DMESTOQUE.TBESTOQgru, {"CODMATGRU"}, "EM USO."});
    ASSERT_TRUE(units.seek({"KG"}));
    Installation::Station other([](Installation::Station& station) {
        Table unit(Installation::folder() + "ESTOQUNI.DBF");
        ASSERT_TRUE(unit.open() && unit.seek("KG"));
        ChangeGroup changes;
        ASSERT_TRUE(holdRecord(unit));
        station.stay();
        Installation::add("ESTOQGRU", {{"CODMATGRU", "KG"}});
        changes.commit();
    });
    // While the deletion waits for the record.
    other.leaveAfter(200);
    user.answer("Confirma ?", "Sim");
    user.answer("EM USO.");
    units.EXCLUSAO();
    EXPECT_EQ(flags("KG"), "SXNabc?");
}

TEST_F(RegisterTest, WritesWhatWasChangedBackAndAsksAboutADeletedRecord) {
    Unit unit;
    unit.PREPVAR(fmALTERACAO);
    for (const char* name : {"QUILOGRAMA", "QUILO"}) {
        unit.campNOMEUNI = name;
        ASSERT_TRUE(unit.MANUT_KMENS(fmALTERACAO));
        EXPECT_EQ(UNITS.table.text("NOMEUNI"), name);
    }
    unit.campNOMEUNI = "SÓ CONFERE";
    EXPECT_TRUE(unit.CONSISTE(fmALTERACAO));
    EXPECT_EQ(UNITS.table.text("NOMEUNI"), "QUILO");

    ASSERT_TRUE(UNITS.table.remove());
    TestUser user;
    EXPECT_FALSE(unit.MANUT_KMENS(fmALTERACAO, msgSEM_MENSAGEM));
    user.answer("FOI EXCLUÍDO POR OUTRO USUÁRIO", "Não");
    EXPECT_FALSE(unit.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(flags("KG"), "missing");
}

namespace {

struct Line {
    QString unit;
    double price = 0, total = 0;
    int quantity = 2;
    QStringList remarks{"FRÁGIL"};
};

struct LineForm : ValueForm {
    explicit LineForm(Line& line) : ValueForm("FATURPEM"), m_line(line) {
        Panel page = body();
        page.row("Unidade", code(line.unit, UNITS, "TXTUNIDADE"), nameOf(line.unit));
        page.row("Preço", TXTCUSUNIPEM, "Total", field(line.total, 8, 2, "TXTTOTAL"));
        page.add(textLines(line.remarks, *new TZNEDITGRID, "GRDOBS"));
        page.add(GRDTOTAL);
        GRDTOTAL.setColumns({{"Total", 80, [&line](int) { return GridCell{QString::number(line.total)}; }}});
        whenChanged(TXTCUSUNIPEM, [this] {
            m_line.total = m_line.price * m_line.quantity;
            GRDTOTAL.showLines(1);
            return true;
        });
    }
    bool confirmValues() override { return m_line.total > 0 || refuse(m_line.price, "SEM VALOR."); }
    Line& m_line;
    TZNGETFLOAT& TXTCUSUNIPEM = field(m_line.price, "TXTCUSUNIPEM");
    CONTROL(LineGrid, GRDTOTAL, 2);
};

}  // namespace

TEST_F(RegisterTest, FormsOfPlainValuesLookUpComputeAndRefuse) {
    Line line;
    TestUser user;
    user.inForm("LineForm", [&] {
        user.type("TXTUNIDADE", "XX");
        user.answer("XX INEXISTENTE.");
        user.key(Qt::Key_Tab);
        user.type("TXTUNIDADE", "kg");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.text("LBLUNIDADE"), "QUILO");
        user.answer("SEM VALOR.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTCUSUNIPEM");
        user.type("TXTCUSUNIPEM", "1,25");
        user.key(Qt::Key_Tab);
        EXPECT_EQ(user.text("TXTTOTAL"), "2,50");
        EXPECT_EQ(user.find<LineGrid>("GRDTOTAL").rowTexts(0), QStringList{"2.5"});
        user.press("BTNOK");
    });
    EXPECT_EQ(LineForm(line).exec(), QDialog::Accepted);
    EXPECT_EQ(line.unit, "KG");
    EXPECT_EQ(line.remarks, QStringList{"FRÁGIL"});
}

TEST_F(RegisterTest, WhoReadsOnWithoutARecordReadsNothingInsteadOfTheFormerOne) {
    const auto former = [] { return UNITS.seek({"KG"}) ? UNITS.table.text("NOMEUNI") : QString("missing"); };
    EXPECT_EQ(former(), "QUILO");
    UNITS.seekOrNone({"XX"});
    EXPECT_EQ(UNITS.table.text("NOMEUNI"), "");
    for (const auto& [code, told] : {std::pair{"XX", "XX - CÓDIGO INEXISTENTE"}, {"", "<== Não informado"}}) {
        EXPECT_EQ(former(), "QUILO");
        EXPECT_EQ(UNITS.PESQNOME(code), told);
        EXPECT_EQ(UNITS.table.text("NOMEUNI"), "") << code;
    }
    UNITS.table.close();
    EXPECT_THROW(former(), TableError);
}

TEST_F(RegisterTest, NeitherEscNorEnterAfterAFailedSearchDoesHarm) {
    TestUser user;
    user.inForm("TFRMZNMANUT", [&] {
        user.type("TXTCHAVEPESQ", "KX");
        user.answer("INEXISTENTE NO ARQUIVO: KX");
        user.key(Qt::Key_Return);
        user.inForm("UnitForm", [&] {
            EXPECT_TRUE(user.findWidget("BTNOK").window()->windowTitle().startsWith("Inclusão"));
            user.type("TXTCODIGOUNI", "CX");
            user.answer("abandonar o que foi digitado", "Não");
            user.key(Qt::Key_Escape);
            EXPECT_EQ(user.text("TXTCODIGOUNI"), "CX");
            user.answer("abandonar o que foi digitado", "Sim");
            user.key(Qt::Key_Escape);
        });
        user.press("BTNNOVO");
        user.key(Qt::Key_Escape);
    });
    UNITS.MANUT();
}
