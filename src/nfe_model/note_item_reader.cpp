#include "nfe_model/note_reader.h"

void TNFeR::readItem() {
    TDetCollectionItem& item = NFe.Det.emplace_back();
    item.Prod.nItem = int(NFe.Det.size());
    read({{u"infAdProd", item.infAdProd}});
    if (group(2, u"prod")) readProduct(item.Prod);
    if (group(2, u"imposto")) readTaxes(item.Imposto);
    if (group(2, u"impostoDevol")) {
        read({{u"pDevol", item.pDevol}});
        if (group(3, u"IPI")) read({{u"vIPIDevol", item.vIPIDevol}});
    }
}

void TNFeR::readProduct(TProd& product) {
    read({{u"cProd", product.cProd},     {u"cEAN", product.cEAN},         {u"xProd", product.xProd},
          {u"NCM", product.NCM},         {u"EXTIPI", product.EXTIPI},     {u"CFOP", product.CFOP},
          {u"uCom", product.uCom},       {u"qCom", product.qCom},         {u"vUnCom", product.vUnCom},
          {u"vProd", product.vProd},     {u"cEANTrib", product.cEANTrib}, {u"uTrib", product.uTrib},
          {u"qTrib", product.qTrib},     {u"vUnTrib", product.vUnTrib},   {u"vFrete", product.vFrete},
          {u"vSeg", product.vSeg},       {u"vDesc", product.vDesc},       {u"vOutro", product.vOutro},
          {u"indTot", product.IndTot},   {u"xPed", product.xPed},         {u"nItemPed", product.nItemPed},
          {u"nRECOPI", product.nRECOPI}, {u"nFCI", product.nFCI}});
    readEach(3, u"NVE", product.NVE, [&](TNVECollectionItem& item) { read({{u"NVE", item.NVE}}); });
    readImportsAndExports(product);
    if (group(3, u"veicProd")) readVehicle(product.veicProd);
    readMedicinesAndArms(product);
    if (group(3, u"comb")) readFuel(product.comb);
}

void TNFeR::readImportsAndExports(TProd& product) {
    readEach(3, u"DI", product.DI, [&](TDICollectionItem& item) {
        read({{u"nDI", item.nDi},
              {u"dDI", item.dDi},
              {u"xLocDesemb", item.xLocDesemb},
              {u"UFDesemb", item.UFDesemb},
              {u"dDesemb", item.dDesemb},
              {u"tpViaTransp", item.tpViaTransp},
              {u"vAFRMM", item.vAFRMM},
              {u"tpIntermedio", item.tpIntermedio},
              {u"UFTerceiro", item.UFTerceiro},
              {u"cExportador", item.cExportador}});
        item.CNPJ = Leitor.rCampoCNPJCPF();
        readEach(4, u"adi", item.adi, [&](TAdiCollectionItem& addition) {
            read({{u"nAdicao", addition.nAdicao},
                  {u"nSeqAdic", addition.nSeqAdi},
                  {u"cFabricante", addition.cFabricante},
                  {u"vDescDI", addition.vDescDI},
                  {u"nDraw", addition.nDraw}});
        });
    });
    readEach(3, u"detExport", product.detExport, [&](TdetExportCollectionItem& item) {
        read({{u"nDraw", item.nDraw}});
        if (group(4, u"exportInd")) {
            read({{u"nRE", item.nRE}, {u"chNFe", item.chNFe}, {u"qExport", item.qExport}});
        }
    });
}

void TNFeR::readVehicle(TveicProd& vehicle) {
    read({{u"tpOp", vehicle.tpOP},     {u"chassi", vehicle.chassi},
          {u"cCor", vehicle.cCor},     {u"xCor", vehicle.xCor},
          {u"pot", vehicle.pot},       {u"cilin", vehicle.Cilin},
          {u"pesoL", vehicle.pesoL},   {u"pesoB", vehicle.pesoB},
          {u"nSerie", vehicle.nSerie}, {u"tpComb", vehicle.tpComb},
          {u"nMotor", vehicle.nMotor}, {u"CMT", vehicle.CMT},
          {u"dist", vehicle.dist},     {u"anoMod", vehicle.anoMod},
          {u"anoFab", vehicle.anoFab}, {u"tpPint", vehicle.tpPint},
          {u"tpVeic", vehicle.tpVeic}, {u"espVeic", vehicle.espVeic},
          {u"VIN", vehicle.VIN},       {u"condVeic", vehicle.condVeic},
          {u"cMod", vehicle.cMod},     {u"cCorDENATRAN", vehicle.cCorDENATRAN},
          {u"lota", vehicle.lota},     {u"tpRest", vehicle.tpRest}});
}

void TNFeR::readMedicinesAndArms(TProd& product) {
    readEach(3, u"med", product.med, [&](TmedCollectionItem& item) {
        read({{u"nLote", item.nLote},
              {u"qLote", item.qLote},
              {u"dFab", item.dFab},
              {u"dVal", item.dVal},
              {u"vPMC", item.vPMC}});
    });
    readEach(3, u"arma", product.arma, [&](TarmaCollectionItem& item) {
        read({{u"tpArma", item.tpArma},
              {u"nSerie", item.nSerie},
              {u"nCano", item.nCano},
              {u"descr", item.descr}});
    });
}

void TNFeR::readFuel(TComb& fuel) {
    read({{u"cProdANP", fuel.cProdANP},
          {u"qMixGN", fuel.pMixGN},
          {u"CODIF", fuel.CODIF},
          {u"qTemp", fuel.qTemp},
          {u"UFCons", fuel.UFcons},
          {u"UFCons", fuel.ICMSCons.UFcons}});
    if (group(4, u"CIDE")) {
        read({{u"qBCProd", fuel.CIDE.qBCProd},
              {u"vAliqProd", fuel.CIDE.vAliqProd},
              {u"vCIDE", fuel.CIDE.vCIDE}});
    }
    if (group(4, u"ICMSComb")) {
        read({{u"vBCICMS", fuel.ICMS.vBCICMS},
              {u"vICMS", fuel.ICMS.vICMS},
              {u"vBCICMSST", fuel.ICMS.vBCICMSST},
              {u"vICMSST", fuel.ICMS.vICMSST}});
    }
    if (group(4, u"ICMSInter")) {
        read(
            {{u"vBCICMSSTDest", fuel.ICMSInter.vBCICMSSTDest}, {u"vICMSSTDest", fuel.ICMSInter.vICMSSTDest}});
    }
    if (group(4, u"ICMSCons")) {
        read({{u"vBCICMSSTCons", fuel.ICMSCons.vBCICMSSTCons},
              {u"vICMSSTCons", fuel.ICMSCons.vICMSSTCons},
              {u"UFCons", fuel.ICMSCons.UFcons}});
    }
}

void TNFeR::readTaxes(TImposto& taxes) {
    read({{u"vTotTrib", taxes.vTotTrib}});
    if (group(3, u"ICMS")) readIcms(taxes.ICMS);
    if (group(3, u"IPI")) readIpi(taxes.IPI);
    if (group(3, u"II")) {
        read({{u"vBC", taxes.II.vBc},
              {u"vDespAdu", taxes.II.vDespAdu},
              {u"vII", taxes.II.vII},
              {u"vIOF", taxes.II.vIOF}});
    }
    if (group(3, u"PIS")) {
        TPIS& pis = taxes.PIS;
        read({{u"CST", pis.CST},
              {u"vBC", pis.vBC},
              {u"pPIS", pis.pPIS},
              {u"vPIS", pis.vPIS},
              {u"qBCProd", pis.qBCProd},
              {u"vAliqProd", pis.vAliqProd}});
    }
    if (group(3, u"PISST")) {
        TPISST& pis = taxes.PISST;
        read({{u"vBC", pis.vBc},
              {u"pPIS", pis.pPis},
              {u"qBCProd", pis.qBCProd},
              {u"vAliqProd", pis.vAliqProd},
              {u"vPIS", pis.vPIS}});
    }
    if (group(3, u"COFINS")) {
        TCOFINS& cofins = taxes.COFINS;
        read({{u"CST", cofins.CST},
              {u"vBC", cofins.vBC},
              {u"pCOFINS", cofins.pCOFINS},
              {u"vCOFINS", cofins.vCOFINS},
              {u"qBCProd", cofins.qBCProd},
              {u"vAliqProd", cofins.vAliqProd}});
    }
    if (group(3, u"COFINSST")) {
        TCOFINSST& cofins = taxes.COFINSST;
        read({{u"vBC", cofins.vBC},
              {u"pCOFINS", cofins.pCOFINS},
              {u"qBCProd", cofins.qBCProd},
              {u"vAliqProd", cofins.vAliqProd},
              {u"vCOFINS", cofins.vCOFINS}});
    }
    if (group(3, u"ISSQN")) readIssqn(taxes.ISSQN);
}

void TNFeR::readIcms(TICMS& icms) {
    read({{u"orig", icms.orig},
          {u"CST", icms.CST},
          {u"CSOSN", icms.CSOSN},
          {u"modBC", icms.modBC},
          {u"pRedBC", icms.pRedBC},
          {u"vBC", icms.vBC},
          {u"pICMS", icms.pICMS},
          {u"vICMSOp", icms.vICMSOp},
          {u"pDif", icms.pDif},
          {u"vICMSDif", icms.vICMSDif},
          {u"vICMS", icms.vICMS},
          {u"modBCST", icms.modBCST},
          {u"pMVAST", icms.pMVAST},
          {u"pRedBCST", icms.pRedBCST},
          {u"vBCST", icms.vBCST},
          {u"pICMSST", icms.pICMSST},
          {u"vICMSST", icms.vICMSST},
          {u"UFST", icms.UFST},
          {u"pBCOp", icms.pBCOp},
          {u"vBCSTRet", icms.vBCSTRet},
          {u"vICMSSTRet", icms.vICMSSTRet},
          {u"vICMSDeson", icms.vICMSDeson},
          {u"motDesICMS", icms.motDesICMS},
          {u"pCredSN", icms.pCredSN},
          {u"vCredICMSSN", icms.vCredICMSSN},
          {u"vBCSTDest", icms.vBCSTDest},
          {u"vICMSSTDest", icms.vICMSSTDest}});
    // Partition between states and repassed substitution have no codes of their own.
    if (!icms.UFST.isEmpty() && icms.CST == cst10) icms.CST = cstPart10;
    if (!icms.UFST.isEmpty() && icms.CST == cst90) icms.CST = cstPart90;
    const bool repassed =
        icms.vBCSTRet > 0 || icms.vICMSSTRet > 0 || icms.vBCSTDest > 0 || icms.vICMSSTDest > 0;
    if (icms.CST == cst41 && repassed) icms.CST = cstRep41;
}

void TNFeR::readIpi(TIPI& ipi) {
    read({{u"clEnq", ipi.clEnq},
          {u"CNPJProd", ipi.CNPJProd},
          {u"cSelo", ipi.cSelo},
          {u"qSelo", ipi.qSelo},
          {u"cEnq", ipi.cEnq}});
    ipi.CST = NFe.Ide.tpNF == tnEntrada ? ipi53 : ipi03;
    if (group(4, u"IPITrib")) {
        read({{u"CST", ipi.CST},
              {u"vBC", ipi.vBC},
              {u"qUnid", ipi.qUnid},
              {u"vUnid", ipi.vUnid},
              {u"pIPI", ipi.pIPI},
              {u"vIPI", ipi.vIPI}});
    }
    if (group(4, u"IPINT")) read({{u"CST", ipi.CST}});
}

void TNFeR::readIssqn(TISSQN& issqn) {
    read({{u"vBC", issqn.vBC},
          {u"vAliq", issqn.vAliq},
          {u"vISSQN", issqn.vISSQN},
          {u"cMunFG", issqn.cMunFG},
          {u"cListServ", issqn.cListServ},
          {u"cSitTrib", issqn.cSitTrib},
          {u"vDeducao", issqn.vDeducao},
          {u"vOutro", issqn.vOutro},
          {u"vDescIncond", issqn.vDescIncond},
          {u"vDescCond", issqn.vDescCond},
          {u"vISSRet", issqn.vISSRet},
          {u"indISS", issqn.indISS},
          {u"cServico", issqn.cServico},
          {u"cMun", issqn.cMun},
          {u"cPais", issqn.cPais},
          {u"nProcesso", issqn.nProcesso},
          {u"indIncentivo", issqn.indIncentivo}});
}
