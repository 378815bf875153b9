#include "framework/tables/catalogue.h"

#include <array>
#include <stdexcept>

namespace {

struct Row {
    int number;
    const char* file;
    const char* extension;
    const char* key1;
    const char* description;
};

// clang-format off
constexpr Row rows[] = {
    {1, "CONTAAGE", ".DBF", "BANCO+AGENCIA", "Cadastro de Agências"},
    {2, "CONTABAN", ".DBF", "BANCO", "Cadastro de Bancos"},
    {3, "CONTACLI", ".DBF", "CODIGOCLI", "Cadastro de Clientes"},
    {4, "LIVRODOC", ".DBF", "NUMNOTADOC+DATACLAS", "Cadastro de Documentos Fiscais do Mês"},
    {5, "LIVROEST", ".DBF", "ESTADO", "Tabela de Estados"},
    {6, "CONTAFOR", ".DBF", "CODIGOFOR", "Cadastro de Fornecedores"},
    {7, "CONTBINT", ".DBF", "", "Arquivo da Integração Contábil"},
    {8, "CONTBHIS", ".DBF", "CODIGOHIS", "Cadastro de Históricos Padrão"},
    {9, "BIBLIATH", ".ADT", "CODIGOATH;TIPOCODATH;NUMSEQATH", "Arquivo de Históricos da Biblioteca"},
    {10, "LIVROFIS", ".DBF", "CODIGOFIS", "Tabela de Codificação Fiscal"},
    {11, "ESTOQMAT", ".DBF", "CODIGOMAT", "Cadastro de Produtos"},
    {12, "RECONLAN", ".DBF", "CODCONTA+CODCOMLAN+REFLAN", "Cadastro de Lançamentos bancários"},
    {13, "CONTAMOE", ".DBF", "CODMOE", "Tabela de Moedas"},
    {14, "CONTACCC", ".DBF", "CODIGOCCC", "Cadastro de Contas Correntes"},
    {15, "CONTATCO", ".DBF", "CODIGOTCO", "Tabela de Lançamentos bancários"},
    {16, "CONTBPLA", ".DBF", "CODIGOPLA", "Cadastro do Plano de Contas"},
    {17, "CHEQUCHE", ".DBF", "", "Cadastro de Cheques Emitidos"},
    {18, "CONTACOM", ".DBF", "CLIFORCOM+REFECOM", "Cadastro de Compromissos"},
    {19, "ESTOQUNI", ".DBF", "CODIGOUNI", "Tabela de Unidades (De Produtos)"},
    {20, "CONTACOT", ".DBF", "CODMOE+DATACLA", "Tabela de Cotações de Moedas"},
    {21, "ZUNOPUSU", ".DBF", "", "Cadastro de Usuários"},
    {22, "ESTOQMOV", ".DBF", "CODMATMOV+NUMNOTA+CODTDEMOV", "Cadastro de Movimentação de Produtos"},
    {23, "FATURPED", ".DBF", "NUMEROPED", "Cadastro de Pedidos de Vendas"},
    {24, "FATURTCP", ".DBF", "CODIGOTCP", "Tabela de Condições de Pagamentos"},
    {25, "FATURVEN", ".DBF", "CODIGOVEN", "Cadastro de Colaboradores"},
    {26, "MALAETI", ".DBF", "", "Tabela de Etiquetas"},
    {27, "ESTOQLOC", ".DBF", "CODLOC", "Tabela de Localização de Produtos"},
    {28, "ESTOQFAB", ".DBF", "CODFAB", "Cadastro de Fabricantes"},
    {29, "ESTOQCLF", ".DBF", "CODIGOCLF", "Tabela de Classificação Fiscal"},
    {30, "CHEQUAHC", ".DBF", "CODCONTA+STR( NUMINCL, 5 )+STR( NUMHIST, 1 )", "Arquivo de Históricos dos Cheques"},
    {31, "CONTAEND", ".DBF", "CLIFOREND+TIPOEND", "Arquivo de Endereços Clientes/Fornecedores"},
    {32, "CONTATCC", ".DBF", "CODIGOTCC", "Tabela de Apropriação"},
    {33, "CONTAHCO", ".DBF", "CLIFORCOM+REFECOM", "Cadastro Histórico de Compromissos"},
    {34, "FATURPEM", ".DBF", "STR( NUMPEDPEM, 7 )+TIPODOCPEM+CODMATPEM", "Arquivo de Produtos/Serviços dos Pedidos de Vendas"},
    {35, "FATURHPE", ".DBF", "NUMEROPED", "Cadastro Histórico de Pedidos de Vendas"},
    {36, "CHEQUHCH", ".DBF", "CODCONTA+TIPFORCHE+STR( NUMCHE, 6 )+STR( ( 10000 - ORDEM_CHE ), 5 )", "Cadastro Histórico de Cheques Emitidos"},
    {37, "LIVROOBS", ".DBF", "NUMNOTA+DATACLAS+TIPREGOBS+STR( NUMHISOBS, 2 )", "Arquivo de Observações dos Doctos Fiscais"},
    {38, "CONTATRD", ".ADT", "CODIGOTRD;CODTCCTRD", "Arquivo Detalhamento dos Rateios Financeiros"},
    {39, "FATUROPE", ".DBF", "STR( NUMPEDOPE, 7 )+TIPHISTOPE+CODMATOPE+STR( NUMHISTOPE, 2 )", "Arquivo de Observações dos Pedidos de Vendas"},
    {40, "CONTBSAL", ".DBF", "CODCTBSAL", "Arquivo de Saldos Contábeis"},
    {41, "ESTOQEXP", ".DBF", "CODMATEXP+COMPMAT", "Arquivo de Composição dos Produtos"},
    {42, "ESTOQTMA", ".DBF", "CLASMAT", "Tabela de Tipos de Produtos"},
    {43, "CONTAHCP", ".ADT", "CODBANCPD;NUMCHECPD;SERIECPD", "Cadastro Histórico de Cheques Pré-datados"},
    {44, "FATURPAR", ".DBF", "STR( NUMPEDPAR, 7 )+STR( NUMPARCPAR, 2 )", "Arquivo de Parcelas dos Pedidos de Vendas"},
    {45, "ZUNOPINS", ".DBF", "", "Arquivo de Instalação do Sistema"},
    {48, "ESTOQCRE", ".ADT", "CODMATCRE;TIPCODCRE;CLIFORCRE", "Arquivo de Códigos de Produtos Relacionados"},
    {49, "LIVROMER", ".DBF", "NUMNOTAMER+DATACLAS+TIPODOCMER+STR( NUMMATMER, 3 )", "Arquivo de Produtos/Serviços dos Doctos Fiscais"},
    {50, "CONTBCEN", ".DBF", "CODCEN", "Tabela de Centro de Custo"},
    {51, "CONTBRAT", ".DBF", "CONTARAT+CODCEN", "Tabela de Rateios Contábeis"},
    {52, "ESTOQSAL", ".DBF", "CODMATSAL+CODTDESAL+CODPOSSAL+CLIFORSAL", "Arquivo de Saldos do Estoque"},
    {53, "CONTATRF", ".ADT", "CODIGOTRF", "Tabela de Rateios Financeiros"},
    {54, "CONTBLPA", ".DBF", "CODLPA", "Tabela de Lançamentos contábeis Padrão"},
    {55, "CONTBDEM", ".DBF", "CODDEM", "Tabela do Demonstrativo do Resultado"},
    {56, "LIVROSER", ".DBF", "CODSERSMU", "Tabela de Serviços Municipais"},
    {57, "CONTASER", ".DBF", "CODCLICON", "Arquivo de Serviços por Cliente"},
    {58, "FATURTSE", ".DBF", "CODSERCON", "Tabela de Serviços para Faturamento"},
    {59, "CONTACON", ".DBF", "CODCLICON+CODIGOCON", "Arquivo de Contratos por Cliente"},
    {60, "RECONHLA", ".DBF", "CODCONTA+CODCOMLAN+REFLAN", "Cadastro Histórico de Lançamentos bancários"},
    {61, "ZUNOPLAY", ".DBF", "", "Arquivo de Lay Outs Externos"},
    {62, "CONTASUS", ".DBF", "CLIFORCOM+REFECOM", "Cadastro de Compromissos Suspensos"},
    {63, "FATURHCT", ".ADT", "NUMCOTCTV", "Cadastro Histórico de Cotações de Vendas"},
    {64, "", ".DBF", "", "Arquivo de Instalação do Módulo"},
    {65, "CONTAAFI", ".DBF", "TIPCODAFI+CODIGOAFI+SEQCODAFI", "Arquivo Fiscal dos Clientes/Fornecedores"},
    {66, "CONTAFUS", ".DBF", "CODCONTA+TIPFORCHE", "Arquivo de Formulários de Cheques em Uso"},
    {67, "CONTAESC", ".DBF", "CODCONTA+TIPFORCHE+TALAOCHE", "Arquivo de Estoque de Cheques"},
    {68, "CONTAMVC", ".DBF", "CODCONTA+TIPFORCHE+TALAOCHE", "Arquivo Movimento de Cheques"},
    {69, "CONTAMUN", ".DBF", "CIDADEMUN+ESTADOMUN", "Tabela de Municípios"},
    {70, "LIVRONSS", ".DBF", "CODRETNSS", "Tabela de Retenção do INSS"},
    {71, "LIVROIRF", ".DBF", "CODRETIRF", "Tabela de Códigos da Receita Federal"},
    {74, "ZUNOEMPR", ".DBF", "EMPNOME", "Cadastro de Empresas"},
    {75, "CONTBLOG", ".DBF", "CODSISTEMA+CHAVESIST", "Arquivo de LOG da Integração Contábil"},
    {76, "CONTATOT", ".DBF", "CODIGOTOT+TIPCODTOT+MESREFTOT+FLAG_TOT", "Arquivo de Totais Pagos/Recebidos"},
    {77, "ZUNOPLOG", ".DBF", "", "Log de utilização do Sistema"},
    {78, "CONTBTEC", ".ADT", "CODEVETEC", "Tabela de Eventos Contábeis"},
    {79, "CONTBDET", ".ADT", "CODEVEDET;CODIMPDET", "Arquivo Detalhamento de Eventos Contábeis"},
    {80, "CONTAPRJ", ".ADT", "CODIGOPRJ", "Tabela de Projetos"},
    {81, "ESTOQGRU", ".ADT", "CODMATGRU", "Tabela de Grupos de Produtos"},
    {82, "ESTOQRED", ".ADT", "CLASFISRED;ESTADORED", "Tabela de Alíquotas do ICMS"},
    {83, "ESTOQTRI", ".ADT", "CODIGOTRI", "Tabela de Situação Tributária do ICMS"},
    {84, "CONTADSC", ".ADT", "CODIGODSC;CODSERDSC;TIPCODDSC;NUMSEQDSC", "Arquivo de Descrições dos Serviços"},
    {85, "CONTAACO", ".ADT", "CODIGOACO;REFEACO;TIPCODACO;NUMSEQACO", "Arquivo de Históricos dos Compromissos"},
    {86, "FATURCCM", ".ADT", "CODCONCCM", "Cadastro de Contratos de Manutenção"},
    {87, "FATUREQU", ".ADT", "NUMSEREQU", "Cadastro de Equipamentos"},
    {88, "LIVROAID", ".ADT", "CODIGOAID", "Tabela de AIDFs"},
    {89, "FATURSER", ".DBF", "STR( NUMORDSER, 6 )", "Cadastro de Ordens de Serviços"},
    {90, "FATURTRA", ".DBF", "CODTRANS", "Cadastro de Transportadoras"},
    {91, "CHEQUFAV", ".DBF", "CODFAV", "Tabela de Favorecidos"},
    {92, "RECONLBA", ".DBF", "CODCCCLBA+CODCOMLBA+REFLANLBA", "Arquivo de Transações dos Bancos"},
    {94, "RECONSUS", ".DBF", "CODCONTA+CODCOMLAN+REFLAN", "Cadastro de Lançamentos bancários Suspensos"},
    {95, "RECONTTR", ".DBF", "BANCOTTR+CODCOMTTR+CODTRATTR", "Tabela de Transações dos Bancos"},
    {96, "CONTBLOT", ".DBF", "NUMELOTE", "Arquivo de Totais de Lotes"},
    {97, "CONTBLAN", ".DBF", "CHAVEDIG", "Cadastro de Lançamentos contábeis digitados"},
    {98, "CONTBLXX", ".DBF", "CHAVELAN", "Cadastro de Lançamentos Batidos do Mês"},
    {99, "CONTATPR", ".ADT", "CODCLITPR;CODMATTPR", "Arquivo de Preços por Cliente"},
    {100, "CONTBH00", ".DBF", "MESH00+CHAVEH00+STR( NUMHIST, 2 )", "Arquivo de Históricos de Lançamentos Contábeis"},
    {101, "ATIVOBAI", ".DBF", "CODBEM+STR( NUMORDBAI, 2 )", "Arquivo de Baixas"},
    {102, "ATIVOBEM", ".DBF", "CODBEM", "Cadastro de Bens"},
    {103, "ATIVOGRU", ".DBF", "CODGRUPO", "Tabela de Grupos Contábeis"},
    {104, "CONTAAGR", ".DBF", "CODIGO+REFEAGR+REFECOM", "Arquivo de Agrupamento de Compromissos"},
    {106, "CONTAGER", ".DBF", "CLIFORGER", "Tabela para Geração de Compromissos"},
    {108, "LIVROINV", ".DBF", "CODMATINV+CODPOSINV+CLIFORINV", "Arquivo de Registro de Inventário"},
    {110, "LIVROTOT", ".DBF", "PERITOT+TIPOIMPTOT+QUINZETOT+ESTADOTOT", "Arquivo de Totais dos Fechamentos"},
    {111, "LIVROTOV", ".DBF", "PERITOV+OPERACAO+LOCALFIS", "Arquivo de Totais para Verso da Gia/Dipam"},
    {112, "LIVROCTE", ".ADT", "NUMNOTACTE;DATCONTCTE;NUMSEQCTE", "Cadastro de Conhecimentos de Transporte"},
    {114, "CONTAADM", ".ADT", "CODIGOADM", "Tabela de Administradoras"},
    {115, "ESTOQTDE", ".ADT", "CODTDE", "Tabela de Depósitos de Produtos"},
    {116, "ESTOQDEP", ".ADT", "CODMATDEP;CODTDEDEP;CODPOSDEP;CLIFORDEP", "Arquivo da Posição do Estoque por Depósito"},
    {117, "EMPREINS", ".ADT", "", "Arquivo de Instalação da Empresa"},
    {118, "ESTOQBAR", ".ADT", "CODMATBAR;CODFABBAR", "Arquivo de Fabricantes por Produto"},
    {121, "FATURCTV", ".ADT", "NUMCOTCTV", "Cadastro de Cotações de Vendas"},
    {122, "CONTACPD", ".ADT", "CODBANCPD;NUMCHECPD;SERIECPD", "Cadastro de Cheques Pré-datados"},
    {123, "ESTOQHMO", ".DBF", "CODMATMOV+NUMNOTA+CODTDEMOV", "Cadastro Histórico de Movimentação de Produtos"},
    {124, "CONTAORC", ".ADT", "CODTCCORC;CODPRJORC;EXEREFORC", "Cadastro do Orçamento da Empresa"},
    {125, "ESTOQPRE", ".ADT", "CODIGOPRE", "Tabela de Preços por Produto"},
    {126, "ESTOQMPR", ".ADT", "CODMATMPR;CODPREMPR", "Arquivo de Preços por Produto"},
    {127, "ZUNOUEMP", ".ADT", "CODUSUUEM;EMPNOMEUEM", "Arquivo de Usuários X Empresas"},
    {128, "CONTARFI", ".ADT", "CODIGORFI;REFERFI;TIPOCOMRFI;ORIGEMRFI;NUMSEQRFI", "Arquivo de Rateios Financeiros"},
    {129, "ZUNOULOG", ".ADT", "", "Arquivo de Senhas já utilizadas"},
    {130, "ESTOQPDC", ".ADT", "NUMEROPDC", "Cadastro de Pedidos de Compras"},
    {131, "ESTOQCTC", ".ADT", "NUMEROCTC", "Cadastro de Cotações de Compras"},
    {132, "ESTOQPSC", ".ADT", "NUMCHAPSC;TIPOPSC;CODMATPSC", "Arquivo de Produtos de Compras"},
    {133, "ESTOQOBC", ".ADT", "NUMCHAOBC;TIPOOBC;CODMATOBC;NUMSEQOBC", "Arquivo de Observações de Compras"},
    {134, "CONTAARE", ".ADT", "CODIGOARE", "Tabela de Áreas de atuação"},
    {135, "CONTAETC", ".ADT", "CODIGOETC", "Tabela de Escalas de trabalho"},
    {136, "FATURCAR", ".ADT", "CODIGOCAR", "Tabela de Cargos funcionais"},
    {137, "BIBLIASS", ".DBF", "CODREVASS+STR( NUMEROASS, 3 )", "Cadastro de Assinaturas"},
    {138, "BIBLIDES", ".DBF", "CODDES", "Tabela de Áreas Destinatárias"},
    {139, "BIBLIDIS", ".DBF", "CODLEI+CODREV", "Catálogo de Distribução"},
    {140, "BIBLIEDI", ".DBF", "CODEDI", "Cadastro de Editoras"},
    {141, "BIBLIEMP", ".DBF", "CODIGO+STR( NUMEMP, 5 )+TIPMATEMP", "Cadastro de Empréstimos"},
    {142, "BIBLIEXE", ".DBF", "CODREV+NUMEXE", "Cadastro de Exemplares"},
    {143, "BIBLIIDI", ".DBF", "CODIDI", "Tabela de Idiomas"},
    {144, "BIBLILEI", ".DBF", "CODLEI", "Cadastro de Leitores"},
    {145, "BIBLILIV", ".DBF", "CODIGO", "Cadastro de Publicações"},
    {146, "BIBLINOR", ".DBF", "CODIGO", "Cadastro de Normas Técnicas"},
    {147, "ZUNOPTXT", ".ADT", "CODIGOTXT", "Tabela de Textos do Sistema Zuno"},
    {148, "BIBLIREV", ".DBF", "CODREV", "Cadastro de Periódicos"},
    {149, "BIBLITIP", ".DBF", "CODTIP", "Tabela de Tipos de Publicações"},
    {150, "ORCAMAPO", ".ADT", "DATADIAAPO;HORARIOAPO;CODCLIAPO;CODUNIDAPO", "Cadastro de Apontamentos de frequência"},
    {154, "ORCAMLIC", ".ADT", "CODCONTRA", "Cadastro de Contratos de licenciamento"},
    {156, "ORCAMDIS", ".DBF", "CODCLIDIS+CODPROJDIS+SERIEDIS", "Cadastro de Distribuição"},
    {159, "ORCAMPRO", ".ADT", "CODPROJPRO", "Cadastro de Projetos"},
    {161, "ORCAMSUP", ".ADT", "CODCLISUP;SERIEDIS;STR( NUMCHASUP, 3 )", "Cadastro de Atendimento e Suporte"},
    {167, "ORCAMMAN", ".ADT", "MANCODATV;MANCODCAT;MANDATAMAN", "Cadastro de Manutenções efetuadas"},
    {169, "MALAAUX", ".DBF", "", "Cadastro Auxiliar em uso"},
    {170, "MALACAD", ".DBF", "CODCAD", "Cadastro de Arquivos"},
    {171, "MALADEST", ".DBF", "", "Cadastro de Destinatários"},
    {172, "MALAPRIN", ".DBF", "", "Cadastro Principal em uso"},
    {173, "MALATRA", ".DBF", "CODIGO", "Tabela de Tratamentos"},
    {174, "MALATXT", ".DBF", "", "Tabela de Textos Avulsos"},
    {175, "ESTOQPPC", ".ADT", "NUMPEDPPC;NUMPARPPC", "Arquivo de Parcelas de Compras"},
    {176, "ESTOQSOL", ".ADT", "NUMEROSOL", "Cadastro de Solicitações dos Deptos"},
};
// clang-format on

std::array<CatalogueEntry, KTOTALdeARQUIVOS> makeCatalogue() {
    std::array<CatalogueEntry, KTOTALdeARQUIVOS> entries;
    for (const Row& row : rows) {
        entries[row.number - 1] = {QString::fromUtf8(row.description), row.key1, row.file, row.extension};
    }
    return entries;
}

size_t placeOf(int number) {
    if (number < 1 || number > KTOTALdeARQUIVOS) {
        throw std::out_of_range("table catalogue: no entry " + std::to_string(number));
    }
    return size_t(number - 1);
}

}  // namespace

const CatalogueEntry& TBNOMEARQ(int number) {
    static const std::array<CatalogueEntry, KTOTALdeARQUIVOS> entries = makeCatalogue();
    return entries[placeOf(number)];
}

TTBZNTABELAS& TBZNTABELAS(int number) {
    static std::array<TTBZNTABELAS, KTOTALdeARQUIVOS> tables;
    return tables[placeOf(number)];
}

static constexpr int KMENSAL_LIVROS = 4, KMENSAL_CONTABIL = 98;

bool temARQUIVOSmensais(int number) {
    return number == KMENSAL_LIVROS || number == KMENSAL_CONTABIL;
}

int ARQUIVO_IDENTIFICAseuNUMEROdeTAG(const QString& fileName) {
    const QString name = fileName.section('.', 0, 0).toUpper();
    if (name >= "CONTBL01" && name <= "CONTBL12") return KMENSAL_CONTABIL;
    if (name >= "LIVRON01" && name <= "LIVRON12") return KMENSAL_LIVROS;
    if (name.isEmpty()) return 0;
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number) {
        if (TBNOMEARQ(number).file == name) return number;
    }
    return 0;
}
