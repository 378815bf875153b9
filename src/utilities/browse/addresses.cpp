#include "framework/codes/registration_numbers.h"
#include "framework/state/trace.h"
#include "framework/ui/record_view.h"
#include "parties/addresses/extra_addresses.h"
#include "utilities/browse/table_browses.h"

namespace {

struct TFRMCONTAENDMOSTRA : RecordView {
    TFRMCONTAENDMOSTRA() : RecordView(CONTAEND.table) {
        using namespace TzncnpjieTRATA;
        setWindowTitle("Consulta Arquivo de Endereços de Clientes e Fornecedores");
        const QString number = CGC_EDITA(m_record.text("CGCEND"));
        const QString registration =
            IE_EDITA(m_record.text("INSCREND"), m_record.text("ESTADOEND"), deftamTAMANHO_FIXO);
        Panel page = body();
        page.row("Código", value("CLIFOREND"), "Tipo de endereço",
                 decoded("TIPOEND", TRTIPOEND, trgerCODIGOtoTEXTO));
        page.row("Descrição do endereço", value("DESCREND"));
        page.row("Logradouro", value("ENDEREEND"), "Número", value("NUMENDEND"));
        page.row("Complemento", value("COMPENDEND"), "Bairro", value("BAIRROEND"));
        page.row("Município", value("CIDADEEND"), "Estado", value("ESTADOEND"), "Cep", value("CEPEND"));
        page.row("Telefone", value("TELEFOEND"), "Fax", value("FAXEND"), "Celular", value("CELULAREND"));
        page.row("Nome do Contato", value("NOMECONEND"), "E-Mail do Contato", value("EMAILEND"));
        page.row("CNPJ/C.P.F.", shown("CGCEND", number.trimmed(), 20), "Inscrição Estadual",
                 shown("INSCREND", registration.trimmed(), 20));
        page.row("Registro", recordPlace());
    }
};

}  // namespace

void CONTAEND_CONSULTA() {
    REGISTRA("=1=>CONTAEND_CONSULTA");
    CSEXECUTA({.table = CONTAEND.table,
               .criteria = {{"Cóigo (Vários)", "CLIFOREND"},
                            {"Descrição do Endereço", "DESCREND"},
                            {"Estado", "ESTADOEND"},
                            {"Logradouro", "ENDEREEND"},
                            {"Município", "CIDADEEND"},
                            {"Nome do Contato", "NOMECONEND"},
                            {"Número do Imóvel", "NUMENDEND"}},
               .columns = {{"Tipo", "TIPOEND", 35},
                           {"Código", "CLIFOREND", 100},
                           {"Descrição", "DESCREND", 170},
                           {"Logradouro", "ENDEREEND", 350}},
               .PROC_ONCLICK = [] { TFRMCONTAENDMOSTRA().exec(); }});
}
