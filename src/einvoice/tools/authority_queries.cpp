// Questions to the authority whose answers are only shown.
#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/tools/tools.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "nfe_model/xml_store.h"
#include "nfe_model/xml_text.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"
#include "platform/files/gzip.h"

using TznxmlTRATA::EXTRACAOdeTAGdoXML;

static QString accreditation(const QString& code) {
    static const QMap<QString, QString> texts = {
        {"0", "Não credenciado para emissão da NFe"},
        {"1", "Credenciado para emissão da NFe"},
        {"2", "Credenciado com obrigatoriedade para todas operações"},
        {"3", "Credenciado com obrigatoriedade parcial"}};
    return texts.value(code, "a SEFAZ não fornece a informação");
}

static QStringList taxpayerLines(const QString& taxpayer) {
    const auto value = [&](const char* tag) {
        return DesfazFiltroTextoXML(EXTRACAOdeTAGdoXML(taxpayer, tag));
    };
    const auto day = [&](const char* tag) {
        return TznOBRVCL::DtoBRANCO(QDate::fromString(value(tag).left(10), Qt::ISODate));
    };
    QStringList lines = {
        "Razão Social..............: " + value("xNome"),
        "Nome de Fantasia..........: " + value("xFant"),
        "CNPJ cadastrado...........: " + TzncnpjieTRATA::CGC_EDITA(value("CNPJ")).trimmed() + " - I.E.: " +
            TzncnpjieTRATA::IE_EDITA(value("IE"), znGERAL.vtSIGLAdaUFdaEMPRESA, deftamTAMANHO_VARIAVEL) +
            " - U.F.: " + value("UF"),
        "Nome do Logradouro........: " + value("xLgr"),
        "No./Complemento/Bairro....: " + value("nro") + " / " + value("xCpl") + " / " + value("xBairro"),
        "Municipio/Cep.............: " + value("cMun") + " - " + value("xMun") + " / " + value("CEP"),
        "Regime de Apuração........: " + value("xRegApur"),
        "CNAE principal............: " + value("CNAE"),
        "Início da atividade.......: " + day("dIniAtiv"),
        "Última alteração cadastral: " + day("dUltSit")};
    if (!value("dBaixa").isEmpty()) lines << "Data da Baixa.............: " + day("dBaixa");
    return lines << QString("Situação do Contribuinte..: ") +
                        (value("cSit") == "0" ? "Não Habilitado <==  Atenção." : "Habilitado - Ok")
                 << "Indicador Credenciamento..: " + accreditation(value("indCredNFe"));
}

static void INT_LISTA_CONTRIBUINTE_CONSULTADO(TznPRINT& report, const QString& cnpj, const QString& answer) {
    REGISTRA("INT_LISTA_CONTRIBUINTE_CONSULTADO");
    report.TITESQ_INICIALIZA("CNPJ consultado: " + TzncnpjieTRATA::CGC_EDITA(cnpj).trimmed());
    report.TITESQ_HORA();
    const QString status = statusOf(answer);
    if (status.isEmpty())
        return report.TEXTO_CENTRALIZADO_SUBLINHADO(
            2, "Nenhuma informação do Contribuinte está disponível para apresentação.");
    report.LINHA(1).COLUNA(2, "SEFAZ de atendimento: " + EXTRACAOdeTAGdoXML(answer, "UF"));
    report.TEXTO_COM_CRLF(
        1, report.COLESQ + 2,
        "Status da resposta..: " + status + " - Motivo: " + EXTRACAOdeTAGdoXML(answer, "xMotivo"));
    if (!STATUSestaNaLISTA(status, "111, 112")) return;
    report.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Informações do Contribuinte");
    for (const QString& line : taxpayerLines(EXTRACAOdeTAGdoXML(answer, "infCad")))
        report.TEXTO_COM_CRLF(1, report.COLESQ + 2, line);
}

void CONSULTA_CONTRIBUINTES() {
    REGISTRA("=1=>CONSULTA_CONTRIBUINTES");
    whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) {
        TznPRINT report;
        const Printout printout{
            .title = "CONSULTA DE CONTRIBUINTES DO ICMS",
            .width = 100,
            .explanation = {"   Esta função irá possibilitar a consulta ao Cadastro de",
                            "Contribuintes do ICMS disponibilizado pela SEFAZ do seu Estado",
                            "permitindo com isso o acesso aos dados que eventualmente poderão",
                            "denegar ou não uma nota fiscal.",
                            "   Para CNPJ Não contribuinte de ICMS como empresa somente de",
                            "Serviço essa consulta não está disponível."}};
        report.run(printout, [&] {
            TgetGERAL dialog;
            dialog.KCABECdaJANELA = "Consulta Cadastro de Contribuintes do ICMS";
            dialog.KCABEClimiteINI = "Informe o CNPJ";
            dialog.KTAMANHOdoCAMPO = 18;  // with its marks, as it is pasted
            while (dialog.GET_GERAL(getTIPO_CARACTER)) {
                QString cnpj = dialog.vtLIMINISTR;
                cnpj.removeIf([](QChar sign) { return !sign.isLetterOrNumber(); });
                if (cnpj.isEmpty()) continue;
                INT_LISTA_CONTRIBUINTE_CONSULTADO(report, cnpj,
                                                  invoices.oznNFEMeNFES.NFeM_4_7_CONSULTA_CADASTRO(cnpj));
                report.ENCERRA_FOLHA(9999);
            }
            return report.ISJAfezCABECALHO;
        });
    });
}

static bool IDENTIFICA_NUMEROdoRECIBO(TmanFATURPED& order) {
    REGISTRA("IDENTIFICA_NUMEROdoRECIBO");
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Consulta Recibo de Envio de Lote";
    dialog.KCABEClimiteINI = "Informe o Número do Pedido";
    dialog.KTAMANHOdoCAMPO = 7;
    const auto objection = [&]() -> QString {
        const QString number = QString::number(dialog.vtLIMINIINT);
        if (!loadOrder(order, dialog.vtLIMINIINT))
            return "NÚMERO DO PEDIDO INFORMADO NÃO LOCALIZADO NO CADASTRO DE PEDIDOS.\r\nNo. Pedido solicitado: " +
                   number;
        if (order.campRECNFEPED.isEmpty())
            return "PEDIDO INFORMADO AINDA NÃO TEM O NÚMERO DO RECIBO DE ENVIO DO LOTE.\r\nNo. solicitado: " +
                   number;
        return order.campRECNFEPED.size() == 15
                   ? QString()
                   : "No. DO RECIBO DEVE TER EXATAMENTE 15 DÍGITOS.\r\nNo. solicitado: " + number;
    };
    while (dialog.GET_GERAL(getTIPO_INTEIRO))
        if (APRESENTA_KMENS(objection())) return true;
    return false;
}

// A batch that was processed at once, or whose answer was lost, has no receipt that the authority knows: what
// it said then, or says now about the key, is the answer.
static QString answerAbout(TznNFEMeNFES& services, const StoredOrder& order) {
    const QString file =
        TznxmlTRATA::ARQUIVOS_GRAVADOS(order.campDATCONTPED, "loteMat-pro", order.campRECNFEPED).value(0);
    const QString stored = TznxmlTRATA::LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
    if (!stored.isEmpty() && !stored.contains("<nRec>")) return stored;
    if (order.campRECNFEPED == order.campPROTNFEPED)
        return services.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(order.campNUMNFPED, order.campIDENFEPED,
                                                              znGERAL.vtSIGLAdaUFdaEMPRESA);
    return services.NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE(order.campRECNFEPED, order.campNUMEROPED,
                                                         order.campIDENFEPED);
}

void CONSULTA_RECIBO_GERAL() {
    REGISTRA("=1=>CONSULTA_RECIBO_GERAL");
    const OpenTables tables(EMISSAOnfePRODUTOS_ARQUIVOS());
    if (!tables) return;
    whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) {
        for (TmanFATURPED order; IDENTIFICA_NUMEROdoRECIBO(order);)
            if (const QString answer = answerAbout(invoices.oznNFEMeNFES, order); !answer.isEmpty())
                TznOBRVCL::MENSAGEM(QString(answer).replace("><", "> <"), somFINALIZA, "XML");
    });
}

// One element in each line, and the documents inside unpacked.
static QString readable(QString answer) {
    const QString endTag = "</docZip>";
    for (qsizetype end = answer.indexOf(endTag); end >= 0; end = answer.indexOf(endTag, end + 1)) {
        const qsizetype start = answer.lastIndexOf('>', end) + 1;
        const QByteArray packed = QByteArray::fromBase64(answer.mid(start, end - start).toLatin1());
        const QString document = QString::fromUtf8(files::gunzip(packed));
        answer.replace(start, end - start, document);
        end = start + document.size();
    }
    return answer.replace("><", ">\r\n<");
}

void CONSULTAnfeDESTINADAS() {
    REGISTRA("=1=>CONSULTAnfeDESTINADAS");
    whenPrepared(tpnfDEMERCADORIA, [](TznTRATANFeM& invoices) {
        const QString cnpj = DMARQUIVOS.TBEMPREINS.text("CGCINS");
        TznPRINT report;
        const Printout printout{
            .title = "DOCUMENTOS FISCAIS EMITIDOS PARA O DESTINATÁRIO",
            .width = 100,
            .explanation = {"   Esta função irá possibilitar a consulta de todos os documentos",
                            "fiscais que foram emitidos para o destinátario usuário do sistema.",
                            "CNPJ do destinatário: " + cnpj}};
        report.run(printout, [&] {
            report.TITESQ_INICIALIZA("CNPJ do destinatário: " + TzncnpjieTRATA::CGC_EDITA(cnpj).trimmed());
            report.TITESQ_HORA();
            report.TEXTO_CENTRALIZADO_SUBLINHADO(1, "Informações do Contribuinte");
            bool isComplete = false;
            for (QString last(15, '0'); !isComplete;) {
                const QString answer = invoices.oznNFEMeNFES.NFeM_CONSULTA_NFeM_DESTINADAS(cnpj, last);
                report.TEXTO_COM_CRLF(1, report.COLESQ, readable(answer));
                const QString reached = EXTRACAOdeTAGdoXML(answer, "ultNSU");
                isComplete = reached <= last || reached >= EXTRACAOdeTAGdoXML(answer, "maxNSU");
                last = reached;
            }
            return true;
        });
    });
}
