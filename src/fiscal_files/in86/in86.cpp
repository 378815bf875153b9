#include "fiscal_files/in86/in86.h"

#include "company/company_record.h"
#include "fiscal_files/in86/groups.h"
#include "fiscal_files/in86/in86_form.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"

namespace {

const QStringList kExplanation = {"   Esta função, irá efetuar a gravação de um do arquivo que conterá",
                                  "informações cadastrados no sistema, arquivo este que deverá ser",
                                  "disponibilizado a fiscalização, quando solicitado. O intervalo a ser",
                                  "selecionado deverá ser informado a seguir.",
                                  "   Juntamente com a gravação do arquivo, ocorrerá a emissão de um",
                                  "relatório, chamado de Relatório de acompanhamento, que deverá ser",
                                  "enviado com o arquivo gerado nesta função.",
                                  "   Para cada arquivo selecionado para a gravação, em seguida, será",
                                  "gerado um arquivo correspondente na pasta onde está instalada a",
                                  "empresa, com seu respectivo relatório.",
                                  "A geração deste arquivo está em conformidade com a legislação:",
                                  "   - Instrução Normativa SRF No. 68 de 29/12/1995",
                                  "   - Instrução Normativa SRF No. 86 de 22/10/2001",
                                  "   - Ato Declaratório Executivo No. 15 de 23/10/2001",
                                  "   - Ato Declaratório Executivo No. 25 de 07/06/2010"};

QString figure(int count) {
    return numberInColumn(count, "@E 9999,999");
}

Tables tablesOfModule() {
    switch (znGERAL.KznSISTEMAATUAL) {
        case znFATURA:
            return FATURPED_ARQUIVOS() + Tables{&DMLIVROS.TBLIVROFIS};
        case znCONTAS:
            return {&DMCONTAS.TBCONTACOM, &DMCONTAS.TBCONTAHCO};
        case znCTGERAL:
            return {&DMCTGERAL.TBCONTBCEN, &DMCTGERAL.TBCONTBH00, &DMCTGERAL.TBCONTBPLA,
                    &DMCTGERAL.TBCONTBCSC};
        case znESTOQUE:
            return {&DMESTOQUE.TBESTOQmov};
        case znATIVO:
            return {&DMARQUIVOS.TBATIVOBAI, &DMARQUIVOS.TBATIVOBEM, &DMARQUIVOS.TBATIVOtgc};
        default:
            return {};
    }
}

class In86Writer {
  public:
    void AEXIN86_MESMOGRAVACAO();

  private:
    void print(int lines, const QString& text) { oPRINT.LINHA(lines).COLUNA(0, text); }
    void write(const In86Group& group, In86Run& run);
    void REL_ACOMPANHAMENTO(const In86Group& group, const In86File& file, const QString& path,
                            bool isWritten);
    void IMPRIME_TOTAISdoPROCESSAMENTO();

    TznPRINT oPRINT;
    In86Options m_options;
    QHash<QString, int> m_records;  // written, by the number of the group
};

void In86Writer::write(const In86Group& group, In86Run& run) {
    REGISTRA(QString("CRIACAOdoARQUIVO_AUXILIAR: ") + group.stem);
    In86File file(group.recordSize);
    group.write(run, file);
    if (run.isStopped) return;
    const QString path = GERA_NOMEARQSAIDA(
        {.folder = "IN86", .name = group.stem, .start = m_options.firstMonth, .end = m_options.lastMonth});
    const bool isWritten = file.GRAVA_ARQUIVO_EXTERNO(path, tipSEMFIMARQUIVO);
    m_records[group.number] = file.KTOTALdeREGISTROS_GRAVADOS();
    REL_ACOMPANHAMENTO(group, file, path, isWritten);
}

void In86Writer::REL_ACOMPANHAMENTO(const In86Group& group, const In86File& file, const QString& path,
                                    bool isWritten) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    constexpr double megabyte = 1024 * 1024;
    oPRINT.LINATU = 9999;  // a new page
    print(1, "Nome Empresarial...: " + znGERAL.KRAZAOSOCIAL);
    print(2, "Nome do Arquivo....: " + path);
    print(1, "Data da Geração....: " + TznOBRVCL::DTOC(znGERAL.DATADIA));
    print(1, "Conteúdo do Arquivo: " + group.number + " - " + group.title);
    print(1, "Quantidade de registros.........: " + figure(file.KTOTALdeREGISTROS_GRAVADOS()));
    print(1, "Tamanho do arquivo (Em MBytes)..: " +
                 (isWritten ? numberInColumn(double(files::fileSize(path)) / megabyte, "@E 9999.999")
                            : "ARQUIVO NÃO GRAVADO"));
    struct Signer {
        const char *role, *name, *cpf;
    };
    for (const auto& [role, name, cpf] :
         {Signer{"Contribuinte/responsável ou preposto:", "NOMETIT", "CPFRESPINS"},
          Signer{"Responsável técnico pela geração do arquivo:", "NOMECONTAD", "CPFCONTEMP"}}) {
        print(2, role);
        print(2, "NOME:ASSINATURA: " + company.text(name));
        print(1, "CPF....: " + company.text(cpf) + "  TELEFONE: " + company.text("TELEMPINS") +
                     "  FAX: " + company.text("FAXINS"));
        print(1, "E-MAIL: " + m_options.email);
    }
    print(3, "*****  Totais obtidos neste processamento  *****");
    oPRINT.LINHA(1);
    for (const QString& line : file.totals) print(1, line);
}

void In86Writer::IMPRIME_TOTAISdoPROCESSAMENTO() {
    int all = 0;
    QStringList lines;
    for (const In86Group& group : in86Groups()) {
        if (group.modules.contains(znCTGERAL))
            continue;  // accounting's have their totals in their own reports
        all += m_records.value(group.number);
        lines << "   - Total de Registros " + group.number +
                     "...........: " + figure(m_records.value(group.number));
    }
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(5, ideempIDENTIFICA_EMPRESA_COMPLETA);
    print(2, "Período selecionado...........: " + m_options.firstMonth + " a " + m_options.lastMonth);
    oPRINT.CHARcomCABEC(2, oPRINT.COLAUX, "Total Registros gravados................: " + figure(all));
    for (const QString& line : std::as_const(lines)) oPRINT.CHARcomCABEC(1, oPRINT.COLAUX, line);
}

void In86Writer::AEXIN86_MESMOGRAVACAO() {
    const Printout printout{.title = "GRAVAÇÃO DO ARQUIVO PARA INSTRUÇÃO NORMATIVA 86",
                            .width = 100,
                            .explanation = kExplanation};
    oPRINT.run(printout, [this] {
        if (!VALIDA_INSTALACAOdaEMPRESA() || !askIn86Options(m_options)) return false;
        oPRINT.TITESQ_INICIALIZA("CNPJ: " + TzncnpjieTRATA::CGC_EDITA(DMARQUIVOS.TBEMPREINS.text("CGCINS")));

        In86Run run{FiscalPeriod::ofMonths(m_options.firstMonth, m_options.lastMonth)};
        if (m_options.isChosen["4.3.5"] || m_options.isChosen["4.3.6"]) {
            if (znGERAL.KznSISTEMAATUAL == znFATURA)
                GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFATURAMENTO(run);
            else
                GRAVA_435_AUXILIAR_MESTREdasNOTASSERVICOSdoFISCAL(run);
        }
        for (const In86Group& group : in86Groups())
            if (m_options.isChosen[group.number] && !run.isStopped) write(group, run);
        if (!run.isStopped) IMPRIME_TOTAISdoPROCESSAMENTO();
        return oPRINT.KISjaABRIUoRELATORIO();  // tells of the files written before a stop
    });
}

}  // namespace

void AEXIN86_GRAVACAO() {
    REGISTRA("=1=>AEXIN86_GRAVACAO");
    if (!USUACESSO(KFUNCAO_ARQUIVOS_FISCAIS)) return;
    const OpenTables tables(DMARQUIVOS.TBEMPREINS,
                            Tables{&DMARQUIVOS.TBARQINS, &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTAFOR,
                                   &DMCONTAS.TBCONTAMUN, &DMFATURA.TBFATURTRA, &DMLIVROS.TBLIVROsmu} +
                                ESTOQMAT_ARQUIVOS() + tablesOfModule());
    if (tables) In86Writer().AEXIN86_MESMOGRAVACAO();
}
