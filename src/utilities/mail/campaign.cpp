#include <QSet>
#include <QTabWidget>

#include "framework/codes/code_tables.h"
#include "framework/net/internet.h"
#include "framework/net/outgoing_mail.h"
#include "framework/reports/count_lines.h"
#include "framework/state/ini.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"
#include "framework/ui/ranges.h"
#include "parties/collaborators.h"
#include "parties/customers.h"
#include "platform/ui/form.h"
#include "utilities/listings/customer_marking.h"
#include "utilities/mail/mailings.h"
#include "utilities/mail/standard_texts.h"

namespace {

constexpr char kSection[] = "REMESSADEEMAIL";
constexpr int kPreviewTab = 2, kOnlyMarked = 1;

Table& customers = DMCONTAS.TBCONTACLI;

bool liesBetween(const QString& code, const QLineEdit& first, const QLineEdit& last) {
    QString end = last.text();
    AJUSTA_STRING_LIMITE(end, last.maxLength());
    return SELECIONA_STRINGnoINTERVALO(code, withoutTrailingBlanks(first.text()), end);
}

// Pending, on its way, sent, failed.
void drawState(GridCell& cell, const QString& state) {
    static const QHash<QString, QString> icons{
        {"P", "mail-unread"}, {"A", "mail-sent"}, {"E", "dialog-ok-apply"}, {"N", "dialog-error"}};
    cell.picture = icon(icons.value(state));
}

class TFRMZUNOPtxtGERACAOdeEMAIL : public Form {
  public:
    explicit TFRMZUNOPtxtGERACAOdeEMAIL(TznPRINT& print) : Form(Close), oPRINT(print) {
        setWindowTitle("Gerar / Enviar Email para clientes");
        layOutGeneral(body().tab("Geral"));
        layOutSelection(body().tab("Seleção"));
        Panel preview = body().tab("Visualizar");
        preview.add(LBLVISUALIZAR_EMAIL);
        preview.add(MEMVISUALIZAR_EMAIL);
        MEMVISUALIZAR_EMAIL.setReadOnly(true);
        MEMVISUALIZAR_EMAIL.setLineWrapMode(QPlainTextEdit::NoWrap);
        actions(BTNGERARosEMAILS, BTNENVIAR);
        letEscapeClose();
        connectControls();
    }
    ~TFRMZUNOPtxtGERACAOdeEMAIL() override { DBGEMAILS.setTable(nullptr); }

    // False: there is nothing to report.
    bool run() {
        if (!createList()) return false;
        recall();
        IMGSTATUSATUALdaINTERNET.setPixmap(TR_STATUS_INTERNET_IMAGEM().pixmap(22));
        showTotal();
        exec();
        oPRINT.TITESQ_MONTA_GERAL("Cliente", TXTCODIGOCLIINI.text(), TXTCODIGOCLIFIN.text());
        oPRINT.TITESQ_MONTA_GERAL("Vendedor", TXTCODVENCLIINI.text(), TXTCODVENCLIFIN.text());
        remember();
        printTotals();
        return true;
    }

  private:
    // --- The window ---

    void layOutGeneral(Panel page) {
        page.row("Código do Texto", TXTCODIGOTXT, LBLDESCRTXT);
        page.row("Título do E-mail", TXTTITULOdosEMAILS);
        for (LineEdit* field : {&TXTCODIGOTXT, &TXTTITULOdosEMAILS}) setMandatory(*field);
        page.row("Arquivo Anexado", TXTARQANEXO, BTNOPENLER);
        page.row("Qual e-mail", RADQUAL_EMAIL);
        page.row("Seleção cliente", RADSELECAOdosMARCADOS, BTNMARCARoCLIENTE);
        Panel list = page.group("E-mails");
        list.add(DBGEMAILS);
        list.row(IMGSTATUSATUALdaINTERNET, LBLTOTALdeEMAILS, LBLSTATUS);
        TXTARQANEXO.setEnabled(false);
        TXTARQANEXO.setMinimumWidth(TXTTITULOdosEMAILS.sizeHint().width());
        RADQUAL_EMAIL.setIndex(0);
        RADSELECAOdosMARCADOS.setIndex(0);
        BTNENVIAR.setEnabled(false);
    }

    void layOutSelection(Panel page) {
        page.headings("", "Inicial", "Final");
        page.cells("Código do Cliente", TXTCODIGOCLIINI, TXTCODIGOCLIFIN);
        page.cells("Código do Vendedor", TXTCODVENCLIINI, TXTCODVENCLIFIN);
        auto [left, right] = page.columns<2>();
        left.add(RADSITUATICLI);
        right.add(RADSEXOCLI);
        for (QCheckBox* box :
             {&CHKLISTAosCLIENTES, &CHKPREPARAoRODAPE, &CHKENVIAparaEMPRESA, &CHKELIMINA_DUPLICIDADE})
            page.add(*box);
        RADSITUATICLI.setIndex(0);
        RADSEXOCLI.setIndex(2);
        CHKELIMINA_DUPLICIDADE.setChecked(true);
    }

    void connectControls() {
        connect(&BTNMARCARoCLIENTE, &QPushButton::clicked, this, CONTACLI_MARCAR);
        ZUNOPTXT.offerIn(*this, TXTCODIGOTXT);
        CONTACLI.offerIn(*this, TXTCODIGOCLIINI);
        FATURVEN.offerIn(*this, TXTCODVENCLIINI);
        whenLeft(TXTCODIGOTXT,
                 [this] { return ZUNOPTXT.DBSEEK(TXTCODIGOTXT.text(), msgCOM_MENSAGEM, tpinfOPCIONAL); });
        connect(&TXTCODIGOTXT, &QLineEdit::textChanged, this, [this](const QString& code) {
            LBLDESCRTXT.setText(ZUNOPTXT.seek({code}) ? ZUNOPTXT.table.text("DESCRTXT") : QString());
        });
        connect(&BTNOPENLER, &QPushButton::clicked, this, [this] {
            const QString file =
                DIALOGO_LER_ARQUIVO(arqtipoQUALQUER, "Selecione o Arquivo a ser anexado no email");
            if (!file.isEmpty()) TXTARQANEXO.setText(file);
        });
        connect(&BTNGERARosEMAILS, &QPushButton::clicked, this, [this] { generate(); });
        connect(&BTNENVIAR, &QPushButton::clicked, this, [this] { sendAll(); });
        connect(&DBGEMAILS, &TableGrid::chosen, this, [this] { removeRecipient(); });
        connect(tabs(), &QTabWidget::currentChanged, this, [this](int tab) {
            if (tab == kPreviewTab) VISUALIZAR_EMAIL_PREPARADO();
        });
    }

    QList<std::pair<const char*, QCheckBox*>> keptSwitches() {
        return {{"LSTCLIENTES", &CHKLISTAosCLIENTES},
                {"COPPARAEMP", &CHKENVIAparaEMPRESA},
                {"PREPRODPADR", &CHKPREPARAoRODAPE}};
    }

    void recall() {
        TXTTITULOdosEMAILS.setText(oiniEMPRESA.LEITURA_INI(kSection, "ULTTITULO"));
        TXTCODIGOTXT.setText(oiniEMPRESA.LEITURA_INI(kSection, "ULTTEXTO"));
        for (const auto& [key, box] : keptSwitches())
            box->setChecked(oiniEMPRESA.LEITURA_INI(kSection, key, "S") == "S");
    }

    void remember() {
        bool isWritten = oiniEMPRESA.GRAVACAO_INI(kSection, "ULTTITULO", TXTTITULOdosEMAILS.text()) &&
                         oiniEMPRESA.GRAVACAO_INI(kSection, "ULTTEXTO", TXTCODIGOTXT.text());
        for (const auto& [key, box] : keptSwitches())
            isWritten = isWritten && oiniEMPRESA.GRAVACAO_INI(kSection, key, box->isChecked() ? "S" : "N");
    }

    void showTotal() { LBLTOTALdeEMAILS.setText(QString("Total de emails: %1").arg(m_counts.recipients)); }

    // --- The recipients ---

    bool createList() {
        oARQREGCLI.ADDCAMPO("CODCLIAUX", tipCHAR, 10);
        oARQREGCLI.ADDCAMPO("EMAILAUX", tipCHAR, 60);
        oARQREGCLI.ADDCAMPO("RAZSOCAUX", tipCHAR, 50);
        oARQREGCLI.ADDCAMPO("SITUAENVIO", tipCHAR, 1);
        if (!oARQREGCLI.CRIATABELAfromMATRIZ({})) return false;
        DBGEMAILS.setColumns(
            {{"", "", 30, [this](GridCell& cell) { drawState(cell, recipients.text("SITUAENVIO")); }},
             {"Código do Cliente", "CODCLIAUX", 130},
             {"Razão Social", "RAZSOCAUX", 350}});
        return true;
    }

    bool refuse(QWidget& field, const QString& message) {
        APRESENTA_KMENS(message);
        showField(field);
        return false;
    }

    bool EMAIL_MANUT_KMENS() {
        REGISTRA("EMAIL_MANUT_KMENS");
        if (TXTTITULOdosEMAILS.text().trimmed().isEmpty())
            return refuse(TXTTITULOdosEMAILS, "TITULO DO E-MAIL NÃO FOI INFORMADO. OBRIGATÓRIO.");
        if (TXTCODIGOTXT.text().trimmed().isEmpty())
            return refuse(TXTCODIGOTXT, "CODIGO DO TEXTO PARA OS E-MAILS NÃO FOI INFORMADO. OBRIGATÓRIO.");
        if (!ZUNOPTXT.seek({TXTCODIGOTXT.text()}))
            return refuse(
                TXTCODIGOTXT,
                "CÓDIGO DO TEXTO INFORMADO PARA O EMAIL NÃO LOCALIZADO NO ARQUIVO DE TEXTOS DO SISTEMA ZUNO.");
        if (ALINHA_INTERVALO_STRING(TXTCODVENCLIINI, TXTCODVENCLIFIN))
            return refuse(TXTCODVENCLIINI, "CÓDIGO DO VENDEDOR INICIAL MAIOR QUE CÓDIGO FINAL.");
        if (ALINHA_INTERVALO_STRING(TXTCODIGOCLIINI, TXTCODIGOCLIFIN))
            return refuse(TXTCODIGOCLIINI, "CÓDIGO DO CLIENTE INICIAL MAIOR QUE CÓDIGO FINAL.");
        return true;
    }

    bool isSelected() const {
        return liesBetween(customers.text("CODVENCLI"), TXTCODVENCLIINI, TXTCODVENCLIFIN) &&
               liesBetween(customers.text("CODIGOCLI"), TXTCODIGOCLIINI, TXTCODIGOCLIFIN) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATICLI.index(), customers.text("SITUATICLI")) &&
               SELECIONA_SEXOdoCLIENTE(RADSEXOCLI.index(), ABREFLAG(flg27SEXOCLI)) &&
               SELECIONA_MARCADOSouDESMARCADOS(RADSELECAOdosMARCADOS.index(), ABREFLAG(flg09MARCADOCLI));
    }

    void considerCustomer(QSet<QString>& addresses) {
        ++m_counts.read;
        const QString address = RADQUAL_EMAIL.index() == 0
                                    ? IDENTIFICA_EMAILdoCLIENTE()
                                    : IDENTIFICA_EMAILS_FISCAISdoCLIENTE().vtPRIMEIRO_EMAIL_FISCALdoCLIENTE;
        if (address.isEmpty()) {
            ++m_counts.withoutAddress;
            oPRINT.LINHA(1).COLUNA(0, "Clientes sem E-mail: " + customers.text("CODIGOCLI") + " - " +
                                          customers.text("RAZSOCCLI"));
        } else if (!isSelected()) {
            ++m_counts.notSelected;
        } else if (CHKELIMINA_DUPLICIDADE.isChecked() && addresses.contains(address)) {
            ++m_counts.repeated;
        } else {
            ++m_counts.recipients;
            addresses << address;
            recipients.append();
            recipients.set("CODCLIAUX", customers.text("CODIGOCLI"));
            recipients.set("EMAILAUX", address);
            recipients.set("RAZSOCAUX", IDENTIFICA_NOMEdeFANTASIAdoCLIENTE());
            recipients.set("SITUAENVIO", "P");
            recipients.post();
        }
    }

    void generate() {
        if (!EMAIL_MANUT_KMENS()) return;
        m_text = linesOfStandardText();
        m_isOfMarked = RADSELECAOdosMARCADOS.index() == kOnlyMarked;
        m_counts = {};
        DBGEMAILS.setTable(nullptr);
        oARQREGCLI.LIMPA_AUXILIAR();
        QSet<QString> addresses;
        visitRecords(customers, "Aguarde. Gerando Emails solicitados...",
                     [&] { considerCustomer(addresses); });
        BTNENVIAR.setEnabled(recipients.first());
        DBGEMAILS.setTable(&recipients);
        showTotal();
        showTab(0);
        if (m_counts.recipients == 0)
            APRESENTA_KMENS("NENHUM REGISTRO DISPONÍVEL PARA A SOLICITAÇÃO EFETUADA.");
    }

    void removeRecipient() {
        if (m_counts.recipients == 0 || !SIM_NAO("Tem certeza que deseja excluir este destinatário ?", "S") ||
            !recipients.remove())
            return;
        --m_counts.recipients;
        ++m_counts.removed;
        if (!recipients.next()) recipients.last();
        DBGEMAILS.reload();
        showTotal();
    }

    // --- The messages ---

    // For the current recipient. False, the reason in KMENS_GERAL: he has been deleted since.
    bool compose() {
        if (!CONTACLI.DBSEEK(recipients.text("CODCLIAUX"), msgSEM_MENSAGEM)) return false;
        mail.INICIALIZA_REMESSAdeEMAIL();
        mail.KEMAILdoDESTINATARIO = recipients.text("EMAILAUX");
        mail.KEMAIL_ASSUNTO = TXTTITULOdosEMAILS.text();
        mail.AADD_ANEXO(TXTARQANEXO.text());
        mail.PREPARA_CABECALHOdaMENSAGEM();
        mail.oSTR_CORPOdaMENSAGEM << "Referência: " + mail.KEMAIL_ASSUNTO << "" << m_text;
        if (CHKPREPARAoRODAPE.isChecked()) mail.PREPARA_RODAPEdaMENSAGEM();
        return true;
    }

    void VISUALIZAR_EMAIL_PREPARADO() {
        REGISTRA("VISUALIZAR_EMAIL_PREPARADO");
        if (m_counts.recipients == 0 || !compose()) {
            APRESENTA_KMENS(m_counts.recipients == 0
                                ? "Nenhum cliente foi ainda selecionado para visualizacao."
                                : KMENS_GERAL);
            return;
        }
        LBLVISUALIZAR_EMAIL.setText("Visualização do email do cliente: " + recipients.text("CODCLIAUX"));
        const QStringList head{"De: " + mail.KEMAILdoREMETENTE + "     " + mail.KNOMEdoREMETENTE,
                               "Para: " + mail.KEMAILdoDESTINATARIO, "Referência: " + mail.KEMAIL_ASSUNTO,
                               ""};
        MEMVISUALIZAR_EMAIL.setText((head + mail.oSTR_CORPOdaMENSAGEM).join('\n'));
    }

    void showState(const char* state) {
        if (writeColumn(recipients, "SITUAENVIO", state)) DBGEMAILS.reload();
        repaint();
    }

    // Why it has failed; empty when it is sent.
    QString send() {
        if (!compose()) return KMENS_GERAL;
        mail.REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM);
        return mail.vtMENSAGEMdeERROdeENVIOdeEMAIL;
    }

    void sendToRecipient() {
        const QString code = recipients.text("CODCLIAUX"), who = code + " - " + recipients.text("EMAILAUX");
        showState("A");
        const QString failure = send();
        showState(failure.isEmpty() ? "E" : "N");
        if (!failure.isEmpty()) {
            ++m_counts.failed;
            oPRINT.LINHA(1).COLUNA(0, "Erro no envio: " + who);
            oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + 4, failure);
            return;
        }
        LBLSTATUS.setText(QString("Enviado o E-Mail No.: %1").arg(++m_counts.sent));
        if (CHKLISTAosCLIENTES.isChecked()) oPRINT.LINHA(1).COLUNA(0, "Enviado: " + who);
        if (m_isOfMarked) CLIENTE_MARCARouDESMARCAR(code, "E");
    }

    void sendAll() {
        REGISTRA("BTNENVIAR");
        mail.KISENVIA_COPIAparaPROPRIA_EMPRESA = CHKENVIAparaEMPRESA.isChecked();
        showTab(0);
        TznBARRA bar;
        bar.INICIALIZA(m_counts.recipients, "Aguarde. Enviando os E-mails...");
        for (bool found = recipients.first(); found; found = recipients.next()) {
            bar.SO_CONTA();
            sendToRecipient();
        }
        bar.ENCERRA();
        LBLSTATUS.setText(QString("Total de E-mails enviados: %1").arg(m_counts.sent));
        accept();
    }

    void printTotals() {
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
        printCounts(oPRINT,
                    {{2, "Total de Clientes Pesquisados...........: ", m_counts.read},
                     {1, "Total de Clientes Não Considerados......: ", m_counts.read - m_counts.recipients},
                     {1, "   - Clientes Não selecionados..........: ", m_counts.notSelected},
                     {1, "   - Clientes SEM E-mail................: ", m_counts.withoutAddress},
                     {1, "   - Clientes Excluídos.................: ", m_counts.removed},
                     {1, "   - Clientes com E-mail em Duplicidade.: ", m_counts.repeated},
                     {1, "Total de Clientes Considerados..........: ", m_counts.recipients},
                     {2, "Total de E-Mails enviados...............: ", m_counts.sent},
                     {1, "Total de E-Mails com Erro...............: ", m_counts.failed}});
    }

    TznPRINT& oPRINT;
    TiniTRATA oiniEMPRESA{iniCONFIG_EMPRESA};
    TsmtpENVIAEMAIL mail{origemSERVIDORdaPROPRIA_EMPRESA};
    TauxTABELA oARQREGCLI;
    Table& recipients = oARQREGCLI.oARQAUX;
    // As they were when the list was generated.
    QStringList m_text;
    bool m_isOfMarked = false;
    struct Counts {
        int read, notSelected, withoutAddress, removed, repeated, recipients, sent, failed;
    } m_counts{};

    CONTROL(LineEdit, TXTCODIGOTXT, 10);
    CONTROL(QLabel, LBLDESCRTXT);
    CONTROL(LineEdit, TXTTITULOdosEMAILS, 50);
    CONTROL(LineEdit, TXTARQANEXO);
    CONTROL(Button, BTNOPENLER, "Procurar...", "document-open");
    CONTROL(RadioGroup, RADQUAL_EMAIL, "", {"do Contato", "Fiscal e Cobrança"}, RadioGroup::Across);
    CONTROL(RadioGroup, RADSELECAOdosMARCADOS, "", {"Normal", "Marcados", "Reemissão"}, RadioGroup::Across);
    CONTROL(Button, BTNMARCARoCLIENTE, "Marcar / Desmarcar clientes");
    CONTROL(TableGrid, DBGEMAILS, 9);
    CONTROL(QLabel, IMGSTATUSATUALdaINTERNET);
    CONTROL(QLabel, LBLTOTALdeEMAILS);
    CONTROL(QLabel, LBLSTATUS, "Aguardando envio....");
    CONTROL(LineEdit, TXTCODIGOCLIINI, 10);
    CONTROL(LineEdit, TXTCODIGOCLIFIN, 10);
    CONTROL(LineEdit, TXTCODVENCLIINI, 11);
    CONTROL(LineEdit, TXTCODVENCLIFIN, 11);
    CONTROL(RadioGroup, RADSITUATICLI, "Situação do Cliente", {"Ativo", "Inativo", "Independe"});
    CONTROL(RadioGroup, RADSEXOCLI, "Sexo do Cliente", {"Masculino", "Feminino", "Independe"});
    CONTROL(QCheckBox, CHKLISTAosCLIENTES, "Lista clientes para os quais foram enviados e-mails ?");
    CONTROL(QCheckBox, CHKPREPARAoRODAPE, "Prepara o Rodapé padrão do Sistema ?");
    CONTROL(QCheckBox, CHKENVIAparaEMPRESA, "Envia uma cópia da mensagem para a própria empresa ?");
    CONTROL(QCheckBox, CHKELIMINA_DUPLICIDADE,
            "Elimina Duplicidade de endereços repetidos ? (gera um único e-mail)");
    CONTROL(QLabel, LBLVISUALIZAR_EMAIL);
    CONTROL(MemoEdit, MEMVISUALIZAR_EMAIL, 16);
    CONTROL(Button, BTNGERARosEMAILS, "&Gerar os E-mails", "view-refresh");
    CONTROL(Button, BTNENVIAR, "&Enviar", "mail-sent");
};

}  // namespace

void ZUNOPtxt_GERACAOdeEMAIL() {
    REGISTRA("=1=>ZUNOPtxt_GERACAOdeEMAIL");
    const OpenTables tables(
        Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS, &ZUNOPTXT.table, &customers});
    if (!tables) return;
    TznPRINT print;
    print.run({.title = "GERAÇÃO DE E-MAILS PARA CLIENTES",
               .width = 100,
               .explanation = {"   Esta opção irá gerar e-mails para clientes cujo e-mail deverá",
                               "já ter sido previamente informado no Cadastro de Clientes.",
                               "   Opcionamente poderá ser solicitado para utilizar o e-mail de",
                               "contato ou o e-mail fiscal e de cobrança."}},
              [&] {
                  print.TITESQ_HORA();
                  return TFRMZUNOPtxtGERACAOdeEMAIL(print).run();
              });
}
