// Reports of what was billed.
#pragma once

void REL_NOTASEMITIDAS();
