/*
 * Compares the language files with the English one by the ids of their texts. The constructor
 * reads each file once into a multimap, which keeps a repeated id where a map would drop it, and
 * Check works on these maps alone. Findings gather in a set, so a doubled id gives one line
 * although the loop meets it twice.
 */
#include "Tests/Support/TextChecker.h"

#include "Tests/Support/BuildPaths.h"

#include <fstream>

namespace
{

using TextsById = std::multimap<std::string, std::string>;

TextsById ReadLanguageFile(const std::string& file)
{
    constexpr std::string_view c_opening = "<T id=\"";
    std::ifstream stream(GetSourceFolder() + "/Assets/Loc/" + file);
    const std::string xml(std::istreambuf_iterator<char>(stream), {});
    TextsById texts;
    for (size_t at = xml.find(c_opening); at != xml.npos; at = xml.find(c_opening, at))
    {
        at += c_opening.size();
        // A slash right before the '>' closes the element at once, so its text is empty; otherwise
        // the text runs to the next '<'.
        const size_t start = xml.find('>', at) + 1;
        texts.emplace(xml.substr(at, xml.find('"', at) - at),
                      xml[start - 2] == '/' ? "" : xml.substr(start, xml.find('<', start) - start));
    }
    return texts;
}

// The conversions of a format, in their order: "ds" for "%d of %s, 100%%".
std::string GetPlaceholders(const std::string& text)
{
    std::string kinds;
    for (size_t at = text.find('%'); at != text.npos; at = text.find('%', at + 1))
    {
        // Steps over width, precision and length, so "%02d" and "%ld" both count as d. For "%%" it
        // stops at the second sign, which is no kind, and the next search starts behind it.
        at = text.find_first_not_of("0123456789.lh", at + 1);
        if (at == text.npos)
            break;
        if (std::string_view("diusfcx").find(text[at]) != std::string_view::npos)
            kinds += text[at];
    }
    return kinds;
}

} // namespace

CTextChecker::CTextChecker()
{
    for (const char* const file : {c_english, "portuguese.xml"})
        m_files[file] = ReadLanguageFile(file);
}

std::set<std::string> CTextChecker::Check() const
{
    std::set<std::string> findings;
    for (const auto& [file, texts] : m_files)
    {
        const auto report = [&](const std::string& id, const char* reason)
        { findings.insert(file + ": " + id + ": " + reason); };
        for (const auto& [id, english] : m_files.at(c_english))
        {
            const auto found = texts.find(id);
            // An absent id counts as an empty text, so nothing is reported while the English text
            // is empty too.
            const std::string text = found == texts.end() ? "" : found->second;
            if (english.empty() != text.empty())
                report(id, "is only in one language");
            else if (GetPlaceholders(english) != GetPlaceholders(text))
                report(id, "has other placeholders than in English");
        }
        for (const auto& [id, text] : texts)
        {
            if (texts.count(id) > 1)
                report(id, "stands twice");
            if (!HasText(id))
                report(id, "is not among the English texts");
        }
    }
    return findings;
}
