// Prices that a customer has of his own: for a product either an amount in reais or a discount on its price
// in the table.
#pragma once

#include "framework/registers/register.h"

class QLineEdit;

extern const Register CONTATPR;

// Offers the customer's products with their prices below the field that takes the code of one.
void SELECIONAdaTABELAdePRECOS(const QString& customer, QLineEdit& product);
