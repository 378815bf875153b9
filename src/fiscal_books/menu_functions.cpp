#include "fiscal_books/menu_functions.h"

MenuFunctions fiscalBooksFunctions() {
    return {};
}
