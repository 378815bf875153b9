#include <QTabWidget>

#include "finance/windows/apportionment_dialog.h"
#include "finance/windows/apportionment_ranges.h"
#include "finance/windows/commitment_query.h"
#include "finance/windows/late_payment_rates.h"
#include "finance/windows/monthly_totals_forms.h"
#include "finance_company.h"
#include "platform/ui/form.h"
#include "support/ui/security_password.h"

class FinanceWindowsTest : public FinanceCompany {
  protected:
    // Their titles; each leaves a picture.
    QString visitTabs(const QString& picture) {
        QTabWidget* tabs = user.findWidget("LBLREFECOM").window()->findChild<QTabWidget*>();
        QStringList titles;
        for (int i = 0; i < tabs->count(); ++i) {
            tabs->setCurrentIndex(i);
            titles << tabs->tabText(i).remove('&');
            user.picture(picture + QString::number(i));
        }
        return titles.join(' ');
    }
};

TEST_F(FinanceWindowsTest, QueryTellsWhatWasBilledSentAndPaid) {
    TmanCONTACOM c = title("R", "NF-000123-02/01", 1234.5);
    c.CODCCCCOM = "1234-5";
    c.CODBARCOM = "00193373700000001000500940144816060680935031";
    c.NOSNUMCOM = 123456789012;
    c.campVRETPISCOM = 8.02;
    c.campVRETFINCOM = 37.04;
    c.KTBHISTdoCOMPROMISSO << "PEDIDO 77";
    c.omanCONTARFI.KTBRATEIOdePROJETO = {{{}, "OBRA", "OBRA", 100, 1234.5}};
    write(c);
    change(c.REFECOM, {{"SITUACOM", "T"}, {"CZLIQUI", 1260}, {"ATRDIACOM", 3}, {"NUMDOCCOM", "CHQ*15"}});
    user.inForm("TFRMZNCONSULTA", [&] {
        const QStringList row = user.find<TableGrid>("DBGGRIDINICIAL").rowTexts(0);
        EXPECT_EQ(row.join('|').remove(' '), "123|NF-000123-02/01|06/04/2026|---|1.234,50|1.260,00");
        user.inForm("TFRMCONTACOMMOSTRA", [&] {
            EXPECT_EQ(visitTabs("receivable"), "Geral Baixa Fiscal Remessa Cobrança Moeda Rateios");
            for (const auto& [control, expected] : QList<std::pair<QString, QString>>{
                     {"LBLCLIFOR", "MERCADO CENTRAL LTDA - 45.997.418/0001-53"},
                     {"LBLSITUACOM", "T - Já Liquidado"},
                     {"LBLATRDIACOM", "Dias em Atraso: 3"},
                     {"LBLORIGEMCOM", "Faturamento"},
                     {"LBLORIGEMBAI", "Não disponível"},
                     {"LBLCHEQUECANCELADO", "Cheque Cancelado"},
                     {"LBLTOTALPCC", "45,06"},
                     {"LBLNOSNUMCOM", "123.456.789.012-"},
                     {"LBLDATCONREM", "Ainda não confirmado"},
                     {"LBLHISTCOM", "VENDA\nPEDIDO 77"}})
                EXPECT_EQ(user.text(control), expected);
            EXPECT_EQ(user.findWidget("LBLATRDIACOM").palette().color(QPalette::WindowText), colors::Red);
            user.press("BTNSAIDA");
        });
        user.press("BTNABRECONSULTA");
        user.picture("commitments");
        user.key(Qt::Key_Escape);
    });
    CONTACOM_CONSULTA(DMCONTAS.TBCONTACOM);
}

TEST_F(FinanceWindowsTest, QueryTellsWhoIsLateToday) {
    for (const auto& [reference, expected] : {std::pair{"TARDE", QDate(2026, 4, 3)},
                                              {"SEXTA", QDate(2026, 4, 11)},
                                              {"PAGO", QDate(2026, 4, 3)}}) {
        write(title("R", reference, 100));
        change(reference, {{"PRELIQCOM", expected}});
    }
    change("PAGO", {{"SITUACOM", "T"}, {"ATRDIACOM", 2}, {"ATRFLAGCO", "N"}});
    znGERAL.DATADIA = QDate(2026, 4, 12);  // a Sunday
    const QString before = rows("CONTACOM", "REFECOM ATRFLAGCO ATRDIACOM DATAALT");
    user.inForm("TFRMZNCONSULTA", [&] {
        const auto search = [&](const char* answer, const char* criterion = "Com atraso ? [S/N]") {
            user.choose("CMBCONSULTA", criterion);
            user.type("TXTSTRCONSULTA", answer);
            user.press("BTNCONSULTAINDIVIDUAL");
            QStringList found;
            const TableGrid& grid = user.find<TableGrid>("DBGGRIDINICIAL");
            for (int row = 0; !grid.rowTexts(row).value(1).isEmpty(); ++row) found << grid.rowTexts(row)[1];
            return found.join(' ');
        };
        // Whatever nobody has marked is a "Não", as in the window of the title.
        EXPECT_EQ(search("N", "Pagamento Compensado ? [S/N]"), "PAGO SEXTA TARDE");
        EXPECT_EQ(search("N"), "PAGO SEXTA");
        EXPECT_EQ(search("S"), "TARDE");
        user.inForm("TFRMCONTACOMMOSTRA", [&] {
            EXPECT_EQ(user.text("LBLATRDIACOM"), "Dias em Atraso: 6");
            user.press("BTNSAIDA");
        });
        user.press("BTNABRECONSULTA");
        user.key(Qt::Key_Escape);
    });
    CONTACOM_CONSULTA(DMCONTAS.TBCONTACOM);
    EXPECT_EQ(rows("CONTACOM", "REFECOM ATRFLAGCO ATRDIACOM DATAALT"), before);
}

TEST_F(FinanceWindowsTest, PayableShowsTheFormOfItsTax) {
    TmanCONTACOM c = title("P", "IPVA", 900);
    c.CODTRIBCOM = "08";
    c.IPVADPVATC = "2026123456789SP03550ABC1D233";
    write(c);
    const OpenTables tables(CONTACOM.table);
    user.inForm("TFRMCONTACOMMOSTRA", [&] {
        EXPECT_EQ(visitTabs("payable"), "Geral Baixa Fiscal Remessa Moeda Tributos");
        EXPECT_EQ(user.text("LBLPLACA") + " " + user.text("LBLOPCAOPG"), "ABC1D23 Parcela No. 1");
        user.press("BTNSAIDA");
    });
    CONTACOM_MOSTRA(CONTACOM.table);
}

TEST_F(FinanceWindowsTest, ValueIsSplitAmongAnalyticCodes) {
    for (const char* code : {"1.01", "1.01.001", "1.01.002"})
        company.add("CONTATCC", {{"CODIGOTCC", code}, {"DESCRTCC", "DESPESA"}});
    TmanCONTARFI split;
    MaskedEdit field("a.aa.aaa;1; ");
    user.inForm("TFRMCONTARFIRATEIO", [&] {
        user.type("TXTCODIGO", "101");
        user.answer("NÃO É ANALÍTICO");
        user.focus("TXTPERRATRFI");
        user.type("TXTCODIGO", "101001");
        user.type("TXTPERRATRFI", "33,33");
        for (int times = 0; times < 3; ++times) user.key(Qt::Key_Return);
        user.type("TXTCODIGO", "101002");  // takes the rest, also without being added
        user.picture("apportionment");
        user.press("BTNOK");
    });
    ASSERT_TRUE(F2_DETALHA_RATEIO_COMPROMISSO(split, "A", field, 100.01));
    EXPECT_EQ(field.text(), "R.AT.EIO");
    ASSERT_EQ(split.KTBRATEIOdeAPROPRIACAO.size(), 2);
    EXPECT_EQ(split.KTBRATEIOdeAPROPRIACAO[1].RFI_VALRATRFI, 66.68);
    EXPECT_EQ(split.VALIDA_CODIGOdeAPROPRIACAO(field.text(), 100.01), "");

    field.setText("1.01.001");
    user.answer("JÁ FOI INFORMADO UM CÓDIGO");
    EXPECT_FALSE(F2_DETALHA_RATEIO_COMPROMISSO(split, "A", field, 100.01));

    ApportionmentRanges ranges;
    MaskedEdit end("a.aa.aaa;1; ");
    EXPECT_TRUE(ranges.SELECIONA_CODTCCnoINTERVALO({}));
    ASSERT_TRUE(ranges.ALINHA_INTERVALO_CODTCC_EDITADO(field, end));
    EXPECT_TRUE(ranges.SELECIONA_CODTCCnoINTERVALO("1.01.001"));
    EXPECT_FALSE(ranges.SELECIONA_CODTCCnoINTERVALO("1.01.002") || ranges.SELECIONA_CODTCCnoINTERVALO({}));
    end.setText("1.01");
    EXPECT_FALSE(ranges.ALINHA_INTERVALO_CODTCC_EDITADO(field, end));
}

TEST_F(FinanceWindowsTest, MonthlyTotalsAreCorrectedWithThePassword) {
    write(title("R", "NF-1", 100));
    znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
    user.inForm("TFRMCONTAATLMANUT", [&] {
        typeSecurityPassword(user, "segredo");
        user.inForm("TFRMCONTAATLINCALT", [&] {
            user.type("TXTFATACUMES", "-1");
            user.type("TXTBAIACUMES", "-0,01");
            user.answer("TOTAL ACUMULADO BAIXADO MENOR DO QUE ZERO");
            user.press("BTNOK");
            user.type("TXTBAIACUMES", "0");
            user.type("TXTFATACUMES", "12345678,91");
            user.type("TXTDATULTPRE", "");
            user.picture("monthly_totals");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMCONTAATLMOSTRA", [&] {
                EXPECT_EQ(user.text("LBLFATACUMES"), "12.345.678,91");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.key(Qt::Key_Escape);
        });
        user.press("BTNCONSULTA");
        user.press("BTNSAIDA");
    });
    CONTAATL_MANUT();
    EXPECT_EQ(rows("CONTATOT", "CONACUMES FATACUMES DATULTPRE"), "100|12345678.91|");
}

TEST_F(FinanceWindowsTest, NewReceivablesTakeTheNewRates) {
    for (const auto& [button, expected] : {std::pair{"BTNCANCELA", 3.0}, {"BTNOK", 1.5}}) {
        user.inForm("TFRMZUNOJUROSAODIA", [&, pressed = button] {
            user.type("TXTJUROSCED", "1,5");
            user.press(pressed);
        });
        ZUNO_JUROSAODIA();
        EXPECT_EQ(title("R", "NF-1", 100).JUROSTIT, expected);
    }
}
