// The states with their ICMS rates; "EX" is abroad, "TD" stands for all of them.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROEST;
