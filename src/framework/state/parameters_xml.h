// What the maker publishes on his site for every start of the program: a message of the day, addresses, the
// newest version, daylight saving time and his support mailbox.
#pragma once

#include <optional>

#include "framework/state/options.h"
#include "platform/xml/xml_document.h"

// Asks for the document while the user is busy with his password, so that nobody has to wait for it below.
void PEDE_XMLdeINICIALIZACAO();

// Reads the document into the program's state and tells once a day about a newer version. False: the site was
// not reached, or the settings name none; the program works with its defaults.
bool VERIFICA_VERSAO_EM_USOdoSISTEMA();

// The document itself; nothing, after a message, when it can't be read.
std::optional<XmlDocument> LEITURA_XMLdeINICIALIZACAO();
