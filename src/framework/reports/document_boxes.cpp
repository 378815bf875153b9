// Documents in characters with boxes and the company's logo, and the parts that many reports end with.

#include "framework/codes/code_tables.h"
#include "framework/codes/company_logo.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/text_report.h"
#include "framework/state/folders.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "platform/ui/dialogs.h"

using namespace TznADM;
using namespace TznOBRVCL;
using namespace TzncnpjieTRATA;

static constexpr int KABAIXOdoBOX = 255;
static constexpr int KMEIA_FOLHA = 34;  // first line of the lower half of a sheet

// Boxes and rules

void TznPRINT::CAIXABOX(int lines, int column, int lastColumn, int height) {
    LINATU = lines == KABAIXOdoBOX ? KULTIMA_LINHAdoBOX : LINATU + lines;
    page().cellBox(LINATU, column, LINATU + height, lastColumn);
    KULTIMA_LINHAdoBOX = LINATU + height;
}

void TznPRINT::TRACOBOX(int lines, int column, const QString& signs) {
    LINATU += lines;
    page().cellRules(LINATU, column, signs);
    COLATU = column + int(signs.size());
}

void TznPRINT::TRACOHORIZONTAL(int lines, int column, const QString& text, int lastColumn) {
    LINATU += lines;
    if (text.isEmpty()) {
        page().cellRule(LINATU, column, lastColumn);
    } else {
        const int length = int(text.size());
        const int middle = (lastColumn - length) / 2;
        page().cellRule(LINATU, column, middle);
        CHARSAY(middle + 2, text);
        page().cellRule(LINATU, middle + length + 2, lastColumn);
    }
    COLATU = lastColumn;
}

void TznPRINT::IMPIMAGEcomBMP(int lines, int column, double width, double height) {
    if (vtENDERECOdoLOGOdaEMPRESA == "Não Definido") NFe_IDENTIFICA_LOGOdaEMPRESA();
    page().cellPicture(LINATU + lines, column, vtLOGOdaEMPRESA, {width, height});
    KCOLUNAaposLOGO = COLESQ + 14;
}

void TznPRINT::FAZ_CABECALHO_GRAFICO(bool twoPerSheet) {
    const bool fitsBelow = LINATU < KMEIA_FOLHA - 1 && KULTIMA_LINHAdoBOX < KMEIA_FOLHA;
    if (m_startsSheet || !twoPerSheet || !fitsBelow || !m_page) {
        beginPage();
        m_startsSheet = false;
    } else {
        LINATU = KMEIA_FOLHA;
        m_startsSheet = true;
    }

    const Table& company = DMARQUIVOS.TBEMPREINS;
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    if (!company.isOpen()) return;
    const auto toTheRight = [this](const QString& text) {
        TEXTO_ALINHADO_SEM_SUBLINHADO(0, text, ladoDIREITO);
    };
    CAIXABOX(0, COLESQ, QTDCOLUNAS, 6);
    IMPIMAGEcomBMP(1, COLESQ + 1, 21, 20);
    CHARsemCABEC(1, KCOLUNAaposLOGO, znGERAL.KRAZAOSOCIAL);
    toTheRight(KTITULOdaDATA.isEmpty() ? "Emissão: " + DTOC(znGERAL.DATADIA) : KTITULOdaDATA);
    const QString number = company.text("CGCINS");
    CHARsemCABEC(
        1, KCOLUNAaposLOGO,
        (number.size() == 11 ? "CPF: " : "CNPJ: ") + CGC_EDITA(number, saidaCOMPLETA, cnpjcpfSEM_PREFIXO));
    toTheRight("I.E.: " +
               IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"), deftamTAMANHO_VARIAVEL));
    TEXTO_CENTRALIZADO_SEM_SUBLINHADO(1, KTITULO_PRINCIPAL, CellStyle::Bold);
    TEXTO_CENTRALIZADO_SEM_SUBLINHADO(1, KSUBTITULOdoEMITENTE, CellStyle::Bold);
    CHARsemCABEC(1, KCOLUNAaposLOGO,
                 PREP_ENDERECO_EMPRESA(prependEMPRESA) + " - " + company.text("CIDADEINS") + " - " +
                     company.text("ESTADOINS"));
    toTheRight("Telefone: " + company.text("TELEMPINS"));
    ++LINATU;
}

void TznPRINT::EMITE_BLOCOdeDETALHES(int lastLine, int headingColumn) {
    LINATU += 2;
    KLIMITE_PAGINA_DETALHES = lastLine - LINATU - 4 < KTOTALLINHASaEMITIR ? m_pageLines : lastLine;
    const int height = KLIMITE_PAGINA_DETALHES - LINATU;
    if (KTOTALLINHASaEMITIR > 0) KTOTALLINHASaEMITIR -= height;
    CAIXABOX(0, COLESQ, QTDCOLUNAS, height);
    if (KTOTALdePAGINAS > 1) CHARSAY(COLESQ + 4, "Continuação da página anterior...");
    for (const QString& line : KTBCABEC) CHARsemCABEC(1, headingColumn, line, CellStyle::Bold);
    ++LINATU;
}

// The closing section

// The company's place in the table of municipalities, when a report has that open.
static QString ibgeCode(const Table& company) {
    Table& municipalities = DMCONTAS.TBCONTAMUN;
    if (!municipalities.isOpen()) return {};
    const Position position(municipalities);
    municipalities.setFilter({});
    municipalities.setTag("CONTAMUN");
    return municipalities.seek(company.text("CIDADEINS"), company.text("ESTADOINS"))
               ? municipalities.text("CODIBGEMUN")
               : QString();
}

static QStringList companyLines(const Table& company, bool withTaxes) {
    const QString ibge = ibgeCode(company);
    QStringList lines = {
        "- C.N.P.J.: " + CGC_EDITA(company.text("CGCINS"), saidaCOMPLETA, cnpjcpfSEM_PREFIXO) +
            " - I.E.: " + IE_EDITA(company.text("INSCRINS"), company.text("ESTADOINS"), deftamTAMANHO_FIXO) +
            " - C.C.M.: " + CCM_EDITA(company.text("CCMINS")),
        "- C.N.A.E.: " + company.text("ATIECONEMP") + (ibge.isEmpty() ? QString() : "   - I.B.G.E.: " + ibge),
        "- Usuário: " + znGERAL.CODIGOUSU +
            " - Código da empresa: " + znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO,
        "- " + PREP_ENDERECO_EMPRESA(prependEMPRESA) + " - " + company.text("CIDADEINS") + " - " +
            company.text("ESTADOINS") + " - " + company.text("CEPINS"),
        "- Diretório dos dados: " + znGERAL.KDIR_EMPRESAATUAL,
    };
    if (withTaxes)
        lines += {
            "- Empresa Contribuinte de ICMS ?...: " +
                ADM_TRTIPOEMPICM(trgerCODIGOtoTEXTO, znGERAL.TIPOEMPICM).toString(),
            "- Empresa Contribuinte de IPI ?....: " +
                ADM_TRTIPOEMPIPI(saiipiCODIGOZUNOtoTEXTO, znGERAL.TIPOEMPIPI).toString(),
            "- Empresa Prestadora de Serviços ?.: " +
                ADM_TRTIPOEMPSER(trgerCODIGOtoTEXTO, znGERAL.TIPOEMPSER).toString(),
            "- Empresa no Simples Nacional ?....: " +
                ADM_TRTIPOEMPSIM(simnacCODIGOZUNOtoTEXTO, znGERAL.TIPOEMPSIM).toString(),
            "- Periodicidade do IRPJ/CSLL.......: " +
                ADM_TRPERPRESUM(trperpreCODIGOZUNOtoTEXTO, company.text("PERPRESUM")).toString(),
        };
    return lines;
}

void TznPRINT::CABEC_TOTAISdoPROCESSAMENTO(int column, TideempNOSTOTAIS identification) {
    REGISTRA("CABEC_TOTAISdoPROCESSAMENTO");
    INCLINHAcomCABEC(1);
    const QString title =
        "Parâmetros utilizados e totais obtidos - Versão: " + znGERAL.KVERSAOemUSOdoEXECUTAVEL_7 + " - " +
        OBR_TRznSISTEMAS(trznsNUMERICOtoTEXTOCOMPLETO);
    // What passes the right edge goes a line down.
    const auto print = [this](int indent, const QString& text) {
        EMITE_TB_SEM_AJUSTE(1, COLESQ + indent,
                            STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(text, " - ", QTDCOLUNAS - indent));
    };
    print(0, title);
    if (identification != ideempNAO_IDENTIFICA_EMPRESA) {
        const OpenTables opened(DMARQUIVOS.TBEMPREINS);
        if (DMARQUIVOS.TBEMPREINS.isOpen()) {
            CHARcomCABEC(2, COLESQ, "Identificação da empresa: ");
            const bool isComplete = identification == ideempIDENTIFICA_EMPRESA_COMPLETA;
            for (const QString& line : companyLines(DMARQUIVOS.TBEMPREINS, isComplete)) print(3, line);
        }
    }
    COLAUX = COLESQ + column;
}

void TznPRINT::CONTACOM_AEXLISTA(const Table& commitments, const QString& message) {
    if (!ISJAfezCABECALHO) {
        ADDCAB("                               Valor do          Valor    Conta        Prevista");
        ADDCAB(
            "Código     Referência         Compromisso       da Baixa Corrente     Liquidação  Ocorrência");
        ADDCAB(
            "------     ----------         -----------       -------- --------     ----------  ----------");
        if (VERIFICAseTITESQestaVAZIO()) TITESQ_HORA();
    }
    LINHA(1)
        .COLUNA(0, commitments.text("CLIFORCOM"), 10)
        .COLUNA(1, commitments.text("REFECOM"), 15)
        .COLUNA(1, commitments.number("VALLIQCZ"), "@E 999,999,999.99")
        .COLUNA(1, commitments.number("CZLIQUI"), "@E 999,999,999.99")
        .COLUNA(1, commitments.text("CODCCCCOM"), 12)
        .COLUNA(1, commitments.date("PRELIQCOM"));
    TEXTO_COM_CRLF(0, COLATU + 1, message);
    KISTEMERROREGLIDO = true;
}

// Questions and tests

bool TznPRINT::IDENTIFICA_ORDEMdeEMISSAO() {
    REGISTRA("IDENTIFICA_ORDEMdeEMISSAO");
    saidaORDEMdeEMISSAO = dialogs::choose("Em que ordem o relatório será emitido ?",
                                          "Ordem de emissão do relatório", {"pelo &Código", "Al&fabética"});
    return saidaORDEMdeEMISSAO != -1;
}

void TznPRINT::IMP_PAGTESTE() {
    run({.title = "PÁGINA DE TESTE DA IMPRESSORA",
         .width = 130,
         .explanation = {"   Esta opção irá emitir uma página de teste para verificação do",
                         "tamanho definido para a Largura e Altura da página, para o sistema."},
         .header = opccabecSEM_CABECALHO},
        [this] {
            writeTestPage();
            return true;
        });
}

void TznPRINT::writeTestPage() {
    const PageLayout paper = layout();
    const QMap<int, QString> facts = {
        {28, {}},
        {29, QString(" - Colunas ( QTDCOLUNAS): %1 - (TAMANHOQTECOLUNAS): %2")
                 .arg(QTDCOLUNAS)
                 .arg(paper.columns)},
        {30, QString(" - Linhas (TAMANHOQTELINHAS): %1 - Limite da pagina (KLIMITEPAG): %2")
                 .arg(m_pageLines)
                 .arg(KLIMITEPAG)},
        {31, QString(" - Impressora (IMPRESSORA): ") + (paper.continuous ? "Epson" : "Grafico")},
        {32, QString(" - Linhas por polegada: %1").arg(paper.linesPerInch)},
        {33, QString(" - Fonte Padrão (FONTETAMANHOPADRAO): S%1CPP").arg(int(paper.pitch))},
        {34, QString(" - Orientacao: ") + (paper.landscape ? "Paisagem" : "Retrato")},
        {35, {}},
    };
    QString ruler;
    for (int column = 10; column <= QTDCOLUNAS; column += 10)
        ruler += QString::number(column).rightJustified(10, '.').replace(4, 1, '-');
    FAZ_CABECALHO_TEXTO();
    for (; LINATU <= KLIMITEPAG; ++LINATU) {
        const QString line = QString("Linha %1/%2").arg(LINATU, 2).arg(KLIMITEPAG, 2);
        CHARSAY(COLESQ, line + facts.value(LINATU, ruler.mid(line.size())));
    }
}
