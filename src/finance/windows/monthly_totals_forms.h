// Looking at the monthly totals of customers and suppliers, and correcting them.
#pragma once

void CONTAATL_MANUT();
