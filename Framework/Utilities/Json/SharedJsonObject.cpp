/*
 * Holds a JSON object behind a shared pointer; an empty one is stored as null and read back as a
 * static empty object.
 */
#include "Framework/Utilities/Json/SharedJsonObject.h"

#include "Framework/Utilities/Json/Json.h"

struct SharedJsonObject::SContent
{
    JsonObject object;
};

void SharedJsonObject::Set(const JsonObject& object)
{
    m_content = object.empty() ? nullptr : std::make_shared<const SContent>(SContent{object});
}

const JsonObject& SharedJsonObject::Get() const
{
    static const JsonObject empty;
    return m_content ? m_content->object : empty;
}
