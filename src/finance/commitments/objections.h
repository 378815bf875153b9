// Rules as lists: each says when it is broken and what the user is told then.
#pragma once

#include <QString>
#include <initializer_list>

struct Objection {
    bool applies;
    QString text;
};

// Empty when none applies.
inline QString firstOf(std::initializer_list<Objection> objections) {
    for (const Objection& objection : objections)
        if (objection.applies && !objection.text.isEmpty()) return objection.text;
    return {};
}
