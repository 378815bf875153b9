// Companies that administer customers: condominiums and the like.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAADM;
