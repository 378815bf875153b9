// Job positions of the people who work for the company.
#pragma once

#include "framework/registers/register.h"

extern const Register FATURCAR;
