// The keys by which the accounting log knows the entries of fiscal documents.
#pragma once

class TverTROCAVERSAO;

// A document may have several CFOPs, so its entries get theirs in the key:
//   number (15), classification date (5), company (2), CFOP (5), value code (5)
// Keys that have it, and those whose document is gone, stay as they are: it can be repeated.
void putCfopsIntoAccountingLog(TverTROCAVERSAO& change);
