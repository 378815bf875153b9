#include "orders/quotes/quote_codes.h"

namespace {

constexpr CodeForms kSituations[] = {{u"A", u"0", u"Em Aberto"},      {u"B", u"1", u"Não Aprovada"},
                                     {u"P", u"2", u"Em Produção"},    {u"D", u"3", u"Produção e Fatura"},
                                     {u"F", u"4", u"Em Faturamento"}, {u"C", u"5", u"Já Baixada"},
                                     {u"N", u"6", u"Já Cancelada"},   {u"A", u"0", u"Cód. inválido"}};
constexpr CodeForms kDiscounts[] = {{u"S", u"0", u"Cotação SEM desconto", u"SEM desconto"},
                                    {u"D", u"1", u"Cotação COM desconto", u"COM desconto"},
                                    {u"F", u"2", u"FORA limite - Bloqueado", u"Bloqueado"},
                                    {u"A", u"3", u"FORA limite JÁ Aprovado", u"JÁ Aprovado"},
                                    {u"S", u"0", u"Código Inválido", u"Cód.inválido"}};

}  // namespace

constinit const CodeDecoder<TtrgerTRADUZ> TRSITUACTV{kSituations, {{0, 1}, {1, 0}, {0, 2}, {1, 2}}};
constinit const CodeDecoder<TtrcoddesTRADUZ> FATURCTV_TRCODDESCTV{kDiscounts, {{0, 2}, {0, 3}}};
