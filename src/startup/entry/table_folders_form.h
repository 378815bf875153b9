// The form in which a supervisor says where the tables of the company are.
#pragma once

void ARQ_CONFIGURA();
