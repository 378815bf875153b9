// Reports by product: what is reserved, who has bought it and where, what it is made of.
#pragma once

void REL_JARESERVADOS();
void REL_PRODUTOporMUNICIPIO();
void REL_PRODUTOporCLIENTE();
void REL_DESTINOMATERIAIS();
void REL_PRODUTOeCOMPONENTES();
void REL_COMPONENTEePRODUTOS();
