#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <memory>

// A JSON object as a member of a record that many include: it behaves like a value, and its header does without the
// JSON library. The object is never changed in place, so copies share it.
class SharedJsonObject
{
public:
    void Set(const JsonObject& object);
    const JsonObject& Get() const;
    bool IsEmpty() const { return !m_content; }

private:
    struct SContent;
    std::shared_ptr<const SContent> m_content;
};
