// Work scales say which days count when a contracted service begins or ends inside a month.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAETC;

// These two ask the scale on which the table stands.
bool isProportionalScale();
int chargeableDays(const QDate& first, const QDate& last);
