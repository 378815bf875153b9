// Lists a file of RPS for São Paulo, and compares it with its trailer and with the company. Changes nothing.
#pragma once

void CKP_REMESSAdeRPS();
