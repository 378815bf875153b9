#pragma once

// Writes the files that the federal treasury may demand under Instrução Normativa 86, each with its follow-up
// report. Which of them are offered depends on the module.
void AEXIN86_GRAVACAO();
