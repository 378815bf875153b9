// The choice among the certificates of this user, who may install further ones there.
#pragma once

#include <QString>

// The name of the chosen one's owner; empty after Cancel.
QString SELECIONA_NOMEdoCERTIFICADO(const QString& proposed);
