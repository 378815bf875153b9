#include "nfe_model/note_reader.h"

#include "nfe_model/errors.h"

void TNFeR::read(std::initializer_list<Field> fields) const {
    for (const Field& field : fields) field.read(Leitor.rConteudo(field.name), field.member);
}

void TNFeR::LerXml() {
    readKeyAndVersion();
    readIdentification();
    readReferences();
    readParties();
    for (int item = 1; group(1, u"det", item); ++item) readItem();
    readTotals();
    readTransport();
    readBilling();
    readAdditionalGroups();
    readSugarCane();
    readSignature();
    readProtocol();
    Leitor.setGrupo(Leitor.Arquivo());
}

void TNFeR::readKeyAndVersion() {
    const QString& text = Leitor.Arquivo();
    const QChar quote = text.contains("Id=\"") ? '"' : '\'';
    const qsizetype id = text.indexOf("Id=", 5);
    if (id < 0) throw ENFeException("Não encontrei inicio do URI: Id=");
    const qsizetype start = text.indexOf(quote, id + 2) + 1;
    if (start == 0) throw ENFeException("Não encontrei inicio do URI: aspas inicial");
    const qsizetype end = text.indexOf(quote, start);
    if (end < 0) throw ENFeException("Não encontrei inicio do URI: aspas final");
    NFe.infNFe.ID = text.mid(start, end - start).toUpper().remove("NFE");

    if (!group(1, u"infNFe")) throw ENFeException("O XML da nota fiscal está incompleto.");
    const QString version = Leitor.rAtributo(u"versao=");
    bool ok = false;
    NFe.infNFe.setVersao(version.toDouble(&ok));
    if (!ok) throw ENFeException(QString("Versão inválida no XML: %1").arg(version));
    from300 = NFe.infNFe.Versao() >= 3;
}

void TNFeR::readIdentification() {
    if (!group(1, u"ide")) return;
    TIde& ide = NFe.Ide;
    read({{u"cUF", ide.cUF},
          {u"cNF", ide.cNF},
          {u"natOp", ide.natOp},
          {u"indPag", ide.indPag},
          {u"mod", ide.modelo},
          {u"serie", ide.serie},
          {u"nNF", ide.nNF},
          {u"tpNF", ide.tpNF},
          {u"cMunFG", ide.cMunFG},
          {u"tpImp", ide.tpImp},
          {u"tpEmis", ide.tpEmis},
          {u"cDV", ide.cDV},
          {u"tpAmb", ide.tpAmb},
          {u"finNFe", ide.finNFe},
          {u"procEmi", ide.procEmi},
          {u"verProc", ide.verProc},
          {u"dhCont", ide.dhCont},
          {u"xJust", ide.xJust}});
    if (ide.cNF == 0) ide.cNF = -2;
    if (from300) {
        read({{u"dhEmi", ide.dEmi},
              {u"dhSaiEnt", ide.dSaiEnt},
              {u"idDest", ide.idDest},
              {u"indFinal", ide.indFinal},
              {u"indPres", ide.indPres}});
    } else {
        read({{u"dEmi", ide.dEmi}, {u"dSaiEnt", ide.dSaiEnt}, {u"hSaiEnt", ide.hSaiEnt}});
    }
}

void TNFeR::readReferences() {
    readEach(2, u"NFref", NFe.Ide.NFref, [&](TNFrefCollectionItem& item) {
        read({{u"refNFe", item.refNFe},
              {u"refCTe", item.refCTe},
              {u"mod", item.RefECF.modelo},
              {u"nECF", item.RefECF.nECF},
              {u"nCOO", item.RefECF.nCOO}});
        if (!Leitor.rConteudo(u"refNF").isEmpty()) {
            TRefNF& note = item.RefNF;
            read({{u"cUF", note.cUF},
                  {u"AAMM", note.AAMM},
                  {u"CNPJ", note.CNPJ},
                  {u"mod", note.modelo},
                  {u"serie", note.serie},
                  {u"nNF", note.nNF}});
        }
        if (!Leitor.rConteudo(u"refNFP").isEmpty()) {
            TRefNFP& note = item.RefNFP;
            int model = 0;
            read({{u"cUF", note.cUF},
                  {u"AAMM", note.AAMM},
                  {u"IE", note.IE},
                  {u"mod", model},
                  {u"serie", note.serie},
                  {u"nNF", note.nNF}});
            note.CNPJCPF = Leitor.rCampoCNPJCPF();
            note.modelo = QString::number(model);
        }
    });
}

void TNFeR::readAddress(TEndereco& address) const {
    read({{u"xLgr", address.xLgr},
          {u"nro", address.nro},
          {u"xCpl", address.xCpl},
          {u"xBairro", address.xBairro},
          {u"cMun", address.cMun},
          {u"xMun", address.xMun},
          {u"UF", address.UF},
          {u"CEP", address.CEP},
          {u"cPais", address.cPais},
          {u"xPais", address.xPais},
          {u"fone", address.fone}});
    if (address.cPais == 0) address.cPais = 1058;
    if (address.xPais.isEmpty()) address.xPais = "BRASIL";
}

void TNFeR::readPlace(const XmlName& name, TLocal& place) {
    if (!group(1, name)) return;
    place.CNPJCPF = Leitor.rCampoCNPJCPF();
    read({{u"xLgr", place.xLgr},
          {u"nro", place.nro},
          {u"xCpl", place.xCpl},
          {u"xBairro", place.xBairro},
          {u"cMun", place.cMun},
          {u"xMun", place.xMun},
          {u"UF", place.UF}});
}

void TNFeR::readParties() {
    if (group(1, u"emit")) {
        TEmit& issuer = NFe.Emit;
        issuer.CNPJCPF = Leitor.rCampoCNPJCPF();
        read({{u"xNome", issuer.xNome},
              {u"xFant", issuer.xFant},
              {u"IE", issuer.IE},
              {u"IEST", issuer.IEST},
              {u"IM", issuer.IM},
              {u"CNAE", issuer.CNAE},
              {u"CRT", issuer.CRT}});
        if (group(2, u"enderEmit")) readAddress(issuer.EnderEmit);
    }
    if (group(1, u"avulsa")) {
        TAvulsa& office = NFe.Avulsa;
        read({{u"CNPJ", office.CNPJ},
              {u"xOrgao", office.xOrgao},
              {u"matr", office.matr},
              {u"xAgente", office.xAgente},
              {u"fone", office.fone},
              {u"UF", office.UF},
              {u"nDAR", office.nDAR},
              {u"dEmi", office.dEmi},
              {u"vDAR", office.vDAR},
              {u"repEmi", office.repEmi},
              {u"dPag", office.dPag}});
    }
    if (group(1, u"dest")) {
        TDest& recipient = NFe.Dest;
        recipient.CNPJCPF = Leitor.rCampoCNPJCPF();
        read({{u"xNome", recipient.xNome},
              {u"IE", recipient.IE},
              {u"ISUF", recipient.ISUF},
              {u"email", recipient.Email}});
        if (from300) {
            read({{u"idEstrangeiro", recipient.idEstrangeiro},
                  {u"indIEDest", recipient.indIEDest},
                  {u"IM", recipient.IM}});
        }
        if (group(2, u"enderDest")) readAddress(recipient.EnderDest);
    }
    readPlace(u"retirada", NFe.Retirada);
    readPlace(u"entrega", NFe.Entrega);
    readEach(1, u"autXML", NFe.autXML,
             [&](TautXMLCollectionItem& item) { item.CNPJCPF = Leitor.rCampoCNPJCPF(); });
}

void TNFeR::readTotals() {
    if (!group(1, u"total")) return;
    if (group(2, u"ICMSTot")) {
        TICMSTot& icms = NFe.Total.ICMSTot;
        read({{u"vBC", icms.vBC},
              {u"vICMS", icms.vICMS},
              {u"vICMSDeson", icms.vICMSDeson},
              {u"vBCST", icms.vBCST},
              {u"vST", icms.vST},
              {u"vProd", icms.vProd},
              {u"vFrete", icms.vFrete},
              {u"vSeg", icms.vSeg},
              {u"vDesc", icms.vDesc},
              {u"vII", icms.vII},
              {u"vIPI", icms.vIPI},
              {u"vPIS", icms.vPIS},
              {u"vCOFINS", icms.vCOFINS},
              {u"vOutro", icms.vOutro},
              {u"vNF", icms.vNF},
              {u"vTotTrib", icms.vTotTrib}});
    }
    if (group(2, u"ISSQNtot")) {
        TISSQNtot& issqn = NFe.Total.ISSQNtot;
        read({{u"vServ", issqn.vServ},
              {u"vBC", issqn.vBC},
              {u"vISS", issqn.vISS},
              {u"vPIS", issqn.vPIS},
              {u"vCOFINS", issqn.vCOFINS}});
        if (from300) {
            read({{u"dCompet", issqn.dCompet},
                  {u"vDeducao", issqn.vDeducao},
                  {u"vOutro", issqn.vOutro},
                  {u"vDescIncond", issqn.vDescIncond},
                  {u"vDescCond", issqn.vDescCond},
                  {u"vISSRet", issqn.vISSRet},
                  {u"cRegTrib", issqn.cRegTrib}});
        }
    }
    if (group(2, u"retTrib")) {
        TretTrib& retained = NFe.Total.retTrib;
        read({{u"vRetPIS", retained.vRetPIS},
              {u"vRetCOFINS", retained.vRetCOFINS},
              {u"vRetCSLL", retained.vRetCSLL},
              {u"vBCIRRF", retained.vBCIRRF},
              {u"vIRRF", retained.vIRRF},
              {u"vBCRetPrev", retained.vBCRetPrev},
              {u"vRetPrev", retained.vRetPrev}});
    }
}

void TNFeR::readTransport() {
    if (!group(1, u"transp")) return;
    TTransp& transport = NFe.Transp;
    read({{u"modFrete", transport.modFrete}, {u"vagao", transport.vagao}, {u"balsa", transport.balsa}});
    if (group(2, u"transporta")) {
        TTransporta& carrier = transport.Transporta;
        carrier.CNPJCPF = Leitor.rCampoCNPJCPF();
        read({{u"xNome", carrier.xNome},
              {u"IE", carrier.IE},
              {u"xEnder", carrier.xEnder},
              {u"xMun", carrier.xMun},
              {u"UF", carrier.UF}});
    }
    if (group(2, u"retTransp")) {
        TretTransp& retained = transport.retTransp;
        read({{u"vServ", retained.vServ},
              {u"vBCRet", retained.vBCRet},
              {u"pICMSRet", retained.pICMSRet},
              {u"vICMSRet", retained.vICMSRet},
              {u"CFOP", retained.CFOP},
              {u"cMunFG", retained.cMunFG}});
    }
    const auto readVehicleOfRoad = [&](TveicTransp& vehicle) {
        read({{u"placa", vehicle.placa}, {u"UF", vehicle.UF}, {u"RNTC", vehicle.RNTC}});
    };
    if (group(2, u"veicTransp")) readVehicleOfRoad(transport.veicTransp);
    readEach(2, u"reboque", transport.Reboque, readVehicleOfRoad);
    readEach(2, u"vol", transport.Vol, [&](TVolCollectionItem& item) {
        read({{u"qVol", item.qVol},
              {u"esp", item.esp},
              {u"marca", item.marca},
              {u"nVol", item.nVol},
              {u"pesoL", item.pesoL},
              {u"pesoB", item.pesoB}});
        readEach(3, u"lacres", item.Lacres, [&](TLacresCollectionItem& seal) {
            read({{u"nLacre", seal.nLacre}});
        });
    });
}

void TNFeR::readBilling() {
    if (group(1, u"cobr")) {
        TFat& invoice = NFe.Cobr.Fat;
        if (group(2, u"fat")) {
            read({{u"nFat", invoice.nFat},
                  {u"vOrig", invoice.vOrig},
                  {u"vDesc", invoice.vDesc},
                  {u"vLiq", invoice.vLiq}});
        }
        readEach(2, u"dup", NFe.Cobr.Dup, [&](TDupCollectionItem& item) {
            read({{u"nDup", item.nDup}, {u"dVenc", item.dVenc}, {u"vDup", item.vDup}});
        });
    }
    if (!from300) return;
    readEach(1, u"pag", NFe.pag, [&](TpagCollectionItem& item) {
        read({{u"tPag", item.tPag}, {u"vPag", item.vPag}});
        const int cardLevel = group(2, u"detPag") ? 3 : 2;  // since version 4.00
        if (group(cardLevel, u"card"))
            read({{u"CNPJ", item.CNPJ}, {u"tBand", item.tBand}, {u"cAut", item.cAut}});
    });
}

void TNFeR::readAdditionalGroups() {
    if (group(1, u"infAdic")) {
        TInfAdic& remarks = NFe.InfAdic;
        read({{u"infAdFisco", remarks.infAdFisco}, {u"infCpl", remarks.infCpl}});
        const auto readRemark = [&](TobsContCollectionItem& item) {
            item.xCampo = Leitor.rAtributo(u"xCampo=");
            read({{u"xTexto", item.xTexto}});
        };
        readEach(2, u"obsCont", remarks.obsCont, readRemark);
        readEach(2, u"obsFisco", remarks.obsFisco, readRemark);
        readEach(2, u"procRef", remarks.procRef, [&](TprocRefCollectionItem& item) {
            read({{u"nProc", item.nProc}, {u"indProc", item.indProc}});
        });
    }
    if (group(1, u"exporta")) {
        TExporta& exported = NFe.exporta;
        read({{u"UFEmbarq", exported.UFembarq},
              {u"xLocEmbarq", exported.xLocEmbarq},
              {u"UFSaidaPais", exported.UFSaidaPais},
              {u"xLocExporta", exported.xLocExporta},
              {u"xLocDespacho", exported.xLocDespacho}});
    }
    if (group(1, u"compra")) {
        read({{u"xNEmp", NFe.compra.xNEmp}, {u"xPed", NFe.compra.xPed}, {u"xCont", NFe.compra.xCont}});
    }
}

void TNFeR::readSugarCane() {
    if (!group(1, u"cana")) return;
    TCana& cane = NFe.cana;
    read({{u"safra", cane.safra},
          {u"ref", cane.ref},
          {u"qTotMes", cane.qTotMes},
          {u"qTotAnt", cane.qTotAnt},
          {u"qTotGer", cane.qTotGer},
          {u"vFor", cane.vFor},
          {u"vTotDed", cane.vTotDed},
          {u"vLiqFor", cane.vLiqFor}});
    readEach(2, u"forDia", cane.fordia, [&](TForDiaCollectionItem& item) {
        readXmlValue(Leitor.rAtributo(u"dia="), item.dia);
        read({{u"qtde", item.qtde}});
    });
    readEach(2, u"deduc", cane.deduc, [&](TDeducCollectionItem& item) {
        read({{u"xDed", item.xDed}, {u"vDed", item.vDed}});
    });
}

void TNFeR::readSignature() {
    if (!group(1, u"Signature")) return;
    TSignature& signature = NFe.signature;
    signature.URI = Leitor.rAtributo(u"Reference URI=");
    read({{u"DigestValue", signature.DigestValue},
          {u"SignatureValue", signature.SignatureValue},
          {u"X509Certificate", signature.X509Certificate}});
}

void TNFeR::readProtocol() {
    if (!group(1, u"protNFe")) return;
    TProcNFe& protocol = NFe.procNFe;
    read({{u"tpAmb", protocol.tpAmb},
          {u"verAplic", protocol.verAplic},
          {u"chNFe", protocol.chNFe},
          {u"dhRecbto", protocol.dhRecbto},
          {u"nProt", protocol.nProt},
          {u"digVal", protocol.digVal},
          {u"cStat", protocol.cStat},
          {u"xMotivo", protocol.xMotivo}});
}
