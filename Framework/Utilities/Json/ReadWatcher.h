#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <string>
#include <string_view>

// The readers of game data forgive, so a designer never sees a slip. A checker of content installs a watcher, lets
// them read, and learns what they passed over. The game has none.
class IReadWatcher
{
public:
    virtual void KeyWasRead(const JsonObject& object, std::string_view key) = 0;
    virtual void KeyHadWrongType(const JsonObject& object, std::string_view key) = 0;
    virtual void NameWasUnknown(const std::string& name) = 0;

    static inline constinit IReadWatcher* s_installed = nullptr; // set while no other thread reads

protected:
    ~IReadWatcher() = default;
};
