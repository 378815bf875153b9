// The windows from which orders are typed, altered, released, cancelled and deleted.
#pragma once

void FATURPED_MANUT();
// The same for those that a clean-up has moved to the history.
void FATURHPE_MANUT();
