#pragma once

#include <map>
#include <set>
#include <string>

// The texts of "Assets/Loc/" as they stand in their files, before English fills the gaps of the other languages.
class CTextChecker
{
public:
    CTextChecker();

    bool HasText(const std::string& id) const { return m_files.at(c_english).contains(id); }
    // A line "file: id: reason" for each text that stands twice, that a language lacks, or that has other placeholders
    // there.
    std::set<std::string> Check() const;

private:
    static constexpr const char* c_english = "english.xml";

    std::map<std::string, std::multimap<std::string, std::string>> m_files; // the texts of each by id
};
