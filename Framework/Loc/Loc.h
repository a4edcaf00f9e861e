#pragma once

#include "Framework/Graphics/Colour.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CBaseFileIO;

struct SLocText
{
    uint16_t id = 0;
    std::string key;
    int32_t l = 0;
    std::string text;
};

// How a language wants a font: texts ask for it by id, the file holds the glyphs.
struct SLocalisedFontInfo
{
    std::string id;
    std::string file; // without folder and extension
    float scale = 1.0f;
    bool gray = false;
    bool reverseLineSplit = false;
    bool outline = false;
    CRGBA out_colour = c_Black;
    float out_thickness = 0.04f;
};

struct SLanguage
{
    std::string code; // "en", "pt-br"
    std::string file;
    std::string name; // what its speakers call it
    std::string path;
    std::vector<SLocalisedFontInfo> fontDefinitions;
    bool loaded = false;
    std::map<uint16_t, std::unique_ptr<SLocText>> textsById;
    std::map<std::string, SLocText*, std::less<>> textsByKey;
};

// The texts of the current language, by key ("LOC_DAILYQUEST_EXPIRED") or by number.
//
// "Assets/Loc/Languages.xml" lists the languages, a file each holds their texts. A text's number is its place in the
// English file, from 0; a key like "LOC_1034" names its own, and what the file leaves out before it counts as empty
// texts. Every language begins as a copy of the English one, so a text that was not translated shows in English, and a
// number means the same text in all of them.
//
// Main thread only.
class CLoc
{
public:
    explicit CLoc(CBaseFileIO* fileIO);
    CLoc(const CLoc&) = delete;
    CLoc& operator=(const CLoc&) = delete;
    ~CLoc();

    // Without a language these use the current one. A missing text is "".
    std::string GetText(unsigned int id, const SLanguage* language = nullptr);
    std::string GetText(const std::string& key, const SLanguage* language = nullptr);
    bool HasText(const std::string& key);
    const SLocText* FindText(std::string_view key, const SLanguage* language = nullptr);
    const SLocText* FindTextById(unsigned int id, const SLanguage* language = nullptr);

    // To change the language: unload the old one, load the new one, set it, and apply its fonts.
    bool LoadLanguage(const std::string& code);
    bool UnloadLanguage(const std::string& code);
    bool SetLanguage(const std::string& code);

    bool AddLanguages(const std::string& folder); // which ends in "/"
    bool AddLanguage(std::unique_ptr<SLanguage> language);
    // "fr_FR" finds "fr" when base languages are allowed and there is no "fr-fr".
    SLanguage* FindLanguage(bool allowBaseLanguage, std::string code) const;
    // A known key takes the new text, unless that is empty; a new key gets the next number.
    static void AddText(SLanguage& language, SLocText text);
    const SLanguage* GetCurrentLanguage() const { return m_currentLanguage; }
    const std::vector<SLocalisedFontInfo>* GetCurrentFontDefinitions() const;
    std::map<std::string, std::string> GetLanguageNames() const; // by code

    void RefreshTimeFormats();
    // The time left until something happens, in one or two units.
    std::string FormatTimeSpan(int64_t seconds);
    // Every unit that is not zero.
    std::string FormatDuration(int seconds);
    // The largest unit alone.
    std::string GetDurationDisplay(int seconds);

    // Look-ups since it was last reset, for the debug display.
    uint32_t lookupCount = 0;

private:
    struct STimeFormats
    {
        std::string daysHours;
        std::string hoursMinutes;
        std::string minutesSeconds;
        std::string seconds;
    };

    static void ParseLanguage(SLanguage& language, const std::string& xml);
    std::string FormatUnit(const char* unit, int count);
    bool HasLanguage(const SLanguage* language) const { return language || m_currentLanguage; }

    CBaseFileIO* m_fileIO;
    std::vector<std::unique_ptr<SLanguage>> m_languages;
    SLanguage* m_currentLanguage = nullptr;
    SLanguage* m_defaultLanguage = nullptr;
    std::vector<SLocText> m_fallback; // the English texts, which stay when English is unloaded
    STimeFormats m_timeFormats;
};
