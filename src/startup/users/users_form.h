// Who may work with the suite, and what he may do there: for the supervisor.
#pragma once

void ZUNOPUSU_MANUT();
