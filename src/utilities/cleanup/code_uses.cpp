#include "utilities/cleanup/code_uses.h"

#include "framework/state/state.h"

CodeUses customerCodeUses() {
    QStringList others{"ORCAMAPO", "ORCAMLIC", "ORCAMDIS", "ORCAMPRO", "ORCAMSUP",
                       "ATIVOBEM", "CONTBH00", "CONTBLOG", "ESTOQCRE", "ESTOQDEP",
                       "ESTOQHMO", "ESTOQMOV", "ESTOQPDC", "ESTOQSAL", "LIVRODOC"};
    if (znGERAL.STR_I_LIVROS != defintSEM_INTEGRACAO) others << "LIVROINV";
    return {"CONTACLI",
            {{"CONTAEND", "CLIFOREND"},
             {"ATIVOBEM", "CODCLIBEM"},
             {"CONTACLI", "CODIGOCLI"},
             {"CONTAACO", "CODIGOACO", "TIPCODACO", "BRCN"},
             {"CONTAAFI", "CODIGOAFI", "TIPCODAFI", "C"},
             {"CONTAAGR", "CODIGO"},
             {"CONTACON", "CODCLICON"},
             {"CONTADSC", "CODIGODSC", "TIPCODDSC", "C"},
             {"CONTAGER", "CLIFORGER", "TIPOCOMGER", "R"},
             {"CONTARFI", "CODIGORFI", "TIPOCOMRFI", "R"},
             {"CONTASER", "CODCLICON"},
             {"CONTATOT", "CLIFORTOT", "TIPCODTOT", "C"},
             {"CONTATPR", "CODCLITPR"},
             {"CONTACPD", "CODCLICPD"},
             {"CONTAHCP", "CODCLICPD"},
             {"CONTACOM", "CLIFORCOM", "TIPOCOMCOM", "R"},
             {"CONTAHCO", "CLIFORCOM", "TIPOCOMCOM", "R"},
             {"CONTASUS", "CLIFORCOM", "TIPOCOMCOM", "R"},
             // Under these keys the entries of a receivable are found again when it is settled or removed.
             {"CONTBLOG", "CHAVESIST", "CODSISTEMA", nullptr, "09R"},
             {"CONTBH00", "CHAVEH00", "MESH00", nullptr, "LG09R"},
             {"ESTOQCRE", "CLIFORCRE", "TIPCODCRE", "C"},
             {"ESTOQDEP", "CLIFORDEP", "TIPCODDEP", "C"},
             {"ESTOQPDC", "CODCLIPDC"},
             {"ESTOQSAL", "CLIFORSAL", "TIPCODSAL", "C"},
             {"ESTOQMOV", "CLIFORMOV", "TIPCODMOV", "C"},
             {"ESTOQHMO", "CLIFORMOV", "TIPCODMOV", "C"},
             {"FATURCCM", "CODCLICCM"},
             {"FATUREQU", "CODCLIEQU"},
             {"FATURSER", "CODCLI"},
             {"FATURCTV", "CODCLICTV"},
             {"FATURHCT", "CODCLICTV"},
             {"FATURPED", "CODCLIPED"},
             {"FATURHPE", "CODCLIPED"},
             {"LIVRODOC", "CLIFORDOC", "TIPONFDOC", "S"},
             {"LIVROINV", "CLIFORINV"},
             {"ORCAMAPO", "CODCLIAPO"},
             {"ORCAMLIC", "CODCLICCL"},
             {"ORCAMDIS", "CODCLIDIS"},
             {"ORCAMPRO", "CODCLIPRO"},
             {"ORCAMSUP", "CODCLISUP"},
             {"RECONHLA", "CLIFORLAN", "TIPOLAN", "C"},
             {"RECONLAN", "CLIFORLAN", "TIPOLAN", "C"},
             {"RECONSUS", "CLIFORLAN", "TIPOLAN", "C"}},
            others};
}

CodeUses productCodeUses() {
    QStringList others;
    if (znGERAL.IS_I_ESTOQUE)
        others << "ESTOQOBC"
               << "ESTOQPSC";
    if (znGERAL.STR_I_LIVROS != defintSEM_INTEGRACAO) others << "LIVROINV";
    return {"ESTOQMAT",
            {{"ATIVOBEM", "CODMATBEM"}, {"ESTOQBAR", "CODMATBAR"},
             {"ESTOQCRE", "CODMATCRE"}, {"ESTOQDEP", "CODMATDEP"},
             {"ESTOQEXP", "CODMATEXP"}, {"ESTOQEXP", "COMPMAT"},
             {"ESTOQHMO", "CODMATMOV"}, {"ESTOQMAT", "CODIGOMAT"},
             {"ESTOQMOV", "CODMATMOV"}, {"ESTOQMPR", "CODMATMPR"},
             {"ESTOQOBC", "CODMATOBC"}, {"ESTOQPSC", "CODMATPSC"},
             {"ESTOQSAL", "CODMATSAL"}, {"CONTATPR", "CODMATTPR"},
             {"FATUREQU", "CODMATEQU"}, {"FATUROPE", "CODMATOPE", "TIPHISTOPE", "MSJB"},
             {"FATURPEM", "CODMATPEM"}, {"FATURPEM", "CODMATVIN"},
             {"LIVROINV", "CODMATINV"}, {"LIVROMER", "CODMATMER"}},
            others};
}

CodeUses municipalityNameUses() {
    return {"CONTAMUN",
            {{"EMPREINS", "CIDADEINS", "ESTADOINS"},
             {"EMPREINS", "CIDADEECT", "ESTADOECT"},
             {"CONTAADM", "CIDADEADM", "ESTADOADM"},
             {"CONTAAFI", "CIDADEAFI", "ESTADOAFI"},
             {"CONTAAGE", "CIDADE", "ESTADO"},
             {"CONTACLI", "CIDADECLI", "ESTADOCLI"},
             {"CONTAEND", "CIDADEEND", "ESTADOEND"},
             {"CONTAFOR", "CIDADEFOR", "ESTADOFOR"},
             {"CONTAMUN", "CIDADEMUN", "ESTADOMUN"},
             {"ESTOQFAB", "CIDADE", "ESTADO"},
             {"ESTOQTDE", "CIDADETDE", "ESTADOTDE"},
             {"FATURSER", "CIDADESER", "ESTADOSER"},
             {"FATURTRA", "CIDTRANS", "ESTTRANS"},
             {"FATUREQU", "CIDADEEQU", "ESTADOEQU"},
             {"FATURVEN", "CIDADEVEN", "ESTADOVEN"}},
            {}};
}
