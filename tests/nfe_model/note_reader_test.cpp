#include "nfe_model/note_reader.h"

#include "nfe_model/document_set.h"
#include "nfe_model/errors.h"
#include "platform/files/stored_path.h"
#include "support/paths.h"

namespace {

const QString key = "35210311222333000181550010000123451123456783";

std::unique_ptr<TNFe> readNote(const QString& xml) {
    auto note = std::make_unique<TNFe>();
    TNFeR reader(*note);
    reader.Leitor.setArquivo(xml);
    reader.LerXml();
    return note;
}

QString noteWith(const QString& groups, const QString& version = "4.00") {
    return QString("<NFe><infNFe versao=\"%1\" Id=\"NFe123\">%2</infNFe></NFe>").arg(version, groups);
}

QString itemWith(const QString& taxes) {
    return "<det nItem=\"1\"><imposto>" + taxes + "</imposto></det>";
}

std::string messageOf(const QString& xml) {
    try {
        readNote(xml);
    } catch (const ENFeException& error) {
        return error.message().toStdString();
    }
    return "no error";
}

class AuthorisedNote : public testing::Test {
  protected:
    void SetUp() override {
        files::setRoots({{"T:", testDataFolder()}});
        documents.NotasFiscais.LoadFromFile("T:\\nfe_model\\authorised_note.xml");
    }
    TNFeComponente documents;
    const TNFe& note() { return documents.NotasFiscais[0].NFe; }
};

TEST_F(AuthorisedNote, identificationAndParties) {
    EXPECT_EQ(note().infNFe.ID, key);
    EXPECT_EQ(note().infNFe.VersaoStr(), "versao=\"4.00\"");
    EXPECT_EQ(note().Ide.modelo, 55);
    EXPECT_EQ(note().Ide.dEmi.date(), QDate(2021, 3, 15));
    EXPECT_EQ(note().Ide.dEmi.time(), QTime(10, 20, 30));
    EXPECT_EQ(note().Ide.idDest, doInterestadual);
    ASSERT_EQ(note().Ide.NFref.size(), 2U);
    EXPECT_TRUE(note().Ide.NFref[0].refNFe.startsWith("352102"));
    EXPECT_EQ(note().Ide.NFref[1].RefNFP.CNPJCPF, "52998224725");
    EXPECT_EQ(note().Ide.NFref[1].RefNFP.modelo, "4");
    EXPECT_EQ(note().Emit.xNome, "Ferragens São João & Filhos Ltda");
    EXPECT_EQ(note().Emit.EnderEmit.cPais, 1058);
    EXPECT_EQ(note().Emit.EnderEmit.xPais, "BRASIL");
    EXPECT_EQ(note().Dest.EnderDest.xPais, "Brasil");
    EXPECT_EQ(note().Dest.IE, "0623079040081");
    ASSERT_EQ(note().autXML.size(), 2U);
    EXPECT_EQ(note().autXML[1].CNPJCPF, "52998224725");
}

TEST_F(AuthorisedNote, itemsAreNumberedInTheirOrder) {
    ASSERT_EQ(note().Det.size(), 3U);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(note().Det[size_t(i)].Prod.nItem, i + 1);
    const TDetCollectionItem& screw = note().Det[0];
    EXPECT_EQ(screw.Prod.xProd, "Parafuso 1/4\" <zincado>");
    EXPECT_EQ(screw.Prod.vUnCom, 19.9912345678);
    EXPECT_EQ(screw.infAdProd, "Lote 7");
    EXPECT_EQ(screw.Imposto.ICMS.CST, cstPart10);
    EXPECT_EQ(screw.Imposto.IPI.CST, ipi50);
    EXPECT_EQ(screw.Imposto.COFINS.vCOFINS, 18.24);
    const TDetCollectionItem& diesel = note().Det[1];
    EXPECT_EQ(diesel.Prod.comb.ICMSCons.UFcons, "MG");
    EXPECT_EQ(diesel.Imposto.ICMS.CST, cstRep41);
    EXPECT_EQ(diesel.Imposto.IPI.CST, ipi53);
    EXPECT_EQ(diesel.infAdProd, "");
    const TDetCollectionItem& medicine = note().Det[2];
    ASSERT_EQ(medicine.Prod.med.size(), 2U);
    EXPECT_EQ(medicine.Prod.med[0].dVal, QDate(2023, 1, 2));
    EXPECT_EQ(medicine.Prod.IndTot, itNaoSomaTotalNFe);
    EXPECT_EQ(medicine.Imposto.ICMS.CST, cst41);
    EXPECT_EQ(medicine.Imposto.IPI.CST, ipi03);
}

TEST_F(AuthorisedNote, closingGroupsAndProtocol) {
    EXPECT_EQ(note().Total.ICMSTot.vNF, 687.2);
    EXPECT_EQ(note().Transp.modFrete, mfProprioRemetente);
    ASSERT_EQ(note().Transp.Vol.size(), 2U);
    EXPECT_EQ(note().Transp.Vol[0].Lacres.size(), 2U);
    EXPECT_EQ(note().Transp.Vol[1].Lacres[0].nLacre, "L3");
    ASSERT_EQ(note().Cobr.Dup.size(), 2U);
    EXPECT_EQ(note().Cobr.Dup[1].dVenc, QDate(2021, 5, 14));
    ASSERT_EQ(note().pag.size(), 1U);
    EXPECT_EQ(note().pag[0].tPag, fpBoletoBancario);
    EXPECT_EQ(note().Ide.indPag, ipPrazo);
    EXPECT_EQ(note().InfAdic.obsCont.at(0).xCampo, "Vendedor");
    EXPECT_EQ(note().signature.URI, "#NFe" + key);
    EXPECT_EQ(note().signature.X509Certificate, "Y2VydGlmaWNhdGU=");
    EXPECT_EQ(note().procNFe.cStat, 100);
    EXPECT_EQ(note().procNFe.nProt, "135210000000001");
    EXPECT_EQ(note().procNFe.dhRecbto.time(), QTime(10, 21, 7));
}

TEST(NoteReader, oldLayoutHasDatesAndTimesApart) {
    const auto note = readNote(noteWith(
        "<ide><cNF>00000000</cNF><dEmi>2012-05-04</dEmi><hSaiEnt>08:09:10</hSaiEnt><idDest>3</idDest></ide>"
        "<pag><tPag>01</tPag></pag>",
        "2.00"));
    EXPECT_EQ(note->Ide.cNF, -2);
    EXPECT_EQ(note->Ide.dEmi.date(), QDate(2012, 5, 4));
    EXPECT_EQ(note->Ide.hSaiEnt, QTime(8, 9, 10));
    EXPECT_EQ(note->Ide.idDest, doInterna);
    EXPECT_TRUE(note->pag.empty());
    EXPECT_EQ(note->procNFe.cStat, 0);
}

TEST(NoteReader, ipiWithoutSituationFollowsTheDirection) {
    const QString taxes = itemWith("<IPI><cEnq>999</cEnq></IPI>");
    EXPECT_EQ(readNote(noteWith("<ide><tpNF>0</tpNF></ide>" + taxes))->Det[0].Imposto.IPI.CST, ipi53);
    EXPECT_EQ(readNote(noteWith("<ide><tpNF>1</tpNF></ide>" + taxes))->Det[0].Imposto.IPI.CST, ipi03);
}

TEST(NoteReader, membersThatAreNotNamedAsTheirElements) {
    const auto note =
        readNote(noteWith("<ide><mod>65</mod><dhSaiEnt>2021-03-15T14:00:00-03:00</dhSaiEnt>"
                          "<NFref><refECF><mod>2D</mod><nCOO>7</nCOO></refECF></NFref>"
                          "<NFref><refNF><mod>1</mod><nNF>9</nNF></refNF></NFref></ide>"
                          "<det nItem=\"1\"><prod><DI><nDI>21/1</nDI><adi><nSeqAdic>3</nSeqAdic></adi></DI>"
                          "<comb><qMixGN>2.5</qMixGN></comb></prod></det>"));
    EXPECT_EQ(note->Ide.modelo, 65);
    EXPECT_EQ(note->Ide.dSaiEnt.time(), QTime(14, 0));
    EXPECT_EQ(note->Ide.NFref.at(0).RefECF.modelo, ECFModRef2D);
    EXPECT_EQ(note->Ide.NFref.at(1).RefNF.modelo, 1);
    const TProd& product = note->Det.at(0).Prod;
    EXPECT_EQ(product.DI.at(0).nDi, "21/1");
    EXPECT_EQ(product.DI.at(0).adi.at(0).nSeqAdi, 3);
    EXPECT_EQ(product.comb.pMixGN, 2.5);
}

TEST(NoteReader, protocolMayHaveOtherQuotesThanTheInvoice) {
    const auto note = readNote(
        "<nfeProc><NFe><infNFe Id='NFe123' versao='4.00'></infNFe></NFe>"
        "<protNFe versao=\"4.00\"><infProt Id=\"ID7\"></infProt></protNFe></nfeProc>");
    EXPECT_EQ(note->infNFe.ID, "123");
}

TEST(NoteReader, codesAndNumbersOfLaterLayouts) {
    const auto note =
        readNote(noteWith("<ide><finNFe>6</finNFe></ide><emit><CRT>4</CRT></emit>" +
                          itemWith("<ICMS><ICMS61><orig>0</orig><CST>61</CST></ICMS61></ICMS>"
                                   "<IPI><qSelo>123456789012</qSelo></IPI>") +
                          itemWith("<ICMS><ICMSSN102><orig>8</orig><CSOSN>102</CSOSN></ICMSSN102></ICMS>") +
                          itemWith("<ICMS><ICMS77><orig>1</orig><CST>77</CST></ICMS77></ICMS>") +
                          "<total><ICMSTot><vNF >12.34</vNF ></ICMSTot></total>"
                          "<transp><vol><qVol>100000000000000</qVol></vol></transp>"));
    EXPECT_EQ(note->Ide.finNFe, fnDebito);
    EXPECT_EQ(note->Emit.CRT, crtMEI);
    EXPECT_EQ(note->Det[0].Imposto.ICMS.CST, cst61);
    QStringList codes;
    for (const TDetCollectionItem& item : note->Det) codes << item.Imposto.ICMS.origCSTouCSOSN;
    EXPECT_EQ(codes.join(' '), "061 8102 177");
    EXPECT_EQ(note->Det[0].Imposto.IPI.qSelo, 123456789012);
    EXPECT_EQ(note->Transp.Vol.at(0).qVol, 100000000000000);
    EXPECT_EQ(note->Total.ICMSTot.vNF, 12.34);
}

// Some programs keep it there, before or behind the note.
TEST(NoteReader, theCancellationBesideTheNoteCounts) {
    const auto isCancelled = [](const QString& type, const QString& status, const QString& key = "123") {
        const QString event = QString(
                                  "<retEvento><infEvento Id=\"ID9\"><cStat>%1</cStat><chNFe>%2</chNFe>"
                                  "<tpEvento>%3</tpEvento></infEvento></retEvento>")
                                  .arg(status, key, type);
        const auto before = readNote("<nfeProc>" + event + noteWith({}) + "</nfeProc>"),
                   behind = readNote("<nfeProc>" + noteWith({}) + event + "</nfeProc>");
        EXPECT_EQ(before->infNFe.ID, "123");
        EXPECT_EQ(before->isCancelled, behind->isCancelled);
        return behind->isCancelled;
    };
    EXPECT_TRUE(isCancelled("110111", "135"));
    EXPECT_TRUE(isCancelled("110111", "155"));
    EXPECT_FALSE(isCancelled("110111", "573"));
    EXPECT_FALSE(isCancelled("110110", "135"));
    EXPECT_FALSE(isCancelled("110111", "135", "456"));
}

// The printouts show one payment: of several the first one counts.
TEST(NoteReader, firstOfSeveralPayments) {
    const auto note = readNote(
        noteWith("<pag><detPag><tPag>90</tPag><vPag>0.00</vPag></detPag>"
                 "<detPag><tPag>03</tPag><vPag>5.00</vPag><card><cAut>7</cAut></card></detPag></pag>"));
    ASSERT_EQ(note->pag.size(), 1U);
    EXPECT_EQ(note->pag[0].tPag, fpSemPagamento);
    EXPECT_EQ(note->pag[0].cAut, "");
}

TEST(NoteReader, whatIsNoInvoiceSaysWhy) {
    EXPECT_EQ(messageOf("<NFe><infNFe versao=\"4.00\"></infNFe></NFe>"), "Não encontrei inicio do URI: Id=");
    EXPECT_EQ(messageOf("<NFe><infNFe Id=x></infNFe></NFe>"), "Não encontrei inicio do URI: aspas inicial");
    EXPECT_EQ(messageOf("<NFe><infNFe Id='x></infNFe></NFe>"), "Não encontrei inicio do URI: aspas final");
    EXPECT_EQ(messageOf("<NFe><infNFe Id='x'></infNFe></NFe>"), "Versão inválida no XML: ");
    EXPECT_EQ(messageOf("<NFe><infNFe Id='x' versao='4.00'><ide>"),
              "O XML não contém uma nota fiscal completa.");
    EXPECT_EQ(messageOf(noteWith(QString("<det></det>").repeated(991))),
              "O XML tem mais itens do que cabem em uma nota fiscal.");
    EXPECT_EQ(messageOf(noteWith("<cobr><dup><dVenc>2021-02-30</dVenc></dup></cobr>")),
              "Data inválida no XML: 2021-02-30");
}

// The largest invoice that the layout allows.
TEST(NoteReader, largestInvoiceIsReadWhole) {
    files::setRoots({{"T:", testDataFolder()}});
    TLeitor file;
    ASSERT_TRUE(file.CarregarArquivo("T:\\nfe_model\\authorised_note.xml"));
    const QString item = file.rExtrai(1, u"det").toString();
    TNFe note;
    TNFeR reader(note);
    reader.Leitor.setArquivo(noteWith(item.repeated(990)));
    reader.LerXml();
    ASSERT_EQ(note.Det.size(), 990U);
    EXPECT_EQ(note.Det[989].Prod.nItem, 990);
}

}  // namespace
