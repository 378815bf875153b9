#include "nfe_model/note_reader.h"

#include <QRegularExpression>

#include "nfe_model/errors.h"

// Of the layout
constexpr int maximumItems = 990;

void TNFeR::LerXml() {
    readKeyAndVersion();
    readIdentification();
    readReferences();
    readParties();
    for (int item = 1; group(1, u"det", item); ++item) {
        if (item > maximumItems) throw ENFeException("O XML tem mais itens do que cabem em uma nota fiscal.");
        readItem();
    }
    readTotals();
    readTransport();
    readBilling();
    readAdditionalGroups();
    readSugarCane();
    readSignature();
    readProtocol();
    readCancellation();
    Leitor.setGrupo(Leitor.Arquivo());
}

void TNFeR::readKeyAndVersion() {
    static const QRegularExpression quotes("[\"']");
    const QString& text = Leitor.Arquivo();
    // An event may stand before the note.
    const qsizetype id = text.indexOf("Id=", std::max<qsizetype>(text.indexOf("<infNFe"), 5));
    if (id < 0) throw ENFeException("Não encontrei inicio do URI: Id=");
    const qsizetype start = text.indexOf(quotes, id) + 1;
    if (start == 0) throw ENFeException("Não encontrei inicio do URI: aspas inicial");
    const qsizetype end = text.indexOf(text[start - 1], start);
    if (end < 0) throw ENFeException("Não encontrei inicio do URI: aspas final");
    NFe.infNFe.ID = text.mid(start, end - start).toUpper();
    if (NFe.infNFe.ID.startsWith("NFE")) NFe.infNFe.ID.remove(0, 3);

    if (!group(1, u"infNFe")) throw ENFeException("O XML não contém uma nota fiscal completa.");
    const QString version = Leitor.rAtributo(u"versao=");
    bool ok = false;
    NFe.infNFe.setVersao(version.toDouble(&ok));
    if (!ok) throw ENFeException(QString("Versão inválida no XML: %1").arg(version));
    from300 = NFe.infNFe.Versao() >= 3;
}

void TNFeR::readIdentification() {
    if (!group(1, u"ide")) return;
    TIde& ide = NFe.Ide;
    READ(ide.cUF, ide.cNF, ide.natOp, ide.indPag, ide.serie, ide.nNF, ide.tpNF, ide.cMunFG, ide.tpImp,
         ide.tpEmis, ide.cDV, ide.tpAmb, ide.finNFe, ide.procEmi, ide.verProc, ide.dhCont, ide.xJust);
    read(u"mod", ide.modelo);
    if (ide.cNF == 0) ide.cNF = -2;
    if (from300) {
        READ(ide.idDest, ide.indFinal, ide.indPres);
        read(u"dhEmi", ide.dEmi);
        read(u"dhSaiEnt", ide.dSaiEnt);
    } else {
        READ(ide.dEmi, ide.dSaiEnt, ide.hSaiEnt);
    }
}

void TNFeR::readReferences() {
    readEach(2, u"NFref", NFe.Ide.NFref, [&](TNFrefCollectionItem& item) {
        READ(item.refNFe, item.refCTe, item.RefECF.nECF, item.RefECF.nCOO);
        read(u"mod", item.RefECF.modelo);
        if (!Leitor.rConteudo(u"refNF").isEmpty()) {
            TRefNF& note = item.RefNF;
            READ(note.cUF, note.AAMM, note.CNPJ, note.serie, note.nNF);
            read(u"mod", note.modelo);
        }
        if (!Leitor.rConteudo(u"refNFP").isEmpty()) {
            TRefNFP& note = item.RefNFP;
            int model = 0;
            READ(note.cUF, note.AAMM, note.IE, note.serie, note.nNF);
            read(u"mod", model);
            note.CNPJCPF = Leitor.rCampoCNPJCPF();
            note.modelo = QString::number(model);
        }
    });
}

void TNFeR::readAddress(TEndereco& address) const {
    READ(address.xLgr, address.nro, address.xCpl, address.xBairro, address.cMun, address.xMun, address.UF,
         address.CEP, address.cPais, address.xPais, address.fone);
    if (address.cPais == 0) address.cPais = 1058;
    if (address.xPais.isEmpty()) address.xPais = "BRASIL";
}

void TNFeR::readPlace(const XmlName& name, TLocal& place) {
    if (!group(1, name)) return;
    place.CNPJCPF = Leitor.rCampoCNPJCPF();
    READ(place.xLgr, place.nro, place.xCpl, place.xBairro, place.cMun, place.xMun, place.UF);
}

void TNFeR::readParties() {
    if (group(1, u"emit")) {
        TEmit& issuer = NFe.Emit;
        issuer.CNPJCPF = Leitor.rCampoCNPJCPF();
        READ(issuer.xNome, issuer.xFant, issuer.IE, issuer.IEST, issuer.IM, issuer.CNAE, issuer.CRT);
        if (group(2, u"enderEmit")) readAddress(issuer.EnderEmit);
    }
    if (group(1, u"avulsa")) {
        TAvulsa& office = NFe.Avulsa;
        READ(office.CNPJ, office.xOrgao, office.matr, office.xAgente, office.fone, office.UF, office.nDAR,
             office.dEmi, office.vDAR, office.repEmi, office.dPag);
    }
    if (group(1, u"dest")) {
        TDest& recipient = NFe.Dest;
        recipient.CNPJCPF = Leitor.rCampoCNPJCPF();
        READ(recipient.xNome, recipient.IE, recipient.ISUF, recipient.Email);
        if (from300) READ(recipient.idEstrangeiro, recipient.indIEDest, recipient.IM);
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
        READ(icms.vBC, icms.vICMS, icms.vICMSDeson, icms.vBCST, icms.vST, icms.vProd, icms.vFrete, icms.vSeg,
             icms.vDesc, icms.vII, icms.vIPI, icms.vPIS, icms.vCOFINS, icms.vOutro, icms.vNF, icms.vTotTrib);
    }
    if (group(2, u"ISSQNtot")) {
        TISSQNtot& issqn = NFe.Total.ISSQNtot;
        READ(issqn.vServ, issqn.vBC, issqn.vISS, issqn.vPIS, issqn.vCOFINS);
        if (from300) {
            READ(issqn.dCompet, issqn.vDeducao, issqn.vOutro, issqn.vDescIncond, issqn.vDescCond,
                 issqn.vISSRet, issqn.cRegTrib);
        }
    }
    if (group(2, u"retTrib")) {
        TretTrib& retained = NFe.Total.retTrib;
        READ(retained.vRetPIS, retained.vRetCOFINS, retained.vRetCSLL, retained.vBCIRRF, retained.vIRRF,
             retained.vBCRetPrev, retained.vRetPrev);
    }
}

void TNFeR::readTransport() {
    if (!group(1, u"transp")) return;
    TTransp& transport = NFe.Transp;
    READ(transport.modFrete, transport.vagao, transport.balsa);
    if (group(2, u"transporta")) {
        TTransporta& carrier = transport.Transporta;
        carrier.CNPJCPF = Leitor.rCampoCNPJCPF();
        READ(carrier.xNome, carrier.IE, carrier.xEnder, carrier.xMun, carrier.UF);
    }
    if (group(2, u"retTransp")) {
        TretTransp& retained = transport.retTransp;
        READ(retained.vServ, retained.vBCRet, retained.pICMSRet, retained.vICMSRet, retained.CFOP,
             retained.cMunFG);
    }
    const auto readVehicleOfRoad = [&](TveicTransp& vehicle) {
        READ(vehicle.placa, vehicle.UF, vehicle.RNTC);
    };
    if (group(2, u"veicTransp")) readVehicleOfRoad(transport.veicTransp);
    readEach(2, u"reboque", transport.Reboque, readVehicleOfRoad);
    readEach(2, u"vol", transport.Vol, [&](TVolCollectionItem& item) {
        READ(item.qVol, item.esp, item.marca, item.nVol, item.pesoL, item.pesoB);
        readEach(3, u"lacres", item.Lacres, [&](TLacresCollectionItem& seal) { READ(seal.nLacre); });
    });
}

void TNFeR::readBilling() {
    if (group(1, u"cobr")) {
        TFat& invoice = NFe.Cobr.Fat;
        if (group(2, u"fat")) READ(invoice.nFat, invoice.vOrig, invoice.vDesc, invoice.vLiq);
        readEach(2, u"dup", NFe.Cobr.Dup,
                 [&](TDupCollectionItem& item) { READ(item.nDup, item.dVenc, item.vDup); });
    }
    if (!from300) return;
    readEach(1, u"pag", NFe.pag, [&](TpagCollectionItem& item) {
        READ(item.tPag, item.vPag);
        // Version 4.00 tells here, not in the identification, whether the sale is paid at once.
        if (!Leitor.rConteudo(u"indPag").isEmpty()) READ(NFe.Ide.indPag);
        const int cardLevel = group(2, u"detPag") ? 3 : 2;
        if (group(cardLevel, u"card")) READ(item.CNPJ, item.tBand, item.cAut);
    });
}

void TNFeR::readAdditionalGroups() {
    if (group(1, u"infAdic")) {
        TInfAdic& remarks = NFe.InfAdic;
        READ(remarks.infAdFisco, remarks.infCpl);
        const auto readRemark = [&](TobsContCollectionItem& item) {
            item.xCampo = Leitor.rAtributo(u"xCampo=");
            READ(item.xTexto);
        };
        readEach(2, u"obsCont", remarks.obsCont, readRemark);
        readEach(2, u"obsFisco", remarks.obsFisco, readRemark);
        readEach(2, u"procRef", remarks.procRef,
                 [&](TprocRefCollectionItem& item) { READ(item.nProc, item.indProc); });
    }
    if (group(1, u"exporta")) {
        TExporta& exported = NFe.exporta;
        READ(exported.UFembarq, exported.xLocEmbarq, exported.UFSaidaPais, exported.xLocExporta,
             exported.xLocDespacho);
    }
    if (group(1, u"compra")) READ(NFe.compra.xNEmp, NFe.compra.xPed, NFe.compra.xCont);
}

void TNFeR::readSugarCane() {
    if (!group(1, u"cana")) return;
    TCana& cane = NFe.cana;
    READ(cane.safra, cane.ref, cane.qTotMes, cane.qTotAnt, cane.qTotGer, cane.vFor, cane.vTotDed,
         cane.vLiqFor);
    readEach(2, u"forDia", cane.fordia, [&](TForDiaCollectionItem& item) {
        readXmlValue(Leitor.rAtributo(u"dia="), item.dia);
        READ(item.qtde);
    });
    readEach(2, u"deduc", cane.deduc, [&](TDeducCollectionItem& item) { READ(item.xDed, item.vDed); });
}

void TNFeR::readSignature() {
    if (!group(1, u"Signature")) return;
    TSignature& signature = NFe.signature;
    signature.URI = Leitor.rAtributo(u"Reference URI=");
    READ(signature.DigestValue, signature.SignatureValue, signature.X509Certificate);
}

void TNFeR::readProtocol() {
    if (!group(1, u"protNFe")) return;
    TProcNFe& protocol = NFe.procNFe;
    READ(protocol.tpAmb, protocol.verAplic, protocol.chNFe, protocol.dhRecbto, protocol.nProt,
         protocol.digVal, protocol.cStat, protocol.xMotivo);
}

// Some programs add the events to the note's file; before there were events, the cancellation.
void TNFeR::readCancellation() {
    const auto isRegistered = [&](const QList<int>& statuses) {
        QString key;
        int status = 0;
        read(u"chNFe", key);
        read(u"cStat", status);
        return key == NFe.infNFe.ID && statuses.contains(status);
    };
    for (int item = 1; group(1, u"retEvento", item); ++item) {
        const bool isCancellation = Leitor.rConteudo(u"tpEvento") == u"110111";
        NFe.isCancelled |= isCancellation && isRegistered({135, 136, 155});
    }
    if (group(1, u"retCancNFe")) NFe.isCancelled |= isRegistered({101, 151});
}
