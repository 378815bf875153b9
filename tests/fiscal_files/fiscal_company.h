// A company that has all that fiscal files ask for, and what their tests do alike.
#pragma once

#include <QCheckBox>

#include "fiscal_books/books/document_store.h"
#include "framework/state/state.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

struct FiscalCompany : testing::Test, OrderCompany {
    FiscalCompany() {
        znGERAL.KRAZAOSOCIAL = "PARAFUSOS SÃO JOÃO LTDA";
        Installation::change("EMPREINS", {{"INSCRINS", "110042490114"},
                                          {"NOMETIT", "ANA"},
                                          {"CPFRESPINS", "52998224725"},
                                          {"NOMECONTAD", "JOSÉ"},
                                          {"CRCCONTAD", "1SP123456/O-3"},
                                          {"CPFCONTEMP", "52998224725"},
                                          {"TELEMPINS", "11-3333-4444"},
                                          {"FAXINS", "11-3333-5555"},
                                          {"ENDEREINS", "RUA AZUL"},
                                          {"NUMEROINS", "1.250"},
                                          {"CEPINS", "01001-000"},
                                          {"ATIECONEMP", "4744001"}});
    }

    // Issues it, and then changes its record.
    static void issue(const TmanFATURPED& order, int number, const Installation::Values& changes = {}) {
        change("FATURPED", {issued(saved(order), number).campNUMEROPED}, changes);
    }
    static TmanFATURPED orderOf(double quantity, double price) {
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", quantity, price);
        return order;
    }

    // A note of 05/03/2026 in the fiscal books, worth 100 for each item.
    TmanLIVRODOC bookNote(const QString& number, const QList<std::pair<QString, double>>& cfopsAndRates) {
        if (!std::exchange(m_hasBooks, true))
            company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI", "LIVROINS"});
        TmanLIVRODOC note;
        note.NUMNOTADOC = number;
        note.DATCONTDOC = znGERAL.DATADIA;
        note.ESPECIEDOC = "M55";
        note.SERIEDOC = "1";
        note.CLIFORDOC = "C1";
        for (const auto& [cfop, rate] : cfopsAndRates) {
            TKTBMERSERePRO& item = note.KTBMERSERePRO.emplace_back();
            item.MER_CODMATMER = "A7";
            item.MER_CODFISMER = cfop;
            item.MER_ALIQICMMER_AliquotaPropria = rate;
            item.MER_INCICMMER = rate != 0 ? 100 : 0;
            item.MER_QTDITEMER = 1;
            item.MER_CUSUNIMER = item.MER_VALITEMER = 100;
            note.VALCONTDOC += 100;
        }
        return note;
    }
    static void book(const TmanLIVRODOC& note) { ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(note, "D")); }

    // Runs a function, whose form is filled in and confirmed, and keeps its report.
    void run(const std::function<void()>& function, const QString& form, const std::function<void()>& fillIn,
             const QString& picture = {}) {
        const auto answers = [&] {
            user.inForm(form, [&] {
                fillIn();
                user.press("BTNOK");
            });
            for (const QString& message : std::as_const(expectedMessages)) user.answer(message);
        };
        report = (picture.isEmpty() ? printedOnce(user, function, answers)
                                    : printed(user, function, picture, answers))
                     .join('\n')
                     .simplified();
    }
    void refused(const QString& message) {
        TestUser reader;  // the answers of the run are waiting already
        reader.answer(message);
        user.press("BTNOK");
    }
    void set(const QString& box, bool isOn) {
        if (user.find<QCheckBox>(box).isChecked() != isOn) user.press(box);
    }

    // The lines of a file in page 1252, each of which is expected to have the width.
    static QStringList fixedLines(const QString& path, int width) {
        EXPECT_TRUE(files::fileExists(path)) << path.toStdString();
        QStringList lines = files::fromAnsi(files::readFile(path).value_or("")).split("\r\n");
        lines.removeLast();
        for (const QString& line : std::as_const(lines)) EXPECT_EQ(line.size(), width) << line.toStdString();
        return lines;
    }
    // Fields by their first and last positions, as manuals count them, with "|" between them and ";" between
    // lines.
    static QString fields(const QStringList& lines, const QList<std::pair<int, int>>& positions) {
        QStringList all;
        for (const QString& line : lines) {
            QStringList parts;
            for (const auto& [first, last] : positions)
                parts << line.mid(first - 1, last - first + 1).trimmed();
            all << parts.join('|');
        }
        return all.join(';');
    }

    TestUser user;
    QStringList expectedMessages;  // of the next run, after its form
    QString report;                // with single blanks

  private:
    bool m_hasBooks = false;
};

#define EXPECT_REPORTED(text) EXPECT_TRUE(report.contains(text)) << report.toStdString()
