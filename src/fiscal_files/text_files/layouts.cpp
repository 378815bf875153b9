#include "fiscal_files/text_files/layouts.h"

#include <algorithm>

#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

const FileModel KMODELO_PRECOS{"PR",
                               "PREÇOS DE VENDA",
                               "ARQPRECOS.TXT",
                               {{"Código do Produto", 14},
                                {"Codigo Preço", 15},
                                {"Preço Venda em R$", 15, 2},
                                {"Peso Bruto", 15, 3, false},
                                {"Peso Líquido", 15, 3, false}}};
const FileModel KMODELO_PEDIDOS{"PV", "PEDIDOS DE VENDAS", "", {}};
const QList<FileModel> KMODELOS{{"CH", "LEITURA DE CHEQUES", "CHEQUES.TXT", {}},
                                {"LC", "LACTOS CONTABEIS", "LACTOSCONTABEIS.TXT", {}},
                                {"PC", "PLANO DE CONTAS", "PLANONOVO.TXT", {}},
                                {"CM", "LEITURA DE COMPROMISSOS", "COMPROMISSOS.TXT", {}},
                                {"OC", "CONTROLE ORÇAMENTARIO", "ORCAMENTO.TXT", {}},
                                KMODELO_PRECOS,
                                {"LB", "LEITURA DE LANÇAMENTOS", "LACTOSBANCARIOS.TXT", {}},
                                {"TB", "LEITURA DE TRANSAÇÕES", "", {}},
                                KMODELO_PEDIDOS,
                                {"LV", "DOCUMENTOS FISCAIS", "", {}},
                                {"CC", "CADASTROS E COMPROMISSOS", "", {}},
                                {"RB", "RETORNO DE COBRANCA BANCARIA", "", {}},
                                {"DA", "RETORNO DE DEBITO AUTOMATICO", "", {}},
                                {"PG", "RETORNO DE PAGAMENTOS", "", {}}};

static Table& layouts = DMARQUIVOS.TBZUNOPLAY;

// Loading and writing. Each field takes eight characters of CAMPOSLAY: start 4, size 3, decimals 1.

FileLayout FileLayout::blank(const FileModel& model) {
    FileLayout layout;
    layout.MODELOLAY = model.code;
    layout.TBLAYCAM = model.fields;
    return layout;
}

FileLayout FileLayout::current(const FileModel& model) {
    FileLayout layout = blank(model);
    layout.NOMELAY = layouts.text("NOMELAY");
    layout.DESCRLAY = layouts.text("DESCRLAY");
    layout.NOMARQLAY = layouts.text("NOMARQLAY");
    layout.TAMREGLAY = layouts.integer("TAMREGLAY");
    layout.NUMARQLAY = layouts.integer("NUMARQLAY");
    layout.record = layouts.recordNumber();
    QString places = layouts.text("CAMPOSLAY");
    for (TTBLAYCAM& field : layout.TBLAYCAM) {
        field.E1_INICIO = places.mid(0, 4).toInt();
        field.E1_TAMCAM = places.mid(4, 3).toInt();
        field.E1_DECCAM = places.mid(7, 1).toInt();
        places.remove(0, 8);
    }
    return layout;
}

bool FileLayout::GRAVACAO_LAYOUT() {
    REGISTRA("GRAVACAO_LAYOUT");
    QString places;
    for (const TTBLAYCAM& field : std::as_const(TBLAYCAM))
        places += QString::asprintf("%4d%3d%1d", field.E1_INICIO, field.E1_TAMCAM, field.E1_DECCAM);
    if (!(record && layouts.goTo(record) ? LOCK_REG(layouts) : APPEND_REG(layouts))) return false;
    layouts.set("MODELOLAY", MODELOLAY);
    layouts.set("NOMELAY", NOMELAY);
    layouts.set("DESCRLAY", DESCRLAY);
    layouts.set("NOMARQLAY", NOMARQLAY);
    layouts.set("TAMREGLAY", TAMREGLAY);
    layouts.set("CAMPOSLAY", places + layouts.text("CAMPOSLAY").mid(places.size()));
    layouts.post();
    record = layouts.recordNumber();
    return true;
}

// Checks

static QString faultOfSize(const TTBLAYCAM& field) {
    const int size = field.E1_TAMCAM, largest = field.E1_CAMTAMMAX;
    switch (field.kind) {
        case LayoutFieldKind::OfLargestSize:
            return size == 0 || size == largest ? "" : "TAMANHO DO CAMPO DIFERENTE DO PERMITIDO.";
        case LayoutFieldKind::Date:
            return size == 0 || size == 6 || size == 8 || size == 10
                       ? ""
                       : "TAMANHO DO CAMPO DIFERENTE DO PERMITIDO PARA DATA ( 6, 8 ou 10 ).";
        default:
            return size <= largest ? "" : "TAMANHO DO CAMPO MAIOR QUE O MÁXIMO PERMITIDO.";
    }
}

static QString faultOfField(const TTBLAYCAM& field) {
    const bool hasStart = field.E1_INICIO != 0, hasSize = field.E1_TAMCAM != 0;
    if (field.E1_DECTAMMAX == 0 && field.E1_DECCAM != 0)
        return "CASAS DECIMAIS INFORMADAS PARA CAMPO NÃO NUMÉRICO.";
    if (const QString fault = faultOfSize(field); !fault.isEmpty()) return fault;
    if (field.isRequired && !hasSize) return "NÃO FOI INFORMADO O TAMANHO DE CAMPO OBRIGATÓRIO.";
    if (field.isRequired && !hasStart) return "NÃO FOI INFORMADO A POSIÇÃO INICIAL DE CAMPO OBRIGATÓRIO.";
    if (hasStart && !hasSize) return "NÃO FOI INFORMADO O TAMANHO DO CAMPO ASSINALADO.";
    if (!hasStart && hasSize) return "NÃO FOI INFORMADO A POSIÇÃO INICIAL DO CAMPO ASSINALADO.";
    return {};
}

static bool invadesAnother(const TTBLAYCAM& field, const QList<TTBLAYCAM>& all) {
    return field.E1_INICIO != 0 && std::ranges::any_of(all, [&](const TTBLAYCAM& other) {
               return &other != &field && other.E1_INICIO != 0 && field.E1_INICIO <= other.end() &&
                      other.E1_INICIO <= field.end();
           });
}

static QStringList faultsOfFile(const FileLayout& layout) {
    if (layout.TAMREGLAY == 0 && !layout.TBLAYCAM.isEmpty())
        return {"TAMANHO DO REGISTRO DE DADOS NÃO FOI INFORMADO."};
    if (TznOBRVCL::ISSTRSPACE(layout.NOMARQLAY))
        return {"NOME DO ARQUIVO EXTERNO PARA LEITURA NÃO FOI INFORMADO."};
    if (layout.NOMARQLAY.size() > 80)
        return {"NOME DO ARQUIVO EXTERNO PARA LEITURA NÃO PODE SER MAIOR QUE 80 CARACTERES.",
                "PROVIDENCIE UMA NOVA PASTA PARA COLOCAR O ARQUIVO A SER LIDO."};
    int sizes = 0, end = 0;
    for (const TTBLAYCAM& field : layout.TBLAYCAM) {
        sizes += field.E1_TAMCAM;
        end = std::max(end, field.end());
    }
    if (layout.TAMREGLAY < sizes)
        return {QString("TOTAL DE CAMPOS INFORMADOS (%1) MAIOR QUE O TAMANHO DO REGISTRO.").arg(sizes)};
    if (layout.TAMREGLAY < end) return {"POSIÇÃO/TAMANHO DO ÚLTIMO CAMPO EXCEDE O TAMANHO DO REGISTRO."};
    return {};
}

LayoutFaults faultsOf(const FileLayout& layout) {
    LayoutFaults faults;
    QString ofLastField, overlap;
    for (int place = 0; place < layout.TBLAYCAM.size(); ++place) {
        const TTBLAYCAM& field = layout.TBLAYCAM[place];
        const QString fault = faultOfField(field);
        const bool invades = invadesAnother(field, layout.TBLAYCAM);
        if (!fault.isEmpty()) ofLastField = fault;
        if (invades) overlap = "EXISTE CAMPO INVADINDO O INTERVALO DE OUTRO.";
        if (invades || !fault.isEmpty()) faults.fields << place;
    }
    QStringList lines = QStringList{ofLastField, overlap} + faultsOfFile(layout);
    lines.removeAll("");
    faults.message = lines.join("\r\n");
    return faults;
}
