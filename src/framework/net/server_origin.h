// Whose server a mail or a file goes through.
#pragma once

enum class TorigemSERVIDOR {
    origemSERVIDORdaEMPRESAouZUNO,  // the maker's when the company has no password
    origemSERVIDORdaPROPRIA_EMPRESA,
    origemSERVIDORdaZUNO
};
using enum TorigemSERVIDOR;
