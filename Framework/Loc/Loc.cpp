/*
 * Loads the game's languages from XML and looks up their texts by key or by number. The
 * constructor lists the languages, loads and selects English, then copies its texts to m_fallback.
 * Later loads start from these copies and write the language's own texts over them, so a missing
 * translation shows in English. A language must be listed, then loaded, before SetLanguage accepts
 * it. In each language textsById owns the records and textsByKey points to them. The time
 * functions fill in patterns that are themselves texts of the current language.
 */
#include "Framework/Loc/Loc.h"

#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Framework/Utilities/Xml.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <set>

namespace
{

using tinyxml2::XMLElement;

// Shorter keys are neither looked up nor merged: AddText gives each such text a number of its own,
// even when the key repeats.
constexpr size_t c_shortestKey = 5;
constexpr size_t c_numberedKeySize = 8; // all have four digits
constexpr int c_minute = 60;
constexpr int c_hour = 60 * c_minute;
constexpr int c_day = 24 * c_hour;

std::string BaseLanguage(const std::string& code)
{
    // "en-GB" and "en_GB" give "en". Without a separator the search returns npos and the whole
    // code is kept.
    return code.substr(0, code.find_first_of("-_"));
}

// "LOC_1034" is text 1034, though the file leaves out the empty ones before it.
void FillUpTo(SLanguage& language, std::string_view key)
{
    size_t number = 0;
    // The parse must end exactly at the key's end, so "LOC_10a4" is turned away, as is a key of
    // eight characters without digits.
    if (key.size() != c_numberedKeySize || !key.starts_with("LOC_") ||
        std::from_chars(key.data() + 4, key.data() + key.size(), number).ptr != key.data() + key.size())
        return;
    // With 1030 texts so far, "LOC_1034" adds empty ones for 1030 to 1033, and the text itself
    // then gets number 1034. Where the fallback has already filled the numbers, the loop doesn't
    // run.
    for (size_t id = language.textsById.size(); id < number; ++id)
        CLoc::AddText(language, {.key = StringHelper::Format("LOC_%04d", id), .text = ""});
}

void AddTexts(SLanguage& language, const XMLElement& group)
{
    for (const XMLElement* element = group.FirstChildElement("T"); element; element = element->NextSiblingElement("T"))
    {
        SLocText text;
        text.key = Xml::OptionalText(*element, "id");
        text.l = element->IntAttribute("l");
        // An element without content gives null and leaves the text empty. The file writes a line
        // break as a backslash and an n.
        if (const char* const content = element->GetText())
            text.text = StringHelper::ReplaceAll(content, "\\n", "\n");
        // Must come before AddText, which numbers a new text by how many there are.
        FillUpTo(language, text.key);
        CLoc::AddText(language, std::move(text));
    }
}

// The fonts for this screen's texture set, or for the next lower one that the language has.
const XMLElement& ChooseFontSet(const XMLElement& definitions)
{
    constexpr const char* c_sets[] = {"Low", "High", "Tablet", "Ultra"};
    // Setting 2 tries "Tablet", then "High", then "Low". If none is there, the fonts are read
    // directly from the given element.
    for (int set = std::clamp(CScreenSettings::GetInstance().textureResolution, 0, 3); set >= 0; --set)
        if (const XMLElement* const element = definitions.FirstChildElement(c_sets[set]))
            return *element;
    return definitions;
}

CRGBA ParseColour(const XMLElement& element, const char* attribute)
{
    std::vector<std::string> channels;
    StringHelper::Split(Xml::RequiredText(element, attribute), " \t\r\n", channels);
    // "255 128 0 255" gives four channels in the order written. Any other count throws, which
    // makes LoadLanguage fail.
    if (channels.size() != 4)
        throw std::runtime_error(
            StringHelper::Format("Line %d: '%s' is no colour of four numbers", element.GetLineNum(), attribute));
    const auto channel = [&](size_t index)
    { return Xml::ToNumber<uint8_t>(element, attribute, channels[index].c_str()); };
    return {channel(0), channel(1), channel(2), channel(3)};
}

SLocalisedFontInfo ParseFont(const XMLElement& element)
{
    SLocalisedFontInfo font;
    font.id = Xml::OptionalText(element, "id");
    const char* const file = element.GetText();
    if (!file)
        throw std::runtime_error(
            StringHelper::Format("Line %d: font '%s' names no file", element.GetLineNum(), font.id));
    font.file = file;
    font.scale = Xml::Optional(element, "scale", font.scale);
    font.gray = Xml::Optional(element, "gray", font.gray);
    font.outline = Xml::Optional(element, "outline", font.outline);
    // Colour and thickness are read only for an outlined font; otherwise they keep their defaults.
    if (font.outline && element.Attribute("out_colour"))
        font.out_colour = ParseColour(element, "out_colour");
    if (font.outline)
        font.out_thickness = Xml::Optional(element, "out_thickness", font.out_thickness);
    return font;
}

// Only for whoever looks for them, and once each: some texts are asked for in every frame.
void ReportMissingText(const std::string& name)
{
    static std::set<std::string> s_reported;
    // The variable is tested first, so without it no names are collected.
    if (std::getenv("PWAR_LOG_MISSING_TEXTS") && s_reported.insert(name).second)
        QZLog("There is no text %s", name);
}

} // namespace

CLoc::CLoc(CBaseFileIO* fileIO) : m_fileIO(fileIO)
{
    // The order matters: LoadLanguage searches the list that AddLanguages fills, and SetLanguage
    // refuses a language that isn't loaded.
    AddLanguages("Assets/Loc/");
    LoadLanguage("en");
    SetLanguage("en");
    m_defaultLanguage = FindLanguage(true, "en");
    // Filled only now, so English itself was loaded without a fallback.
    if (m_defaultLanguage)
        for (const auto& [id, text] : m_defaultLanguage->textsById)
            m_fallback.push_back(*text);
}

CLoc::~CLoc() = default;

// Texts

const SLocText* CLoc::FindText(std::string_view key, const SLanguage* language)
{
    ++lookupCount;
    if (!language)
        language = m_currentLanguage;
    if (!language || key.size() < c_shortestKey)
        return nullptr;
    // The record belongs to the language, so the returned pointer is valid only until that
    // language is unloaded.
    const auto found = language->textsByKey.find(key);
    return found == language->textsByKey.end() ? nullptr : found->second;
}

const SLocText* CLoc::FindTextById(unsigned int id, const SLanguage* language)
{
    ++lookupCount;
    if (!language)
        language = m_currentLanguage;
    if (!language)
        return nullptr;
    const auto found = language->textsById.find(static_cast<uint16_t>(id));
    return found == language->textsById.end() ? nullptr : found->second.get();
}

std::string CLoc::GetText(unsigned int id, const SLanguage* language)
{
    if (!HasLanguage(language))
        QZLog("Current or specified language not available, ID: %d.", id);
    const SLocText* const text = FindTextById(id, language);
    // An empty text counts as missing here, because FillUpTo puts empty ones into the gaps between
    // numbers.
    if (HasLanguage(language) && (!text || text->text.empty()))
        ReportMissingText(std::to_string(id));
    return text ? text->text : std::string();
}

std::string CLoc::GetText(const std::string& key, const SLanguage* language)
{
    if (!HasLanguage(language))
        QZLog("Current or specified language not available, ID: '%s'.", key);
    const SLocText* const text = FindText(key, language);
    // By key, only a text that doesn't exist is reported; one that is there but empty isn't.
    if (HasLanguage(language) && !text && !key.empty())
        ReportMissingText(key);
    return text ? text->text : std::string();
}

bool CLoc::HasText(const std::string& key)
{
    return FindText(key) != nullptr;
}

void CLoc::AddText(SLanguage& language, SLocText text)
{
    const auto known = language.textsByKey.find(text.key);
    // A known key keeps its record and number, and only its content changes. With "Play" from the
    // fallback, "Spielen" replaces it, while an empty translation leaves "Play" in place.
    if (known != language.textsByKey.end() && text.key.size() >= c_shortestKey)
    {
        if (text.text.empty())
            return;
        known->second->l = text.l;
        known->second->text = std::move(text.text);
        return;
    }
    // The next free number is the count of texts, so numbers run from 0 without gaps as long as no
    // single text is removed. A number that came with a copied text is overwritten.
    text.id = static_cast<uint16_t>(language.textsById.size());
    auto record = std::make_unique<SLocText>(std::move(text));
    // A bare pointer to the record on the heap; it stays valid when the next line hands the record
    // to textsById.
    language.textsByKey[record->key] = record.get();
    language.textsById[record->id] = std::move(record);
}

// Languages

bool CLoc::AddLanguages(const std::string& folder)
{
    const std::string path = folder + "Languages.xml";
    const std::unique_ptr<IFile> file = m_fileIO->OpenFile(path, m_fileIO->m_asset, eFileOpenMode::Read);
    if (!file)
    {
        QZLog("Could not find languages file at path '%s'.", folder);
        return false;
    }
    std::string text;
    if (!file->ReadString(text))
    {
        QZLog("Failed to read string from file '%s'.", folder);
        return false;
    }
    try
    {
        tinyxml2::XMLDocument document;
        if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS)
            throw std::runtime_error(document.ErrorStr());
        const XMLElement& root = Xml::RequiredChild(document, "Languages");
        for (const XMLElement* element = root.FirstChildElement("L"); element;
             element = element->NextSiblingElement("L"))
        {
            auto language = std::make_unique<SLanguage>();
            language->name = element->GetText() ? element->GetText() : "";
            language->code = Xml::RequiredText(*element, "lang");
            language->file = Xml::RequiredText(*element, "file");
            language->path = folder + language->file + ".xml";
            // A refused language is logged and skipped, and the rest of the list is still read.
            AddLanguage(std::move(language));
        }
    }
    catch (const std::exception& error)
    {
        QZLog("Exception while parsing xml in file '%s': %s\n", path, error.what());
        return false;
    }
    return true;
}

bool CLoc::AddLanguage(std::unique_ptr<SLanguage> language)
{
    if (!m_fileIO->FileExists(language->path, m_fileIO->m_asset))
    {
        QZLog("Could not find language '%s' at path '%s'.", language->file, language->path);
        return false;
    }
    // A second language with the same code could never be found, since FindLanguage returns the
    // first match.
    for (const auto& other : m_languages)
    {
        if (other->file == language->file)
        {
            QZLog("Adding language with duplicate filename '%s'.", language->file);
            return false;
        }
        if (other->code == language->code)
        {
            QZLog("Adding language with duplicate language code '%s'.", language->code);
            return false;
        }
    }
    m_languages.push_back(std::move(language));
    return true;
}

SLanguage* CLoc::FindLanguage(bool allowBaseLanguage, std::string code) const
{
    // "de_DE" becomes "de-de". Listed codes are compared as they stand, so an exact match needs
    // them in lower case with "-".
    code = StringHelper::ReplaceAll(StringHelper::ToLower(std::move(code)), "_", "-");
    for (const auto& language : m_languages)
    {
        // A listed "zh-hant" also serves "zh-hant-tw". A code without a region must match in full
        // here, so that it doesn't win over a closer regional one later in the list.
        const bool isRegional = language->code.find('-') != std::string::npos;
        if (language->code == code || (isRegional && code.starts_with(language->code)))
            return language.get();
    }
    if (!allowBaseLanguage)
        return nullptr;

    const std::string base = BaseLanguage(code);
    SLanguage* related = nullptr;
    for (const auto& language : m_languages)
    {
        // For "pt-br" a listed "pt" wins; failing that, the first language with the same base,
        // such as "pt-pt", is taken.
        if (language->code == base)
            return language.get();
        if (!related && BaseLanguage(language->code) == base)
            related = language.get();
    }
    return related;
}

bool CLoc::LoadLanguage(const std::string& code)
{
    SLanguage* const language = FindLanguage(true, code);
    if (!language)
    {
        QZLog("Language with code '%s' not found.", code);
        return false;
    }
    if (language->loaded)
        return true;

    const std::unique_ptr<IFile> file = m_fileIO->OpenFile(language->path, m_fileIO->m_asset, eFileOpenMode::Read);
    std::string xml;
    if (!file || !file->ReadString(xml))
    {
        QZLog("Failed to read string from file '%s'.", language->path);
        return false;
    }
    // An earlier load that failed halfway may have left texts and fonts behind.
    language->textsByKey.clear();
    language->textsById.clear();
    language->fontDefinitions.clear();
    // The fallback goes in first, so that the file's texts replace it key by key and the rest
    // stays English.
    for (const SLocText& text : m_fallback)
        AddText(*language, text);
    try
    {
        ParseLanguage(*language, xml);
    }
    catch (const std::exception& error)
    {
        QZLog("Exception while parsing xml in file '%s': %s\n", language->path, error.what());
        return false;
    }
    // Set only after the whole file was parsed; until then SetLanguage refuses the language.
    language->loaded = true;
    return true;
}

void CLoc::ParseLanguage(SLanguage& language, const std::string& xml)
{
    // Entities are resolved, and spaces and line breaks inside the texts are kept.
    tinyxml2::XMLDocument document(true, tinyxml2::PRESERVE_WHITESPACE);
    if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS)
        throw std::runtime_error(document.ErrorStr());
    const XMLElement& root = Xml::RequiredChild(document, "LocData");
    const XMLElement& texts = Xml::RequiredChild(root, "Language");
    const XMLElement* group = texts.FirstChildElement("IDS");
    // Texts stand either directly in "Language" or in "IDS" groups. Once there is a group, only
    // the groups are read.
    if (!group)
        AddTexts(language, texts);
    for (; group; group = group->NextSiblingElement("IDS"))
        AddTexts(language, *group);

    const XMLElement& fonts = ChooseFontSet(Xml::RequiredChild(root, "FontDefinitions"));
    const bool reverseLineSplit = Xml::Optional(fonts, "reverseLineSplit", false);
    for (const XMLElement* element = fonts.FirstChildElement("font"); element;
         element = element->NextSiblingElement("font"))
    {
        language.fontDefinitions.push_back(ParseFont(*element));
        // The attribute belongs to the whole font set and is copied to each of its fonts.
        language.fontDefinitions.back().reverseLineSplit = reverseLineSplit;
    }
}

bool CLoc::UnloadLanguage(const std::string& code)
{
    SLanguage* const language = FindLanguage(true, code);
    if (!language)
    {
        QZLog("Language with code '%s' not found.", code);
        return false;
    }
    // Only the content goes. The language stays listed, so LoadLanguage can read it again.
    language->textsByKey.clear();
    language->textsById.clear();
    language->fontDefinitions.clear();
    language->loaded = false;
    return true;
}

bool CLoc::SetLanguage(const std::string& code)
{
    SLanguage* const language = FindLanguage(true, code);
    if (!language)
    {
        QZLog("Language for code '%s' not found.", code);
        return false;
    }
    if (!language->loaded)
    {
        QZLog("Language '%s' (%s) is not loaded.", language->name, language->code);
        return false;
    }
    m_currentLanguage = language;
    // The patterns are copies, so they are fetched again after each change, and only once
    // m_currentLanguage is set, because GetText reads from it.
    RefreshTimeFormats();
    return true;
}

const std::vector<SLocalisedFontInfo>* CLoc::GetCurrentFontDefinitions() const
{
    return m_currentLanguage ? &m_currentLanguage->fontDefinitions : nullptr;
}

std::map<std::string, std::string> CLoc::GetLanguageNames() const
{
    std::map<std::string, std::string> names;
    for (const auto& language : m_languages)
        names[language->code] = language->name;
    return names;
}

// Times

void CLoc::RefreshTimeFormats()
{
    m_timeFormats.daysHours = GetText("LOC_TIMEFORMAT_D_H");
    m_timeFormats.hoursMinutes = GetText("LOC_TIMEFORMAT_H_M");
    m_timeFormats.minutesSeconds = GetText("LOC_TIMEFORMAT_M_S");
    m_timeFormats.seconds = GetText("LOC_TIMEFORMAT_S");
}

// Shows the two largest units and drops the rest: 93784 seconds are 1 day, 2 hours, 3 minutes and
// 4 seconds, and only 1 and 2 go into the pattern. A negative span counts as 0.
std::string CLoc::FormatTimeSpan(int64_t seconds)
{
    seconds = std::max<int64_t>(seconds, 0);
    const int64_t days = seconds / c_day;
    const int hours = static_cast<int>(seconds % c_day / c_hour);
    const int minutes = static_cast<int>(seconds % c_hour / c_minute);
    const int rest = static_cast<int>(seconds % c_minute);
    if (days > 0)
        return StringHelper::Format(m_timeFormats.daysHours, days, hours);
    if (hours > 0)
        return StringHelper::Format(m_timeFormats.hoursMinutes, hours, minutes);
    if (minutes > 0)
        return StringHelper::Format(m_timeFormats.minutesSeconds, minutes, rest);
    return StringHelper::Format(m_timeFormats.seconds, rest);
}

std::string CLoc::FormatUnit(const char* unit, int count)
{
    // A count of 1 asks for "LOC_DURATIONFORMAT_Day", any other, 0 included, for
    // "LOC_DURATIONFORMAT_Days".
    const std::string key = std::string("LOC_DURATIONFORMAT_") + unit + (count == 1 ? "" : "s");
    return StringHelper::Format(GetText(key), count);
}

std::string CLoc::FormatDuration(int seconds)
{
    std::string text;
    const auto append = [&](const char* unit, int count)
    {
        text += text.empty() ? "" : " ";
        text += FormatUnit(unit, count);
    };
    // Units that come to 0 are left out: 86460 seconds give one day and one minute, without hours
    // or seconds.
    if (seconds >= c_day)
        append("Day", seconds / c_day);
    if (seconds % c_day >= c_hour)
        append("Hour", seconds % c_day / c_hour);
    if (seconds % c_hour >= c_minute)
        append("Minute", seconds % c_hour / c_minute);
    // For 0 seconds no unit has been added yet, so the seconds are written after all.
    if (seconds % c_minute > 0 || text.empty())
        append("Second", seconds % c_minute);
    return text;
}

// Gives only the largest unit that isn't 0, cut towards zero: 7199 seconds are shown as 1 hour.
// The tests use "!= 0", so a negative duration picks its unit the same way, and -7200 gives -2
// hours.
std::string CLoc::GetDurationDisplay(int seconds)
{
    if (seconds / c_day != 0)
        return FormatUnit("Day", seconds / c_day);
    if (seconds / c_hour != 0)
        return FormatUnit("Hour", seconds / c_hour);
    if (seconds / c_minute != 0)
        return FormatUnit("Minute", seconds / c_minute);
    return FormatUnit("Second", seconds);
}
