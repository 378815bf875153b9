// What every function with electronic invoices works through:
//
//   TznTRATANFeM invoices;
//   if (!invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA)) return;
//   const QString answer = invoices.oznNFEMeNFES.NFeM_4_4_INUTILIZACAOdeNUMERACAO(123, reason);
//   if (answer.isEmpty() || !invoices.VERIFICA_STATUSdeRETORNO("102", "Inutilização", answer)) return;
//   invoices.GRAVACAO_XML_COM_INUTILIZACAO(answer, invoices.oznNFEMeNFES.XML_ASSINADO, 123);
//
// DMARQUIVOS.TBEMPREINS is open meanwhile.
#pragma once

#include "einvoice/engine/web_services.h"

class TNFeDANFEClass;

enum class TtpntTRATADA { tpnfDEMERCADORIA, tpnfDESERVICO };
using enum TtpntTRATADA;

inline const QString KCODIGOSdosSTATUSdeAUTORIZACAO = "100, 150";  // in time, and late
inline const QString KCODIGOSdosSTATUSdeCANCELAMENTO = "101, 151, 155";
inline const QString KCODIGOSdosSTATUSdeDENEGACAO = "110, 301, 302, 303";
// The first status in an answer of the authority.
QString statusOf(const QString& answer);
// Whether the code is one of a list like those above.
bool STATUSestaNaLISTA(const QString& code, const QString& codes);

class TznTRATANFeM {
  public:
    TznTRATANFeM();  // makes the folder of the month's files

    TznNFEMeNFES oznNFEMeNFES;

    // Whether the company issues that kind of invoice and its certificate is ready; the user is asked for
    // what is missing, or told.
    [[nodiscard]] bool NFE_INICIALIZA_COMPONENTES(TtpntTRATADA kind);

    // Whether the answer's first status is one of the codes; otherwise the answer is shown.
    [[nodiscard]] bool VERIFICA_STATUSdeRETORNO(const QString& codes, const QString& caption,
                                                const QString& answer);
    void APRESENTA_OCORRENCIA(const QString& caption, const QString& answer);

    // The final documents: what was signed together with the authority's word on it. The file's name is left
    // in oznNFEMeNFES.KNOMEdoULTIMOarquivoGRAVADO; a failure is shown. A note goes to the month of its issue.
    [[nodiscard]] bool GRAVACAO_XML_NOTA_EMITIDA(const QString& answer, const QString& signedNote, int note);
    // Returns the document; empty when it was not written.
    QString GRAVACAO_XML_COM_INUTILIZACAO(const QString& answer, const QString& signedRequest, int note);
    // `eventAnswer` is the element retEvento.
    bool GRAVACAO_XML_RETORNOdeEVENTO(const QString& eventAnswer, const QString& signedRequest, int note,
                                      int sequence);

    struct DanfeRequest {
        QString file;  // a stored note; empty: the one just signed, which was not sent
        bool showsPreview = true, writesPdf = false;
    };
    // Gives the printout the company's options and has it print the note. A failure is shown.
    bool IMPRIMIR_DANFE_RAVE(TNFeDANFEClass& printout, const DanfeRequest& request);

    // Sends the last request and the last file written to the maker's support, without a word to the user.
    bool EMAILdoXML_COM_ERRO(const QString& origin, const QString& status, const QString& reason);

  private:
    bool prepareCertificate(TtpntTRATADA kind);

    QString KHORARIOdeINICIO;
    bool ISCREATECLASSEOK = true;
};

// Opens the company's record, and does the work when NFE_INICIALIZA_COMPONENTES allows it.
void whenPrepared(TtpntTRATADA kind, void (*work)(TznTRATANFeM&));

// The PDF file of the DANFE with that key.
QString PREP_NOMEdoARQUIVOdaNFEemPDF(const QString& key);

// From the menu.
void VERIFICA_STATUS_SERVICO_NFeM();
void VERIFICA_STATUS_SERVICO_NFeS();
void TESTA_CERTIFICADO_EMPRESA();
void REGISTRAR_DLLS();
