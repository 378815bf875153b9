// Authorisations to have fiscal documents printed on forms (AIDF), one for each batch of forms.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROAID;
