// The dialog in which a quote moves on to another situation, or gets a comment on the one that it has.
#pragma once

struct TmanFATURCTV;

void chooseSituation(TmanFATURCTV& quote);
