/*
 * Turns the JSON of a stage file into an SCompoundSprite: its actors, an animation with timelines,
 * events and variables, and its alignment. Load opens and parses the file, and both versions then
 * run a CStageReader, differing in whether colours are read. Actors come before timelines because
 * a timeline is stored under its actor's index. A nested stage goes back through the texture
 * manager, and a list of open paths for each thread breaks circles. An exception while reading
 * empties the definition and makes Load return false.
 */
#include "Framework/Graphics/Animation/StageLoader.h"

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

// The files that this thread is reading, each from within the one before.
thread_local std::vector<std::string> t_openStages;

// A missing element counts as 0.
template <class T = float> T GetElement(const JsonValue& array, size_t index)
{
    return index < array.size() ? array[index].get<T>() : T();
}

CVec2 GetPair(const JsonValue& array)
{
    return {GetElement(array, 0), GetElement(array, 1)};
}

// Returns a reference, so the object passed in must outlive the result; the empty fallback is
// static for the same reason.
const JsonValue& GetList(const JsonValue& object, const char* name)
{
    static const JsonValue s_empty = JsonValue::array();
    const auto found = object.find(name);
    return found != object.end() ? *found : s_empty;
}

template <class Record> void ReadAlignment(const JsonValue& pair, Record& record)
{
    record.horizontalAlignment = SPRITE_ALIGNMENT(GetElement<int32_t>(pair, 0));
    record.verticalAlignment = SPRITE_ALIGNMENT(GetElement<int32_t>(pair, 1));
}

bool IsCustomAligned(const auto& record)
{
    return record.horizontalAlignment == SA_CUSTOM || record.verticalAlignment == SA_CUSTOM;
}

// What actors and keyframes have in common.
template <class Record> void ReadLook(const JsonValue& source, bool hasColours, float defaultAlpha, Record& record)
{
    // A missing Position or Scale reads as (0, 0). ReadActor has insisted on both before it calls
    // this; keyframes are not checked.
    record.position = GetPair(GetList(source, "Position"));
    record.scale = GetPair(GetList(source, "Scale"));
    ReadAlignment(GetList(source, "Alignment"), record);
    record.angle = source.value("Angle", 0.0f);
    record.colour = hasColours ? CRGBA(source.value("Colour", c_White.Word())) : c_White;
    // Replaces the alpha of the colour word by Alpha or by the caller's default, which is 0 for
    // actors and 1 for keyframes.
    record.colour.a = CRGBA::ByteFromFloat(source.value("Alpha", defaultAlpha));
    // Bit 1 mirrors x and bit 2 mirrors y by a negative scale: Flip 3 turns a scale of (2, 1) into
    // (-2, -1).
    const int flip = source.value("Flip", 0);
    if (flip & 1)
        record.scale.x = -record.scale.x;
    if (flip & 2)
        record.scale.y = -record.scale.y;
    record.shown = source.value("Shown", true);
}

class CStageReader
{
public:
    CStageReader(CTextureManager& textures, const JsonValue& root, const std::string& folder, SCompoundSprite& stage,
                 bool hasColours)
        : m_textures(textures), m_root(root), m_folder(folder), m_stage(stage), m_hasColours(hasColours)
    {
    }

    void Read()
    {
        m_stage.animation = std::make_unique<CAnimationSystem>();
        CAnimationSystem& animation = *m_stage.animation;
        // A named copy, since GetList hands out references into it that the loop below walks
        // through.
        const JsonValue options = m_root.value("stageOptions", JsonValue::object());
        animation.length = options.value("StageLength", 20.0f);
        for (const JsonValue& entry : GetList(options, "SpriteInfo"))
            m_sheets.emplace(entry.value("SpriteInfo", ""), entry.value("Texture", ""));

        for (const JsonValue& actor : GetList(m_root, "actors"))
            ReadActor(actor);
        for (const JsonValue& timeline : GetList(m_root, "timelines"))
            ReadTimeline(timeline);
        for (const JsonValue& event : GetList(m_root, "events"))
            animation.AddEvent(event.value("Time", 0.0f), {event.value("Key", ""), event.value("String", "")});
        for (const JsonValue& variable : GetList(m_root, "customvariables"))
            ReadVariable(variable);

        ReadAlignment(GetList(m_root, "Alignment"), m_stage);
        const JsonValue& point = GetList(m_root, "Point");
        // Without a Point of exactly two numbers the definition keeps the alignment point it has;
        // an actor in the same position makes the load fail.
        if (IsCustomAligned(m_stage) && point.size() == 2)
            m_stage.alignmentPoint = GetPair(point);
    }

private:
    void ReadActor(const JsonValue& source)
    {
        const std::string path = source.value("sprite", "");
        // For "fx/glow" this is 3, so the name is "glow" and the folder "fx/".
        const size_t nameStart = path.rfind('/') + 1; // 0 without a slash
        const std::string name = path.substr(nameStart);
        std::unique_ptr<CStageObject> actor;
        switch (source.value("type", int(STAGE_SPRITE)))
        {
        case STAGE_SPRITE:
        {
            // A sprite without info still becomes an actor, one whose IsValid is false, so its
            // timeline finds it and the indices of the others don't shift.
            SSpriteInfo* const info = m_textures.GetSpriteInfoPtr(m_sheets[name], name);
            if (info)
                m_stage.texture = info->texture;
            actor = std::make_unique<CSpriteObject>(info);
            break;
        }
        case STAGE_COMPOUND:
        {
            SCompoundSprite* const nested = LoadNested(nameStart ? path.substr(0, nameStart) : m_folder, name);
            if (nested)
                m_stage.texture = nested->texture;
            actor = std::make_unique<CCompoundObject>(nested);
            break;
        }
        // An actor of unknown type is left out, and those after it move up by one index.
        default:
            return;
        }
        // A missing key throws here, and Load then drops the whole stage. Without this ReadLook
        // would quietly take zeros.
        for (const char* const required : {"Position", "Scale", "Alignment"})
            source.at(required);
        actor->uid = source.value("uid", 0);
        ReadLook(source, m_hasColours, 0.0f, *actor);
        if (IsCustomAligned(*actor))
            actor->alignmentPoint = GetPair(source.at("Point"));
        m_stage.actors.push_back(std::move(actor));
    }

    // Null when the wanted stage is already being read further up. If a contains b and b contains
    // a, both are in the list when b asks for a, so that actor gets no definition and the
    // recursion ends.
    SCompoundSprite* LoadNested(const std::string& folder, const std::string& name)
    {
        if (std::ranges::find(t_openStages, folder + name) == t_openStages.end())
            return m_textures.LoadCompound(folder, name, true);
        QZLog("CStageLoader: '%s' contains itself, by way of '%s'", folder + name, t_openStages.back());
        return nullptr;
    }

    void ReadTimeline(const JsonValue& source)
    {
        const uint32_t uid = source.value("spriteuid", 0u);
        // Both uids are compared as unsigned, so an actor's -1 equals 4294967295. The first of
        // several actors with the same uid wins.
        const auto actor = std::ranges::find_if(m_stage.actors, [uid](const auto& candidate)
                                                { return uint32_t(candidate->uid) == uid; });
        // With actors of uid 7 and 9, a spriteuid of 9 gives index 1. A uid that no actor has is
        // itself taken as the index.
        const uint32_t index = actor != m_stage.actors.end() ? uint32_t(actor - m_stage.actors.begin()) : uid;

        Timeline keyframes;
        for (const JsonValue& keyframe : GetList(source, "stage"))
        {
            keyframes.emplace_back().time = keyframe.value("Time", 0.0f);
            ReadLook(keyframe, m_hasColours, 1.0f, keyframes.back());
        }
        // Leaves the times strictly rising. The sort is stable and unique keeps the first of
        // equals, so of keyframes at 0, 1, 1 and 2 the one listed later at 1 is dropped.
        std::ranges::stable_sort(keyframes, {}, &SKeyframe::time);
        const auto repeated = std::ranges::unique(keyframes, {}, &SKeyframe::time);
        keyframes.erase(repeated.begin(), repeated.end());

        // Gathered over the whole timeline and then given to each keyframe: if the position
        // changes after the first and the angle after the second, all three carry both flags. A
        // single keyframe carries none.
        uint8_t changes = 0;
        for (size_t i = 1; i < keyframes.size(); ++i)
            changes |= Compare(keyframes[i - 1], keyframes[i]);
        for (size_t i = 0; i < keyframes.size(); ++i)
        {
            keyframes[i].index = int32_t(i);
            keyframes[i].changes = changes;
        }
        m_stage.animation->Add(index, std::move(keyframes));
    }

    static uint8_t Compare(const SKeyframe& a, const SKeyframe& b)
    {
        const bool sameAlignment =
            a.horizontalAlignment == b.horizontalAlignment && a.verticalAlignment == b.verticalAlignment;
        return (a.position == b.position ? 0 : KEYFRAME_POSITION) | (a.scale == b.scale ? 0 : KEYFRAME_SCALE) |
               (a.angle == b.angle ? 0 : KEYFRAME_ANGLE) | (sameAlignment ? 0 : KEYFRAME_ALIGNMENT) |
               (a.colour == b.colour ? 0 : KEYFRAME_COLOUR) | (a.shown == b.shown ? 0 : KEYFRAME_SHOWN);
    }

    // Accepts two spellings: VariableName before Name, and ValueType before Type. The second is
    // read only where the first gives an empty name or VARIABLE_NONE.
    void ReadVariable(const JsonValue& source)
    {
        SCustomVariable variable;
        variable.name = source.value("VariableName", "");
        if (variable.name.empty())
            variable.name = source.value("Name", "");
        int type = source.value("ValueType", 0);
        if (type == VARIABLE_NONE)
            type = source.value("Type", 0);
        switch (type)
        {
        case VARIABLE_FLOAT:
            variable.value = source.value("Value", 0.0f);
            break;
        case VARIABLE_UNSIGNED:
            variable.value = source.value("Value", 0u);
            break;
        case VARIABLE_INT:
            variable.value = source.value("Value", 0);
            break;
        case VARIABLE_VEC2:
            variable.value = GetPair(GetList(source, "Value"));
            break;
        case VARIABLE_UNSIGNED_ARRAY:
            variable.value = GetList(source, "Value").get<std::vector<uint32_t>>();
            break;
        case VARIABLE_FLOAT_ARRAY:
            variable.value = GetList(source, "Value").get<std::vector<float>>();
            break;
        default:
            break;
        }
        m_stage.animation->AddCustomVariable(std::move(variable));
    }

    CTextureManager& m_textures;
    const JsonValue& m_root;
    const std::string& m_folder;
    SCompoundSprite& m_stage;
    bool m_hasColours;
    std::map<std::string, std::string> m_sheets; // by sprite
};

} // namespace

bool CStageLoader::Load(CTextureManager* textureManager, CBaseFileIO* fileIO, const std::string& folder,
                        const std::string& name, SCompoundSprite& definition, bool)
{
    const std::string path = folder + name;
    std::unique_ptr<IFile> file = fileIO->OpenFile(path, fileIO->m_asset, eFileOpenMode::Read);
    if (!file)
    {
        QZLog("CStageLoader: Couldn't load file (%s)", path);
        return false;
    }
    std::string text;
    if (!file->ReadString(text))
    {
        QZLog("CStageLoader:: Couldn't read string from file (%s)", path);
        return false;
    }
    file.reset();

    JsonValue root;
    std::string error;
    // Must be in the list before any actor is read, for LoadNested to see it, and must come off
    // after a failure too; hence the catch before the pop.
    t_openStages.push_back(path);
    // A failed parse has to put a message into error, as the result depends on that text alone.
    if (ParseJson(text, root, &error))
    {
        try
        {
            // A version other than 1, or none at all, is read as version 0.
            const int version = root.value("stageOptions", JsonValue::object()).value("Version", 0);
            version == 1 ? LoadVersion1(textureManager, root, folder, definition)
                         : LoadVersion0(textureManager, root, folder, definition);
        }
        catch (const std::exception& exception)
        {
            error = exception.what();
            // What was read so far goes, so that no sprite is built from half a stage. Name and
            // folder stay.
            definition.actors.clear();
            definition.animation.reset();
            definition.texture = nullptr;
        }
    }
    t_openStages.pop_back();
    if (!error.empty())
        QZLog("CStageLoader: %s is no stage file: %s", path, error);
    return error.empty();
}

void CStageLoader::LoadVersion1(CTextureManager* textureManager, const JsonValue& root, const std::string& folder,
                                SCompoundSprite& definition)
{
    CStageReader(*textureManager, root, folder, definition, true).Read();
    const size_t timelines = GetList(root, "timelines").size();
    if (definition.actors.size() != timelines)
        QZLog("Actor/timeline list size mismatch: %d vs %d in JSON: '%s'.", definition.actors.size(), timelines,
              definition.name);
}

void CStageLoader::LoadVersion0(CTextureManager* textureManager, const JsonValue& root, const std::string& folder,
                                SCompoundSprite& definition)
{
    // Passes over Colour only; Alpha still counts.
    CStageReader(*textureManager, root, folder, definition, false).Read();
}
