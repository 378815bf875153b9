// TznCAD: what the program says and asks outside its own forms.
#pragma once

#include <QString>
#include <QStringList>

#include "framework/state/options.h"

class QWidget;

// Asks; true for "Sim". The caption may choose the proposed answer: "N_Encerrar" is "Encerrar" with "Não"
// proposed. "S" and "N" alone stand for the caption "Confirme".
bool SIM_NAO(const QString& text, const QString& caption);

// Shows the message of a check; true when there is none.
bool APRESENTA_KMENS(const QString& message, const QString& caption = {});

// For look-ups: keeps the reason of a failure in KMENS_GERAL and shows it unless silence was asked for. True
// when there is none.
bool MENS_DBSEEK(const QString& message, TmsgOPCAO option, const QString& caption = {});

// Shows a failure as soon as no group of changes holds other stations up: at once outside of one.
void tellAfterwards(const QString& message, const QString& caption = {});

// The checks of forms with tabs put the tab of the faulty field in front of their message: "0CNPJ/CPF JÁ
// CADASTRADO...". The tab of the last such message, for Form::showTab().
inline int vtFOLDERdoERRO = 0;
// True when there is no message; otherwise shows it without its tab, or leaves it in KMENS_GERAL.
bool APRESENTA_KMENScomFOLDER(const QString& message, const QString& caption,
                              TmsgOPCAO option = msgCOM_MENSAGEM);
// The same as a question, "Não" proposed: whether the user goes on in spite of it.
bool CONFIRMA_KMENScomFOLDER(const QString& message);

// Asks whether to do what needs the user's password. "Não" goes on without it: true,
// vtISAUTORIZADOpeloUSUARIO false.
inline bool vtISAUTORIZADOpeloUSUARIO = false;
bool DEPENDEdeCONFIRMACAOdoUSUARIO(const QString& text, const QString& caption);

// Tells that a file could not be created, and after which model.
void APRESENTA_KMENSdeERROcriacaoARQUIVO(const QString& file, const QString& model = {});

// Tells that records could not be copied: `failure` says what was to be copied.
void APRESENTA_KMENSdeERROcopiaARQUIVO(const QString& failure);

enum class TarqTIPOCRIA {
    arqtipoINDICECDX,
    arqtipoINDICEADI,
    arqtipoTABELAGERAL,
    arqtipoTABELADBF,
    arqtipoTABELAADT,
    arqtipoBMP,
    arqtipoJPG,
    arqtipoXML,
    arqtipoTXT,
    arqtipoRETORNO,
    arqtipoQUALQUER,
    arqSEMEXTENSAO,
    arqtipoRDPRINT
};
using enum TarqTIPOCRIA;

// The chosen file; empty after Cancel or when the name is refused, which was shown then.
QString DIALOGO_GRAVAR_ARQUIVO(TarqTIPOCRIA kind, const QString& previousName, const QString& title);
QString DIALOGO_LER_ARQUIVO(TarqTIPOCRIA kind, const QString& title, const QString& previousName = {});
QString DIALOGO_ESCOLHER_DIRETORIO(const QString& folder, const QString& title);

// Shows a file or folder with the program that the computer has for it.
bool SHELL_EXECUTA(const QString& path);
// Opens a web address in the browser; only http and https.
bool INTERNET_EXPLORER(const QString& address);

// Shakes a window that the user has to look at.
void OBR_TREMER(QWidget& window);

// The computer, in words, for the error report and the status pages.
QString OBR_STATUSdaMEMORIA();
QString OBTEM_NOMEdoCOMPUTADOR();
QString OBR_VERSAO_WINDOWS();
QString OBR_GETENV(const QString& variable);

// The hourglass for as long as it lives.
class CURSORESPERA {
  public:
    CURSORESPERA();
    ~CURSORESPERA();
    CURSORESPERA(const CURSORESPERA&) = delete;
    CURSORESPERA& operator=(const CURSORESPERA&) = delete;
};
