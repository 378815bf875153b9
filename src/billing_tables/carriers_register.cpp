// Maintenance and listing of the carriers.
#include "billing_tables/carriers.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/text_report.h"
#include "parties/addresses/address_form.h"

namespace {

Table& carriers = DMFATURA.TBFATURTRA;

class TFRMFATURTRAINCALT : public AddressForm {
  public:
    TFRMFATURTRAINCALT(TmanFATURTRA& carrier, TfmINCALT mode) : AddressForm(carrier, mode) {
        MaskedEdit& cep = masked(carrier.campCEPTRANS, "!99999-999;1; ");
        LineEdit &street = field(carrier.campENDETRANS), &district = field(carrier.campBAIRTRANS),
                 &city = field(carrier.campCIDTRANS), &state = field(carrier.campESTTRANS);
        Panel page = body();
        page.row("Código", field(carrier.campCODIGOTRA, "TXTCODIGOTRA"));
        page.row("Razão Social da Transportadora", field(carrier.campNOMETRANS));
        page.row("Cep", cep, "Bairro", district);
        page.row("Logradouro", street);
        page.row("Número", field(carrier.campNUMENDTRA), "Complemento", field(carrier.campCOMPENDTRA));
        page.row("Município", city, "Estado", state);
        page.row("Telefone", field(carrier.campTELEFOTRA, "TXTTELEFOTRA"), "Fax",
                 field(carrier.campFAXTRA, "TXTFAXTRA"));
        page.row("Nome do Contato", field(carrier.campCONTATO));
        page.row("E-Mail do Contato", field(carrier.campEMAILTRANS));
        page.row("Home Page ", field(carrier.campHOMEPGTRA));
        page.row("C.N.P.J./C.P.F.", field(carrier.campCGCTRANS), "Inscrição Estadual",
                 field(carrier.campINSCTRANS));
        page.row("Inscrição C.C.M.", field(carrier.campCCMTRA), "RNTRC - ANTT", field(carrier.campRNTRCTRA));
        page.row("Via de Transporte", field(carrier.campVIATRANS));
        page.row("Placa do Veiculo", field(carrier.campPLACATRA), "Estado da Placa",
                 field(carrier.campESTPLACTRA, 2));
        completeAddress(cep, {&street, &district, &city, &state});
        state.setEnabled(isDisplay());  // the municipality tells it
    }
};

void printCarrier(TznPRINT& print) {
    const auto text = [](const char* column) { return carriers.text(column); };
    print.LINHA(2)
        .COLUNA(0, text("CODTRANS"), 14)
        .COLUNA(1, text("NOMETRANS"), 40)
        .COLUNA(1, TzncnpjieTRATA::CGC_EDITA(text("CGCTRANS")), 18)
        .COLUNA(1, text("INSCTRANS"), 16)
        .COLUNA(1, text("RNTRCTRA"), 16)
        .COLUNA(1, carriers.date("DATAINC"))
        .COLUNA(1, text("QUEMINC"));
    // A line of columns, each behind its caption; none when all of them are empty.
    const auto line = [&](std::initializer_list<std::pair<const char*, const char*>> parts,
                          bool always = false) {
        QString whole;
        for (const auto& [caption, column] : parts) {
            whole += caption + text(column);
            always |= !carriers.isEmpty(column);
        }
        if (always) print.LINHA(1).COLUNA(0, whole);
    };
    line({{"", "ENDETRANS"}, {"/", "NUMENDTRA"}, {"/", "COMPENDTRA"}, {"/", "CIDTRANS"}, {"/", "BAIRTRANS"}});
    line({{"", "ESTTRANS"},
          {"/", "CEPTRANS"},
          {"/Tel.: ", "TELEFONE"},
          {"/Fax: ", "FAX_TELEX"},
          {"/HP: ", "HOMEPGTRA"}},
         true);
    line({{"Contato: ", "CONTATO"}, {" / Email: ", "EMAILTRANS"}});
    line({{"CCM: ", "CCMTRA"},
          {" / Via transporte: ", "VIATRANS"},
          {" / Veiculo: ", "PLACATRA"},
          {"/", "ESTPLACTRA"}});
}

}  // namespace

const Register FATURTRA{
    .table = carriers,
    .nameColumn = "NOMETRANS",
    .notInformed = "CÓDIGO DA TRANSPORTADORA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA TRANSPORTADORA INEXISTENTE NO CADASTRO DE TRANSPORTADORAS: %1",
    .alreadyExists = "INCLUSÃO DE TRANSPORTADORA JÁ EXISTENTE NO CADASTRO: %1",
    .right = 18,
    .form = openRegisterForm<TmanFATURTRA, TFRMFATURTRAINCALT>,
    .columns = {{"Código", "CODTRANS", 125},
                {"Estado", "ESTTRANS", 55},
                {"Razão Social da Transportadora", "NOMETRANS", 350}},
    .criteria = {{"Código da Transportadora", "CODTRANS"},
                 {"CNPJ da Transportadora", "CGCTRANS"},
                 {"Endereço", "ENDETRANS"},
                 {"Estado", "ESTTRANS"},
                 {"Município", "CIDTRANS"},
                 {"Razão Social", "NOMETRANS"},
                 {"Placa do Veiculo", "PLACATRA"}},
    .relatedTables = {&DMLIVROS.TBLIVROEST, &DMCONTAS.TBCONTAMUN},
    .deletionTitle = "Código: {CODTRANS}",
    .deletionLog = "Código: {CODTRANS}",
    .listing =
        {.title = "CADASTRO DE TRANSPORTADORAS",
         .width = 130,
         .explanation = {"   Esta função irá emitir uma listagem de todas as Tranportadoras",
                         "cadastradas no sistema ate o momento. Em seguida será solicitada a",
                         "ordem de emissão da listagem que poderá ser em ordem de código ou",
                         "por ordem alfabética do nome da transportadora."},
         .headings =
             {"Código         Razão Social da transportadora           CNPJ               I.E.             R.N.T.R.C.       Incluído em - Por",
              "------         ------------------------------           ----               ----             ----------       -----------------"},
         .whose = "da Transportadora",
         .record = printCarrier,
         .totalColumn = 45,
         .total = "Total de Transportadoras listadas: "},
};
