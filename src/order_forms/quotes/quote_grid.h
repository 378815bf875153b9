// The window in which quotes are entered, changed, copied, deleted and moved on to their next situation.
#pragma once

void FATURCTV_MANUT();
