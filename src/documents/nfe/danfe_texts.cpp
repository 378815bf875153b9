#include "documents/nfe/danfe_texts.h"

#include "einvoice/engine/electronic_invoices.h"
#include "framework/text/text_lists.h"
#include "framework/text/texts.h"
#include "nfe_model/code_conversion.h"
#include "nfe_model/document.h"
#include "nfe_model/document_formats.h"

using namespace DFeUtil;

namespace danfe {

static QString moment(const QDateTime& time) {
    return time.toString("dd/MM/yyyy hh:mm:ss");
}

static bool isDenied(const TNFe& note) {
    return STATUSestaNaLISTA(QString::number(note.procNFe.cStat), KCODIGOSdosSTATUSdeDENEGACAO);
}

static bool saysCancelled(const TNFe& note) {
    return STATUSestaNaLISTA(QString::number(note.procNFe.cStat), KCODIGOSdosSTATUSdeCANCELAMENTO);
}

QString amount(double value) {
    return FormatFloat(value, "#,##0.00");
}

QString street(const TEndereco& address) {
    if (address.xLgr.isEmpty()) return {};
    return address.xLgr + ifGiven(", ", address.nro) + ifGiven(" - ", address.xCpl);
}

QString postalCode(const TEndereco& address) {
    return address.CEP ? FormatarCEP(Poem_Zeros(address.CEP, 8)) : QString();
}

QString noteNumber(const TNFe& note) {
    return "Nº " + FormatarNumeroDocumentoFiscal(QString::number(note.Ide.nNF)) + "\nSÉRIE " +
           Poem_Zeros(note.Ide.serie, 3);
}

QString issuerAddress(const TNFe& note) {
    const TEndereco& address = note.Emit.EnderEmit;
    return ARRAYtoSTRING({street(address), address.xBairro + ifGiven(" - CEP ", postalCode(address)),
                          address.xMun + " - " + address.UF,
                          address.fone.isEmpty() ? QString() : "Fone: " + FormatarFone(address.fone)},
                         "\n");
}

QString receiptOfGoods(const TNFe& note, bool withSummary) {
    const QString receipt =
        "RECEBEMOS DE " + note.Emit.xNome +
        " OS PRODUTOS E/OU SERVIÇOS CONSTANTES DA NOTA FISCAL ELETRÔNICA INDICADA AO LADO.";
    if (!withSummary) return receipt;
    return receipt + "\nEMISSÃO: " + FormatDate(note.Ide.dEmi.date()) + "   VALOR TOTAL: R$ " +
           amount(note.Total.ICMSTot.vNF) + "   DESTINATÁRIO: " + note.Dest.xNome;
}

QString freightPayer(const TNFe& note) {
    static const QMap<QString, QString> payers = {
        {"0", "Remetente (CIF)"},    {"1", "Destinatário (FOB)"},    {"2", "Terceiros"},
        {"3", "Próprio, remetente"}, {"4", "Próprio, destinatário"}, {"9", "Sem transporte"}};
    const QString code = ModFreteToStr(note.Transp.modFrete);
    return code + " - " + payers.value(code);
}

std::pair<QString, QString> protocol(const TNFe& note) {
    const QString kind = isDenied(note)        ? "DENEGAÇÃO DE USO"
                         : saysCancelled(note) ? "HOMOLOGAÇÃO DO CANCELAMENTO"
                                               : "AUTORIZAÇÃO DE USO";
    return {"PROTOCOLO DE " + kind, note.procNFe.nProt.isEmpty()
                                        ? "NF-e SEM AUTORIZAÇÃO DE USO DA SEFAZ"
                                        : note.procNFe.nProt + " - " + moment(note.procNFe.dhRecbto)};
}

QString warning(const TNFe& note, bool isCancelled) {
    if (isCancelled || note.isCancelled || saysCancelled(note)) return "NF-e CANCELADA";
    if (isDenied(note)) return "USO DENEGADO";
    return note.procNFe.nProt.isEmpty() || note.Ide.tpAmb == taHomologacao ? "SEM VALOR FISCAL" : QString();
}

// With at least these decimals, and all that the note has.
static QString exactly(double value, int decimals) {
    return FormatFloat(value, "#,##0." + QString(decimals, '0').leftJustified(10, '#'));
}

QStringList itemCells(const TDetCollectionItem& item, int quantityDecimals, int priceDecimals) {
    const TProd& product = item.Prod;
    const TICMS& icms = item.Imposto.ICMS;
    const QString fci = item.infAdProd.contains(product.nFCI) ? QString() : "FCI: " + product.nFCI;
    return {product.cProd,
            ARRAYtoSTRING({product.xProd, item.infAdProd, fci}, "\n"),
            product.NCM,
            icms.origCSTouCSOSN,
            product.CFOP,
            product.uCom,
            exactly(product.qCom, quantityDecimals),
            exactly(product.vUnCom, priceDecimals),
            amount(product.vProd),
            amount(icms.vBC),
            amount(icms.vICMS),
            amount(item.Imposto.IPI.vIPI),
            amount(icms.pICMS),
            amount(item.Imposto.IPI.pIPI)};
}

static QString place(const QString& caption, const TLocal& local) {
    if (local.xLgr.isEmpty()) return {};
    return caption + ARRAYtoSTRING({FormatarCNPJCPF(local.CNPJCPF).trimmed(), local.xLgr + ", " + local.nro,
                                    local.xCpl, local.xBairro, local.xMun + '/' + local.UF},
                                   " - ");
}

QStringList remarks(const TNFe& note, int instalmentsShown) {
    QStringList texts;
    if (note.Ide.tpAmb == taHomologacao)
        texts << "NF-e EMITIDA EM AMBIENTE DE HOMOLOGAÇÃO - SEM VALOR FISCAL";
    if (note.Ide.tpEmis != teNormal)
        texts << "NF-e EMITIDA EM CONTINGÊNCIA" + ifGiven(". Início: ", moment(note.Ide.dhCont)) +
                     ifGiven(". Motivo: ", note.Ide.xJust);
    texts << place("LOCAL DE RETIRADA: ", note.Retirada) << place("LOCAL DE ENTREGA: ", note.Entrega)
          << ifGiven("Inscrição SUFRAMA: ", note.Dest.ISUF);
    for (const TNFrefCollectionItem& reference : note.Ide.NFref)
        texts << ifGiven("NF-e referenciada: ", reference.refNFe);
    // The total has it, and the sheet no field for it.
    double returnedIpi = 0;
    for (const TDetCollectionItem& item : note.Det) returnedIpi += item.vIPIDevol;
    if (returnedIpi > 0) texts << "IPI DEVOLVIDO: R$ " + amount(returnedIpi);
    texts << note.InfAdic.infAdFisco.split(';') << note.InfAdic.infCpl;
    for (const TobsContCollectionItem& field : note.InfAdic.obsCont)
        texts << field.xCampo + ": " + field.xTexto;

    QStringList instalments;
    for (size_t index = instalmentsShown; index < note.Cobr.Dup.size(); ++index) {
        const TDupCollectionItem& one = note.Cobr.Dup[index];
        instalments << one.nDup + ' ' + FormatDate(one.dVenc) + ' ' + amount(one.vDup);
    }
    texts << ifGiven("DEMAIS DUPLICATAS: ", instalments.join("; "));
    for (QString& text : texts) text = text.trimmed();
    texts.removeAll(QString());
    return texts;
}

}  // namespace danfe
