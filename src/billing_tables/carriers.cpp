#include "billing_tables/carriers.h"

#include <QComboBox>
#include <algorithm>

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"

namespace {

// Code of the NF-e, text, literal, code of the electronic document register, of the SPED.
constexpr CodeForms kFreightModes[] = {
    {u"1", u"0", u"0", u"0-Remetente(CIF)", u"CIF", u"0", u"1"},
    {u"2", u"1", u"1", u"1-Destinatário(FOB)", u"FOB", u"1", u"2"},
    {u"3", u"2", u"2", u"2-Conta de Terceiros", u"   ", u"1", u"9"},
    {u"4", u"3", u"3", u"3-Próprio do Remetente", u"   ", u"1", u"9"},
    {u"5", u"4", u"4", u"4-Proprio do Destinatário", u"   ", u"1", u"9"},
    {u"9", u"5", u"9", u"9-Sem Transporte", u"   ", u"1", u"9"},
    {u"9", u"5", u"9", u"Código Inválido", u"   ", u"1", u"9"},
};

constexpr CodeForms kTransportKinds[] = {
    {u"1", u"1", u"Ferroviário"}, {u"2", u"2", u"Rodo-Ferroviário"},
    {u"3", u"3", u"Aquaviário"},  {u"4", u"4", u"Dutoviário"},
    {u"5", u"5", u"Aéreo"},       {u"9", u"6", u"Outros"},
    {u"0", u"0", u"Rodoviário"},
};

bool refused(const QString& reason) {
    return MENS_DBSEEK(reason, msgSEM_MENSAGEM);
}

}  // namespace

constinit const CodeDecoder<TtrfreTRADUZ> TRCODFRETxxx{
    kFreightModes, {{1, 0}, {0, 2}, {0, 6}, {0, 5}, {0, 1}, {0, 4}, {0, 3}, {2, 0}}};
constinit const CodeDecoder<TtrgerTRADUZ> TRTPTRANSxxx{kTransportKinds, {{0, 1}, {1, 0}, {0, 2}}};

bool needsCarrier(const QString& freightMode) {
    return freightMode != kNoTransport && freightMode != kSendersTransport &&
           freightMode != kRecipientsTransport;
}

QString freightModeOfPayer(const QString& payer) {
    return payer == "0" || payer == "1" ? "1" : "2";
}

void PREPARA_COMBOBOXdaMODALIDADEdoTRANSPORTE(QComboBox& box, const QString& freightMode) {
    box.clear();
    for (size_t place = 0; place + 1 < std::size(kFreightModes); ++place)
        box.addItem(kFreightModes[place][3].toString());
    box.setMaxVisibleItems(box.count());
    box.setCurrentIndex(TRCODFRETxxx(trfreCODIGOZUNOtoNUMERICO, freightMode).toInt());
}

std::optional<QString> LOCALIZACAO_TRANSPORTADORA(const QString& codeOrCnpj) {
    const QString text = codeOrCnpj.trimmed();
    if (text.isEmpty()) return text;
    if (!FATURTRA.seek({text}) && !FATURTRA.table.locate({"CGCTRANS"}, {text})) return {};
    return FATURTRA.table.text("CODTRANS");
}

bool FATURTRA_KMENS_FRETE(const QString& freightMode, double freight) {
    KMENS_GERAL.clear();
    if (freightMode < "1" || freightMode > "9")
        return refused("NÃO IDENTIFICADO A MODALIDADE DO FRETE." + freightMode);
    return freight == 0 || freightMode != "9" ||
           refused(
               "FOI INFORMADO O VALOR DO FRETE E NÃO FOI INFORMADA A MODALIDADE DO FRETE. NESTE CASO É OBRIGATÓRIO.");
}

// "ABC-1234", or as newer ones stand on the vehicle: "ABC1D23". Notes have it without the dash.
bool isWholePlate(const QString& plate) {
    return std::ranges::count_if(plate, [](QChar sign) { return sign.isLetterOrNumber(); }) == 7;
}

bool CONSISTE_PLACAeESTADO(const QString& plate, const QString& state) {
    REGISTRA("CONSISTE_PLACAeESTADO");
    KMENS_GERAL.clear();
    const bool hasPlate = !TznOBRVCL::ISSTREMPTY(plate), hasState = !TznOBRVCL::ISSTREMPTY(state);
    if (hasPlate && !isWholePlate(plate))
        return refused("PLACA DO VEICULO DEVERÁ SER INFORMADA COM 7 (SETE) CARACTERES (LETRAS E NUMEROS)");
    if (hasPlate && !hasState)
        return refused("ESTADO DA PLACA DO CARRO NÃO FOI INFORMADO. OBRIGATÓRIO QUANDO A PLACA É INFORMADA.");
    if (!hasPlate && hasState)
        return refused("ESTADO DA PLACA DO CARRO FOI INFORMADO SEM A RESPECTIVA PLACA DO CARRO.");
    return LIVROEST.DBSEEK(state, msgSEM_MENSAGEM, tpinfOPCIONAL);
}

void TmanFATURTRA::PREPARA_DADOSdaTRANSPORTADORA(const QString& code) {
    REGISTRA("PREPARA_DADOSdaTRANSPORTADORA");
    PREPVAR(!code.isEmpty() && FATURTRA.seek({code}) ? fmSEMALTERACAO : fmINCLUSAO);
}

bool TmanFATURTRA::check(TfmINCALT) {
    return CONSISTE_PLACAeESTADO(campPLACATRA, campESTPLACTRA) || refuse(campPLACATRA);
}
