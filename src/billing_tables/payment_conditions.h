// How orders are paid: at once or in instalments, after how many days.
#pragma once

#include "framework/registers/register.h"

extern const Register FATURTCP;
