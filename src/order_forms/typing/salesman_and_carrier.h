// What a document has from its salesman, its carrier, its terms and its service goes with them, unless the user
// has typed it over.
#pragma once

#include <map>

#include "order_forms/typing/typing_form.h"
#include "orders/saving/proposals.h"

// What comes with a customer or a carrier from their registers. It goes when another one takes their place,
// unless it was typed.
class BroughtValues {
  public:
    // `code` is whose they are in a stored document, and `own` what he has of his own today: who puts that
    // back after something else hasn't typed it. `quoted` is what its quote says, which only holds as long as
    // it is for that. A new one has noted no origins yet.
    BroughtValues(const QMap<Brought, QString*>& values, const QString& code, const QString& origins,
                  const QMap<Brought, QString>& own, const QMap<Brought, QString>& quoted = {});

    // After a wrong one all is there again that the document was stored with.
    void follow(const QString& code, const QMap<Brought, QString>& own);
    // Something else was agreed on for this document alone; empty: nothing was.
    void agree(Brought value, const QString& agreed);
    // Where it has given way to nothing: what was agreed on, or else the proposal.
    void putBack(Brought value) { agree(value, m_values[value].agreed); }
    // It was typed, though the registers would have proposed the same.
    void keepTyped(Brought value) { m_values[value].last = m_values[value].proposal = QString(); }
    // Somebody has typed it, for this customer or another one.
    bool isTyped(Brought value) const;
    // The document has another one, which is typed if the former was.
    void replace(Brought value, const QString& text);
    // His register has it, and nobody's quote or last order goes before that.
    bool hasOwn(Brought value) const { return m_values[value].isOwn; }
    // What the customer has without that.
    QString proposed(Brought value) const { return m_values[value].proposal; }
    // `quotedCfop` is what the document would have without anybody's typing.
    void noteOrigins(QString& origins, const QString& quotedCfop = {}) const;

  private:
    struct Value {
        QString* text;
        QString usual = {};  // for those without anything of their own
        QString proposal = {};
        bool isOwn = false;                // the proposal, and not the usual one
        std::optional<QString> last = {};  // put there; none: it was typed into a stored document, and stays
        QString typed = {};                // into a new document, the last time
        QMap<QString, QString> typedFor = {};  // by customer
        QString shown = {};                // with this customer, unless something was typed there
        QString agreed = {};  // with the customer, for this document alone

        void propose(Brought value, const QString& own);
    };

    const bool m_isNew;
    const QString m_stored;
    QString m_code = m_stored;
    QMap<Brought, Value> m_values, m_withStored;
};

// The company's own lorry goes to whoever gets the goods, or gives them back. Empty if the next customer
// usually has another one of its fleet.
QString lorryForNext(const QString& lorry, const QString& usual);

// The one that nobody has typed, for the way in which the goods go: the quoted one or that of the current
// customer, or the last one where he has had none. A forwarder gives way to the own lorry.
void proposeCarrier(BroughtValues& withCustomer, const QString& carrier, const QString& freightMode,
                    StoredOrder::OwnTransport own, const QString& quoted = {});

// False, and shown: there is no such carrier.
bool followCarrier(BroughtValues& vehicle, const QString& carrier);

// What goods are for. What somebody has typed goes before what was quoted, and that before the usual.
class GoodsDestination {
  public:
    template <class Document>
    GoodsDestination(QString& destination, const Document* stored, const QString& quoted = {})
        : m_destination(destination), m_usual(stored ? chosenDestination(*stored) : destination) {
        if (!stored || quoted.isEmpty()) return;
        if (quoted != m_usual) m_typed = m_usual;
        m_usual.clear();  // what a quote has brought is not for another customer
    }
    void follow(const QString& customer, const QString& quoted = {});
    // Since then. Who types what a customer can't have is told so when he saves it.
    bool isTyped() const { return m_destination != m_shown; }

  private:
    QString &m_destination, m_shown = m_destination, m_typed, m_usual;
};

class SalesmanTerms {
  public:
    SalesmanTerms() = default;
    // Of a stored document, which has noted whether its commission was typed.
    SalesmanTerms(const QString& salesman, double commission, const QString& wasTyped);

    // `agreed` goes before his own. False, and shown: there is no such code.
    bool follow(const QString& salesman, double& commission, std::optional<double> agreed = {});
    // Another one was agreed on for him.
    void agree(double& commission, double agreed) { m_commission.offer(commission, agreed); }

  private:
    QString m_salesman;
    std::pair<QString, double> m_stored;  // the document's salesman and his commission
    Proposal<double> m_commission;
};

class MeansOfPayment {
  public:
    // For the document's terms and means as it is opened; a new one has no terms yet. What was agreed on
    // beside the terms goes before theirs.
    MeansOfPayment(const QString& terms, const QString& means, bool isSold, const QString& agreed = {});

    void follow(const QString& terms, QString& means, const QString& agreed = {});
    // Others were agreed on beside these terms; empty: none were.
    void agree(QString& means, const QString& agreed);
    // "Without payment" was chosen for what nobody pays for, and not for its sale. True: it is sold now, but
    // its terms are without payment, too: others have to be followed.
    bool followSale(bool isSold, QString& means, const QString& agreed = {});

  private:
    QString m_terms;
    bool m_isSold;
    const bool m_isPaidElsewhere;  // it was stored as a sale without payment
    Proposal<QString> m_means;
};

// Place and rates of the services.
class ServiceTerms {
  public:
    explicit ServiceTerms(const ServiceHeader& header) : m_header(header) {}
    void start();  // for a stored document

    void followCustomer();
    void keepPlace() { m_municipality = Proposal<QString>(); }  // as if it was typed
    // F8 in its field. Chosen again it counts as typed anew, for its register may have been corrected from
    // there.
    void chooseService(QLineEdit& field);
    // False, and shown: there is no such service. Passing through its field again proposes no other place.
    bool followService();
    void followMunicipality();

  private:
    ServiceHeader m_header;
    std::pair<QString, QString> m_followed;  // customer and service
    Proposal<QString> m_municipality;
    Proposal<double> m_iss, m_irrf;
    // By service and place.
    std::map<std::pair<QString, QString>, std::pair<double, Proposal<double>>> m_issOfOthers;
};
