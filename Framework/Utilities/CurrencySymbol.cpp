/*
 * Compares codes exactly, capitals included, and gives four dollar currencies the same sign.
 */
#include "Framework/Utilities/CurrencySymbol.h"

std::string GetCurrencySymbol(const std::string& currencyCode)
{
    if (currencyCode == "GBP")
        return "£";
    if (currencyCode == "EUR")
        return "€";
    for (const char* dollar : {"USD", "AUD", "NZD", "CAD"})
        if (currencyCode == dollar)
            return "$";
    return {};
}
