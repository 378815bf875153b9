// One SINTEGRA file, in the layout of Convênio ICMS 57/95: lines of 126 characters, ordered by their type and
// a key of each type. Documents may be added in any order.
#pragma once

#include <map>
#include <vector>

#include "fiscal_files/documents/fiscal_document.h"
#include "fiscal_files/text_files/fixed_fields.h"

struct SintegraOptions {
    FiscalPeriod period;
    QString nature, purpose;
    bool isPerState = false, listsDocuments = false;
    bool has51 = false, has53 = false, has54 = false;

    // The layout in force: 1 until 2002, 2 in 2003, 3 since. 0: the period reaches into two of them.
    int CONVENIO() const;
};

// Notes and tickets for consumers, which are only summed up by days.
bool VERIFICA_MODELOdoREGISTRO61(const QString& fileModel);

// The company's installation record is open.
class SintegraFile {
  public:
    explicit SintegraFile(const SintegraOptions& options);

    // False: the file has no record for its model.
    bool add(const FiscalDocument& document);
    // Then the descriptions of further items with this product are not needed.
    bool hasProduct(const QString& code) const { return m_products.contains(code); }
    // The transport document on which that table stands; the carriers stand on its carrier.
    void GRAVA_70_CONHECIMENTO(const Table& bill, const Table& carrier);
    // Adds summaries, products and counts, and writes; once. False after a message.
    [[nodiscard]] bool GRAVA_90_TOTAL_ARQUIVO(const QString& path);

    struct Sums {
        double total = 0, icmsBase = 0, icms = 0, ipiBase = 0, ipi = 0;
        double quantity = 0;  // of the records 54
    };
    Sums entries, exits;
    int count(int type) const;
    int KTOTGRAVADOS() const;

  private:
    // Those of one type, in page 1252, block after block: a year has hundreds of thousands. Each begins with
    // its key, which is as long in all of them.
    struct Lines {
        int count = 0;
        size_t keySize = 0;
        std::vector<std::unique_ptr<char[]>> blocks;

        char* at(int line) const;
        char* add();                        // room for one more
        std::vector<char*> sorted() const;  // equal ones as they came
    };

    struct SharedFields;

    void GRAVA_REGISTRO_ORDENADO(int type, std::string_view key, std::initializer_list<fixed::Field> fields);
    void GRAVA_10_11_IDENTIFICACAO();
    void GRAVA_50_DOCUMENTO(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_51_IPI(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_53_SUBSTITUICAO(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_54_PRODUTOS(const FiscalDocument& document, const SharedFields& shared);
    void ACUMULA_75(const FiscalItem& item);
    void GRAVA_61_RESUMO();
    void GRAVA_75_PRODUTOS();
    void numberItems(const std::vector<char*>& items, size_t keySize) const;

    fixed::Field cfopField(const QString& cfop) const;
    SharedFields sharedFields(const FiscalDocument& document, const QString& model) const;
    Sums& sumsOf(const FiscalDocument& document) { return document.isEntry() ? entries : exits; }

    const SintegraOptions m_options;
    const int CONVENIO;
    std::map<int, Lines> m_lines;                                // by type
    std::multimap<std::string, FiscalDocument> m_consumerNotes;  // by model, day, series and number
    struct Product {
        std::string record;  // of the first item, up to the last field
        double substitutionBase = 0;
    };
    QHash<QString, Product> m_products;
};
