// Backup and restore of the data folder of the company in use. Both leave all tables closed.
#pragma once

#include "framework/state/options.h"

// The former backup stays until the new one is whole. Without access control, as before a change of version,
// no right is asked for and the other users are not looked for.
void ZNBACREC_BACKUP(bool KISTEM_CONTROLE_ACESSOVAR);

// The data stay as they are until all of the backup has been read and found whole. Once started it ends the
// program. Without confirmation: for a company that nobody can enter.
void ZNBACREC_RESTORE(TopcCONFIRMA KISTEMUSUACESSOVAR);

// For a company whose tables can't be used, and whose users get to no menu: names the table and offers the
// restore. Returns when that is declined.
void offerRestore(const QString& reason);
[[noreturn]] void endOfferingRestore(const QString& reason);

// Before a company's tables are opened: completes a restore whose station has died while it swapped the
// files.
void finishInterruptedRestore();

// At the entry into a company: what a restore could not settle yet. Without a login that is what its orders
// have to do with tables that it shares; after the backup of a former version, all that was sent since.
void settleRestoredOrders();
