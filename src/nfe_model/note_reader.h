// Reads the XML of an electronic invoice into the document model.
#pragma once

#include "nfe_model/document.h"
#include "nfe_model/xml_reader.h"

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

    // Fills a member of the document from the element of that name in the current group.
    struct Field {
        template <class T>
        Field(const XmlName& elementName, T& target)
            : name(elementName),
              member(&target),
              read([](QStringView content, void* value) { readXmlValue(content, *static_cast<T*>(value)); }) {
        }
        XmlName name;
        void* member;
        void (*read)(QStringView content, void* member);
    };
    void read(std::initializer_list<Field> fields) const;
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
