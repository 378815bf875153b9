// Salesmen, technicians, buyers: everybody who works for the company.
#pragma once

#include "framework/registers/register.h"

extern const Register FATURVEN;
