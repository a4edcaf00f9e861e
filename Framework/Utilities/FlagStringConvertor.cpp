/*
 * Maps names to numbers and back through lists kept per category, where a name's place in its list
 * is its value or its bit. Both directions fetch the list through GetCategoryPtr, so an
 * unregistered category asserts first and then converts to 0 or to an empty string. A name that is
 * not in the list is reported to the installed read watcher, if there is one.
 */
#include "Framework/Utilities/FlagStringConvertor.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/ReadWatcher.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <bit>

void CFlagStringConvertor::AddCategory(unsigned int category, const std::string* names, unsigned int count,
                                       eIndexingMode mode)
{
    m_categories[category] = {mode, std::vector<std::string>(names, names + count)};
}

const CFlagStringConvertor::Category* CFlagStringConvertor::GetCategoryPtr(unsigned int category) const
{
    const auto found = m_categories.find(category);
    if (!QZAssert(found != m_categories.end(),
                  StringHelper::Format("CFlagStringConvertor: No category of index %x has been loaded", category)))
        return nullptr;
    return &found->second;
}

uint64_t CFlagStringConvertor::StringToFlags(unsigned int category, const std::string& name) const
{
    const Category* found = GetCategoryPtr(category);
    if (!found)
        return 0;
    const auto& [mode, names] = *found;
    // The search gives the first match, so a repeated name takes its earlier place. No match gives
    // a position equal to the size.
    const auto position = static_cast<uint64_t>(std::find(names.begin(), names.end(), name) - names.begin());
    if (position == names.size())
    {
        if (IReadWatcher::s_installed)
            IReadWatcher::s_installed->NameWasUnknown(name);
        return 0;
    }
    if (mode == eIndexingMode_Index)
        return position;
    // Shifting a 64-bit value by 64 or more is undefined, so names past the 64th give 0. Position
    // 3 gives 8.
    return position < 64 ? uint64_t(1) << position : 0;
}

std::string CFlagStringConvertor::FlagsToString(unsigned int category, uint64_t value) const
{
    const Category* found = GetCategoryPtr(category);
    if (!found)
        return {};
    const auto& [mode, names] = *found;
    // The highest set bit decides: 10 is binary 1010 with width 4, hence position 3. Flags of 0
    // give -1 and so "INVALID".
    const int position = mode == eIndexingMode_Index ? static_cast<int32_t>(value) : std::bit_width(value) - 1;
    if (position < 0 || static_cast<size_t>(position) >= names.size())
        return "INVALID";
    return names[static_cast<size_t>(position)];
}

bool CFlagStringConvertor::CheckCounts(uint64_t stringCount, uint64_t enumCount, const std::string& categoryName)
{
    return QZAssert(stringCount == enumCount,
                    StringHelper::Format("String / enum mismatch: %llu strings, expecting %llu for '%s'.", stringCount,
                                         enumCount, categoryName));
}

bool CFlagStringConvertor::ValidateState() const
{
    bool valid = true;
    // The &= does not short-circuit, so one pass asserts for each empty category.
    for (const auto& [number, category] : m_categories)
        valid &= QZAssert(!category.second.empty(), StringHelper::Format("Empty category %u", number));
    return valid;
}
