#include "framework/registers/check_up.h"

#include "framework/state/trace.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

void TckpPRINCIPAL::CKP_AEXLISTA_MENSAGEM(const QString& finding) {
    oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ, finding);
}

bool CKP_CABECALHO() {
    REGISTRA("CKP_CABECALHO");
    return SIM_NAO(
        "   Esta função efetuará uma série de consistências e apurações de posições nos arquivos existentes no sistema. Para as irregularidades encontradas, o sistema corrigirá de acordo com os padrões definidos para cada caso.\r\n"
        "   Quando houver geração de registros, será necessário que em seguida seja apurado pelo usuário, o motivo da irregularidade, bem bem como se este motivo que gerou a correção está correto.\r\n"
        "   Caso seja respondida afirmativamente a pergunta abaixo, em seguida, para cada uma das verificações e apurações, será pedido confirmação de sua necessidade ou não. Isto significa que somente uma parte das mesmas poderá ser feita, sem prejuízo das demais.",
        "Confirma CHECK UP do Sistema ?");
}

bool CONFIRMACAOpeloUSUARIOdaOPCAO_SELECIONADA() {
    REGISTRA("CONFIRMACAOpeloUSUARIOdaOPCAO_SELECIONADA");
    return SIM_NAO(
        "ATENÇÃO:\r\n"
        "A Opção selecionada irá efetuar mudanças importantes no Banco de Dados.\r\n"
        "Portanto, verifique com certeza se a mesma poderá ser executada.\r\n"
        "Uma vez confirmada não será possível qualquer reversão nos resultados obtidos.",
        "N_ATENÇÃO: Confirma a opção Selecionada ?");
}

void CKP_ENCERRAMENTO(int errors) {
    REGISTRA("CKP_ENCERRAMENTO");
    REORGANIZACAOdeARQUIVOS_MARCADOS();
    if (errors)
        TznOBRVCL::MENSAGEM(
            "(*) Os itens incluídos são de erros encontrados. Deverão ser pesquisados e corrigidos.", somERRO,
            "CheckUp concluído");
}
