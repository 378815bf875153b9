// One month in the office, from a new installation to the restored backup, all through the windows.
//
// The figures, worked out by hand:
//   stock entry   100 at 12.50                                                        1250.00
//   note 1         37 at 19.99                                                         739.63
//                 IPI 5 % 36.98, ICMS 18 % 133.13, PIS 0.65 % 4.81, COFINS 3 % 22.19
//                 with the IPI, due in 30 and 60 days                                  776.61
//   note 2          3 at 19.99 = 59.97, ICMS 10.79, IPI 3.00; cancelled                  62.97
//   number 3        1 at 19.99, ICMS 3.60, IPI 1.00; rejected and voided                20.99
//   contract      ISS 2 % 48.00                                                       2400.00
//                 withheld: IRRF 36.00, PIS 15.60, COFINS 72.00, CSLL 24.00; net      2252.40
//   billed                                                                            3176.61
//   to be received                                                                    3029.01
//   left in stock  63 at 12.50                                                         787.50
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "startup/whole/idle_clerk.h"
#include "startup/whole/new_office.h"

using testing::AllOf;

namespace {

const QDate kClosingDay(2025, 4, 1);

struct Month : NewOffice {
    using Step = void (Month::*)();

    // Goods

    static QString stock() { return rows("ESTOQMAT.DBF", "QTDEATU VALESTATU QTDEPED QTDEJACOT"); }
    static QString receivables() { return rows("CONTACOM.DBF", "NUMNOTACOM VECTOCOM VALLIQCZ"); }
    static QString entries() { return rows("CONTBINT.DBF", "CONTAD CONTAC VALORLAN"); }
    static QString orders() { return rows("FATURPED.DBF", "NUMEROPED SITUAPED NUMNFPED VALCONTPED"); }

    void receiveGoods() {
        inList("arq_estoqmov", "TFRMESTOQMOVMANUT", [&] {
            user.inForm("TFRMESTOQMOVENTRADA", [&] {
                user.inForm("TFRMITCENTRACTB", [&] {
                    EXPECT_EQ(user.text("LBLVALORLAN"), "1.250,00");
                    enter({{"TXTCONTACRE", kPayable}, {"BTNOK", ""}});
                });
                enter({{"TXTNUMNOTA", "77"},
                       {"TXTCODMATMOV", "P1"},
                       {"TXTQTDEMOV", "100"},
                       {"TXTVALUNIMOV", "12,5"},
                       {"BTNOK", ""},
                       {"BTNCANCELA", ""}});
            });
            user.press("BTNMOVENTRADA");
        });
        EXPECT_EQ(stock(), "100|1250|0|0");
    }

    void quote() {
        inList("ctv_manutcotacoesdevendas", "TFRMFATURCTVMANUT", [&] {
            fillIn("TFRMFATURCTVINCALT", {{"TXTCODCLICTV", "C1"},
                                          {"tab", "Produtos"},
                                          {"TXTCODMATPEM", "P1"},
                                          {"TXTQTDITEPEM", "37"},
                                          {"BTNMATOK", ""},
                                          {"CHKFAZRESCTV", ""},
                                          {"tab", "Volumes"},
                                          {"TXTCODTRANCTV", "T1"},
                                          {"tab", "Condições"},
                                          {"TXTDBASFATCTV", "10032025"},
                                          {"TXTOBSPRACTV", "IMEDIATO"}});
            user.press("BTNNOVA");
        });
        EXPECT_EQ(stock(), "100|1250|0|-37");
    }

    void turnQuoteIntoOrder() {
        inList("ctv_manutcotacoesdevendas", "TFRMFATURCTVMANUT", [&] {
            user.type("TXTNUMCOTCTVALT", "1");
            fillIn("TFRMFATURCTVATUALIZA", {{"CMBSITUACTV", "Em Faturamento"}});
            user.answer("Confirma o faturamento", "Sim");
            user.answer("gerado pela cotação 1: No.");
            user.press("BTNATUALIZA");
        });
        EXPECT_EQ(rows("FATURPED.DBF", "VALMATPED VALIPIPED VALICMPED VALCONTPED"),
                  "739.63|36.98|133.13|776.61");
        EXPECT_EQ(stock(), "100|1250|-37|0");
    }

    QString sendNotes() {
        const QString sent = report("ped_RemessaXMKProduto", [&] { fillIn("TFRMAEXREMESSAXMLPRODUTO"); });
        return sent + report("ped_retornoXMLprodutoSEFAZ");
    }

    void issueNote() {
        EXPECT_THAT(sendNotes(), Says("776,61"));
        EXPECT_EQ(orders(), "1|S|1|776.61");
        EXPECT_THAT(authority->requests("authorisation").value(0),
                    AllOf(Says("<vProd>739.63<"), Says("<vICMS>133.13<"), Says("<vIPI>36.98<"),
                          Says("<vPIS>4.81<"), Says("<vCOFINS>22.19<"), Says("<vNF>776.61<"),
                          Says("<dVenc>2025-04-09</dVenc><vDup>388.31<"),
                          Says("<dVenc>2025-05-09</dVenc><vDup>388.30<")));
        expectOnlyFirstNoteCounts();
        EXPECT_EQ(rows("LIVRON03.DBF", "NUMNOTADOC VALCONTDOC VALICMDOC VALIPIDOC"),
                  "000001|776.61|133.13|36.98");
    }

    void expectOnlyFirstNoteCounts() {
        EXPECT_EQ(stock(), "63|787.5|0|0");
        EXPECT_EQ(receivables(), "000001|09/04/2025|388.31;000001|09/05/2025|388.3");
        EXPECT_EQ(rows("CONTACLI.DBF", "TOTALCZCLI"), "776.61");
        EXPECT_EQ(entries(), "4.1|2.1|133.13;1.1|3.1|776.61");
    }

    void printDanfe() {
        const QString danfe = document("rel_NFePRODUTO", [&] {
            fillIn("TFRMRELrvEMISSAOdeNFePRODUTO", {{"TXTNUMEROPEDINI", "1"}, {"TXTNUMEROPEDFIN", "1"}});
            user.choosePath(kPdfFile);
            user.answer("já concluída");
        });
        EXPECT_THAT(danfe, AllOf(Says("MERCADO CENTRAL"), Says("739,63"), Says("133,13"), Says("36,98"),
                                 Says("776,61"), Says("388,31"), Says("388,30")));
        EXPECT_THAT(QString(danfe).remove(' '), Says(authority->authorised().value(0)));
        EXPECT_THAT(QString(mail.content("mail")), AllOf(Says("NFeM-000001-procNFe.xml"), Says("-nfe.PDF")));
        EXPECT_THAT(QString(mail.log()), Says("compras@cliente.example"));
    }

    void onOrder(const char* number, const char* button, const Work& answers) {
        inList("ped_faturped", "TFRMFATURPEDMANUT", [&] {
            user.type("TXTNUMEROPEDALT", number);
            answers();
            user.press(button);
        });
    }

    void sendCorrectionLetter() {
        onOrder("1", "BTNCCELETRONICA", [&] {
            fillIn("TFRMFATURPEDCARTACORRECAO",
                   {{"MEMDESCRCCEPED", "Onde se le numero 1 leia-se numero 100"}});
            user.answer("enviada com Sucesso.");
        });
        EXPECT_EQ(rows("LIVRON03.DBF", "NUMEVECCED"), "1");
        EXPECT_THAT(QString(mail.content("mail")), Says("CCe"));
    }

    void typeOrder(const char* quantity, const char* carrier = "T1") {
        inList("ped_faturped", "TFRMFATURPEDMANUT", [&] {
            user.inForm("TFRMZNOPCAOcomTREE", [&] { user.key(Qt::Key_Return); });
            user.inForm("TFRMPEDINCALTPRODUTOS", [&] {
                user.type("TXTCODCLIPED", "C1");
                user.inForm("TFRMPEDDIGPRODUTO", [&] {
                    enter({{"TXTCODMATPEM", "P1"},
                           {"TXTQTDITEPEM", quantity},
                           {"BTNOKMAT", ""},
                           {"BTNSAIDA", ""}});
                });
                enter({{"BTNPRODUTOS", ""}, {"tab", "Volumes"}, {"TXTCODTRANPED", carrier}, {"BTNOK", ""}});
            });
            user.press("BTNNOVO");
        });
    }

    void issueAndCancelSecondNote() {
        typeOrder("3");
        EXPECT_THAT(sendNotes(), Says("62,97"));
        EXPECT_EQ(stock(), "60|750|0|0");
        onOrder("2", "BTNNFCANCELA", [&] {
            user.answer("IRREVERSIVEL", "Sim");
            fillIn("TFRMFATURPEDCANCELANFeM", {{"MEMDESCRCANPED", "Cliente desistiu da compra"}});
            user.answer("Cancelamento concluído com Sucesso.");
        });
        expectOnlyFirstNoteCounts();
    }

    void voidNumberOfRejectedNote() {
        typeOrder("1");
        authority->next("authorisation", {.status = 225});
        EXPECT_THAT(sendNotes(), Says("225"));
        onOrder("3", "BTNINUTILIZACAO", [&] {
            user.answer("IRREVERSIVEL", "Sim");
            fillIn("TFRMFATURPEDINUTILIZANFeM", {{"MEMDESCRCANPED", "Nota rejeitada e abandonada"}});
            user.answer("Inutilização concluída com Sucesso.");
        });
        EXPECT_EQ(orders(), "1|S|1|776.61;2|C|2|62.97;3|I|3|20.99");
        expectOnlyFirstNoteCounts();
    }

    // Services

    void addService() {
        addTo("arq_livrosmu", "TFRMLIVROSMUINCALT",
              {{"TXTCODSERSMU", "1401"},
               {"TXTNOMESMU", "MANUTENÇÃO"},
               {"TXTCODSERFED", "1401"},
               {"TXTCODATIVSMU", "1401"},
               {"TXTCODEVESMU", "VENDA"},
               {"TXTALIQISSSMU", "2"},
               {"TXTALIQIRFSER", "1,5"}});
        addTo("arq_faturtse", "TFRMFATURTSEINCALT",
              {{"TXTCODIGOTSE", "MANUT"},
               {"GRDDESCRTSE", "MANUTENCAO MENSAL"},
               {"TXTCODSERTSE", "1401"},
               {"TXTCUSUNITSE", "2400"}});
    }

    void signContract() {
        const auto add = [&](const char* button, const char* form, const Entries& entries) {
            user.inForm("TFRMZNMANUT", [&] {
                fillIn(form, entries);
                enter({{"BTNNOVO", ""}, {"BTNSAIDA", ""}});
            });
            user.press(button);
        };
        inList("arq_cadcli", "TFRMZNMANUT", [&] {
            user.inForm("TFRMCONTACLIINCALT", [&] {
                add("BTNCONTRATOS", "TFRMCONTACONINCALT", {{"TXTCODIGOCON", "01"}});
                add("BTNSERVICOS", "TFRMCONTASERINCALT",
                    {{"TXTCODTSESER", "MANUT"},
                     {"TXTCODCONSER", "01"},
                     {"TXTDIAVECTO", "20"},
                     {"TXTQTDITESER", "1"}});
                user.press("BTNOK");
            });
            user.press("BTNALTERA");
        });
    }

    void billContract() {
        EXPECT_THAT(report("ped_geracao_pedidos_NFeS",
                           [&] {
                               fillIn("TFRMNOTPARGERACAONFeS",
                                      {{"TXTCODCOMINS", "BOL"},
                                       {"TXTMESREFFATCON_MA7", "03/2025"},
                                       {"RADTIPOdeGERACAO", "Gravação dos Pedidos"}});
                           }),
                    AllOf(Says("2.400,00"), Says("2.252,40")));
    }

    void sendRpsAndFetchItsNote() {
        EXPECT_THAT(report("ped_remessaXMLservico", [&] { fillIn("TFRMAEXREMESSAXMLSERVICO"); }),
                    Says("2.400,00"));
        EXPECT_THAT(authority->requests("nfse").value(0), AllOf(Says(">2400.00<"), Says(">48.00<")));
        EXPECT_THAT(report("ped_retornoXMLservico"), Says("501"));
    }

    void printServiceNote() {
        EXPECT_THAT(document("rel_nota_fiscal_servico",
                             [&] {
                                 fillIn("TFRMRELrvEMISSAOdeNFeSERVICO", {{"TXTNUMEROPEDINI", "8000001"}});
                                 user.answer("Valor total: R$ 2.400,00", "Sim");
                                 user.choosePath(kPdfFile);
                             }),
                    AllOf(Says("CODE0501"), Says("2.400,00"), Says("48,00")));
        expectWholeMonth();
    }

    // The IRRF is withheld from the first instalment, the contributions from both alike.
    void expectWholeMonth() {
        EXPECT_EQ(orders(), "1|S|1|776.61;2|C|2|62.97;3|I|3|20.99;8000001|S|1|2400");
        EXPECT_EQ(stock(), "63|787.5|0|0");
        EXPECT_EQ(receivables(),
                  "000001|09/04/2025|388.31;000001|09/05/2025|388.3;"
                  "000001|09/04/2025|1108.2;000001|09/05/2025|1144.2");
        EXPECT_EQ(rows("CONTACLI.DBF", "TOTALCZCLI"), "3029.01");
        EXPECT_EQ(rows("LIVRON03.DBF", "NUMNOTADOC SITUADOC VALCONTDOC VALISSDOC VRETIRFDOC"),
                  "000001|S|776.61|0|0;000002|C|62.97|0|0;000003|I|20.99|0|0;00000501|S|2400|48|36");
        EXPECT_EQ(entries(), "4.1|2.1|133.13;1.1|3.1|776.61;1.1|3.1|2400");
    }

    // The month's close

    void printBillingReport() {
        EXPECT_THAT(report("rel_dofaturamento",
                           [&] {
                               fillIn("TFRMRELFATURAMENTO",
                                      {{"TXTDATCONTPEDINI", "01032025"}, {"TXTDATCONTPEDFIN", "31032025"}});
                           }),
                    AllOf(Says("Produtos/ I.C.M.S./"),
                          Says("Notas: 2 Dados do Produto: 739,63 133,13 36,98 0,00 0,00 3.176,61 3.029,01"),
                          Says("Dados do Serviço: 2.400,00 0,00 36,00 111,60")));
    }

    void writeSintegra() {
        EXPECT_THAT(report("pedgravacaodosintegra", [&] { fillIn("TFRMAEXGRAVASINTEGRA"); }),
                    Says("Saída: 37,000"));
        const QString folder = "C:\\ARQUIVOS_SINTEGRA\\";
        const QString file =
            files::fromAnsi(files::readFile(folder + files::list(folder + "*.TXT").value(0)).value_or(""));
        QStringList notes;  // number, total, ICMS, whether it is void
        for (const QString& line : file.split("\r\n"))
            if (line.startsWith("50"))
                notes << QString("%1 %2 %3 %4")
                             .arg(line.mid(45, 6).toInt())
                             .arg(line.mid(56, 13).toInt())
                             .arg(line.mid(82, 13).toInt())
                             .arg(line.back());
        EXPECT_EQ(notes.join(';'), "1 77661 13313 N;2 6297 1079 S;3 2099 360 S");
    }

    void mailNotesToAccountant() {
        EXPECT_THAT(report("ped_gravaxmlzipado",
                           [&] {
                               fillIn("TFRMAEXZIPANFEXML",
                                      {{"TXTMESREFGRAVACAO", "032025"},
                                       {"TXTEMAILdoCONTADOR", "contador@escritorio.br"}});
                               user.answer("Destinatário: contador@escritorio.br");
                           }),
                    Says("Gravados....: 5 "));  // two notes, the letter, the cancellation, the voiding
        EXPECT_THAT(QString(mail.content("mail")), Says("_2025-03.ZIP"));
    }

    void logInAgain() {
        DBCLOSEGERAL();
        znGERAL = TznGERAL();
        user.inForm("TFRMINIENTRADA", [&] {
            enter({{"TXTCODIGOUSU", KPRIMEIRO_USUARIO}, {"TXTSENHAUSU", kPassword}});
            user.type("TXTDATADIA", kClosingDay.toString("ddMMyyyy"));
            user.press("BTNOK");
        });
        INI_SETUP({});
    }

    void comeBackInApril() {
        user.answer("Confirma saida do sistema", "Sim");
        user.answer("BACK UP já foi ultrapassado", "Não");
        window.close();
        logInAgain();
    }

    void backUp() {
        fillIn("TFRMZNBACRECBACKUP");
        user.answer("NÃO FOI LOCALIZADA NO DISCO", "Sim");
        user.answer("Back Up concluído com sucesso.");
        menu("seg_backup");
    }

    void givePassword() { fillIn("TFRMZUNOCONFSENHA", {{"TXTSENHAdeSEGURANCA", kPassword}}); }

    void moveOrdersToHistory() {
        EXPECT_THAT(report("ped_limpfaturped",
                           [&] {
                               givePassword();
                               fillIn("TFRMZNLIMPEZAPRINCIPAL", {{"TXTNOVADATA", "01042025"}});
                           }),
                    Says("Eliminados.......: 4 "));
        EXPECT_EQ(orders(), "");
        EXPECT_EQ(rows("FATURHPE.DBF", "NUMEROPED"), "1;2;3;8000001");
        printBillingReport();
    }

    void restore() {
        givePassword();
        user.answer("Recuperação dos Arquivos", "Sim");
        fillIn("TFRMZNBACRECRESTORE");
        user.answer("Recuperação concluída com sucesso");
        menuThatEndsProgram("seg_recuperacao");
        logInAgain();
        EXPECT_EQ(rows("FATURHPE.DBF", "NUMEROPED"), "");
        expectWholeMonth();
        printBillingReport();
    }
};

TEST_F(Month, TheSameAmountsStandEverywhere) {
    for (const Step step : std::initializer_list<Step>{&Month::logInAndDescribeCompany,
                                                       &Month::installCertificate,
                                                       &Month::addAccounts,
                                                       &Month::addAccountingEvent,
                                                       &Month::completeCfop,
                                                       &Month::addTermsAndCarrier,
                                                       &Month::addCustomer,
                                                       &Month::addProduct,
                                                       &Month::receiveGoods,
                                                       &Month::quote,
                                                       &Month::turnQuoteIntoOrder,
                                                       &Month::issueNote,
                                                       &Month::printDanfe,
                                                       &Month::sendCorrectionLetter,
                                                       &Month::issueAndCancelSecondNote,
                                                       &Month::voidNumberOfRejectedNote,
                                                       &Month::addService,
                                                       &Month::signContract,
                                                       &Month::billContract,
                                                       &Month::sendRpsAndFetchItsNote,
                                                       &Month::printServiceNote,
                                                       &Month::printBillingReport,
                                                       &Month::writeSintegra,
                                                       &Month::mailNotesToAccountant,
                                                       &Month::comeBackInApril,
                                                       &Month::backUp,
                                                       &Month::moveOrdersToHistory,
                                                       &Month::restore}) {
        (this->*step)();
        if (HasFailure()) return;  // each step builds on those before it
    }
}

// Each value on the disk, but for who has altered it, and when.
std::map<QString, QString> allValues() {
    static const QRegularExpression others("^(QUEM|DATA|HORA)ALT");
    std::map<QString, QString> values;
    for (const QString& file : files::list("*.DBF") + files::list("*.ADT")) {
        Table table(file);
        if (file == "ZUNOPLOG.DBF" || !table.open(OpenMode::Shared, IndexUse::Ignore)) continue;
        for (bool found = table.first(); found; found = table.next())
            for (const Column& column : table.columns())
                if (!column.name.contains(others))
                    values[QString("%1 %2 %3").arg(file).arg(table.recordNumber()).arg(column.name)] =
                        table.value(column.name).toString();
    }
    return values;
}

TEST_F(Month, WhoOnlyPressesOkHasChangedNothing) {
    for (const Step step : std::initializer_list<Step>{
             &Month::logInAndDescribeCompany, &Month::addAccounts, &Month::addAccountingEvent,
             &Month::completeCfop, &Month::addTermsAndCarrier, &Month::addCustomer, &Month::addProduct,
             &Month::receiveGoods, &Month::quote, &Month::addService, &Month::signContract,
             &Month::billContract})
        (this->*step)();
    typeOrder("3");
    // What is proposed for the next order is not that of an older one.
    addTo("arq_faturtra", "TFRMFATURTRAINCALT", {{"TXTCODIGOTRA", "T2"}, {"TXTNOMETRANS", "LENTO"}});
    typeOrder("1", "T2");

    const auto before = allValues();
    IdleClerk clerk;
    static const QRegularExpression lists(
        "^(arq_(?!encerra)|ord_fatur|ped_faturped|ctv_manut|var_ins|var_dados)",
        QRegularExpression::CaseInsensitiveOption);
    for (const MenuFunction& entry : allFunctions())
        if (QString(entry.action).contains(lists) && window.findChild<QAction*>(entry.action)->isEnabled())
            clerk.visit(entry);
    EXPECT_GT(clerk.confirmed(), 50);
    for (const auto& [place, value] : allValues()) {
        const auto former = before.find(place);
        const bool isNew = former == before.end();
        if (isNew || !former->second.isEmpty())  // a default may take the place of nothing
            EXPECT_EQ(value, isNew ? QString() : former->second) << place.toStdString();
    }
}

TEST_F(Month, DailyWorkWalksNoTableThatGrows) {
    const QScopedValueRollback onServer(HostFile::takesAllForRemote, true);
    for (const Step step : std::initializer_list<Step>{
             &Month::logInAndDescribeCompany, &Month::installCertificate, &Month::addAccounts,
             &Month::addAccountingEvent, &Month::completeCfop, &Month::addTermsAndCarrier})
        (this->*step)();
    const PastYears past(
        QString("CONTACLI.DBF CONTAFOR.DBF CONTAEND.DBF CONTACON.DBF CONTASER.DBF CONTATPR.ADT CONTARFI.ADT "
                "CONTAMUN.DBF "
                "CONTACOM.DBF CONTAHCO.DBF CONTASUS.DBF CONTAACO.ADT CONTATOT.DBF CONTACOT.DBF "
                "ESTOQMAT.DBF ESTOQBAR.ADT ESTOQCRE.ADT ESTOQDEP.ADT ESTOQEXP.DBF ESTOQMPR.ADT ESTOQMOV.DBF "
                "ESTOQHMO.DBF ESTOQSAL.DBF "
                "FATURPED.DBF FATURHPE.DBF FATURPEM.DBF FATURPAR.DBF FATUROPE.DBF FATURCTV.ADT FATURHCT.ADT "
                "FATURSER.DBF "
                "LIVRON03.DBF LIVROMER.DBF LIVROOBS.DBF CONTBLOG.DBF CONTBINT.DBF CONTBH00.DBF ZUNOPLOG.DBF")
            .split(' '));
    int place = 0;
    for (const Step step : std::initializer_list<Step>{
             &Month::addCustomer, &Month::addProduct, &Month::receiveGoods, &Month::quote,
             &Month::turnQuoteIntoOrder, &Month::issueNote, &Month::printDanfe, &Month::sendCorrectionLetter,
             &Month::issueAndCancelSecondNote, &Month::voidNumberOfRejectedNote, &Month::addService,
             &Month::signContract, &Month::billContract, &Month::sendRpsAndFetchItsNote,
             &Month::printServiceNote, &Month::comeBackInApril}) {
        SCOPED_TRACE(++place);
        // The day's first posting learns the keys of the accounting file; the month's billing asks all
        // customers, and a cancellation whether the month's book has a return by the customer's own note.
        const QString except = step == &Month::issueNote                  ? "CONTBINT.DBF"
                               : step == &Month::issueAndCancelSecondNote ? "LIVRON03.DBF"
                               : step == &Month::billContract             ? "CONTACLI.DBF"
                                                                          : "";
        PastYears::expectNoneIsWalked([&] { (this->*step)(); }, except);
        if (HasFailure()) return;
    }
}

}  // namespace
