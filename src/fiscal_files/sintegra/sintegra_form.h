#pragma once

struct SintegraOptions;

// Asks for the period, which the caller proposes, and for the options, which are kept from run to run.
[[nodiscard]] bool askSintegraOptions(SintegraOptions& options);
