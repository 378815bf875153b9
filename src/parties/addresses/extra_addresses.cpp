#include "parties/addresses/extra_addresses.h"

#include <algorithm>

#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"

static Table& extra = DMCONTAS.TBCONTAEND;

// Kinds of address

static constexpr CodeForms kKinds[] = {
    {u"C", u"1", u"Endereço de Cobrança"}, {u"E", u"2", u"Endereço de Entrega "},
    {u"O", u"3", u"Outro endereço      "}, {u"P", u"4", u"Endereço Principal  "},
    {u"N", u"4", u"Não identificado    "},
};
static constexpr CodeWay kWays[] = {{0, 1}, {1, 0}, {0, 2}, {1, 2}};
const CodeDecoder<TtrgerTRADUZ> TRTIPOEND(kKinds, kWays);

static QString letterOf(int which) {
    return TRTIPOEND(trgerNUMERICOtoCODIGO, {}, which).toString();
}

// Columns of the addresses. Their names end in END, CLI or FOR.

struct AddressColumn {
    const char* name;
    QString TKTBENDERECO::*field;
};
static constexpr AddressColumn kColumns[] = {
    {"DESCR", &TKTBENDERECO::END_DESCREND},       {"ENDERE", &TKTBENDERECO::END_ENDERECO},
    {"NUMEND", &TKTBENDERECO::END_NUMERO},        {"COMPEND", &TKTBENDERECO::END_COMPLEMENTO},
    {"BAIRRO", &TKTBENDERECO::END_BAIRRO},        {"CIDADE", &TKTBENDERECO::END_CIDADE},
    {"ESTADO", &TKTBENDERECO::END_ESTADO},        {"CEP", &TKTBENDERECO::END_CEP},
    {"TELEFO", &TKTBENDERECO::END_TELEFONE},      {"FAX", &TKTBENDERECO::END_FAX},
    {"CELULAR", &TKTBENDERECO::END_CELULAR},      {"NOMECON", &TKTBENDERECO::END_NOMEdoCONTATO},
    {"EMAIL", &TKTBENDERECO::END_EMAILdoCONTATO}, {"CGC", &TKTBENDERECO::END_CGCCPF},
    {"INSCR", &TKTBENDERECO::END_INSCR},
};

static TKTBENDERECO addressIn(const Cursor& record, const char* suffix, const QString& letter) {
    TKTBENDERECO address;
    for (const AddressColumn& column : kColumns) {
        const int place = record.columnIndex(QString(column.name) + suffix);
        if (place >= 0) address.*column.field = record.text(place);
    }
    address.END_TIPOEND = letter;
    return address;
}

static TKTBENDERECO extraAddressIn(const Cursor& record) {
    TKTBENDERECO address = addressIn(record, "END", record.text("TIPOEND"));
    address.END_QUEMINC = record.text("QUEMINC");
    address.END_QUEMALT = record.text("QUEMALT");
    address.END_DATAINC = record.date("DATAINC");
    address.END_DATAALT = record.date("DATAALT");
    return address;
}

QString TKTBENDERECO::END_ENDCOMPLETO40() const {
    return END_ENDCOMPLETOxx(40);
}
QString TKTBENDERECO::END_ENDCOMPLETOxx(int length) const {
    if (END_NUMERO.isEmpty()) return END_ENDERECO;
    const QString number = END_NUMERO + (END_COMPLEMENTO.isEmpty() ? "" : " " + END_COMPLEMENTO);
    const qsizetype room = qMax(0, length - 1 - number.size());
    return END_ENDERECO.left(room).trimmed() + "," + number;
}

// Texts, which lie in pieces in the columns of addresses

struct TextPiece {
    int line, start, length;
    const char* column;
    int place = 0;
};
static constexpr TextPiece kPieces[] = {
    {0, 0, 40, "ENDEREEND"}, {0, 40, 20, "EMAILEND"},  {1, 0, 40, "NOMECONEND"}, {1, 40, 20, "CIDADEEND"},
    {2, 0, 20, "BAIRROEND"}, {2, 20, 20, "DESCREND"},  {2, 40, 14, "CGCEND"},    {2, 54, 6, "EMAILEND", 20},
    {3, 0, 20, "FAXEND"},    {3, 20, 20, "TELEFOEND"}, {3, 40, 16, "INSCREND"},  {3, 56, 4, "EMAILEND", 26},
};

static QString letterOf(TtextoCONTAEND kind) {
    return QChar(int(kind));
}

KENDCAMPO LE_TEXTO_CONTAEND(const QString& party, TtextoCONTAEND kind) {
    KENDCAMPO lines;
    const OpenTables opened(extra);
    if (!opened) return lines;
    const Position position(extra);
    if (!CONTAEND.seek({party, letterOf(kind)})) return lines;
    for (const TextPiece& piece : kPieces)
        lines[size_t(piece.line)] +=
            extra.rawText(piece.column).mid(piece.place, piece.length).leftJustified(piece.length);
    for (QString& line : lines) line = line.trimmed();
    return lines;
}

bool GRAVA_TEXTO_CONTAEND(const QString& party, TtextoCONTAEND kind, const KENDCAMPO& lines) {
    const OpenTables opened(extra);
    if (!opened) return false;
    const Position position(extra);
    const bool exists = CONTAEND.seek({party, letterOf(kind)});
    if (exists ? !LOCK_REG(extra) : !APPEND_REG(extra)) return false;
    extra.set("CLIFOREND", party);
    extra.set("TIPOEND", letterOf(kind));
    QMap<QString, QString> columns;
    for (const TextPiece& piece : kPieces) {
        QString& column = columns[piece.column];
        column = column.leftJustified(piece.place) +
                 lines[size_t(piece.line)].mid(piece.start, piece.length).leftJustified(piece.length);
    }
    for (auto column = columns.begin(); column != columns.end(); ++column)
        extra.set(column.key(), column.value());
    extra.post();
    return true;
}

// The party

bool TmanCONTAEND::isCustomer() const {
    return m_party.columnIndex("CODIGOCLI") >= 0;
}
QString TmanCONTAEND::CODIGO() const {
    return m_party.text(isCustomer() ? "CODIGOCLI" : "CODIGOFOR");
}

KENDCAMPO& TmanCONTAEND::TEXTO(TtextoCONTAEND kind) {
    return std::ranges::find(m_texts, kind, &Text::kind)->lines;
}

bool TmanCONTAEND::isShared(const QString& party, int which) const {
    Table& others = isCustomer() ? DMCONTAS.TBCONTAFOR : DMCONTAS.TBCONTACLI;
    const OpenTables opened(others);
    if (!opened) return true;  // nobody knows: better keep it
    const auto other = cursorBy(others, isCustomer() ? "CONTAFOR" : "CONTACLI");
    return other->seek(party) && other->text("OUTROEND").mid(which - 1, 1) == letterOf(which);
}

// Loading

void TmanCONTAEND::LEITURAdosENDERECOS(TfmINCALT mode) {
    m_addresses = m_loaded = {};
    for (Text& text : m_texts) text.lines = text.loaded = {};
    TKTBENDERECO& principal = KTBENDERECO(endPRINCIPAL);
    principal.END_TIPOEND = "P";
    if (mode == fmINCLUSAO) return;

    principal = addressIn(m_party, isCustomer() ? "CLI" : "FOR", "P");
    const OpenTables opened(extra);
    if (!opened) return;
    const Position position(extra);
    const bool isNew = mode == fmDUPLICACAO;
    const QString letters = m_party.text("OUTROEND");
    for (int which = endCOBRANCA; which <= endOUTRO; ++which) {
        const QString letter = letters.mid(which - 1, 1);
        if (letter != letterOf(which) || !CONTAEND.seek({CODIGO(), letter})) continue;
        KTBENDERECO(which) = extraAddressIn(extra);
        if (isNew)
            KTBENDERECO(which).END_FLAGALT = fmINCLUSAO;
        else
            m_loaded[size_t(which - 1)] = KTBENDERECO(which);
    }
    for (Text& text : m_texts) {
        if (text.isCustomers() != isCustomer()) continue;
        text.lines = LE_TEXTO_CONTAEND(CODIGO(), text.kind);
        if (!isNew) text.loaded = text.lines;
    }
}

void TmanCONTAEND::startAnew() {
    m_loaded = {};
    for (TKTBENDERECO& address : m_addresses)
        if (address.END_TIPOEND != "N" && address.END_FLAGALT == fmSEMALTERACAO)
            address.END_FLAGALT = fmINCLUSAO;
    for (Text& text : m_texts) text.loaded = {};
}

const TKTBENDERECO& TmanCONTAEND::ENDERECO_ESCOLHIDO(int which) const {
    const TKTBENDERECO& address = KTBENDERECO(which);
    return address.END_TIPOEND == "N" ? KTBENDERECO(endPRINCIPAL) : address;
}

// Writing

static bool isSame(const TKTBENDERECO& one, const TKTBENDERECO& other) {
    return std::ranges::all_of(
        kColumns, [&](const AddressColumn& column) { return one.*column.field == other.*column.field; });
}

bool TmanCONTAEND::mayChangeShared(const QString& party) const {
    const OpenTables opened(extra);
    if (!opened) return false;
    const Position position(extra);
    for (int which = endCOBRANCA; which <= endOUTRO; ++which) {
        const TKTBENDERECO& address = KTBENDERECO(which);
        if (address.END_FLAGALT == fmSEMALTERACAO || address.END_FLAGALT == fmEXCLUSAO) continue;
        if (!CONTAEND.seek({party, letterOf(which)}) || isSame(extraAddressIn(extra), address) ||
            !isShared(party, which))
            continue;
        const QString kind = TRTIPOEND(trgerNUMERICOtoTEXTO, {}, which).toString().trimmed();
        const QString other = isCustomer() ? "Fornecedor" : "Cliente";
        if (!SIM_NAO(kind + ": o " + other +
                         " de mesmo código utiliza o mesmo endereço, que será alterado para os dois.",
                     "N_Confirma a alteração ?"))
            return false;
    }
    return true;
}

bool TmanCONTAEND::writeAddress(const TKTBENDERECO& address, int which) {
    const bool exists = CONTAEND.seek({CODIGO(), letterOf(which)});
    if (address.END_FLAGALT == fmEXCLUSAO) return !exists || isShared(CODIGO(), which) || removeRecord(extra);
    if (exists ? !LOCK_REG(extra) : !APPEND_REG(extra)) return false;
    extra.set("CLIFOREND", CODIGO());
    extra.set("TIPOEND", letterOf(which));
    extra.set(exists ? "QUEMALT" : "QUEMINC", znGERAL.CODIGOUSU);
    extra.set(exists ? "DATAALT" : "DATAINC", znGERAL.DATADIA);
    // What the user has left alone may have been changed by another station meanwhile.
    const TKTBENDERECO& loaded = m_loaded[size_t(which - 1)];
    for (const AddressColumn& column : kColumns)
        if (!exists || loaded.END_TIPOEND == "N" || address.*column.field != loaded.*column.field)
            extra.set(QString(column.name) + "END", address.*column.field);
    extra.post();
    return true;
}

bool TmanCONTAEND::GRAVACAOdosENDERECOS() {
    const OpenTables opened(extra);
    if (!opened) return false;
    const Position position(extra);
    ChangeGroup changes;
    const QString lettersBefore = m_party.text("OUTROEND");
    QString letters = lettersBefore.leftJustified(3, 'N');
    for (int which = endCOBRANCA; which <= endOUTRO; ++which) {
        const TKTBENDERECO& address = KTBENDERECO(which);
        if (address.END_FLAGALT == fmSEMALTERACAO) continue;
        if (!writeAddress(address, which)) return false;
        letters.replace(which - 1, 1, address.END_FLAGALT == fmEXCLUSAO ? "N" : letterOf(which));
    }
    if (letters != lettersBefore.leftJustified(3, 'N') && !writeColumn(m_party, "OUTROEND", letters))
        return false;
    for (const Text& text : m_texts)
        if (text.lines != text.loaded && !GRAVA_TEXTO_CONTAEND(CODIGO(), text.kind, text.lines)) return false;
    changes.commit();
    return true;
}

bool TmanCONTAEND::CONTAEND_EXCLUSAO() {
    REGISTRA("CONTAEND_EXCLUSAO");
    const OpenTables opened(extra);
    if (!opened) return false;
    const Position position(extra);
    QStringList letters;
    for (int which = endCOBRANCA; which <= endOUTRO; ++which)
        if (!isShared(CODIGO(), which)) letters << letterOf(which);
    for (const Text& text : m_texts)
        if (text.isCustomers() == isCustomer()) letters << letterOf(text.kind);
    ChangeGroup changes;
    for (const QString& letter : letters)
        while (CONTAEND.seek({CODIGO(), letter}))
            if (!removeRecord(extra)) return false;
    changes.commit();
    return true;
}

bool CONTAEND_EXCMESMO() {
    return removeRecord(extra);
}

// Printing

QString TmanCONTAEND::PREP_ENDERECOdeENTREGA() const {
    const TKTBENDERECO& address = KTBENDERECO(endENTREGA);
    QStringList parts{address.END_ENDERECO + ", " + address.END_NUMERO};
    if (!address.END_COMPLEMENTO.isEmpty()) parts << address.END_COMPLEMENTO;
    parts << address.END_BAIRRO << address.END_CIDADE << address.END_ESTADO;
    return parts.join(" - ");
}

void TmanCONTAEND::LISTA_OUTROS_ENDERECOS(TznPRINT& print) const {
    static constexpr const char* titles[] = {"Endereço Cobrança: ", "Endereço Entrega: ", "Outro Endereço: "};
    for (int which = endCOBRANCA; which <= endOUTRO; ++which) {
        const TKTBENDERECO& address = KTBENDERECO(which);
        if (address.END_TIPOEND == "N") continue;
        QString text = titles[which - 1] + address.END_DESCREND + " / " + address.END_ENDERECO + ", " +
                       address.END_NUMERO;
        const auto add = [&](const char* caption, const QString& value) {
            if (!value.isEmpty()) text += caption + value;
        };
        add(", ", address.END_COMPLEMENTO);
        text += ", " +
                QStringList{address.END_CIDADE, address.END_BAIRRO, address.END_ESTADO, address.END_CEP}.join(
                    ", ");
        add(" Tel.: ", address.END_TELEFONE);
        add(" Fax: ", address.END_FAX);
        add(" CNPJ: ", address.END_CGCCPF);
        add(" I.E.:: ", address.END_INSCR);
        add(" Contato: ", address.END_NOMEdoCONTATO);
        add(" E-mail: ", address.END_EMAILdoCONTATO);
        print.EMITE_TB_COM_AJUSTE(1, print.COLESQ, {text}, {});
    }
}

const Register CONTAEND{
    .table = extra,
    .nameColumn = "ENDEREEND",
    .notInformed = "CÓDIGO DO CLIENTE OU FORNECEDOR NÃO FOI INFORMADO.",
    .notFound = "ENDEREÇO INEXISTENTE NO ARQUIVO DE ENDEREÇOS: %1",
    .alreadyExists = "ENDEREÇO JÁ EXISTENTE NO ARQUIVO DE ENDEREÇOS: %1",
};
