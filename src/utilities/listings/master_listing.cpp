#include "utilities/listings/master_listing.h"

#include "finance/registers/apportionment_codes.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/codes/suite_codes.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"

using namespace TznOBRVCL;

// The form

QCheckBox& MasterListing::content(const char* name, const QString& caption) {
    m_contents << &adopt(*new QCheckBox(caption), name);
    return *m_contents.last();
}

RadioGroup& MasterListing::spacing() {
    return choice("RADTPdeESPACAMENTO", "Espaçamento para emissão", {"Simples", "Duplo"}, 1);
}

void MasterListing::layOutRest(Panel panel) {
    constexpr int kColumns = 4;
    Panel group = panel.group("Conteúdo da listagem - Lista...");
    auto columns = group.columns<kColumns>();
    const qsizetype rows = (m_contents.size() + kColumns - 1) / kColumns;
    for (qsizetype i = 0; i < m_contents.size(); ++i) columns[i / rows].add(*m_contents[i]);
    group.add(CHKTODASasACIMA);
    connect(&CHKTODASasACIMA, &QCheckBox::clicked, this, &MasterListing::tickAllContents);
}

void MasterListing::tickAllContents() {
    for (QCheckBox* box : m_contents) box->setChecked(box->isEnabled());
}

bool MasterListing::equals(const char* column, const QLineEdit& wanted) const {
    return ISSTREMPTY(wanted.text()) || text(column).trimmed() == wanted.text().trimmed();
}

void MasterListing::showSituation(const RadioGroup& situation) {
    showSelection(TznADM::ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, situation.index()).toString());
}

// A record

QString MasterListing::day(const char* column) const {
    return table.date(column).toString("dd/MM/yyyy");
}

QString MasterListing::amount(const char* column, int decimals) const {
    const double value = table.number(column);
    return value == 0 ? QString() : FLOATtoSTR_ESPACOS(value, 0, decimals);
}

QString MasterListing::edited(const char* column, const char* picture) const {
    return numberInColumn(table.number(column), picture).trimmed();
}

QString MasterListing::stamps() const {
    return "Incluído em: " + OBR_DATAALT(table.date("DATAINC"), text("QUEMINC"), deftamTAMANHO_VARIAVEL) +
           " - Alterado em: " + OBR_DATAALT(table.date("DATAALT"), text("QUEMALT"), deftamTAMANHO_VARIAVEL);
}

void MasterListing::print(const Details& details) {
    oPRINT.INICIALIZA_TBDETALHES(" - ");
    for (const auto& [caption, value] : details) oPRINT.ADDTBDETALHES(caption, value);
    oPRINT.IMPRIME_TBDETALHES(1);
}

void MasterListing::printLine(const QString& line, int indent) {
    if (indent + line.size() <= oPRINT.QTDCOLUNAS)
        oPRINT.LINHA(1).COLUNA(indent, line);
    else
        oPRINT.TEXTO_COM_CRLF(1, oPRINT.COLESQ + indent, line);
}

// Customers and suppliers

ApportionmentRange& PartyListing::apportionments(const char* name, const QString& caption) {
    auto& range = addRange<ApportionmentRange>({name, caption, kApportionmentsReversed, "Apropriação"},
                                               *new TznGETCODIGO(maskOf(tpediApropriacao)),
                                               *new TznGETCODIGO(maskOf(tpediApropriacao)));
    CONTATCC.offerIn(*this, range.first);
    CONTATCC.offerIn(*this, range.last);
    return range;
}

void PartyListing::showBlocking(const QString& caption, const RadioGroup& blocking) {
    oPRINT.TITESQ_MONTA_GERAL(caption, QStringList{"Sim", "Não", "Confirma"}.value(blocking.index()));
}

void PartyListing::listParties(const Order& order, const Layout& layout) {
    int read = 0, listed = 0, inGroup = 0;
    QString group;
    const auto printCount = [&](const QString& caption, int count, const QString& rest = {}) {
        oPRINT.CHARcomCABEC(2, 14, "===> Total " + caption + TRANSF(count, "@E 99,999") + rest);
    };
    const auto closeGroup = [&] {
        if (inGroup == 0) return;
        printCount("de " + layout.parties + " selecionados.....: ", std::exchange(inGroup, 0),
                   layout.afterCount + (order.groupLabel ? order.groupLabel + group : QString()));
    };

    if (order.key) oPRINT.oindauxCRIACAO.CRIACAO_INDICE(table, order.key);
    forEach(table, [&] {
        ++read;
        if (!isSelected()) return;
        if (order.groupColumn && text(order.groupColumn) != group) {
            closeGroup();
            group = text(order.groupColumn);
            if (layout.breaksPages) oPRINT.LINATU = 9999;
        }
        if (layout.isDoubleSpaced) oPRINT.INCLINHAsemCABEC(1);
        printParty();
        ++inGroup;
        ++listed;
    });
    if (!wasStopped()) closeGroup();
    printCount("Geral de " + layout.parties + " Listados...: ", listed);
    printCount("Geral de " + layout.parties + " no Cadastro: ", read);
}

void PartyListing::printIdentification(const QString& suffix) {
    using namespace TzncnpjieTRATA;
    const auto own = [&](const char* column) { return table.text(column + suffix); };
    oPRINT.LINHA(1)
        .COLUNA(0, own("CODIGO"), 10)
        .COLUNA(2, own("RAZSOC"), 40)
        .COLUNA(1, own("NOMECON"), 40)
        .COLUNA(1, CGC_EDITA(own("CGC")), 18)
        .COLUNA(2, IE_EDITA(own("INSCR"), own("ESTADO"), deftamTAMANHO_VARIAVEL));
}

MasterListing::Details PartyListing::contacts(const QString& suffix) const {
    return {{"Tel.", table.text("TELEFO" + suffix)},
            {"Fax", table.text("FAX" + suffix)},
            {"Celular", table.text("CELULAR" + suffix)},
            {"E-mail", table.text("EMAIL" + suffix)}};
}

bool PartyListing::isFilled(const std::array<QString, 4>& lines) {
    return std::ranges::any_of(lines, [](const QString& line) { return !ISSTREMPTY(line); });
}

void PartyListing::printLinePairs(int lines, int column, const std::array<QString, 4>& texts) {
    oPRINT.CHARcomCABEC(lines, column, texts[0] + "/" + texts[1]);
    if (!ISSTREMPTY(texts[2] + texts[3])) oPRINT.CHARcomCABEC(1, column, texts[2] + "/" + texts[3]);
}

void PartyListing::printObservations(const QString& remark, const std::array<QString, 4>& lines) {
    if (remark.isEmpty() && !isFilled(lines)) return;
    const int column = oPRINT.LINHA(1).COLUNA(0, "Obs: ").COLATU + 1;
    oPRINT.CHARSAY(column, remark);
    if (isFilled(lines)) printLinePairs(1, column, lines);
}
