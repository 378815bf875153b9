// The logged user gives himself a new password.
#pragma once

// True when he has one now. Opens the tables that it needs.
bool ZUNOPUSU_TROCASENHA();
