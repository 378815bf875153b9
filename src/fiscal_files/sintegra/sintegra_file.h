// One SINTEGRA file, in the layout of Convênio ICMS 57/95: lines of 126 characters, ordered by their type and
// a key of each type. Documents may be added in any order.
#pragma once

#include <array>
#include <deque>
#include <map>

#include "fiscal_files/documents/fiscal_document.h"
#include "fiscal_files/text_files/fixed_fields.h"
#include "fiscal_files/text_files/sorted_lines.h"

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
    // Then what further items say of the product itself is not needed.
    bool hasProduct(const QString& code) const { return m_places.contains(code); }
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
    struct SharedFields;
    struct TaxedPart;

    void GRAVA_REGISTRO_ORDENADO(int type, std::string_view key,
                                 std::initializer_list<std::string_view> fields);
    void GRAVA_10_11_IDENTIFICACAO();
    static std::vector<TaxedPart> partsOf(const TaxedPart& document, const std::vector<TaxedPart>& items);
    void GRAVA_50_DOCUMENTO(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_51_IPI(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_53_SUBSTITUICAO(const FiscalDocument& document, const SharedFields& shared);
    void GRAVA_54_PRODUTOS(const FiscalDocument& document, const SharedFields& shared);
    // The first fields of its record 75. Further items of the product may lack their texts.
    std::string textsOf75(const FiscalItem& item) const;
    void ACUMULA_75(const FiscalItem& item, const std::string& cfop);
    void addConsumerNote(const FiscalDocument& document, const QString& model);
    void GRAVA_61_RESUMO();
    void GRAVA_75_PRODUTOS();

    const std::string& cfopField(const QString& cfop);
    const std::string& cfopOf(const FiscalItem& item, const SharedFields& shared);
    SharedFields sharedFields(const FiscalDocument& document, const QString& model);
    Sums& sumsOf(const FiscalDocument& document) { return document.isEntry() ? entries : exits; }

    const SintegraOptions m_options;
    const int CONVENIO;
    const std::string m_period;          // its first and last day, as records have them
    std::map<int, SortedLines> m_lines;  // by type
    // An unbroken run of numbers, at first of one.
    struct ConsumerNotes {
        QString model, series;
        QDate day;
        bool isEntry;
        int first, last = 0;
        double icmsRate;
        std::array<double, 5> amounts = {};  // total, base and value of ICMS, exempt, other

        bool follow(const ConsumerNotes& run) const {
            return model == run.model && day == run.day && series == run.series && first == run.last + 1;
        }
    };
    std::multimap<std::string, ConsumerNotes> m_consumerNotes;  // by model, day, series and number
    struct Product {
        std::string texts;  // of its record 75
        QString cst = {};
        double icmsRate = 0, icmsReduction = 0, ipiRate = 0;
        double ownRate = 0;
        double substitutionBase = 0;
    };
    std::deque<Product> m_products;
    QHash<QString, int> m_places;         // among them, from 1, by code
    QHash<QString, std::string> m_cfops;  // their fields: nearly all items have one of a few codes
};
