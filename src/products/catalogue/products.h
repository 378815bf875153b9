// Products, as far as others look them up.
#pragma once

#include "framework/registers/register.h"

extern const Register ESTOQMAT;
