// The services of each municipality, with their ISS rates.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROSMU;
