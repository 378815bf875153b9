#include "fiscal_books/books/document.h"

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/text/numbers.h"

TmanLIVRODOC::TmanLIVRODOC() : CODEMPDOC(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO) {}

QString TmanLIVRODOC::DATACLAS() const {
    return TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, DATCONTDOC);
}

double TmanLIVRODOC::TOTVALITEMER() const {
    double total = 0;
    for (const TKTBMERSERePRO& item : KTBMERSERePRO) total += item.MER_VALITEMER;
    return FLOAT_ROUND(total, 2);
}

template <class Value>
static int placeOf(const QList<TKTBMERSERePRO>& items, const Value& value, Value TKTBMERSERePRO::*field) {
    const auto item = std::ranges::find(items, value, field);
    return item == items.end() ? -1 : int(item - items.begin());
}

int TmanLIVRODOC::MER_PESQUISA_PRODUTOnaTABELAporITEM(int number) const {
    return placeOf(KTBMERSERePRO, number, &TKTBMERSERePRO::MER_NUMMATMER);
}

int TmanLIVRODOC::MER_PESQUISA_PRODUTOnaTABELAporCODIGO(const QString& product) const {
    return placeOf(KTBMERSERePRO, product, &TKTBMERSERePRO::MER_CODMATMER);
}

void TmanLIVRODOC::APURA_VALOR_CONTABILdoPRODUTO() {
    const auto valueOf = [this](const TKTBMERSERePRO& item) {
        const double expenses =
            VALCONTDOC == 0 ? 0 : FLOAT_ROUND(campDESPACEDOC / VALCONTDOC * item.MER_VALITEMER, 2);
        // The other discounts are parts of this one.
        return item.MER_VALITEMER + item.MER_VALIPIMER + item.MER_NAOCREIPIM + expenses + item.MER_VALSTRMER -
               item.MER_VALDESCMER;
    };
    double sum = 0;
    for (TKTBMERSERePRO& item : KTBMERSERePRO) {
        const bool isLast = &item == &KTBMERSERePRO.last();
        if (item.MER_VALCONTMER == 0 && !(isLast && VALCONTDOC == 0))
            item.MER_VALCONTMER = FLOAT_ROUND(isLast ? VALCONTDOC - sum : valueOf(item), 2);
        sum += item.MER_VALCONTMER;
    }
}

TKTBMERSERePRO TmanLIVRODOC::summaryItem() const {
    TKTBMERSERePRO item;
    item.MER_NUMMATMER = 1;
    item.MER_CODNCMMER = "9999.99.99";
    item.MER_CODUNIMER = "UN";
    item.MER_CODFISMER = CODFISDOC;
    item.MER_VALITEMER = FLOAT_ROUND(VALCONTDOC - VALIPIDOC, 2);
    item.MER_VALDESCMER = VALDESCDOC;
    item.MER_VALZICMMER = VALZICMDOC;
    item.MER_VALZIPIMER = VALZIPIDOC;

    item.MER_CSTICMMER = VALICMDOC != 0 ? "000" : ISEICMDOC != 0 ? "040" : "090";
    item.MER_ALIQICMMER_AliquotaPropria = ALIQICMDOC;
    item.MER_INCICMMER = INCICMDOC;
    item.MER_ISEICMMER = ISEICMDOC;
    item.MER_OUTICMMER = OUTICMDOC;
    item.MER_VALICMMER = VALICMDOC;
    item.MER_VICMFCPMER = VICMFCPDOC;
    item.MER_VICMUFDMER = VICMUFDDOC;
    item.MER_VICMUFRMER = VICMUFRDOC;
    item.MER_INCSTRMER = INCSTRDOC;
    item.MER_VALSTRMER = VALSTRDOC;

    item.MER_CSTIPIMER = VALIPIDOC != 0 ? "50" : ISEIPIDOC != 0 ? "52" : "53";
    item.MER_ALIQIPIMER = ALIQIPIDOC;
    item.MER_INCIPIMER = INCIPIDOC;
    item.MER_ISEIPIMER = ISEIPIDOC;
    item.MER_NAOCREIPIM = NAOCREIPI;
    item.MER_OUTIPIMER = OUTIPIDOC;
    item.MER_VALIPIMER = VALIPIDOC;
    item.MER_VDEVIPIMER = VDEVIPIDOC;

    item.MER_CSTPISMER = CSTPISDOC;
    item.MER_ALIPISCMER = ALIPISCDOC;
    item.MER_INCPISCMER = INCPISCDOC;
    item.MER_VALPISCMER = VALPISCDOC;
    item.MER_CSTFINMER = CSTFINDOC;
    item.MER_ALIFINCMER = ALIFINCDOC;
    item.MER_INCFINCMER = INCFINCDOC;
    item.MER_VALFINCMER = VALFINCDOC;
    return item;
}

static constexpr std::pair<const char*, const char*> kOrigins[] = {{"D", "Manutenção - Digitação"},
                                                                   {"A", "Livros - Arquivo Externo"},
                                                                   {"X", "Livros - Arquivo Digital"},
                                                                   {"F", "Faturamento - Emissão"},
                                                                   {"Z", "Independente"}};

QString LIVRODOC_TRORIGEMDOC(const QString& code) {
    if (code.trimmed().isEmpty()) return "Não disponível";
    for (const auto& [origin, text] : kOrigins)
        if (code.trimmed() == origin) return text;
    return "Código Inválido: " + code;
}

QString codeOfOrigin(int place) {
    return kOrigins[std::min(size_t(place), std::size(kOrigins) - 1)].first;
}

bool IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO(const QString& species, TconsRECIBO receipts) {
    return QStringList{"RPS", "NFS", "NFFS", "NF-e"}.contains(species) ||
           (species == "R" && receipts == consCONSIDERA_RECIBO);
}

bool IDENTIFICA_NOTA_FISCALdeSERVICO(const QString& species, const QString& cfop, TconsRECIBO receipts) {
    return IDENTIFICA_MODELOdeDOCUMENTOdeSERVICO(species, receipts) || cfop.mid(2, 3) == "933";
}
