#include "fiscal_files/sintegra/sintegra_form.h"

#include "fiscal_files/sintegra/sintegra_file.h"
#include "framework/codes/dates.h"
#include "framework/registers/value_form.h"
#include "framework/state/ini.h"
#include "framework/text/texts.h"

namespace {

class TFRMAEXGRAVASINTEGRA : public ValueForm {
  public:
    explicit TFRMAEXGRAVASINTEGRA(SintegraOptions& options);

  private:
    bool confirmValues() override;
    QString SINTEGRA_MANUT_KMENS();

    SintegraOptions& m_options;
};

TFRMAEXGRAVASINTEGRA::TFRMAEXGRAVASINTEGRA(SintegraOptions& options) : m_options(options) {
    setWindowTitle("Gravação do Arquivo Sintegra - Convênio ICMS 57/95");
    Panel page = body();
    Panel period = page.group("Período selecionado");
    period.row("Data inicial", field(options.period.first, "TXTDATAREFINI"));
    period.row("Data final", field(options.period.last, "TXTDATAREFFIN"));
    page.row("Código Identificação da Natureza operações", field(options.nature, 1, "TXTNATOPESINTEGRA"),
             "[ 1, 2 ou 3 ]");
    page.row("Código da finalidade do arquivo gerado", field(options.purpose, 1, "TXTFINALIDADE"));
    page.add(field(options.isPerState, "Grava arquivo individual por estado de origem/destino ?",
                   "CHKGRAVAporESTADO"));
    page.add(field(options.listsDocuments, "Lista os documentos selecionados para gravação ?",
                   "CHKLISTAosCONSIDERADOS"));
    Panel records = page.group("Grava registros ?");
    records.add(field(options.has51, "Registros 51 ? (IPI)", "CHKGRAVA_REG51"));
    records.add(field(options.has53, "Registros 53 ? (S.T.)", "CHKGRAVA_REG53"));
    records.add(field(options.has54, "Registros 54 ? (Produtos)", "CHKGRAVA_REG54"));
}

QString TFRMAEXGRAVASINTEGRA::SINTEGRA_MANUT_KMENS() {
    FiscalPeriod& period = m_options.period;
    const bool isPeriod = TznDATAS::CONSISTE_INTERVALO_DATAS(period.first, period.last, tpinfOBRIGATORIO);
    if (isPeriod && m_options.CONVENIO() == 0)
        return "AS DATAS SOLICITADAS ESTÃO INVADINDO PERÍODOS DE CONVÊNIOS DIFERENTES. O PERÍODO SOLICITADO DEVERÁ SER QUEBRADO EM MAIS DE UM ARQUIVO, ASSIM: \r\nConvênio 1: documentos até 31/12/2002\r\n"
               "Convênio 2: documentos entre 01/01/2003 até 31/12/2003\r\nConvênio 3: documentos após 01/01/2004";
    if (m_options.nature.trimmed().isEmpty())
        return "CÓDIGO DA IDENTIFICAÇÃO DA NATUREZA DAS OPERAÇÕES NÃO FOI INFORMADO.";
    if (!QStringList{"1", "2", "3"}.contains(m_options.nature))
        return "NATUREZA DAS OPERAÇÕES NÃO IDENTIFICADA ( 1, 2 ou 3 ).";
    if (m_options.purpose.trimmed().isEmpty())
        return "CÓDIGO DA FINALIDADE DO ARQUIVO GERADO NÃO FOI INFORMADO.";
    if (!QStringList{"1", "2", "3", "5"}.contains(m_options.purpose))
        return "FINALIDADE DO ARQUIVO NÃO IDENTIFICADA ( 1, 2, 3 ou 5 ).";
    if (!isPeriod) return KMENS_GERAL;
    if (m_options.isPerState && period.months().size() > 1)
        return "NÃO PODE GRAVAR ARQUIVOS INDIVIDUAIS POR ESTADO PARA MESES DIFERENTES.";
    return {};
}

bool TFRMAEXGRAVASINTEGRA::confirmValues() {
    const QString message = SINTEGRA_MANUT_KMENS();
    return message.isEmpty() || refuse(m_options.period.first, message);
}

constexpr const char* kSection = "GRVARQSINTEGRA";
constexpr struct {
    const char *key, *atFirst;
    bool SintegraOptions::*option;
} kSwitches[] = {{"GRAVAPORESTADO", "N", &SintegraOptions::isPerState},
                 {"LISTADOCTOS", "N", &SintegraOptions::listsDocuments},
                 {"GRAVAREG51", "S", &SintegraOptions::has51},
                 {"GRAVAREG53", "N", &SintegraOptions::has53},
                 {"GRAVAREG54", "S", &SintegraOptions::has54}};

}  // namespace

bool askSintegraOptions(SintegraOptions& options) {
    TiniTRATA settings(iniZUNOINST);
    for (const auto& [key, atFirst, option] : kSwitches)
        options.*option = settings.LEITURA_INI(kSection, key, atFirst) == "S";
    options.nature = settings.LEITURA_INI(kSection, "NATUREZA", "3");
    options.purpose = settings.LEITURA_INI(kSection, "FINALIDADE", "1");

    if (!TFRMAEXGRAVASINTEGRA(options).exec()) return false;

    for (const auto& kept : kSwitches)
        settings.GRAVACAO_INI(kSection, kept.key, BOLtoSTR(options.*kept.option));
    settings.GRAVACAO_INI(kSection, "NATUREZA", options.nature);
    settings.GRAVACAO_INI(kSection, "FINALIDADE", options.purpose);
    return true;
}
