// Which orders are to be sent, and how.
#pragma once

#include <optional>

struct SendingChoice {
    int first = 0, last = 0;  // numbers of orders; without a first one, all that were not sent yet
    bool onlyEstimates = false, copiesSupport = false;
};

// Nothing after Cancel. The records of the company and of the module are open.
std::optional<SendingChoice> askWhatToSend();
