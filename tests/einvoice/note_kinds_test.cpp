// Every kind of note is computed, sent, held against the official layout and its own sums, and authorised.
#include "einvoice/engine/web_services.h"
#include "einvoice/nfe/note_xml.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "orders/order_tables.h"
#include "support/nfe/issuing.h"

using testing::HasSubstr;

class NoteKinds : public Issuing {
  protected:
    NoteKinds() { moveToNatal(); }

    struct Kind {
        std::function<void(Draft&)> make;
        QString expected;  // pieces of its XML, in their order, with "…" between them
    };

    void expectAuthorised(const std::vector<Kind>& kinds) {
        const qsizetype before = authority.requests("authorisation").size();
        for (const Kind& kind : kinds) {
            Draft draft;
            kind.make(draft);
            addOrder(draft);
        }
        const QString report = send();
        const QStringList sent = authority.requests("authorisation").mid(before);
        ASSERT_EQ(sent.size(), qsizetype(kinds.size())) << report.toStdString();
        EXPECT_EQ(authority.authorised().size(), before + sent.size());
        for (qsizetype i = 0; i < sent.size(); ++i)
            expectPieces(sent[i].section("<Signature", 0, 0), kinds[size_t(i)].expected);
    }

    static void expectPieces(const QString& xml, const QString& pieces) {
        qsizetype at = 0;
        for (const QString& piece : pieces.split("…")) {
            at = xml.indexOf(piece, at);
            ASSERT_GE(at, 0) << piece.toStdString() << " in " << xml.toStdString();
        }
    }

    void toFreeZone(Draft& draft) {
        if (company.count("ESTOQRED") == 0) {
            company.add("ESTOQRED", {{"ESTADORED", "TD"}, {"AICMPRORED", 7}});
            company.add("CONTACLI", {{"CODIGOCLI", "ZF"},
                                     {"RAZSOCCLI", "COMERCIAL DA ZONA FRANCA"},
                                     {"CGCCLI", "12345678000195"},
                                     {"INSCRCLI", "110042490114"},
                                     {"ENDERECLI", "RUA XV"},
                                     {"NUMENDCLI", "1"},
                                     {"BAIRROCLI", "CENTRO"},
                                     {"CIDADECLI", "MANAUS"},
                                     {"ESTADOCLI", "AM"},
                                     {"CEPCLI", "11010-000"},
                                     {"INSCSUFRA", "201234560"},
                                     {"FLAG_CLI", "   C"}});
            company.add("CONTAMUN", {{"CIDADEMUN", "MANAUS"},
                                     {"ESTADOMUN", "AM"},
                                     {"CODIBGEMUN", "1302603"},
                                     {"CODPAISMUN", "1058"}});
        }
        draft.setCfop("6.108");
        draft.order.campCODCLIPED = "ZF";
        draft.rates.isFreeZoneForIcms = true;
        draft.product.freeZoneIcmsRate = 7;
    }

    static void substitute(Draft& draft) {
        draft.setCfop("5.401");
        draft.product.hasSubstitution = true;
        draft.product.margin = 140;
        draft.line().PEM_CODCESTPEM = "1200700";
    }
};

TEST_F(NoteKinds, EverySituationOfIcms) {
    const auto taxed = [](const char* code, double reduction, bool withSubstitution) {
        return [=](Draft& draft) {
            draft.line().PEM_CSTICMPEM = code;
            draft.product.icmsReduction = reduction;
            if (withSubstitution) substitute(draft);
        };
    };
    const auto exempt = [](const char* code) {
        return [=](Draft& draft) {
            draft.line().PEM_CSTICMPEM = code;
            draft.product.icmsTaxation = "Isento";
        };
    };
    expectAuthorised({
        {taxed("000", 0, false),
         "<xProd>CABO "
         "&lt;5M</xProd><NCM>85444200</NCM><CFOP>5102</CFOP>…<vBC>123.40</vBC><pICMS>18.00</"
         "pICMS><vICMS>22.21</vICMS></ICMS00>"},
        {taxed("010", 0, true),
         "<modBCST>4</modBCST><pMVAST>140.00</pMVAST><vBCST>296.16</vBCST>…<vICMSST>31.10</vICMSST></"
         "ICMS10>…<vNF>154.50<"},
        {taxed("120", 50, false),
         "<ICMS20><orig>1</orig><CST>20</CST><modBC>3</modBC><pRedBC>50.00</pRedBC><vBC>61.70<"},
        {[&](Draft& draft) {
             exempt("030")(draft);
             substitute(draft);
             draft.line().PEM_AICMUFDPEM_AliquotaInterna = 18;
         },
         "<CST>30</CST><modBCST>"},
        {[&](Draft& draft) {
             exempt("040")(draft);
             toFreeZone(draft);
         },
         "<vICMSDeson>8.64</vICMSDeson><motDesICMS>7</motDesICMS><indDeduzDeson>1</indDeduzDeson></ICMS40>"},
        {exempt("041"), "<CST>41</CST></ICMS40>"},
        {exempt("050"), "<CST>50</CST></ICMS40>"},
        {exempt("051"), "<modBC>3</modBC><vBC>0.00</vBC></ICMS51>"},
        {[&](Draft& draft) {
             exempt("060")(draft);
             draft.line().PEM_CODCESTPEM = "1200700";
         },
         "<pST>…<vICMSSubstituto>…</ICMS60>"},
        {taxed("070", 10, true), "<pRedBC>10.00</pRedBC><vBC>…<vBCST>…</ICMS70>"},
        {taxed("090", 10, false),
         "<vBC>111.06</vBC><pRedBC>10.00</pRedBC><pICMS>18.00</pICMS><vICMS>19.99</vICMS></ICMS90>"},
    });
}

TEST_F(NoteKinds, RatesGiveTheirValuesAndTotalsHoldOnlyWhatTheItemsCharge) {
    const auto inFreeZone = [this](const char* code) {
        return [this, code](Draft& draft) {
            draft.line().PEM_CSTICMPEM = code;
            draft.line().PEM_CODCESTPEM = "1200700";
            toFreeZone(draft);
            draft.product.icmsTaxation = "Isento";
        };
    };
    const auto substituted = [](double margin, double internalRate) {
        return [=](Draft& draft) {
            substitute(draft);
            draft.product.margin = margin;
            draft.line().PEM_CSTICMPEM = "010";
            draft.line().PEM_AICMUFDPEM_AliquotaInterna = internalRate;
        };
    };
    expectAuthorised({
        {inFreeZone("030"),
         "<motDesICMS>7</motDesICMS><indDeduzDeson>1</indDeduzDeson></ICMS30>…<vICMSDeson>8.64<…<vDesc>0.00<"},
        {inFreeZone("090"), "<ICMSTot>…<vICMSDeson>0.00<…<vDesc>8.64<"},
        {substituted(100, 25), "<vBCST>246.80</vBCST><pICMSST>25.00</pICMSST><vICMSST>39.49<"},
        {substituted(0, 12), "<modBCST>4</modBCST><vBCST>0.00<"},
        {[&](Draft& draft) {
             substituted(140, 25)(draft);
             TTKTBPEMSERePRO& line = draft.line();
             line.PEM_ISSTRINFORMADO = true;  // at the rate of former days
             line.PEM_INCSTRPEM = 200;
             line.PEM_STRPERPEM_IVAdoST = 18;
             line.PEM_VALSTRPEM = 14;
         },
         "<modBCST>4</modBCST><vBCST>200.00</vBCST><pICMSST>18.00</pICMSST><vICMSST>14.00<"},
        {[](Draft& draft) {
             TTKTBPEMSERePRO& line = draft.line();
             draft.product.icmsTaxation = "Outras";
             line.PEM_CODCESTPEM = "1200700";
             line.PEM_CSTICMPEM = "060";
             line.PEM_ISSTRINFORMADO = true;
             line.PEM_INCSTRPEM = 200;
             line.PEM_STRPERPEM_IVAdoST = 18;
             line.PEM_VALSTRPEM = 14;
         },
         "<vBCSTRet>200.00</vBCSTRet><pST>18.00<…<vICMSSTRet>14.00<…<vST>0.00<…<vNF>123.40<"},
        {[](Draft& draft) {
             TTKTBPEMSERePRO& line = draft.line();
             line.PEM_QTDITEPEM = 10.0049;
             line.PEM_ALIPISCPEM = 1.2375;
             line.PEM_CSTFINPEM = "03";
             line.PEM_TIPFINCPEM = "V";
         },
         "<pPIS>1.2375</pPIS>…<qBCProd>10.0049</qBCProd><vAliqProd>3.0000</vAliqProd><vCOFINS>30.01<"},
    });
}

TEST_F(NoteKinds, EverySituationOfTheSimplesNacional) {
    company.change("EMPREINS", {{"ALIQSIMCAL", 2.5}});
    const auto simples = [](const QString& code) {
        return [=](Draft& draft) {
            draft.order.campREGITRIPED = "1";
            draft.line().PEM_CSOSNPEM = code;
            draft.product.icmsTaxation = "Outras";
            draft.product.allowsSimplesCredit = code.endsWith("01");
            draft.rates.simplesCredit = 2.5;
            if (code.startsWith('2')) substitute(draft);
        };
    };
    expectAuthorised({
        {simples("101"),
         "<CRT>1<…<pCredSN>2.50</pCredSN><vCredICMSSN>3.09</vCredICMSSN></ICMSSN101>…no valor de R$ 3,09, "
         "correspondente a aliquota de 2,50%"},
        {simples("102"), "102</CSOSN></ICMSSN102>"},
        {simples("103"), "103</CSOSN></ICMSSN102>"},
        {simples("300"), "300</CSOSN></ICMSSN102>"},
        {simples("400"), "400</CSOSN></ICMSSN102>"},
        {simples("201"), "</vICMSST><pCredSN>…</ICMSSN201>"},
        {simples("202"), "</vICMSST></ICMSSN202>"},
        {simples("203"), "203</CSOSN>…</ICMSSN202>"},
        {[&](Draft& draft) {
             simples("500")(draft);
             draft.line().PEM_CODCESTPEM = "1200700";
         },
         "</pST><vICMSSubstituto>…</ICMSSN500>"},
        {simples("900"), "</vICMS><pCredSN>…</ICMSSN900>"},
    });
}

TEST_F(NoteKinds, SalesToOtherStatesAndForeignTrade) {
    const auto abroad = [](Draft& draft, const char* cfop) {
        draft.setCfop(cfop);
        draft.order.campCODCLIPED = "EX";
        draft.order.campESTEXTPED = "SP";
        draft.order.campLOCEXTPED = "PORTO DE SANTOS";
        draft.order.campNDOCIMPPED = "2612345678";
        draft.order.campDRAWBACPED = "20260000001";
        draft.order.campDTREGDIPED = draft.order.campDATEXTPED = QDate(2026, 1, 5);
    };
    expectAuthorised({
        {[](Draft& draft) {
             draft.setCfop("6.108");
             draft.order.campCODCLIPED = "BA";
             draft.order.campDESTMERPED = "S";
             draft.order.campPLACAPED = "ABC-1234";
             draft.order.campCODFRETPED = "1";
             draft.rates.customerIsNoTaxpayer = true;
             draft.line().PEM_ALIQICMPEM_AliquotaPropria = 7;
             draft.line().PEM_AICMUFDPEM_AliquotaInterna = 19;
             draft.line().PEM_PICMFCPPEM = 2;
         },
         "<idDest>2<…<CPF>52998224725<…<indIEDest>9<…</vICMS></"
         "ICMS00>…<vBCUFDest>123.40<…<pICMSInter>7.00<…ICMS Interestadual - %interna: 19,00"
         "…<vFCPUFDest>2.47</vFCPUFDest><vICMSUFDest>14.81</vICMSUFDest><vFCP>0.00<…<transporta/><vol>"},
        {[&](Draft& draft) {
             abroad(draft, "3.102");
             draft.order.campTIPONFPED = "E";
             draft.line().PEM_VALIMPIMPM = 20;
             draft.line().PEM_CSTPISPEM = "50";
             draft.line().PEM_TIPPISCPEM = "N";
             draft.order.campVALPISIMPP = 2.59;
         },
         "<tpNF>0</tpNF><idDest>3<…<idEstrangeiro>US-123456<…<xMun>EXTERIOR<…<nDI>2612345678</"
         "nDI><dDI>2026-01-05<…<nDraw>20260000001</nDraw></adi>…<vII>20.00<…"
         "<PISOutr><CST>50</CST><vBC>123.40</vBC><pPIS>2.0989</pPIS><vPIS>2.59<"},
        {[&](Draft& draft) {
             abroad(draft, "3.201");
             draft.order.campTIPONFPED = "E";
             draft.order.campFINANFEPED = "D";
             draft.order.campIDEREFEPED = "35240511222333000181550010000012341070012342";
         },
         "</DI>…</IPI><PIS>"},
        {[&](Draft& draft) {
             abroad(draft, "3.201");
             draft.order.campTIPONFPED = "E";
             draft.order.campFINANFEPED = "D";
             draft.order.campIDEREFEPED = "35240511222333000181550010000012341070012342";
             draft.line().PEM_VALIMPIMPM = 20;
         },
         "</IPI><II>…<vII>20.00</vII>…</II><PIS>…<vII>20.00<"},
        {[&](Draft& draft) { abroad(draft, "7.101"); },
         "<nDraw>20260000001</nDraw></detExport>…<exporta><UFSaidaPais>SP<"},
    });
}

TEST_F(NoteKinds, NotesThatReferToOthers) {
    Draft first;
    first.line().PEM_CODCESTPEM = "1200700";
    addOrder(first);
    send();
    collect();
    const QString reference = "</verProc><NFref><refNFe>" + stored(1).campIDENFEPED;
    const auto complement = [](const QString& purpose, double StoredOrder::*total) {
        return [=](Draft& draft) {
            draft.order.campFINANFEPED = purpose;
            draft.order.campNFREFEPED = purpose == "A" ? 0 : 101;
            draft.order.campDTREFEPED = znGERAL.DATADIA;
            draft.order.campMEIOPAGPED = "90";
            draft.order.KTBPEDPRODUTOS.clear();
            draft.order.*total = 12.5;
        };
    };
    expectAuthorised({
        {complement("S", &StoredOrder::campVALICMPED),
         "<finNFe>2<…" + reference +
             "…<cEAN>SEM GTIN</cEAN><xProd>NFe complementar de "
             "ICMS</xProd><NCM>85444200<…<vICMS>12.50</vICMS></ICMS00>…<modFrete>9</modFrete></transp><pag>"},
        {complement("T", &StoredOrder::campVALSTRPED),
         "<CEST>1200700<…<modBCST>5<…<vICMSST>12.50</vICMSST></ICMS10>"},
        {complement("P", &StoredOrder::VALIPIPED), "<IPITrib><CST>50<…<vIPI>12.50<"},
        {complement("U", &StoredOrder::campVALMATPED),
         "<qCom>0.0000</qCom><vUnCom>12.500000</vUnCom><vProd>12.50<"},
        {complement("Q", &StoredOrder::campVALMATPED),
         "<qCom>12.5000</qCom><vUnCom>0.000000</vUnCom><vProd>0.00<"},
        {complement("A", &StoredOrder::campVALICMPED),
         "<finNFe>3<…</verProc></ide>…<NCM>00<…<vICMS>12.50</vICMS></ICMS90>"},
        {[](Draft& draft) {
             draft.setCfop("5.202");
             draft.order.campFINANFEPED = "D";
             draft.order.campIDEREFEPED = "35240511222333000181550010000012341070012342";
             draft.line().PEM_PDEVMATPEM = 100;
             draft.line().PEM_VDEVIPIPEM = 5;
         },
         "<finNFe>4<…<refNFe>352405…<pDevol>100.00</pDevol><IPI><vIPIDevol>5.00<…</transp><pag>…<tPag>90</"
         "tPag><vPag>0.00<"},
        {[](Draft& draft) {
             draft.setCfop("5.929");
             draft.order.campNFREFEPED = 3;
             draft.order.campNFFAZREFE = 4567;
         },
         "<refECF><mod>2D</mod><nECF>3</nECF><nCOO>4567<"},
    });
    expectAuthorised({{[&](Draft& draft) {
                           complement("S", &StoredOrder::campVALICMPED)(draft);
                           draft.order.campREGITRIPED = "1";
                       },
                       "<vICMS>12.50</vICMS><pCredSN>…</ICMSSN900>"}});
    collect();
    EXPECT_EQ(stored(1).campNFFAZREFE, 110);
}

TEST_F(NoteKinds, LongTextsLargeAmountsFuelAndAllOptionalGroups) {
    company.change("EMPREINS",
                   {{"AUTOBTEXML", "1234567800019552998224725"}, {"FLAG_EMP", QString(24, ' ') + 'R'}});
    company.add("CONTAEND", {{"CLIFOREND", "C1"},
                             {"TIPOEND", "E"},
                             {"ENDEREEND", "RUA DO CAIS"},
                             {"NUMENDEND", "2"},
                             {"BAIRROEND", "PORTO"},
                             {"CIDADEEND", "SANTOS"},
                             {"ESTADOEND", "SP"},
                             {"CGCEND", "52998224725"}});
    company.add("FATURTRA", {{"CODTRANS", "T1"},
                             {"NOMETRANS", "RÁPIDO"},
                             {"CGCTRANS", "12345678000195"},
                             {"INSCTRANS", "ISENTO"},
                             {"ENDETRANS", "VIA ANCHIETA"},
                             {"NUMENDTRA", "9"}});
    TiniTRATA(iniFATURAINI)
        .GRAVACAO_INI("DADOSDAIMPLANTACAO", "HISTGERMAT",
                      "Confira a mercadoria no ato da entrega, por favor.");
    expectAuthorised({
        {[](Draft& draft) {
             draft.order.campCODTRANPED = "T1";
             draft.order.campCODFRETPED = "1";
             draft.order.campPLACAPED = "ABC-1D23";
             draft.order.campESTPLACPED = "SP";
             draft.order.campVALFREPED = 10;
             draft.order.campDSAIMERPED = znGERAL.DATADIA;
             draft.product.ipiRate = 5;
             draft.product.burden = {.state = 18, .federal = 4.2};
             TTKTBPEMSERePRO& line = draft.line();
             line.PEM_TBDESCRMATSER = QStringList(5, QString(40, 'X'));
             line.PEM_CODCESTPEM = "1200700";
             line.PEM_CSTIPIPEM = "50";
             line.PEM_CSTPISPEM = "03";
             line.PEM_TIPPISCPEM = "V";
             line.PEM_CSTFINPEM = "49";
             for (int item = 2; item <= 100; ++item) {
                 TTKTBPEMSERePRO next = draft.line();
                 next.PEM_CODMATPEM = QString("P%1").arg(item);
                 draft.order.KTBPEDPRODUTOS += next;
             }
         },
         "<dhSaiEnt>…<fone>1332221000<…<email>joao@cliente.example<…<entrega><CPF>…<autXML><CNPJ>…<autXML><"
         "CPF>…<xProd>" +
             QString(120, 'X') +
             "</xProd>…<indEscala>S<…<IPITrib>…<PISQtde>…<COFINSOutr><CST>49</CST><vBC>…<det "
             "nItem=\"100\">…<modFrete>0<"
             "…<xNome>RAPIDO</xNome><xEnder>VIA ANCHIETA, "
             "9<…<placa>ABC1D23<…<nFat>000101<…<nDup>001<…<infCpl>Confira a mercadoria no ato da entrega, "
             "por favor.<"},
        {[](Draft& draft) {
             draft.line().PEM_QTDITEPEM = 1000;
             draft.line().PEM_CUSDIGPEM = 98765.43;
         },
         "<vProd>98765430.00<…<vICMS>17777777.40<"},
        {[](Draft& draft) { draft.line().PEM_UNIVALPEM = "C"; },  // the agreed price, though 1.23 is less
         "<qCom>10.0000</qCom><vUnCom>0.1234000000</vUnCom><vProd>1.23<"},
        {[](Draft& draft) { draft.setCfop("5.656"); },
         "<comb><cProdANP>220101004</cProdANP><descANP>CABO &lt;5M</descANP><UFCons>RN<"},
        {[](Draft& draft) {  // comes from the customer, not to his place of delivery
             draft.setCfop("1.949");
             draft.order.campTIPONFPED = "E";
         },
         "<tpNF>0<…<email>joao@cliente.example</email></dest><autXML>"},
    });
}

TEST_F(NoteKinds, ABlankStandsBetweenStandardTexts) {
    company.add("CONTBHIS", {{"CODIGOHIS", 7}, {"DESCPADHIS", "ICMS RECOLHIDO"}});
    company.add("CONTBHIS", {{"CODIGOHIS", 8}, {"DESCPADHIS", "CONFORME ART. 313"}});
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("DADOSDAIMPLANTACAO", "HISTGERMAT", "7,8");
    expectAuthorised({{[](Draft&) {}, "<infCpl>ICMS RECOLHIDO CONFORME ART. 313<"}});
}

TEST_F(NoteKinds, ContingencyTakesSeriesAndCounterTogetherAndTestsHideTheCustomer) {
    znGERAL.KNFEmMODOdeEMISSAO = "3";
    znGERAL.KNFEmAMBIENTE = "H";
    expectAuthorised(
        {{[](Draft& draft) {
              draft.order.campREGITRIPED = "1";  // test notes of others need groups that we don't write
              draft.line().PEM_CSOSNPEM = "102";
              draft.product.icmsTaxation = "Outras";
          },
          "<serie>889</serie><nNF>1</nNF>…<tpEmis>6<…<tpAmb>2<…T08:00:00-03:00</dhCont><xJust>Servico do"
          "…<CNPJ>99999999000191</CNPJ><xNome>NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO"}});
    EXPECT_EQ(stored(1).campSERIEPED, "889");
}

TEST_F(NoteKinds, APreviewSaysSoAndStoresNothing) {
    Draft draft;
    draft.order.campEMITENFPED = "N";
    draft.order.campNOMENATPED = QString(40, 'N');
    TmanFATURPED order = stored(addOrder(draft));
    const OpenTables tables(EMISSAOnfePRODUTOS_ARQUIVOS());
    TznNFEMeNFES services;
    services.oznCERTIFICADO.OBTENCAOdoNOMEdoCERTIFICADO();
    ASSERT_TRUE(FORMATACAOdoXMLdaNFdePRODUTOS(order, services, NotePurpose::Preview));
    expectPieces(services.XML_ASSINADO, "<natOp>" + QString(19, 'N') + " * PREVIA v." +
                                            znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 + " - Ped: 1 * - Pendente<");
    EXPECT_EQ(stored(1).campIDENFEPED, "");

    order.campFINANFEPED = "D";
    user.answer("NÃO FOI INFORMADO O NÚMERO DA NOTA FISCAL REFERENCIADA.");
    EXPECT_FALSE(FORMATACAOdoXMLdaNFdePRODUTOS(order, services, NotePurpose::Preview));
}
