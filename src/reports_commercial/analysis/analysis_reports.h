// Reports that rank and compare what was billed, and its diagram.
#pragma once

void REL_CLASABCFATURAMENTO();
void GRAFICO_FATURAMENTO();
void MAT_ESTATISTICA();  // quantities sold, month by month
void REL_MARGEMLUCRO();
void R01_VECTOPAR();         // instalments by the day on which they are due
void VEN_RECTOSPENDENTES();  // open receivables by salesman
