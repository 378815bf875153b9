// The register of companies for the supervisor: makes, alters, blocks and deletes them.
#pragma once

void ZUNOEMPR_MANUT();
