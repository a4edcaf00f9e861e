#pragma once

#include <string>

// "£" for "GBP"; empty for a currency that no shop of ours sells in.
std::string GetCurrencySymbol(const std::string& currencyCode);
