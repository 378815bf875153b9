// Who works, and on which day.
#pragma once

// Asks for user, password and date of the day, and notes in the users table that he is at work. The tables
// ZUNOPUSU, ZUNOPINS, ZUNOUEMP and the module's installation table are open. False: nobody has logged in, for
// whatever reason, and the user knows why.
bool IDENTIFICA_USUARIO();
