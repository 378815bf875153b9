// Bringing a company's tables to the structure that this version of the program works with.
#pragma once

// Runs what the company's tables lack, after a question, and notes each version as it is done: an interrupted
// run goes on where it was. The module's installation table is open. Ends the program when the tables are
// newer than the program, too old for it, or the user would rather not.
void TROCAdaVERSAO();
