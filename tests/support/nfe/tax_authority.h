// The tax authority, on loopback, and a company that is ready to talk to it.
//
//   Installation company({"EMPREINS", ...});
//   TaxAuthority authority;
//   authority.next("authorisation", {.delivery = "lost"});
//   ...
//   EXPECT_THAT(authority.authorised(), ElementsAre(key));
//
// It remembers numbers, keys, receipts, events and voidings, and answers as the real one does. A request that
// fails the official schemas, its signature or its own sums is refused and fails the test. The schemas lie in
// the folder that NFE_SCHEMAS names, or in ../shared/schemas beside the checkout; without them only CI fails.
#pragma once

#include <QProcess>
#include <QStringList>
#include <QTemporaryDir>

class TestCertificates;

class TaxAuthority {
  public:
    // For the Installation, which exists already and has EMPREINS: makes it a company of Santos, SP, in
    // production, whose certificate is installed, chosen and unlocked, and whose services are all here. Mail
    // to the maker and his site lead nowhere.
    // An untouched company only finds the services and trusts them: the rest is left to its user.
    enum class Company { Prepared, Untouched };
    explicit TaxAuthority(Company company = Company::Prepared);
    ~TaxAuthority();
    TaxAuthority(const TaxAuthority&) = delete;
    TaxAuthority& operator=(const TaxAuthority&) = delete;

    static constexpr const char* cnpj = "11222333000181";
    static const TestCertificates& certificates();

    // Services: "authorisation", "receipt", "situation", "event", "voiding", "status", "registry",
    // "distribution"; and "nfse" for all that the cities' providers do, whose statuses cities.py explains.
    struct Behaviour {
        int status = 0;             // in place of the usual one: 105, 108, 110, 150, 155, any rejection
        bool givesReceipt = false;  // a batch gets 103, and its result waits for the query
        // "silence" and "html": the request has no effect. "lost": it has, and no answer comes. "slow": two
        // seconds.
        const char* delivery = "answer";
        int times = 1;
    };
    // For the next requests to that service, after those for which something was said before.
    void next(const QString& service, const Behaviour& behaviour);

    QStringList requests(const QString& service) {
        return command("requests " + service);
    }                                                           // whole envelopes
    QStringList authorised() { return command("authorised"); }  // keys, the cancelled ones too
    QStringList validNfse() { return command("nfse"); }         // numbers of the cities' notes
    // What was wrong with requests since the last call; a test that expects a fault takes it here.
    QStringList takeFaults() { return command("faults"); }
    void forget() { command("forget"); }

    // Authorises a small note of the company in series 1, dated today, for tests that begin after the issue.
    // Its file is stored as any other.
    struct Note {
        QString key, protocol;
    };
    static Note issue(int number);

  private:
    QStringList command(const QString& line);
    QByteArray nextLine();
    QString complaintsFile() const { return m_userFolder.filePath("authority.txt"); }

    QTemporaryDir m_userFolder;
    QProcess m_process;
};
