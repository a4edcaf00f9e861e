#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

// Turns the names of definition files into values and back. Each category holds the names of one enumeration or one set
// of flags, in the order of their values. Filled by its owner's constructor and only read afterwards.
class CFlagStringConvertor
{
public:
    enum eIndexingMode
    {
        eIndexingMode_BitFlags = 0, // the name at position i is the flag 1 << i
        eIndexingMode_Index = 1     // the name at position i is the number i
    };
    using Category = std::pair<eIndexingMode, std::vector<std::string>>;

    virtual ~CFlagStringConvertor() = default;

    // Replaces the category that had this number.
    void AddCategory(unsigned int category, const std::string* names, unsigned int count, eIndexingMode mode);
    void AddCategory(unsigned int category, const std::vector<std::string>& names,
                     eIndexingMode mode = eIndexingMode_BitFlags)
    {
        AddCategory(category, names.data(), static_cast<unsigned int>(names.size()), mode);
    }
    // Null, after an assertion, for a number that was never added.
    const Category* GetCategoryPtr(unsigned int category) const;

    // 0 for an unknown name, which in index mode is also the first name's value.
    uint64_t StringToFlags(unsigned int category, const std::string& name) const;
    // The name of the highest flag, or of the index; "INVALID" when there is none.
    std::string FlagsToString(unsigned int category, uint64_t value) const;

    // Tells an enumeration that grew without its list of names.
    static bool CheckCounts(uint64_t stringCount, uint64_t enumCount, const std::string& categoryName);
    virtual bool ValidateState() const;

private:
    std::map<unsigned int, Category> m_categories;
};
