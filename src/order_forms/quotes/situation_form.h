// The dialog in which a quote moves on to another situation, or gets a comment on the one that it has.
#pragma once

struct TmanFATURCTV;

// False: the user has given up.
bool chooseSituation(TmanFATURCTV& quote);
