// The client of the authorities' and the municipal providers' web services: builds, signs, files and posts.
// TznTRATANFeM owns one and prepares it.
#pragma once

#include <QString>

#include "einvoice/certificates/company_certificate.h"
#include "nfe_model/xml_message.h"

class TznBARRA;
struct NfeService;

inline const QString KNAMESPACEdaNFe = "http://www.portalfiscal.inf.br/nfe";
inline const QString KDECLARACAO_XML = R"(<?xml version="1.0" encoding="utf-8"?>)";

enum class TcodprvNFeS {
    codprvDSFdeCAMPINAS,
    codprvFIORILLIdeMORUNGABA,
    codprvGINFESdeSAO_BERNARDO,
    codprvGINFESdeSAO_CAETANO,
    codprvRIOdeJANEIRO,
    codprvSAO_PAULO,
    codprvNAOseAPLICA
};
using enum TcodprvNFeS;

// What stands for the receipt of a batch whose answer has not arrived: "WEB_ERRO-0001234".
QString RECIBO_SEM_RESPOSTA(int order);
// The receipt by which a batch's files are known. A batch that was processed at once has none from the
// authority: the note's protocol stands for it, or "LOTE-0000000012" when the note was refused.
QString RECIBOdaRESPOSTA(const QString& answer, int order, int batch);

// Every operation returns the answer. Empty: nothing was sent or nothing came back, and the user was told.
class TznNFEMeNFES : public XmlMessage {
  public:
    TznCERTIFICADO oznCERTIFICADO;
    // The bar of the run at work: it tells of a slow service, and its button ends repeated posts. Without
    // one, each post shows its own.
    TznBARRA* oBARRA = nullptr;

    // --- NF-e; DMARQUIVOS.TBEMPREINS is open ---

    // A batch of one note is on the disk before it leaves, under the receipt that stands for "no answer".
    // False: it could not be written and must not be sent.
    [[nodiscard]] bool NFeM_4_1_GRAVACAOdoLOTE(int order, int batch, const QString& signedNote);
    // Posts the batch just written, and files it and the answer under RECIBOdaRESPOSTA.
    QString NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(int order, int batch, const QString& signedNote);
    // Posts up to 11 times. With the note's key it asks where the note went, whatever the mode of emission is
    // now.
    QString NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE(const QString& receipt, int order, const QString& key = {});
    // Without a series, that of the normal notes. In contingency it returns the sentence that it has shown.
    QString NFeM_4_4_INUTILIZACAOdeNUMERACAO(int note, const QString& reason, const QString& series = {});
    QString NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(int note, const QString& key, const QString& issuerState);
    QString NFeM_4_6_STATUSdoSERVICO_NFeM();
    QString NFeM_4_7_CONSULTA_CADASTRO(const QString& cnpj);  // in contingency as the voiding
    // `time` is "hh:mm:ss", "comhoraatual" or "comhoranula". The signed request stays in XML_ASSINADO.
    QString NFeM_4_8_EVENTOdeCARTAdeCORRECAO_NFeM(int order, int sequence, const QString& key,
                                                  const QString& correction, const QString& time);
    QString NFeM_4_9_EVENTOdeCANCELAMENTO(int order, int sequence, const QString& key,
                                          const QString& protocol, const QString& reason,
                                          const QString& time);
    // The documents of others about that company, some fifty at a time: those after the number that the
    // national service gave to the last one (ultNSU).
    QString NFeM_CONSULTA_NFeM_DESTINADAS(const QString& cnpj, const QString& last = QString(15, '0'));
    QString NFeM_URL_STATUSdoSERVICO() const;

    // When it is on, a message that breaks its official schema is shown and not sent. The schemas are in
    // DIRETORIOdosESQUEMAS().
    bool ISValidarEsquemaAntesEnvio = false;

    // The proxy through which every request goes; without an address, none.
    QString KProxy_Parametros, KProxy_Usuario, KProxy_Senha;

    // Of the last request without an answer: not when there was no connection.
    bool mayHaveArrived() const { return m_mayHaveArrived; }

    // --- NFS-e ---

    // Sets the fields below by the IBGE code of the company's municipality.
    void PREPARA_WEBSERVICESdaPREFEITURA();
    TcodprvNFeS KCODIGOdoPROVEDORdaNFeS = codprvNAOseAPLICA;
    QString KVERSAOSOAP = "1.2";
    QString KDELIMITADORdaDESCRICAOdoSERVICO = "|";
    QString KNFeS_URL_WEB_SERVICE_PADRAO;
    QString KNFeS_URL_WEB_SERVICE_COMPLEMENTAR, KNFeS_CABECALHOdaMENSAGEM;  // GINFES: namespace and header

    // Posts a whole envelope. Providers send their answer escaped inside theirs: it comes back unescaped.
    QString ACESSA_WEBSERVICEdaPREFEITURA_GERAL(const QString& envelope, const QString& soapAction);
    static QString XML_INICIALIZA_COPRPOdaMENSAGEM();  // the head of a SOAP 1.2 envelope

    // --- Card transactions, for the receivables ---

    // To the acquirer's service in that environment of the current account (AMBCARCCCC).
    QString ACESSA_WEBSERVICEeREDE(const QString& envelope, const QString& environment);

    // --- Signatures, into the last element named `parent`; a failure is shown ---

    // Of the first element that has an Id, or of the whole text.
    [[nodiscard]] bool ASSINAR_ZUNO(const QString& xml, const QString& parent);
    // Of the batch ("LoteRps"), or of the first element of another name.
    [[nodiscard]] bool ASSINAR_FIORILLI(const QString& xml, const QString& parent,
                                        const QString& signedElement);
    QString XML_ASSINADO;

    // --- Files ---

    QString ZNDiretorioLog;  // without a final "\"
    bool ISSISTEMAcomGRAVACAOdeLOG = true;
    // Byte for byte, under the name that the store gives it, into that folder or ZNDiretorioLog. A failure is
    // shown.
    bool GRAVACAO_ARQUIVO_XML(const QString& xml, const QString& kind, const QString& complement,
                              const QString& folder = {});
    QString KNOMEdoULTIMOarquivoGRAVADO, KNOMEdoULTIMOarquivoENVIADO;

    static inline int KPAUSAentreTENTATIVAS = 1000;  // milliseconds; tests shorten it

  private:
    struct Post {
        QString address, soapAction, soapVersion, envelope;
        int attempts = 1;
        bool showsCertificate = true;
        qint64 longestAnswer = 64 << 20;
    };
    bool m_mayHaveArrived = false;

    bool VALIDA_XMLcomESQUEMA(const QString& message) const;
    QString post(const Post& request);
    QString ACESSA_WEBSERVICEdoESTADO(const NfeService& service, const QString& address,
                                      const QString& envelope);
    QString exchange(const NfeService& service, const QString& address, const QString& message,
                     const QString& complement);
    void beginEvent(const QString& type, const QString& key, int sequence, const QString& time);
    QString sendEvent(const NfeService& service, int order, int sequence, const QString& key);
    bool sign(QString xml, const QString& parent, const QString& signedId, const QString& signatureId);
};
