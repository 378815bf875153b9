#include "fiscal_files/text_files/size_check.h"

#include <map>

#include "fiscal_files/text_files/file_reader.h"
#include "fiscal_files/text_files/fixed_fields.h"
#include "framework/registers/value_form.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

namespace {

// Where the trailer, of type 99, declares the count of a type in five digits.
constexpr struct {
    int position, type;
} kTrailerCounts[] = {{3, 10}, {8, 11}, {13, 20}, {48, 15}, {53, 22}, {58, 27}, {63, 12}, {68, 21}, {73, 25}};

struct Options {
    int size = 0;
    bool listsOtherSizes = true;
};

struct TFRMAEXVALIDAARQTXT : ValueForm {
    explicit TFRMAEXVALIDAARQTXT(Options& options) : m_options(options) {
        setWindowTitle("Validação de Arquivo no Formato Texto - TXT");
        body().row("Tamanho do Registro", field(options.size, 3, "TXTTAMANHOdoREGISTRO"));
        body().add(field(options.listsOtherSizes, "Apresenta os registros com Tamanho diferente ?",
                         "CHKAPRESENTATAMANHODIFERENTE"));
    }
    bool confirmValues() override {
        return m_options.size != 0 || refuse(m_options.size, "TAMANHO DO REGISTRO NÃO FOI INFORMADO.");
    }
    Options& m_options;
};

class SizeCheck {
  public:
    void run();

  private:
    bool choose();
    void checkAll();
    void count(const QString& line);
    void check(const QString& line, const QString& previous);
    void IMPRIME_TOTAISdoPROCESSAMENTO();

    TznPRINT oPRINT;
    TmanZUNOPLAY m_file;
    Options m_options;
    int KREGLIDOS = 0, KCOMERROdeTAMANHO = 0, KSEMERRO = 0;
    struct Counts {
        int found = 0, declared = 0;
    };
    std::map<int, Counts> m_types;
};

bool SizeCheck::choose() {
    return TFRMAEXVALIDAARQTXT(m_options).exec() &&
           m_file.PEDE_NOMdoARQUIVO_EXTERNO(arqtipoTXT, "Informe o Arquivo a ser validado...") &&
           m_file.INICIA_LEITURAsemMODELOdeLAYOUT();
}

void SizeCheck::count(const QString& line) {
    const QString digits = EXTRAE_NUMEROS(line.left(2));
    const int type = digits.size() == 2 ? digits.toInt() : 0;
    if (type == 99) {
        for (const auto& [position, counted] : kTrailerCounts)
            m_types[counted].declared = TznOBRVCL::STR_INT(line.mid(position - 1, 5));
    } else if (type != 0) {
        ++m_types[type].found;
    }
}

void SizeCheck::check(const QString& line, const QString& previous) {
    QStringList findings;
    const qsizetype size = m_file.sizeInFile(line);
    if (size != m_options.size) {
        ++KCOMERROdeTAMANHO;
        if (m_options.listsOtherSizes) findings << QString("TAMANHO DIFERENTE DO PREVISTO: %1").arg(size);
    }
    if (KREGLIDOS > 1 && line.left(2) == previous.left(2))
        findings << "DUPLICIDADE DE CODIGO: " + inOneLine(line.left(2));
    if (findings.isEmpty())
        ++KSEMERRO;
    else
        oPRINT.LINHA(1).COLUNA(0, inOneLine(line.left(80)));
    for (const QString& finding : std::as_const(findings))
        oPRINT.LINHA(1).COLUNA(10, QString("REGISTRO: %1 - ").arg(KREGLIDOS, 5) + finding);
}

void SizeCheck::IMPRIME_TOTAISdoPROCESSAMENTO() {
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(10, ideempNAO_IDENTIFICA_EMPRESA);
    const auto print = [this](int lines, const QString& text) {
        oPRINT.CHARcomCABEC(lines, oPRINT.COLAUX, text);
    };
    print(2, "Arquivo: " + m_file.KNOMEdoARQUIVOaSERLIDO);
    print(2, "Tamanho validado........: " + QString::number(m_options.size));
    print(2, "Registros Lidos.........: " + TRANSF(KREGLIDOS, "@E 9999,999"));
    print(1, "   - Registros Com erros: " + TRANSF(KCOMERROdeTAMANHO, "@E 9999,999"));
    print(1, "   - Registros Sem erros: " + TRANSF(KSEMERRO, "@E 9999,999"));
    print(3, "                        Apurado    Informado");
    for (const auto& [type, counts] : m_types) {
        if (counts.found == 0 && counts.declared == 0) continue;
        print(1, "Total Registros " + TznOBRVCL::INTtoSTR_ZEROS(type, 2) + ".....:" +
                     TRANSF(counts.found, "@E 999,999") + SPACE(7) + TRANSF(counts.declared, "@E 99,999") +
                     (counts.found != counts.declared ? "  <=====" : ""));
    }
}

void SizeCheck::run() {
    const Printout printout{
        .title = "VALIDAÇÃO DE ARQUIVO EXTERNO",
        .explanation = {"   Esta função irá ler um Arquivo externo, em formato TXT e validar",
                        "o tamanho de cada registro.",
                        "   O objetivo é validar esse arquivo em relação ao tamanho de cada",
                        "registro que deverá ser fixo e será informado em seguida. Portanto",
                        "não se aplica a arquivos de registros variáveis.",
                        "   Esta rotina deverá ser utilizada com acompanhamento da ZUNO."}};
    oPRINT.run(printout, [this] {
        if (!choose()) return false;
        checkAll();
        return true;
    });
}

void SizeCheck::checkAll() {
    oPRINT.IMPINICIALIZA(int(m_file.oSTRDADOS.size()), "Aguarde. Validando o Arquivo externo...");
    oPRINT.TITESQ_DATA_HORA(true);
    oPRINT.TITESQ_MONTA_GERAL("Tamanho validado", m_options.size);
    if (m_options.listsOtherSizes) {
        oPRINT.ADDCAB("Listagem dos primeiros 80 caracteres do registro com erro");
        oPRINT.ADDCAB("---------------------------------------------------------");
    }
    QString previous;
    for (const QString& line : std::as_const(m_file.oSTRDADOS)) {
        if (oPRINT.INTERROMPE_EMISSAO()) break;
        ++KREGLIDOS;
        count(line);
        check(line, std::exchange(previous, line));
    }
    IMPRIME_TOTAISdoPROCESSAMENTO();
}

}  // namespace

void AEX_VALIDAARQTXT() {
    REGISTRA("=1=>AEX_VALIDAARQTXT");
    SizeCheck().run();
}
