#include "utilities/cleanup/code_uses.h"

// No supplier has the code of a customer that is changed: what the books keep under it as an entry is a note
// of our own, for goods that he has sent back.
CodeUses customerCodeUses() {
    return {"CONTACLI",
            {{"CONTAEND", "CLIFOREND"},
             {"ATIVOBEM", "CODCLIBEM"},
             {"CONTACLI", "CODIGOCLI"},
             {"CONTAACO", "CODIGOACO", "TIPCODACO", "BRCN"},
             {"CONTAAFI", "CODIGOAFI", "TIPCODAFI", "CF"},
             {"CONTAAGR", "CODIGO"},
             {"CONTACON", "CODCLICON"},
             {"CONTADSC", "CODIGODSC", "TIPCODDSC", "C"},
             {"CONTAGER", "CLIFORGER", "TIPOCOMGER", "R"},
             {"CONTARFI", "CODIGORFI", "TIPOCOMRFI", "R"},
             {"CONTASER", "CODCLICON"},
             {"CONTATOT", "CLIFORTOT", "TIPCODTOT", "C"},
             {"CONTATOT", "CODIGOTOT", "TIPCODTOT", "C"},  // of one without CNPJ and CPF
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
             {"LIVRODOC", "CLIFORDOC", "TIPONFDOC", "SE"},
             {"LIVROINV", "CLIFORINV"},
             {"ORCAMAPO", "CODCLIAPO"},
             {"ORCAMLIC", "CODCLICCL"},
             {"ORCAMDIS", "CODCLIDIS"},
             {"ORCAMPRO", "CODCLIPRO"},
             {"ORCAMSUP", "CODCLISUP"},
             {"RECONHLA", "CLIFORLAN", "TIPOLAN", "C"},
             {"RECONLAN", "CLIFORLAN", "TIPOLAN", "C"},
             {"RECONSUS", "CLIFORLAN", "TIPOLAN", "C"}}};
}

CodeUses productCodeUses() {
    return {"ESTOQMAT", {{"ATIVOBEM", "CODMATBEM"}, {"ESTOQBAR", "CODMATBAR"},
                         {"ESTOQCRE", "CODMATCRE"}, {"ESTOQDEP", "CODMATDEP"},
                         {"ESTOQEXP", "CODMATEXP"}, {"ESTOQEXP", "COMPMAT"},
                         {"ESTOQHMO", "CODMATMOV"}, {"ESTOQMAT", "CODIGOMAT"},
                         {"ESTOQMOV", "CODMATMOV"}, {"ESTOQMPR", "CODMATMPR"},
                         {"ESTOQOBC", "CODMATOBC"}, {"ESTOQPSC", "CODMATPSC"},
                         {"ESTOQSAL", "CODMATSAL"}, {"CONTATPR", "CODMATTPR"},
                         {"FATUREQU", "CODMATEQU"}, {"FATUROPE", "CODMATOPE", "TIPHISTOPE", "MSJB"},
                         {"FATURPEM", "CODMATPEM"}, {"FATURPEM", "CODMATVIN"},
                         {"LIVROINV", "CODMATINV"}, {"LIVROMER", "CODMATMER"}}};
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
             {"FATURVEN", "CIDADEVEN", "ESTADOVEN"}}};
}
