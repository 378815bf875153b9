// Reports of what the contracted services of customers come to in a month.
#pragma once

void REL_DIVERGENCIASFATURAMENTO();
void REL_EXTRATODESERVICOS();
