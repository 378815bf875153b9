#include "order_forms/typing/faulty_fields.h"

#include <QRegularExpression>

// The more particular words come first.
static constexpr struct {
    const char *words, *control;
} kSubjects[] = {
    {"^NÚMERO DO PEDIDO DE VENDA", "TXTNUMEROPED"},
    {"CONTAS A RECEBER|CONTA CORRENTE", "BTNRECEBER"},
    {"Produto: |NEM PRODUTO|PRODUTO\\(S\\)|DO ÍTEM|CEST|ADIÇÃO|DEVOLVID|TER PRODUTO", "BTNPRODUTOS"},
    {"NEM PRODUTO", "BTNSERVICOS"},
    {"VENDEDOR", "TXTCODVENPED"},
    {"CONDIÇÃO DE PAG", "TXTCODTCPPED"},
    {"DESTINO DA MERCADORIA", "RADDESTMERPED"},
    {"NATUREZA DA OPERAÇÃO|^PRESTAÇÃO DE SERVIÇO", "TXTNOMENATPED"},
    {"^DATA DO PEDIDO", "TXTDATAPED"},
    {"^DATA BASE", "TXTDBASFATPED"},
    {"^DATA DA SAÍDA", "TXTDSAIMERPED"},
    {"MÊS DE REFERÊNCIA", "TXTMESREFFAT"},
    {"MUNICÍPIO DA PRESTAÇÃO|MUNICÍPIO DO CLIENTE", "TXTMUNPREPED"},
    {"SERVIÇO", "TXTCODSERPED"},

    {"^ESTADO DA PLACA DO CARRO NÃO|^SIGLA DO ESTADO", "TXTESTPLACPED"},
    {"PLACA", "TXTPLACAPED"},
    {"FRETE", "CMBCODFRETPED"},
    {"TRANSPORTADORA", "TXTCODTRANPED"},
    {"NF DO CLIENTE", "TXTNFDOCLIPEDDAT"},
    {"SUBSTITUTO|^INSCRIÇÃO ESTADUAL", "TXTINSSUBTPED"},
    {"TEXTO DA OBSERVAÇÃO", "GRDOBSPEDFISCO"},

    {"^NÚMERO DA DECLARAÇÃO", "TXTNDOCIMPPED"},
    {"REGISTRO DA DECLARAÇÃO", "TXTDTREGDIPED"},
    {"^ESTADO DO LOCAL", "TXTESTEXTPED"},
    {"^LOCAL DE", "TXTLOCEXTPED"},
    {"^DATA DO (DESEMBARAÇO|EMBARQUE)", "TXTDATEXTPED"},

    {"COO", "TXTNFFAZREFE_CUPOM"},
    {"CHAVE DE ACESSO", "TXTIDEREFEPED"},
    {"(RESPECTIVA|NÃO FOI INFORMADA A) DATA CONTÁBIL", "TXTDTREFEPED"},
    {"REFERENCIAD|ECF", "TXTNFREFEPED"},

    {"CFOP|CÓDIGO FISCAL", "TXTCODFISPED1"},
    {"CLIENTE", "TXTCODCLIPED"},
};

QStringList controlsNamedBy(const QString& refusal) {
    QStringList controls;
    for (const auto& [words, control] : kSubjects)
        if (refusal.contains(QRegularExpression(words))) controls << control;
    return controls;
}
