#include "fiscal_files/redf/redf_form.h"

#include "fiscal_books/document_models.h"
#include "fiscal_files/redf/redf_file.h"
#include "framework/codes/dates.h"
#include "framework/registers/value_form.h"
#include "framework/state/ini.h"

namespace {

class TFRMAEXGRAVAREDF : public ValueForm {
  public:
    explicit TFRMAEXGRAVAREDF(RedfOptions& options);

  private:
    bool confirmValues() override;
    QString REDF_MANUT_KMENS() const;

    RedfOptions& m_options;
};

TFRMAEXGRAVAREDF::TFRMAEXGRAVAREDF(RedfOptions& options) : m_options(options) {
    setWindowTitle("Geração de Arquivo para REDF - Registro Eletrônico de Documento Fiscal");
    body()
        .group("Período selecionado")
        .row("Mês referência", month(options.month, "TXTMESdeREFERENCIA"), "Dia inicial",
             field(options.firstDay, 2, "TXTDIAINI"), "Dia final", field(options.lastDay, 2, "TXTDIAFIN"));
    LineEdit& species = field(options.species, 5, "TXTESPECIEDOC");
    body().row("Modelo de Documento a ser Gerado", species);
    lookUp(species, [&species] { SELECIONA_MODELOdoDOCUMENTO(species); });
}

QString TFRMAEXGRAVAREDF::REDF_MANUT_KMENS() const {
    if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, m_options.month, tpinfOBRIGATORIO)) return KMENS_GERAL;
    const FiscalPeriod period = m_options.period();
    if (!period.first.isValid() || !period.last.isValid())
        return "DIA INFORMADO NÃO EXISTE NO MÊS DE REFERÊNCIA.";
    if (period.first > period.last) return "DIA INICIAL PARA SELEÇÃO MAIOR QUE DIA FINAL.";
    if (m_options.species.isEmpty())
        return "MODELO DO DOCUMENTO A SER GRAVADO NÃO FOI INFORMADO. CAMPO OBRIGATÓRIO.";
    if (redfLayoutOf(m_options.species) == defmodMODELO_NAODEFINIDO)
        return "MODELO DO DOCUMENTO INFORMADO PARA GRAVAÇÃO NÃO SE ENQUADRA EM NENHUM DOS DEFINIDOS PARA A GERAÇÃO DO ARQUIVO PARA REDF: " +
               m_options.species;
    return {};
}

bool TFRMAEXGRAVAREDF::confirmValues() {
    for (QString* typed : {&m_options.firstDay, &m_options.lastDay, &m_options.species})
        *typed = typed->trimmed();
    if (m_options.lastDay.isEmpty()) m_options.lastDay = m_options.firstDay;
    const QString message = REDF_MANUT_KMENS();
    return message.isEmpty() || refuse(m_options.month, message);
}

}  // namespace

FiscalPeriod RedfOptions::period() const {
    const FiscalPeriod whole = FiscalPeriod::ofMonths(month, month);
    const auto dateOf = [](const QString& day, const QDate& whenEmpty) {
        return day.isEmpty() ? whenEmpty : QDate(whenEmpty.year(), whenEmpty.month(), day.toInt());
    };
    return {dateOf(firstDay, whole.first), dateOf(lastDay, whole.last)};
}

bool askRedfOptions(RedfOptions& options) {
    const QString section = "GRAVACAOREDF";
    TiniTRATA settings(iniCONFIG_EMPRESA);
    options.firstDay = settings.LEITURA_INI(section, "DIAINICIAL");
    options.lastDay = settings.LEITURA_INI(section, "DIAFINAL");
    if (!TFRMAEXGRAVAREDF(options).exec()) return false;
    settings.GRAVACAO_INI(section, "DIAINICIAL", options.firstDay);
    settings.GRAVACAO_INI(section, "DIAFINAL", options.lastDay);
    return true;
}
