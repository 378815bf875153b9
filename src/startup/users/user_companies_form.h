// Who may work in which company, for the supervisor.
#pragma once

void ZUNOUEMP_MANUT();
