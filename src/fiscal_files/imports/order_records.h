// The records of a file of sales orders, taken apart. Each is one line and begins with its type:
//
//   00 header   20, 21, 22 customer   30 order   36 product   38 service   99 trailer
#pragma once

#include "orders/record/order.h"

struct TmanCONTACLI;

struct OrderFileRecord {
    QString line;

    QString type() const { return line.left(2); }
    // From position to position, counted from 1; texts without their blanks at the end.
    QString text(int first, int last) const;
    double number(int first, int last, int impliedDecimals = 0) const;

    QString orderKey() const { return text(3, 17); }  // of 30, 36 and 38
    // Of 20, 21 and 22
    QString partyKind() const { return type() == "20" ? text(18, 18) : text(3, 3); }
    QString customerCode() const { return type() == "20" ? text(19, 28) : text(4, 13); }
};

// The figures by which a file is known again.
double checksumOfOrders(const QStringList& lines);

void takeCustomerRecord(const OrderFileRecord& record, TmanCONTACLI& customer);

// The records 30, 36 and 38 that follow each other with one key.
struct OrderOfFile {
    QString key;
    TmanFATURPED order = {};
    QStringList records = {};
    int headers = 0;            // records 30
    QStringList faults = {};    // that show in the records themselves
    QStringList warnings = {};  // of one that was saved: what its note will lack
    QStringList withoutMargin = {};     // and is sold without substitution
    std::map<QString, int> items = {};  // of the customer's purchase order: the number of each product

    void take(const OrderFileRecord& record);
    // By which it is known again in a corrected file; its key alone may be another order's next year.
    struct Identity {
        QString ofKey, ofContent;
        QString whole() const { return ofKey + ofContent; }
    };
    Identity identity() const;
};
