// After a restore the tables are those of the backup, while notes that were sent since are with the authorities, and
// their files in the company's folder.
#pragma once

#include <QDate>
#include <QStringList>

// The company's numbers go on behind them. Orders that the backup has as not sent wait for the answer to the note that
// they got: sent once more they would get a second one. What was cancelled since is issued again, and is told. `backup`
// is its day, if it is known. Returns what the user has to know, in lines.
QStringList continueBehindSentDocuments(const QDate& backup);
