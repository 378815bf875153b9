// The register of companies for the supervisor: makes, alters, blocks and deletes them.
#pragma once

#include <functional>

void ZUNOEMPR_MANUT();

// The billing module's settings, which a new company needs after its own; see INS_daEMPRESA.
inline std::function<void()> openModuleSettings;
