#include <QMap>

#include "documents/nfe/issued_notes.h"
#include "documents/services/service_issue.h"
#include "documents/services/service_sheets.h"
#include "einvoice/rps_files/remittance_layouts.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/net/ftp_client.h"
#include "framework/net/outgoing_mail.h"
#include "framework/reports/count_lines.h"
#include "framework/reports/report.h"
#include "framework/state/documents_to_mail.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/tables/table_groups.h"
#include "orders/integration/receivable_plan.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/usual_ranges.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/customers.h"
#include "platform/files/station_lock.h"
#include "utilities/mail/mailings.h"

namespace {

constexpr char kSection[] = "REMESSADEEMAIL", kUsualReference[] = "Boleto de Cobrança";

// Any piece of these will do as a file's prefix: GUIA, RECIBO.
const QString kMailedPrefixes = "BOLETOGUIAGPSGUIADARFRECIBOLOCACAORECIBOPROVISORIODANFSERECIBOSERVICO";
const QString kKnownPrefixes = kMailedPrefixes + "CARTACOBRANCADECLARACAO";

struct DocumentKind {
    QStringList prefixes;
    QString sentence;
    QString subject = {};  // that of the first kind that has one; else the user's
    bool hasCommitment = false;
};

const DocumentKind kKinds[] = {
    {{"BOLETO"},
     "- Segue(m) em anexo o(s) boleto(s) de cobrança, conforme documento correspondente enviada a esta empresa.",
     {},
     true},
    {{"GUIAGPS", "GUIADARF"},
     "- Segue(m) em anexo a(s) Guia(s) de IRRF/GPS, conforme documento correspondente enviada a esta empresa."},
    {{"RECIBOPROVISORIO"},
     "- Segue em anexo o Recibo Provisório de Serviço emitido para esta empresa.",
     "Recibo Provisório Serviço",
     true},
    {{"DANFSE"},
     "- Segue em anexo a Nota Fiscal de Serviço Eletrônica emitido para esta empresa.",
     "Nota Fiscal de Serviço Eletrônica"},
    {{"RECIBOLOCACAO"},
     "- Segue em anexo o Recibo de Locação referente aos serviços prestados a esta empresa.",
     "Recibo de Locação"},
    {{"RECIBOSERVICO"},
     "- Segue em anexo o Recibo de Serviço referente aos serviços prestados a esta empresa.",
     "Recibo de Serviço"},
};

// A file, and what its name says.
struct DocumentFile {
    explicit DocumentFile(const QString& fileName) : name(fileName) {
        const QStringList parts = name.split("-_-");
        if (parts.size() > 1) prefix = parts[0];
        if (parts.size() < 3) return;
        customer = parts[1];
        number = name.section("-_-", 2).section('.', 0, -2);  // a typed reference may have a point
    }
    bool isOf(const DocumentKind& kind) const { return kind.prefixes.contains(prefix); }
    // The name of a file can't hold the slash of an instalment.
    QString reference() const { return QString(number).replace("--", "/"); }

    QString name, prefix, customer, number;
};

// What one customer gets.
struct Envelope {
    bool holds(const DocumentKind& kind) const {
        return std::ranges::any_of(files, [&](const DocumentFile& file) { return file.isOf(kind); });
    }
    QString subject(const QString& usual) const {
        for (const DocumentKind& kind : kKinds)
            if (!kind.subject.isEmpty() && holds(kind)) return kind.subject;
        return usual;
    }

    QList<DocumentFile> files;
    QMap<int, QString> serviceNotes;  // their verification codes, by number
};

FoundTitle titleOf(const DocumentFile& file) {
    FoundTitle title = findTitle(file.customer, file.reference());
    return title && isOfThisCompany(*title.record) ? std::move(title) : FoundTitle();
}

// A slip or a paper about this order. Receipts and RPSs are numbered apart.
bool isAbout(const TmanFATURPED& order, const DocumentFile& file) {
    const auto& titles = order.KTBFATURA;
    return std::ranges::find(titles, file.reference(), &TKTBFATURA::PAR_REFEPAR) != titles.end() ||
           std::ranges::any_of(std::array{documentOf(order), ServiceDocument::Nfse},
                               [&](ServiceDocument kind) {
                                   return pdfNameOf(order, kind).compare(file.name, Qt::CaseInsensitive) == 0;
                               });
}

bool hasOrder(const QString& customer, const auto& isWanted) {
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const auto record = cursorByCustomer(table);
        for (bool found = record->seek({customer}); found && record->text("CODCLIPED") == customer;
             found = record->next())
            if (isWanted(*record, table)) return true;
    }
    return false;
}

bool isOfCancelledNote(const DocumentFile& file) {
    return hasOrder(file.customer, [&](const Cursor& record, TcadARQUIVO table) {
        TmanFATURPED order;
        return isCancelledOrder(record) && loadOrder(order, record.integer("NUMEROPED"), table) &&
               isAbout(order, file);
    });
}

// Its number was typed wrongly, and has been put right since.
bool isOfMistypedNote(const DocumentFile& file) {
    return file.prefix == "DANFSE" && !hasOrder(file.customer, [&](const Cursor& record, TcadARQUIVO) {
               return QStringList{QString::number(record.integer("NUMNFEPED")), record.text("PROTNFEPED")}
                   .contains(file.reference());
           });
}

// What has taken a cancelled note's place may have its titles, but no RPS before its issue, and no slip
// before that is issued, either.
bool isOfNewNote(const DocumentFile& file, const FoundTitle& title) {
    if (!title) return false;
    if (file.prefix == "BOLETO") return title.record->text("EMIBLOQCOM") == "J";
    return file.prefix != "RECIBOPROVISORIO" || title.record->text("NUMNOTACOM").toInt() != 0;
}

// What its customer would pay in vain, or twice.
QString objectionToMailing(const DocumentFile& file) {
    const FoundTitle title = titleOf(file);
    if (title && file.prefix == "BOLETO" && title.isSettled())
        return "COMPROMISSO JÁ LIQUIDADO. NÃO ENVIADO.";
    if (isOfMistypedNote(file)) return "O CLIENTE NÃO TEM NOTA COM ESTE NÚMERO NESTA EMPRESA. NÃO ENVIADO.";
    return !isOfNewNote(file, title) && isOfCancelledNote(file)
               ? "NOTA FISCAL OU RECIBO JÁ CANCELADO. NÃO ENVIADO."
               : "";
}

class TFRMZNREMETEEMAIL : public Report {
  public:
    TFRMZNREMETEEMAIL()
        : Report({.routine = "REMETE_EMAILS",
                  .title = "REMESSA DE DOCUMENTOS POR E-MAILS",
                  .caption = "Parâmetros para Envio de E-mails",
                  .width = 100,
                  .explanation = {"   Esta função irá providenciar o envio de documentos",
                                  "anteriormente, já emitidos, em formato PDF, para seus respectivos",
                                  "clientes considerando o e-mail de cobrança cadastrado para os",
                                  "mesmos. Na ausência deste, usará o e-mail principal do contato.",
                                  "   Os documentos que forem enviados corretamente, permanecerão na",
                                  "pasta informada porém com sua extensão trocada para: .PDFJaEnviado"},
                  .headings = {" Tipo do      Código     Número do",
                               "Documento     Cliente    Documento       Ocorrência",
                               "------------- -------    ---------       ----------"},
                  .tables = FATURPED_ARQUIVOS() + Tables{&DMARQUIVOS.TBARQINS, &DMARQUIVOS.TBEMPREINS,
                                                         &CONTACLI.table, &CONTACOM.table, &CONTAHCO.table,
                                                         &CONTASUS.table, &DMCONTAS.TBCONTAEND,
                                                         &DMFATURA.TBFATURPAR}}) {
        TXTNOMEDIR.setText(prDIR_REMESSA());
        TXTNOMEDIR.setEnabled(false);
        TXTREFEdoEMAIL.setText(kUsualReference);
        remembered(TXTNOMEDIR, kSection, "DIRBOLETOS", iniCONFIG_EMPRESA);
        remembered(TXTREFEdoEMAIL, kSection, "REFEdoEMAIL", iniCONFIG_EMPRESA);
        remembered(CHKENVIAPDFparaSITE, kSection, "ENVIAPDFSITE", iniCONFIG_EMPRESA);
        remembered(CHKGERAlinkNF, kSection, "GERALINKNF", iniCONFIG_EMPRESA);
        CHKENVIAPDFparaSITE.setToolTip(" Deverá parametrizar o Servidor FTP na Instalação da Empresa ");
        CHKGERAlinkNF.setToolTip("Gera o link para acesso a nota fiscal na PMSP");
        connect(&BTNOPENDIR, &QPushButton::clicked, this, [this] {
            const QString folder = DIALOGO_ESCOLHER_DIRETORIO(
                TXTNOMEDIR.text(), "Selecione o diretório onde estão os documentos.");
            if (!folder.isEmpty()) TXTNOMEDIR.setText(folder);
        });
    }

  private:
    void layOutRest(Panel page) override {
        TXTNOMEDIR.setMinimumWidth(TXTREFEdoEMAIL.sizeHint().width());
        page.group("Informe o Diretório a ser remetido").row(TXTNOMEDIR, BTNOPENDIR);
        page.group("Informe a Referência do E-mail (Somente para boletos e guias)").row(TXTREFEdoEMAIL);
    }

    bool checkSelection() override {
        if (!VALIDA_NOMEdoDIRETORIO(TXTNOMEDIR.text(), dirDIRETORIO_COMPLETO, tpinfOBRIGATORIO))
            return refuse(BTNOPENDIR, "Diretório a ser remetido: " + KMENS_GERAL);
        if (TXTREFEdoEMAIL.text().trimmed().isEmpty()) TXTREFEdoEMAIL.setText(kUsualReference);
        return (!CHKENVIAPDFparaSITE.isChecked() ||
                oftpCLIENTE.IDENTIFICA_SERVIDOR_FTPdaEMPRESA(origemSERVIDORdaPROPRIA_EMPRESA)) &&
               takeFolder();
    }

    // Two stations would send the same documents.
    bool takeFolder() {
        if (m_sending.emplace(TXTNOMEDIR.text() + "\\REMESSA.LCK").isHeld()) return true;
        return refuse(
            BTNOPENDIR,
            "OUTRA ESTAÇÃO ESTÁ ENVIANDO OS DOCUMENTOS DESTE DIRETÓRIO, OU ELE NÃO ACEITA GRAVAÇÃO.\r\n"
            "Diretório: " +
                TXTNOMEDIR.text());
    }

    void list() override {
        oPRINT.KTITULO_PRINCIPAL += " - Boletos, Guias, Recibos";
        oPRINT.TITESQ_HORA();
        showSelection(customers);
        const QStringList names = SIS_ADIR("PDF", TXTNOMEDIR.text(), ordCLASSIFICA);
        TznBARRA bar;
        bar.INICIALIZA(int(names.size()), "Aguarde. Efetuando a Consistência dos documentos...");
        for (const QString& name : names) {
            bar.SO_CONTA();
            DocumentFile file(name);
            // The slash of a customer's code is written as that of an instalment.
            if (!CONTACLI.seek({file.customer})) file.customer.replace("--", "/");
            if (isMailable(file)) take(file);
        }
        bar.ENCERRA();
        bar.INICIALIZA(int(m_envelopes.size()), "Aguarde. Efetuando a Remessa dos documentos...");
        for (const Envelope& envelope : std::as_const(m_envelopes)) {
            bar.SO_CONTA();
            ENVIA_EMAIL_SELECIONADO(envelope);
        }
        bar.ENCERRA();
        m_sending.reset();  // others need not wait for the listing to be read
        printTotals(int(names.size()));
    }

    void remark(const DocumentFile& file, const QString& text) {
        oPRINT.LINHA(1).COLUNA(0, file.prefix, 13).COLUNA(1, file.customer, 10).COLUNA(1, file.number, 15);
        oPRINT.TEXTO_COM_CRLF(0, oPRINT.COLATU + 1, text);
    }
    void printLine(const QString& text) { oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ, text); }

    // --- Sorting the files into envelopes ---

    bool isMailable(const DocumentFile& file) {
        const auto skip = [&](int& count, const QString& reason) {
            ++count;
            remark(file, reason);
            return false;
        };
        const QString named = file.name + " - ";
        if (file.prefix.isEmpty() || !kKnownPrefixes.contains(file.prefix)) {
            ++m_counts.unknownKind;
            printLine(named + "TIPO DE DOCUMENTO NA PASTA NÃO IDENTIFICADO.");
            return false;
        }
        if (!kMailedPrefixes.contains(file.prefix))
            return skip(
                m_counts.otherKind,
                named +
                    "DOCUMENTO NA PASTA NÃO É BOLETO, GUIAS, RECIBO DE LOCAÇÃO, RECIBO DE SERVIÇO, RECIBO DE RPS OU NOTA FISCAL DE SERVIÇO ELETRÔNICO. NÃO CONSIDERADO.");
        if (file.customer.isEmpty())
            return skip(m_counts.withoutCustomer, "NOME DO ARQUIVO SEM O CÓDIGO DO CLIENTE: " + file.name);
        if (!CONTACLI.seek({file.customer}) || CONTACLI.table.text("CODIGOCLI") != file.customer)
            return skip(m_counts.unknownCustomer,
                        named + "CÓDIGO DO CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES.");
        if (!customers.contains(file.customer))
            return skip(m_counts.notSelected, named + "CÓDIGO DO CLIENTE NÃO SELECIONADO PELO USUÁRIO.");
        if (IDENTIFICA_EMAILS_FISCAISdoCLIENTE().vtPRIMEIRO_EMAIL_FISCALdoCLIENTE.trimmed().isEmpty())
            return skip(m_counts.withoutAddress,
                        named + "CLIENTE SEM E-MAIL INFORMADO NO CADASTRO DE CLIENTES.");
        if (file.number.isEmpty())
            return skip(m_counts.withoutNumber, named + "NOME DO ARQUIVO SEM O NÚMERO DO DOCUMENTO");
        const QString objection = objectionToMailing(file);
        return objection.isEmpty() || skip(m_counts.outdated, named + objection);
    }

    void take(const DocumentFile& file) {
        ++m_counts.taken;
        if (!m_placeOfCustomer.contains(file.customer)) {
            m_placeOfCustomer[file.customer] = m_envelopes.size();
            m_envelopes.emplaceBack();
        }
        Envelope& envelope = m_envelopes[m_placeOfCustomer[file.customer]];
        envelope.files << file;
        for (const DocumentKind& kind : kKinds)
            if (kind.hasCommitment && file.isOf(kind)) findServiceNote(file, envelope);
    }

    // Nothing when no order has this RPS with this note. By the last instalments it may be in the history.
    static std::optional<QString> verificationCode(int rps, int note) {
        for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
            const auto order = cursorByNote(table);
            order->setFilter(QString("NUMNFPED = %1 AND NUMNFEPED = %2").arg(rps).arg(note));
            if (order->last()) return order->text("CODVERNFEP");
        }
        return {};
    }

    void findServiceNote(const DocumentFile& file, Envelope& envelope) {
        const FoundTitle title = titleOf(file);
        if (!title)
            return remark(file, "RECEBIMENTO NÃO LOCALIZADO NO CADASTRO DE COMPROMISSO - considerado");
        if (ABREFLAG(*title.record, flg09INDNFeSCOM) != "S") return;
        const int rps = title.record->text("NUMNOTACOM").toInt(), note = title.record->integer("NUMNFECOM");
        const QString where = QString(" NO CADASTRO DE PEDIDOS DE VENDAS - RPS: %1 - NFeS: %2 - considerado")
                                  .arg(rps)
                                  .arg(note);
        const std::optional<QString> code = verificationCode(rps, note);
        if (!code) return remark(file, "NOTA FISCAL NÃO LOCALIZADA" + where);
        if (envelope.serviceNotes.contains(note)) return;
        envelope.serviceNotes[note] = *code;
        if (envelope.serviceNotes[note].isEmpty())
            remark(file, "NOTA FISCAL SEM O RETORNO DA PREFEITURA" + where);
    }

    // --- Sending ---

    QString pathOf(const DocumentFile& file) const { return TXTNOMEDIR.text() + "\\" + file.name; }

    // The service notes and the links; the customer's own phrase shows him that these come from us.
    QStringList linksOf(const Envelope& envelope) const {
        QStringList lines;
        bool hasLinks = CHKENVIAPDFparaSITE.isChecked();
        // The address is São Paulo's: it knows no other city's notes.
        const bool linksNotes = CHKGERAlinkNF.isChecked() && znGERAL.vtCODIGOdoIBGEdaEMPRESA == kSaoPaulo;
        for (const auto& [number, code] : envelope.serviceNotes.asKeyValueRange()) {
            if (number == 0) continue;
            lines << "" << QString("Documento Fiscal No.: %1").arg(number);
            if (code.isEmpty() || !linksNotes) continue;
            lines << ENDERECOdaNFeSnaPREFEITURA(number, code);
            hasLinks = true;
        }
        if (CHKENVIAPDFparaSITE.isChecked())
            for (const DocumentFile& file : envelope.files)
                lines << oftpCLIENTE.vtHOMEPGFTP + "/" + file.name;
        if (!hasLinks) return lines;
        const QString phrase = LE_TEXTO_CONTAEND(envelope.files.last().customer, textoFRASE)[0];
        return lines +
               QStringList{
                   "",
                   "Para visualizar os documentos citados, clique no link ou copie o link e cole em seu navegador.",
                   "",
                   "Para segurança dos links informados, segue abaixo a frase de segurança definida pela empresa:",
                   phrase.isEmpty()
                       ? "Sua Empresa ainda não definiu uma frase de segurança. Para faze-lo entre em contato conosco."
                       : phrase};
    }

    // Why it has failed; empty when it is sent.
    QString send(const Envelope& envelope) {
        const QString customer = envelope.files.last().customer;
        const EMAILS_FISCAIS addresses = IDENTIFICA_EMAILS_FISCAISdoCLIENTE(customer);
        mail.KEMAILdoDESTINATARIO = addresses.vtPRIMEIRO_EMAIL_FISCALdoCLIENTE;
        // He had one when his files were sorted, but a long run gives other stations time.
        if (mail.KEMAILdoDESTINATARIO.isEmpty())
            return "CLIENTE SEM E-MAIL INFORMADO NO CADASTRO DE CLIENTES.";
        mail.KEMAIL_1a_COPIA_COM = addresses.vtSEGUNDO_EMAIL_FISCALdoCLIENTE;
        mail.KEMAIL_ASSUNTO = envelope.subject(TXTREFEdoEMAIL.text());
        mail.PREPARA_CABECALHOdaMENSAGEM();
        mail.oSTR_CORPOdaMENSAGEM +=
            QStringList{"Referência: " + mail.KEMAIL_ASSUNTO, "", "Prezados Senhores: ", ""};
        for (const DocumentKind& kind : kKinds)
            if (envelope.holds(kind)) mail.AADD_MENSAGEM(kind.sentence);
        mail.oSTR_CORPOdaMENSAGEM += linksOf(envelope);
        mail.PREPARA_RODAPEdaMENSAGEM();
        for (const DocumentFile& file : envelope.files) mail.AADD_ANEXO(pathOf(file));
        mail.REMESSAdoEMAIL(msgSEM_MENSAGEM, msgSEM_MENSAGEM);
        return mail.vtMENSAGEMdeERROdeENVIOdeEMAIL;
    }

    void ENVIA_EMAIL_SELECIONADO(const Envelope& envelope) {
        REGISTRA("ENVIA_EMAIL_SELECIONADO");
        const QString attachments = QString(" - Anexos: %1").arg(envelope.files.size());
        if (const QString failure = send(envelope); !failure.isEmpty()) {
            ++m_counts.failed;
            remark(envelope.files.last(), "ERRO NO ENVIO E-MAIL: " + mail.KEMAILdoDESTINATARIO + attachments);
            return printLine(failure);
        }
        ++m_counts.sent;
        for (const DocumentFile& file : envelope.files) {
            const QString path = pathOf(file);
            if (CHKENVIAPDFparaSITE.isChecked() && !oftpCLIENTE.PUT_UPLOADdoARQUIVO(path, msgSEM_MENSAGEM))
                printLine("Erro no envio do arquivo para o Site: " + file.name);
            if (!OBR_RENOMEIAARQ(path, path + "JaEnviado", renoCOM_ALTERACAOdoDESTINO))
                printLine("Enviado, mas não renomeado. Retire-o da pasta: " + file.name);
        }
        if (CHKLISTAosCONSIDERADOS.isChecked()) remark(envelope.files.last(), "E-mail Enviado" + attachments);
    }

    void printTotals(int files) {
        const auto answer = [](const QCheckBox& box) { return QString(box.isChecked() ? "Sim" : "Não"); };
        oPRINT.CABEC_TOTAISdoPROCESSAMENTO(5, ideempNAO_IDENTIFICA_EMPRESA);
        oPRINT.LINHA(2).COLUNA(
            0, "- Lista no relatório e-mails enviados ?...: " + answer(CHKLISTAosCONSIDERADOS));
        printLine("- Envia os arquivos PDFs para o site ?....: " + answer(CHKENVIAPDFparaSITE));
        printLine("- Gera o link para acesso da Nota Fiscal ?: " + answer(CHKGERAlinkNF));
        printLine("- Diretório utilizado para remessa........: " + TXTNOMEDIR.text());
        printLine("- Referência do E-mail (boletos e guias)..: " + TXTREFEdoEMAIL.text());
        printCounts(
            oPRINT,
            {{2, "- Documentos no Diretório....................: ", files},
             {2, "- Documentos Desprezados.....................: ", files - m_counts.taken + m_counts.failed},
             {1, "     - Tipo de documento Não identificado....: ", m_counts.unknownKind},
             {1, "     - Modelo do documento Não Considerado...: ", m_counts.otherKind},
             {1, "     - Nome do Arquivo sem No. do Documento..: ", m_counts.withoutNumber},
             {1, "     - Nome do Arquivo sem código do Cliente.: ", m_counts.withoutCustomer},
             {1, "     - Cliente inexistente no Cadastro.......: ", m_counts.unknownCustomer},
             {1, "     - Cliente Não selecionado...............: ", m_counts.notSelected},
             {1, "     - Clientes sem e-mail...................: ", m_counts.withoutAddress},
             {1, "     - Já cancelados ou liquidados...........: ", m_counts.outdated},
             {1, "     - Erro no envio do e-mail...............: ", m_counts.failed},
             {2, "- Documentos Considerados....................: ", m_counts.taken},
             {2, "- E-mails Enviados...........................: ", m_counts.sent}});
        if (const auto left = SIS_ADIR("PDF", KDIR_REMESSA_COMUM, ordCLASSIFICA).size();
            left > 0 && TXTNOMEDIR.text().compare(KDIR_REMESSA_COMUM, Qt::CaseInsensitive) != 0)
            printLine(QString("- Documentos em %1, que podem ser de outra empresa: %2. Não enviados.")
                          .arg(KDIR_REMESSA_COMUM)
                          .arg(left));
    }

    TextRange& customers = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);
    QCheckBox& CHKLISTAosCONSIDERADOS =
        option("CHKLISTAosCONSIDERADOS", "Lista no relatório de ocorrência os E-mais enviados ?", true);
    QCheckBox& CHKENVIAPDFparaSITE =
        option("CHKENVIAPDFparaSITE", "Envia os arquivos PDFs dos documentos  para o site da empresa ?");
    QCheckBox& CHKGERAlinkNF =
        option("CHKGERAlinkNF", "Gera o link para acesso da Nota Fiscal na Prefeitura ?", true);
    CONTROL(LineEdit, TXTNOMEDIR);
    CONTROL(Button, BTNOPENDIR, "Procurar...", "document-open");
    CONTROL(LineEdit, TXTREFEdoEMAIL, 40);

    TsmtpENVIAEMAIL mail{origemSERVIDORdaPROPRIA_EMPRESA};
    TftpCLIENTE oftpCLIENTE;
    std::optional<StationLock> m_sending;
    QList<Envelope> m_envelopes;
    QHash<QString, qsizetype> m_placeOfCustomer;
    struct {
        int unknownKind, otherKind, withoutCustomer, unknownCustomer, notSelected, withoutAddress,
            withoutNumber, outdated;
        int taken;         // files, as those above
        int sent, failed;  // e-mails
    } m_counts{};
};

}  // namespace

void REMETE_EMAILS() {
    TFRMZNREMETEEMAIL().run();
}
