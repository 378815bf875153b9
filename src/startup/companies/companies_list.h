// The supervisor's list of all companies, in which he makes, alters, blocks and deletes them.
#pragma once

void ZUNOEMPR_MANUT();
