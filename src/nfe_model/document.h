// An electronic invoice in memory, as its XML has it. "nfe_model/note_reader.h" fills it from a file.
#pragma once

#include <QDateTime>
#include <QString>

#include "nfe_model/additional_groups.h"
#include "nfe_model/billing.h"
#include "nfe_model/identification.h"
#include "nfe_model/items.h"
#include "nfe_model/parties.h"
#include "nfe_model/signature.h"
#include "nfe_model/totals.h"
#include "nfe_model/transport.h"

class TInfNFe {
  public:
    QString ID;  // the access key, 44 digits

    // Version of the layout: 2 until another one is known.
    double Versao() const { return versao > 0 ? versao : 2; }
    void setVersao(double newVersion) { versao = newVersion; }
    // As the attribute in the XML: versao="4.00"
    QString VersaoStr() const { return QString("versao=\"%1\"").arg(Versao(), 0, 'f', 2); }

  private:
    double versao = 0;
};

// The protocol with which the authority received the invoice; status 100 is an authorised one.
struct TProcNFe {
    TcnvTipoAmbiente tpAmb = taProducao;
    QString verAplic, chNFe;
    QDateTime dhRecbto;
    QString nProt, digVal;
    int cStat = 0;
    QString xMotivo, Versao;
};

struct TNFe {
    TInfNFe infNFe;
    TIde Ide;
    TEmit Emit;
    TAvulsa Avulsa;
    TDest Dest;
    TRetirada Retirada;
    TEntrega Entrega;
    TautXMLCollection autXML;
    TDetCollection Det;
    TTotal Total;
    TTransp Transp;
    TCobr Cobr;
    TpagCollection pag;
    TInfAdic InfAdic;
    TExporta exporta;
    TCompra compra;
    TCana cana;
    TSignature signature;
    TProcNFe procNFe;
    bool isCancelled = false;  // as the file itself tells, with the event beside the note
};
