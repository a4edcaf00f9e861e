#pragma once

#include <atomic>
#include <cstdint>
#include <limits>

// A thing whose users are counted by the manager that owns it. Nobody who never asked for counting loses it: until its
// first reference the count stands at c_NeverReferenced, and a release changes nothing.
class CReferenceCounted
{
public:
    static constexpr int32_t c_NeverReferenced = std::numeric_limits<int32_t>::max();

    virtual ~CReferenceCounted() = default;

    std::atomic<int32_t> referenceCount = c_NeverReferenced;
};
