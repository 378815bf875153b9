// Reads the XML of an electronic invoice into the document model.
#pragma once

#include "nfe_model/document.h"
#include "nfe_model/xml_reader.h"

// The names of members, cut out of the code that lists them: vBC and pICMS from "icms.vBC, icms.pICMS".
template <size_t count>
struct MemberNames {
    template <size_t size>
    consteval MemberNames(const char16_t (&code)[size]) {
        XmlName* name = list;
        size_t start = 0;
        for (size_t i = 0; i < size; ++i) {
            if (code[i] == u'.') start = i + 1;
            if (code[i] == u',' || i == size - 1) *name++ = XmlName(QStringView(code + start, i - start));
        }
    }
    XmlName list[count];
};

// Takes one invoice, with or without the protocol of the authority. What the XML lacks stays empty; only a
// text that is no invoice, or a date or number that can't be one, ends the reading with an ENFeException.
class TNFeR {
  public:
    // A new document, which the reader fills.
    explicit TNFeR(TNFe& document) : NFe(document) {}

    TLeitor Leitor;  // takes the text before LerXml
    void LerXml();

  private:
    void readKeyAndVersion();
    void readIdentification();
    void readReferences();
    void readParties();
    void readItem();
    void readProduct(TProd& product);
    void readImportsAndExports(TProd& product);
    void readVehicle(TveicProd& vehicle);
    void readMedicinesAndArms(TProd& product);
    void readFuel(TComb& fuel);
    void readTaxes(TImposto& taxes);
    void readIcms(TICMS& icms);
    void readIpi(TIPI& ipi);
    void readIssqn(TISSQN& issqn);
    void readTotals();
    void readTransport();
    void readBilling();
    void readAdditionalGroups();
    void readSugarCane();
    void readSignature();
    void readProtocol();
    void readCancellation();

    // READ(icms.vBC, icms.pICMS) fills these members from the elements vBC and pICMS of the current group;
    // read(u"mod", ide.modelo) is for a member with another name.
#define READ(...) read(u"" #__VA_ARGS__, __VA_ARGS__)
    template <class... Member>
    void read(const std::type_identity_t<MemberNames<sizeof...(Member)>>& names, Member&... members) const {
        const XmlName* name = names.list;
        (readXmlValue(Leitor.rConteudo(*name++), members), ...);
    }
    void readAddress(TEndereco& address) const;
    void readPlace(const XmlName& name, TLocal& place);
    bool group(int level, const XmlName& name, int item = 1) {
        return !Leitor.rExtrai(level, name, item).isEmpty();
    }
    // Adds an item to the collection for each group of that name and has it filled.
    template <class Collection, class Fill>
    void readEach(int level, const XmlName& name, Collection& collection, Fill fill) {
        for (int item = 1; group(level, name, item); ++item) fill(collection.emplace_back());
    }

    TNFe& NFe;
    bool from300 = false;  // version 3.00 or later
};
