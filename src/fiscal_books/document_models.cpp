#include "fiscal_books/document_models.h"

#include <algorithm>

#include "framework/state/options.h"
#include "framework/text/conversions.h"
#include "framework/ui/option_grid.h"

// clang-format off
static constexpr DocumentModel models[] = {
    {u"M01", u"Nota Fiscal modelo 1", u"01", u"1", u"01", true},
    {u"M01A", u"Nota Fiscal modelo 1A", u"01", u"1A", u"01", true},
    {u"M01F", u"Nota Fiscal Fatura modelo 1", u"01", u"1", u"01", true},
    {u"M01AF", u"Nota Fiscal Fatura modelo 1A", u"01", u"1A", u"01", true},
    {u"M02", u"Nota Fiscal de Venda a Consumidor", u"02", u"2", u"02"},
    {u"M03", u"Nota Fiscal de Entrada modelo 3", u"--", u"", u"99"},
    {u"M04", u"Nota Fiscal de Produtor", u"04", u"4", u"04"},
    {u"M04F", u"Nota Fiscal Fatura de Produtor", u"04", u"4", u"04"},
    {u"M06", u"Nota Fiscal de Conta de Energia Elétrica", u"06", u"6", u"06"},
    {u"M07", u"Nota Fiscal de Serviço de Transporte", u"07", u"7", u"07"},
    {u"M07F", u"Nota Fiscal Fatura de Serviço de Transporte", u"07", u"7", u"07"},
    {u"M08", u"Conhecimento de Transporte Rodoviário de Cargas", u"08", u"8", u"08"},
    {u"M09", u"Conhecimento de Transporte Aquaviário de Cargas", u"09", u"9", u"09"},
    {u"M10", u"Conhecimento Aéreo", u"10", u"10", u"10"},
    {u"M11", u"Conhecimento de Transporte Ferroviário de Cargas", u"11", u"11", u"11"},
    {u"M13", u"Bilhete de Passagem Rodoviário", u"13", u"13", u"13"},
    {u"M14", u"Bilhete de Passagem Aquaviário", u"14", u"14", u"14"},
    {u"M15", u"Bilhete de Passagem e Nota de Bagagem", u"15", u"15", u"15"},
    {u"M16", u"Bilhete de Passagem Ferroviário", u"16", u"16", u"16"},
    {u"M17", u"Despacho de Transporte", u"17", u"17", u"17"},
    {u"M18", u"Resumo de Movimento Diário", u"18", u"18", u"18"},
    {u"M20", u"Ordem de Coleta de Cargas", u"20", u"20", u"20"},
    {u"M21", u"Nota Fiscal de Serviço de Comunicação", u"21", u"21", u"21"},
    {u"M21F", u"Nota Fiscal Fatura de Serviço de Comunicação", u"21", u"", u"21"},
    {u"M22", u"Nota Fiscal de Serviço de Telecomunicações", u"22", u"22", u"22"},
    {u"M22F", u"Nota Fiscal Fatura de Serviço de Telecomunicações", u"22", u"22", u"22"},
    {u"M23", u"GNRE - Modelo 23", u"--", u"23", u"23"},
    {u"M24", u"Autorização de Carregamento e Transporte modelo 24", u"24", u"24", u"24"},
    {u"M25", u"Manifesto de Carga", u"25", u"", u"25"},
    {u"M26", u"Conhecimento de Transporte Multimodal de Cargas", u"--", u"", u"26"},
    {u"M27", u"Nota Fiscal de Transporte Ferroviário de Cargas", u"27", u"27", u"27"},
    {u"M28", u"Nota Fiscal de Gás Canalizado", u"--", u"-", u"28"},
    {u"M29", u"Nota Fiscal de Água Canalizada", u"--", u"-", u"29"},
    {u"M55", u"Nota Fiscal Eletrônica - Danfe", u"55", u"", u"55", true},
    {u"M57", u"Conhecimento de Transporte Eletrônico - CTe", u"57", u"57", u"57"},
    {u"CF", u"Cupom Fiscal", u"2D", u"37", u"2D"},
    {u"M59", u"Cupom Fiscal Eletrônico", u"--", u"37", u"59"},
    {u"M65", u"Nota Fiscal Eletrônica - Consumidor Final", u"--", u"65", u"65"},
    {u"NFS", u"Nota Fiscal de Serviço", u"--", u"", u"98", true},
    {u"NFFS", u"Nota Fiscal Fatura de Serviço", u"--", u"", u"98"},
    {u"NF-e", u"Nota Fiscal Eletrônica de Serviço", u"--", u"", u"98"},
    {u"R", u"Recibo", u"--", u"", u"99"},
    {u"RPA", u"Recibo de Pagamentos de Autônomos", u"--", u"", u"99"},
    {u"RPS", u"Recibo Provisório de Serviços", u"--", u"", u"98"},
    {u"OUTRO", u"Outros Tipos", u"99", u"", u"99"},
    {u"NADA", u"Não houve emissão de Documento pelo prestador", u"--", u"", u"99"},
};
// clang-format on

QString TRMODELOS(const QString& value, QStringView DocumentModel::*from, QStringView DocumentModel::*to,
                  const QString& missing) {
    for (const DocumentModel& model : models)
        if (model.*from == value) return (model.*to).toString();
    return missing;
}

void SELECIONA_MODELOdoDOCUMENTO(QLineEdit& field) {
    TobropcFIXO options(2);
    options.TAMANHOprimeiraCOLUNA = 65;
    options.TAMANHOsegundaCOLUNA = 360;
    for (const DocumentModel& model : models)
        options.OPC_ADDITEM(model.especie.toString(), model.descricao.toString());
    options.GRID_SELECAO_STRING(field);
}

static QString reasonAgainst(const QString& code, const QString& series) {
    const auto* model = std::find_if(std::begin(models), std::end(models),
                                     [&](const DocumentModel& known) { return known.especie == code; });
    if (model == std::end(models)) return "MODELO DO DOCUMENTO FISCAL INFORMADO NÃO É VÁLIDO: " + code;
    if (!model->exigeSerie || series == "Não se aplica") return {};
    const auto beginsWithOneOf = [&](const char* letters) {
        return !series.isEmpty() && QString(letters).contains(series[0]);
    };
    if (code == "NFS" && !beginsWithOneOf("ACDE"))
        return "PARA MODELO DO DOCUMENTO NFS A SÉRIE DEVERÁ SER A, C, D ou E - SÉRIE INFORMADA: " + series;
    if (code == "M55" && !beginsWithOneOf("0123456789U"))
        return "PARA MODELO DO DOCUMENTO 55 (NFeM) A SÉRIE DEVERÁ SER DE 1 a 9 ou U - SÉRIE INFORMADA: " +
               series;
    if (TznOBRVCL::ISSTREMPTY(series))
        return "SÉRIE DO DOCUMENTO É OBRIGATÓRIA PARA O MODELO DO DOCUMENTO INFORMADO.";
    return {};
}

bool VALIDA_MODELOeSERIE(const QString& model, const QString& series, bool isMandatory) {
    KMENS_GERAL.clear();
    if (!TznOBRVCL::ISSTREMPTY(model))
        KMENS_GERAL = reasonAgainst(model, series);
    else if (isMandatory)
        KMENS_GERAL = "MODELO DO DOCUMENTO FISCAL NÃO FOI INFORMADO.";
    return KMENS_GERAL.isEmpty();
}

bool VERIFICAseNOTAparaREGISTRO_D100(const QString& model) {
    return !model.isEmpty() && QString("M07, M07F, M08, M09, M10, M11, M26, M27, M57").contains(model);
}

bool VERIFICAseNOTAdeCONSUMIDOR_GERAL(const QString& fileModel) {
    return !fileModel.isEmpty() && QString("02,2D,04,13,14,15,16").contains(fileModel);
}
