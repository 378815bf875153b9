#include "nfe_model/note_reader.h"

void TNFeR::readItem() {
    TDetCollectionItem& item = NFe.Det.emplace_back();
    item.Prod.nItem = int(NFe.Det.size());
    READ(item.infAdProd);
    if (group(2, u"prod")) readProduct(item.Prod);
    if (group(2, u"imposto")) readTaxes(item.Imposto);
    if (group(2, u"impostoDevol")) {
        READ(item.pDevol);
        if (group(3, u"IPI")) READ(item.vIPIDevol);
    }
}

void TNFeR::readProduct(TProd& product) {
    READ(product.cProd, product.cEAN, product.xProd, product.NCM, product.EXTIPI, product.CFOP, product.uCom,
         product.qCom, product.vUnCom, product.vProd, product.cEANTrib, product.uTrib, product.qTrib,
         product.vUnTrib, product.vFrete, product.vSeg, product.vDesc, product.vOutro, product.IndTot,
         product.xPed, product.nItemPed, product.nRECOPI, product.nFCI);
    readEach(3, u"NVE", product.NVE, [&](TNVECollectionItem& item) { READ(item.NVE); });
    readImportsAndExports(product);
    if (group(3, u"veicProd")) readVehicle(product.veicProd);
    readMedicinesAndArms(product);
    if (group(3, u"comb")) readFuel(product.comb);
}

void TNFeR::readImportsAndExports(TProd& product) {
    readEach(3, u"DI", product.DI, [&](TDICollectionItem& item) {
        READ(item.nDi, item.dDi, item.xLocDesemb, item.UFDesemb, item.dDesemb, item.tpViaTransp, item.vAFRMM,
             item.tpIntermedio, item.UFTerceiro, item.cExportador);
        item.CNPJ = Leitor.rCampoCNPJCPF();
        readEach(4, u"adi", item.adi, [&](TAdiCollectionItem& addition) {
            READ(addition.nAdicao, addition.cFabricante, addition.vDescDI, addition.nDraw);
            read(u"nSeqAdic", addition.nSeqAdi);
        });
    });
    readEach(3, u"detExport", product.detExport, [&](TdetExportCollectionItem& item) {
        READ(item.nDraw);
        if (group(4, u"exportInd")) READ(item.nRE, item.chNFe, item.qExport);
    });
}

void TNFeR::readVehicle(TveicProd& vehicle) {
    READ(vehicle.tpOP, vehicle.chassi, vehicle.cCor, vehicle.xCor, vehicle.pot, vehicle.Cilin, vehicle.pesoL,
         vehicle.pesoB, vehicle.nSerie, vehicle.tpComb, vehicle.nMotor, vehicle.CMT, vehicle.dist,
         vehicle.anoMod, vehicle.anoFab, vehicle.tpPint, vehicle.tpVeic, vehicle.espVeic, vehicle.VIN,
         vehicle.condVeic, vehicle.cMod, vehicle.cCorDENATRAN, vehicle.lota, vehicle.tpRest);
}

void TNFeR::readMedicinesAndArms(TProd& product) {
    readEach(3, u"med", product.med, [&](TmedCollectionItem& item) {
        READ(item.nLote, item.qLote, item.dFab, item.dVal, item.vPMC);
    });
    readEach(3, u"arma", product.arma,
             [&](TarmaCollectionItem& item) { READ(item.tpArma, item.nSerie, item.nCano, item.descr); });
}

void TNFeR::readFuel(TComb& fuel) {
    READ(fuel.cProdANP, fuel.CODIF, fuel.qTemp, fuel.UFcons, fuel.ICMSCons.UFcons);
    read(u"qMixGN", fuel.pMixGN);
    if (group(4, u"CIDE")) READ(fuel.CIDE.qBCProd, fuel.CIDE.vAliqProd, fuel.CIDE.vCIDE);
    if (group(4, u"ICMSComb")) {
        READ(fuel.ICMS.vBCICMS, fuel.ICMS.vICMS, fuel.ICMS.vBCICMSST, fuel.ICMS.vICMSST);
    }
    if (group(4, u"ICMSInter")) READ(fuel.ICMSInter.vBCICMSSTDest, fuel.ICMSInter.vICMSSTDest);
    if (group(4, u"ICMSCons")) {
        READ(fuel.ICMSCons.vBCICMSSTCons, fuel.ICMSCons.vICMSSTCons, fuel.ICMSCons.UFcons);
    }
}

void TNFeR::readTaxes(TImposto& taxes) {
    READ(taxes.vTotTrib);
    if (group(3, u"ICMS")) readIcms(taxes.ICMS);
    if (group(3, u"IPI")) readIpi(taxes.IPI);
    if (group(3, u"II")) READ(taxes.II.vBc, taxes.II.vDespAdu, taxes.II.vII, taxes.II.vIOF);
    if (group(3, u"PIS")) {
        TPIS& pis = taxes.PIS;
        READ(pis.CST, pis.vBC, pis.pPIS, pis.vPIS, pis.qBCProd, pis.vAliqProd);
    }
    if (group(3, u"PISST")) {
        TPISST& pis = taxes.PISST;
        READ(pis.vBc, pis.pPis, pis.qBCProd, pis.vAliqProd, pis.vPIS);
    }
    if (group(3, u"COFINS")) {
        TCOFINS& cofins = taxes.COFINS;
        READ(cofins.CST, cofins.vBC, cofins.pCOFINS, cofins.vCOFINS, cofins.qBCProd, cofins.vAliqProd);
    }
    if (group(3, u"COFINSST")) {
        TCOFINSST& cofins = taxes.COFINSST;
        READ(cofins.vBC, cofins.pCOFINS, cofins.qBCProd, cofins.vAliqProd, cofins.vCOFINS);
    }
    if (group(3, u"ISSQN")) readIssqn(taxes.ISSQN);
}

void TNFeR::readIcms(TICMS& icms) {
    READ(icms.orig, icms.CST, icms.CSOSN, icms.modBC, icms.pRedBC, icms.vBC, icms.pICMS, icms.vICMSOp,
         icms.pDif, icms.vICMSDif, icms.vICMS, icms.modBCST, icms.pMVAST, icms.pRedBCST, icms.vBCST,
         icms.pICMSST, icms.vICMSST, icms.UFST, icms.pBCOp, icms.vBCSTRet, icms.vICMSSTRet, icms.vICMSDeson,
         icms.motDesICMS, icms.pCredSN, icms.vCredICMSSN, icms.vBCSTDest, icms.vICMSSTDest);
    const QStringView situation = Leitor.rConteudo(u"CST");
    icms.origCSTouCSOSN = Leitor.rConteudo(u"orig").toString();
    icms.origCSTouCSOSN += situation.isEmpty() ? Leitor.rConteudo(u"CSOSN") : situation;
    // Partition between states and repassed substitution have no codes of their own.
    if (!icms.UFST.isEmpty() && icms.CST == cst10) icms.CST = cstPart10;
    if (!icms.UFST.isEmpty() && icms.CST == cst90) icms.CST = cstPart90;
    const bool repassed =
        icms.vBCSTRet > 0 || icms.vICMSSTRet > 0 || icms.vBCSTDest > 0 || icms.vICMSSTDest > 0;
    if (icms.CST == cst41 && repassed) icms.CST = cstRep41;
}

void TNFeR::readIpi(TIPI& ipi) {
    READ(ipi.clEnq, ipi.CNPJProd, ipi.cSelo, ipi.qSelo, ipi.cEnq);
    ipi.CST = NFe.Ide.tpNF == tnEntrada ? ipi53 : ipi03;
    if (group(4, u"IPITrib")) READ(ipi.CST, ipi.vBC, ipi.qUnid, ipi.vUnid, ipi.pIPI, ipi.vIPI);
    if (group(4, u"IPINT")) READ(ipi.CST);
}

void TNFeR::readIssqn(TISSQN& issqn) {
    READ(issqn.vBC, issqn.vAliq, issqn.vISSQN, issqn.cMunFG, issqn.cListServ, issqn.cSitTrib, issqn.vDeducao,
         issqn.vOutro, issqn.vDescIncond, issqn.vDescCond, issqn.vISSRet, issqn.indISS, issqn.cServico,
         issqn.cMun, issqn.cPais, issqn.nProcesso, issqn.indIncentivo);
}
