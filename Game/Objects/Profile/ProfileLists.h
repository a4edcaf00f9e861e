#pragma once

#include <algorithm>
#include <map>
#include <vector>

// The profile's lists keep their order and hold nothing twice; what its maps lack counts as 0.
namespace ProfileLists
{

template <class T> bool Holds(const std::vector<T>& list, const T& value)
{
    return std::ranges::find(list, value) != list.end();
}

template <class T> void AddOnce(std::vector<T>& list, const T& value)
{
    if (!Holds(list, value))
        list.push_back(value);
}

template <class T> void SetHeld(std::vector<T>& list, T value, bool held)
{
    if (held)
        AddOnce(list, value);
    else
        std::erase(list, value);
}

template <class Key, class T> T ValueOrZero(const std::map<Key, T>& map, const Key& key)
{
    const auto found = map.find(key);
    return found == map.end() ? T{} : found->second;
}

// False when there is none.
template <class Key, class T> bool TakeOne(std::map<Key, T>& counts, const Key& key)
{
    if (ValueOrZero(counts, key) <= T{})
        return false;
    --counts[key];
    return true;
}

} // namespace ProfileLists
