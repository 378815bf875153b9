// Reports of what was billed.
#pragma once

void REL_FATURAMENTO();
void REL_NOTASEMITIDAS();
void REL_NOTASCANCELADAS();
void REL_FATUMUNIC();          // by the municipality in which the service was rendered
void REL_OPEINTERESTADUAIS();  // a quarter's notes for other states
