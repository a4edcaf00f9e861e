#pragma once

#include <map>
#include <string>

// Named switches for shortcuts while developing: winning after a round, ignoring prices, silencing music. Nothing fills
// the table yet, so every switch is off.
class CDebugXml
{
public:
    struct SValue
    {
        bool value = false;
        std::string text;
    };

    // False for every key until the table is loaded.
    bool GetValue(const std::string& key) const;

    std::map<std::string, SValue> m_values;
    bool m_loaded = false;
};
