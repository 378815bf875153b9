// The menu of all check-ups.
#pragma once

void CKP_SISTEMA();
