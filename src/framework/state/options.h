// Options that routines of every part of the suite take or answer, and the slot for the text of a failed
// check.
#pragma once

#include <QString>

// What the last failed check has to say; empty when everything was valid. Checks return false and leave their
// reason here, their callers show it.
inline QString KMENS_GERAL;

// Whether a routine shows its own failure.
enum class TmsgOPCAO { msgCOM_MENSAGEM, msgSEM_MENSAGEM };
using enum TmsgOPCAO;

// Whether a value has to be filled in.
enum class TtpinfOBRIG { tpinfOBRIGATORIO, tpinfOPCIONAL, tpinfDEPENDE };
using enum TtpinfOBRIG;

// Whether a description comes with its code in front.
enum class TsdaGERAL { sdaCOM_CODIGO, sdaSEM_CODIGO };
using enum TsdaGERAL;

// Whether a function asks before it starts.
enum class TopcCONFIRMA { opcCOM_CONFIRMACAO, opcSEM_CONFIRMACAO };
using enum TopcCONFIRMA;

enum class TordORDENA { ordCLASSIFICA, ordNAO_CLASSIFICA };
using enum TordORDENA;

enum class TcompFUNCAO {
    compPRIMEIRO_IGUAL_SEGUNDO,
    compPRIMEIRO_MAIOR_QUE_SEGUNDO,
    compPRIMEIRO_MENOR_QUE_SEGUNDO
};
using enum TcompFUNCAO;

// Ways between a packed column and the fields or rows that it stands for.
enum class TcmpsFUNCOES {
    cmpsABRE_CAMPOtoCAMPOS,
    cmpsFECHA_CAMPOStoCAMPO,
    cmpsCAMPOtoMATRIZ,
    cmpsMATRIZtoCAMPO,
    cmpsPREPARA_MATRIZ,
    cmpsINICIALIZADAOdaMATRIZ,
    cmpsCONSULTA_CAMPO
};
using enum TcmpsFUNCOES;

// What a form or routine is doing with a record.
enum class TfmINCALT {
    fmINICIALIZA,
    fmINCLUSAO,
    fmALTERACAO,
    fmEXCLUSAO,
    fmSELECAO,
    fmTRANSFERENCIA,
    fmDUPLICACAO,
    fmCANCELAMENTO,
    fmEMISSAO,
    fmSEMALTERACAO,
    fmSUBSTITUICAOdeCHAVE,
    fmNAOseAPLICA
};
using enum TfmINCALT;

// Whether a text is filled to the width of its column.
enum class TdeftamSAIDA { deftamTAMANHO_FIXO, deftamTAMANHO_VARIAVEL };
using enum TdeftamSAIDA;

// The mode's own name, for the trace.
inline QString OBR_TRTfmINCALT(TfmINCALT mode) {
    constexpr const char* names[] = {"fmINICIALIZA", "fmINCLUSAO",      "fmALTERACAO",      "fmEXCLUSAO",
                                     "fmSELECAO",    "fmTRANSFERENCIA", "fmDUPLICACAO",     "fmCANCELAMENTO",
                                     "fmEMISSAO",    "fmSEMALTERACAO",  "Não Identificado", "fmNAOseAPLICA"};
    return names[int(mode)];
}
