// How the weapon factory reads a task. One function a kind lists its keys, and serves three ends: in a new task the
// required keys must be there, "Replace" sets those that are, "Adjust" adds them to what the task has.

#include "Game/Factories/Weapons/WeaponFactory.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Weapons/Harpoon.h"
#include "Game/Objects/Weapons/RBELimitedProjectile.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/Tasks/BoardTasks.h"
#include "Game/Objects/Weapons/Tasks/ChainWeaponTask.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Tasks/DamageTasks.h"
#include "Game/Objects/Weapons/Tasks/EffectTask.h"
#include "Game/Objects/Weapons/Tasks/FiringPatternTasks.h"
#include "Game/Objects/Weapons/Tasks/LaunchAircraftTask.h"
#include "Game/Objects/Weapons/Tasks/SacrificeTask.h"
#include "Game/Objects/Weapons/Tasks/StatusEffectTasks.h"
#include "Game/Objects/Weapons/Tasks/TextEffectTask.h"
#include "Game/Objects/Weapons/Tasks/WeaponControlTasks.h"

#include <algorithm>

namespace
{

// Used for a new projectile that gives no "Radius" and has no cell to take a size from, so also
// for one drawn from a sprite file.
constexpr float c_radiusWithoutCell = 5.0f;

// The one place where the operation becomes reader settings. Only TASK_OPERATION_NONE leaves
// missingAllowed false, and that is what makes a GetValue in the functions below a demand in a new
// task and a mere offer in a change.
JSON_PropertyReader ReaderFor(const JsonObject& object, TASK_OPERATION operation)
{
    JSON_PropertyReader reader = ReaderOf(object, operation == TASK_OPERATION_ADJUST);
    reader.missingAllowed = operation != TASK_OPERATION_NONE;
    return reader;
}

// The reader of one task object, with what its keys name.
struct STaskReader : JSON_PropertyReader
{
    // The factory must already be bound to its systems, since GetSystems() is dereferenced here
    // without a test.
    STaskReader(const JsonObject& object, TASK_OPERATION operation, CWeaponFactory& factory)
        : JSON_PropertyReader(ReaderFor(object, operation)), object(object), operation(operation), factory(factory),
          systems(*factory.GetSystems())
    {
    }

    bool IsNew() const { return operation == TASK_OPERATION_NONE; }
    bool IsReplacing() const { return operation == TASK_OPERATION_REPLACE; }

    // Empty when there is none.
    std::string GetName(const char* key) const
    {
        // Starts empty at each call and not from what the task holds, so a change that lacks the
        // key also gets an empty name. Callers test for that before they touch the task.
        std::string name;
        TryGetValue(name, key);
        return name;
    }

    // Null when the key is missing or empty or when there is no texture manager, so the result has
    // to be tested before it is read from.
    SSpriteInfo* FindCell(const char* key) const
    {
        const std::string name = GetName(key);
        return name.empty() || !systems.textureManager ? nullptr
                                                       : systems.textureManager->GetSpriteInfoPtr(c_WeaponSheet, name);
    }

    // Null without a name. The texture manager is handed on as it is, without the test that
    // FindCell makes.
    SCompoundSprite* FindStage(const char* key, const char* folder) const
    {
        const std::string name = GetName(key);
        return name.empty() ? nullptr : LoadStage(systems.textureManager, folder, name);
    }

    // Unlike FindStage it has a fixed key and folder, and the name is resolved by LoadStageByPath
    // instead of LoadStage.
    SCompoundSprite* FindSpriteFile() const
    {
        const std::string name = GetName("SpriteFile");
        return name.empty() ? nullptr : LoadStageByPath(systems.textureManager, c_WeaponSpriteFolder, name);
    }

    void TryGetDrawLayer(CWeaponTask& task) const
    {
        TryGetFlagsAs(*this, task.DrawLayer, &factory, CWeaponFactory::CATEGORY_DRAW_LAYER, "DrawLayer");
    }

    void GetDamageType(uint32_t& out) const
    {
        GetFlags(out, &factory, CWeaponFactory::CATEGORY_DAMAGE_TYPE, "DamageType");
    }

    // The object, factory and systems are held by reference, so a reader must not outlive the call
    // that was given them.
    const JsonObject& object;
    TASK_OPERATION operation;
    CWeaponFactory& factory;
    CGameSystemPointers& systems;
};

// For the kinds that have no keys of their own.
void ReadKeys(const STaskReader&, CWeaponTask&) {}

// A cell wins over a sprite file: "SpriteFile" is not even looked up once "GraphicName" has given
// a cell. A change that names neither leaves the graphic alone.
void ReadProjectileLook(const STaskReader& reader, CProjectile& task)
{
    SSpriteInfo* cell = reader.FindCell("GraphicName");
    if (cell)
        task.SetGraphicSprite(cell);
    else if (SCompoundSprite* stage = reader.FindStage("SpriteFile", c_WeaponSpriteFolder))
        task.SetGraphicCompound(stage);
    // The key is tried first in every operation, and the fallback is for new tasks only. A cell 24
    // high gives a radius of 12, and no cell gives 5. Replacing the graphic later therefore does
    // not alter the radius.
    if (!reader.TryGetValue(task.Radius, "Radius") && reader.IsNew())
        task.Radius = cell ? cell->spriteHeight * 0.5f : c_radiusWithoutCell;
    reader.TryGetDrawLayer(task);
    reader.TryGetValue(task.LoopAnimation, "LoopAnimation");
    reader.TryGetValue(task.SpinRate, "SpinRate");
    reader.TryGetValue(task.HasRandomOrientation, "HasRandomOrientation");
    reader.TryGetValue(task.HasFixedAngle, "HasFixedAngle");
    // Each row holds the value first and the level second, so [1.5, 3] sets the entry for level 3
    // to 1.5. Entries are assigned even in an adjustment, and levels that are not named keep
    // theirs.
    for (const JsonArray& level : GetRows(reader, 2, "GraphicsAtPierceLevels"))
        task.GraphicsAtPierceLevels[ElementAt<int>(level, 1)] = ElementAt<float>(level, 0);
}

void ReadKeys(const STaskReader& reader, CProjectile& task)
{
    ReadProjectileLook(reader, task);
    reader.GetValue(task.NumPersists, "NumPersists");
    reader.TryGetValue(task.ForcePersists, "ForcePersists");
    reader.GetValue(task.TerminateOnZeroPersists, "TerminateOnZeroPersists");
    reader.GetFlags(task.CollisionType, &reader.factory, CWeaponFactory::CATEGORY_COLLISION_TYPE, "CollisionType");
    reader.TryGetFlags(task.IgnoreStatusEffect, reader.systems.plimbFactory, CPlimbFactory::CATEGORY_STATUS_EFFECT,
                       "IgnoreStatusEffect");
    reader.TryGetValue(task.OnlyCollidePastCutOff, "OnlyCollidePastCutOff");
    reader.TryGetValue(task.CollidesOnlyWithTarget, "CollidesOnlyWithTarget");
    // The flag is only ever switched on here. A plain assignment would make every change without
    // "SpreadAngle" forget that the task has one.
    task.HasSpreadAngle |= reader.TryGetValue(task.SpreadAngle, "SpreadAngle");
    reader.TryGetValue(task.TerminateOnTowerRemoved, "TerminateOnTowerRemoved");
    reader.TryGetValue(task.RemoveOnRoundEnd, "RemoveOnRoundEnd");
    reader.TryGetValue(task.GrowsOnRoundEnd, "GrowsOnRoundEnd");
    reader.TryGetValue(task.AmountToGrow, "AmountToGrow");
    reader.TryGetValue(task.MaxGrowth, "MaxGrowth");
    // The presence of "HasLimitedDuration" decides, not its value. A new task that gives it, even
    // as false, must give "LimitedDuration" too, and a change to "LimitedDuration" takes effect
    // only with the flag beside it.
    if (reader.TryGetValue(task.HasLimitedDuration, "HasLimitedDuration"))
        reader.GetValue(task.LimitedDuration, "LimitedDuration");
    reader.TryGetValue(task.OnlyFireTerminateTasksOnZeroPersists, "OnlyFireTerminateTasksOnZeroPersists");
    AppendList<int>(reader, task.TasksToProcessOnCollision, "TasksToProcessOnCollision");
    AppendList<int>(reader, task.TasksToProcessOnTerminate, "TasksToProcessOnTerminate");
}

void ReadKeys(const STaskReader& reader, CRBELimitedProjectile& task)
{
    // The limit is fixed when the task is made; neither Replace nor Adjust reaches it.
    if (reader.IsNew())
        reader.TryGetValue(task.MaxRBE, "MaxRBE");
    // The cast picks the CProjectile overload. Without it this function would call itself without
    // end.
    ReadKeys(reader, static_cast<CProjectile&>(task));
}

void ReadKeys(const STaskReader& reader, CMultiFireTask& task)
{
    reader.GetValue(task.AngleIncrement, "AngleIncrement");
    reader.GetValue(task.InitialOffset, "InitialOffset");
    reader.GetValue(task.FireCount, "FireCount");
    reader.TryGetValue(task.ShotDelay, "ShotDelay");
    reader.TryGetValue(task.AcquireTarget, "AcquireTarget");
    reader.TryGetValue(task.AimAtTarget, "AimAtTarget");
    reader.TryGetValue(task.MarkIDForProjectiles, "MarkIDForProjectiles");
    // The answer is kept because it is needed twice: to drop the old offsets, and to choose how
    // "AimOffsetsAtTarget" is read below.
    const bool hasOffsets = FindArray(reader, "Offsets");
    // Without this a Replace would append. For a task with two offsets and a key with three,
    // Replace leaves three and Adjust leaves five.
    if (hasOffsets && reader.IsReplacing())
        task.Offsets.clear();
    for (const JsonArray& offset : GetRows(reader, 2, "Offsets"))
        task.Offsets.push_back(ToPair(offset));
    // Beside new offsets it is never an adjustment.
    ReaderFor(reader.object, hasOffsets ? TASK_OPERATION_REPLACE : reader.operation)
        .TryGetValue(task.AimOffsetsAtTarget, "AimOffsetsAtTarget");
}

void ReadKeys(const STaskReader& reader, CApplyDamageTask& task)
{
    reader.GetDamageType(task.DamageType);
    reader.GetValue(task.Amount, "Amount");
    // A task object without a "TargetingFilter" leaves the filter as it is, so changes to the
    // damage alone need not repeat it.
    reader.factory.ReadTargetingFilter(reader, task.PlimbFilter);
}

void ReadKeys(const STaskReader& reader, CApplyStatusEffectTask& task)
{
    reader.GetFlags(task.Status, reader.systems.plimbFactory, CPlimbFactory::CATEGORY_STATUS_EFFECT, "Status");
    reader.TryGetValue(task.Duration, "Duration");
    reader.TryGetValue(task.DamageRate, "DamageRate");
    reader.TryGetValue(task.NumPersists, "NumPersists");
    reader.TryGetValue(task.InitialTimer, "InitialTimer");
    reader.TryGetValue(task.SpeedScale, "SpeedScale");
    reader.TryGetValue(task.PercentageChance, "PercentageChance");
    reader.TryGetValue(task.ViralDepth, "ViralDepth");
    reader.TryGetValue(task.Kill, "Kill");
    reader.TryGetValue(task.Amount, "Amount");
    reader.TryGetValue(task.ShredsMultipleLayers, "ShredsMultipleLayers");
    reader.TryGetValue(task.PlimbLifetime, "PlimbLifetime");
    reader.TryGetValue(task.ApplyDelay, "ApplyDelay");
    reader.TryGetFlags(task.FireMode, &reader.factory, CWeaponFactory::CATEGORY_FIRE_MODE, "FireMode");
    reader.TryGetValue(task.IgnoreImmunity, "IgnoreImmunity");
    // The distance goes through Scaled while the times and counts around it use the plain reader.
    // A new key has to be put on the right side of that split.
    Scaled(reader).TryGetValue(task.RangeFromTower, "RangeFromTower");
    reader.TryGetValue(task.TargetSpeed, "TargetSpeed");
    reader.factory.ReadTargetingFilter(reader, task.PlimbFilter);
}

void ReadKeys(const STaskReader& reader, CRemoveStatusEffectTask& task)
{
    reader.GetFlags(task.Status, reader.systems.plimbFactory, CPlimbFactory::CATEGORY_STATUS_EFFECT, "Status");
}

void ReadKeys(const STaskReader& reader, CAreaOfEffectTask& task)
{
    Scaled(reader).GetValue(task.Range, "Range");
    reader.GetValue(task.MaxTargets, "MaxTargets");
    reader.TryGetValue(task.UseRangeModifier, "UseRangeModifier");
    reader.TryGetValue(task.CanHitLead, "CanHitLead");
}

void ReadKeys(const STaskReader& reader, CDamageSpreadTask& task)
{
    Scaled(reader).GetValue(task.Range, "Range");
    reader.GetValue(task.MaxTargets, "MaxTargets");
    reader.GetValue(task.Amount, "Amount");
    reader.GetDamageType(task.DamageType);
    reader.GetValue(task.BossDamageMod, "BossDamageMod");
}

void ReadKeys(const STaskReader& reader, CRandomFireTask& task)
{
    // The two location keys exclude each other, and the path key wins: when it is present, even as
    // false, the placement key is not read. "PlacementTowerType" is read only beside the placement
    // key, and a new task that has that key must name the type.
    if (!reader.TryGetValue(task.OnlyTargetPathLocations, "OnlyTargetPathLocations") &&
        reader.TryGetValue(task.OnlyTargetPlacementLocations, "OnlyTargetPlacementLocations"))
        reader.GetFlags(task.PlacementTowerType, reader.systems.towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE,
                        "PlacementTowerType");
    Scaled(reader).GetValue(task.Range, "Range");
    reader.GetValue(task.FireFullRange, "FireFullRange");
    reader.TryGetValue(task.TargetIsWeaponTaskOrigin, "TargetIsWeaponTaskOrigin");
    reader.TryGetValue(task.MinimumRange, "MinimumRange");
    TryGetPair(reader, task.WaitTimeRange, "WaitTimeRange");
}

void ReadKeys(const STaskReader& reader, CTimerFireTask& task)
{
    reader.GetValue(task.TimeDelay, "TimeDelay");
    // "TimeDelay" has to be read before this, because it stands in for a missing "InitialTime": a
    // new task with only a "TimeDelay" of 2 gets an InitialTime of 2 as well.
    if (!reader.TryGetValue(task.InitialTime, "InitialTime"))
        task.InitialTime = task.TimeDelay;
    // The two looks come from different places: the names in "SpriteList" are cells of the weapon
    // sheet, while "CompoundSprite" is a stage in the tower sprite folder.
    std::vector<std::string> cells;
    reader.TryGetValue(cells, "SpriteList");
    reader.factory.ReadSpriteList(cells, task.SpriteList);
    task.SetCompoundSprite(reader.FindStage("CompoundSprite", c_TowerSpriteFolder));
    reader.TryGetValue(task.Loops, "Loops");
    reader.TryGetValue(task.NumLoops, "NumLoops");
}

void ReadKeys(const STaskReader& reader, CEffectTask& task)
{
    const std::string file = reader.GetName("SpriteFile");
    // A sprite file wins over a "Graphic". A new effect with neither throws, which keeps ReadKind
    // from storing it. A "Graphic" is used only while the visual has no compound, so a change that
    // names one does not displace a sprite file set earlier.
    if (!file.empty())
        task.Visual.SetCompound(reader.FindSpriteFile());
    else if (reader.IsNew() && reader.GetName("Graphic").empty())
        throw JSON_PropertyException("SpriteFile", "An effect needs this or a \"Graphic\"");
    else if (!task.Visual.GetCompound())
        task.Visual.SetCell(reader.FindCell("Graphic"));

    // The file name is tested before "Audio", so an effect that uses Explosion.json has the
    // explosion sound whatever "Audio" says. The names must match exactly, and any other name
    // leaves SoundId unchanged.
    if (file == "Explosion.json")
        task.SoundId = SOUND_EXPLOSION;
    else if (reader.GetName("Audio") == "ANGRY_SQUIRREL")
        task.SoundId = SOUND_ANGRY_SQUIRREL;
    else if (reader.GetName("Audio") == "PLIMB_SCRAMBLER")
        task.SoundId = SOUND_PLIMB_SCRAMBLER;
    // An adjustment of these two counts from 1, not from what the task has.
    if (float scale = 1.0f; reader.TryGetValue(scale, "Scale"))
        task.Scale = scale;
    // With a "LoopCount" of 2, Replace gives 2 and Adjust gives 1 + 2 = 3, whatever the task had
    // before. The local also keeps the field untouched when the key is missing.
    if (int loops = 1; reader.TryGetValue(loops, "LoopCount"))
        task.LoopCount = loops;
    reader.TryGetDrawLayer(task);
    reader.TryGetValue(task.UseDirection, "UseDirection");
    reader.TryGetValue(task.AppliedToTower, "AppliedToTower");
    // Switched on by the first "Position" and never off again here, so a later change without the
    // key keeps the fixed position.
    task.HasFixedPosition |= TryGetPair(reader, task.FixedPosition, "Position");
    reader.TryGetValue(task.LoopForever, "LoopForever");
    reader.TryGetValue(task.Duration, "Duration");
    reader.TryGetValue(task.AnimationStartTime, "AnimationStartTime");
}

// Maps 0..1 to 0..255 and cuts off the fraction: 0.5 gives 127.5 and so 127, and 1.2 is first
// clamped to 1 and gives 255. The clamp must come before the cast, because converting a double
// that does not fit the byte is undefined.
uint8_t ToColourByte(double fraction)
{
    return static_cast<uint8_t>(std::clamp(fraction, 0.0, 1.0) * 255.0);
}

void ReadKeys(const STaskReader& reader, CTextEffectTask& task)
{
    // Starts from the present text because SetText at the end runs in every case; a Replace
    // without "Text" then puts the same text back instead of clearing it.
    std::string text = task.GetText();
    std::string font;
    reader.GetValue(text, "Text");
    reader.GetValue(font, "Font");
    // The colour reaches the task only together with a font, through SetFontAndColour below. A
    // font given without "Colour" therefore turns the text white, and a "Colour" without a "Font"
    // has no effect. The alpha is fixed at 255.
    CRGBA colour = c_White;
    if (std::vector<double> parts; TryGetTuple(reader, parts, 3, "Colour"))
        colour = {ToColourByte(parts[0]), ToColourByte(parts[1]), ToColourByte(parts[2]), 255};

    const JSON_PropertyReader given = ReaderOf(reader.object); // a fade is set whole, never adjusted
    // Only a true "Fade" does anything. A false one does not end a fade the task already has, and
    // the three fade keys are ignored unless "Fade" stands beside them.
    if (bool fade = false; given.TryGetValue(fade, "Fade") && fade)
    {
        task.Fade = true;
        // The assignment inside the call puts the default into the field and then passes that same
        // field on to be read into. A missing key thus leaves 1 and not the value of an earlier
        // fade; the next two lines work alike.
        given.TryGetValue(task.FadeTime = 1.0f, "FadeTime");
        given.TryGetValue(task.EaseFade = false, "EaseFade");
        given.TryGetValue(task.FadeDelay = 0.0f, "FadeDelay");
    }
    // Without a font manager or a font name the font and colour stay as they were, and the text
    // alone is set below.
    if (CFontManager* fonts = reader.systems.fontManager; fonts && !font.empty())
        task.SetFontAndColour(text, colour, fonts->GetFont(font));
    task.SetText(text);
}

void ReadKeys(const STaskReader& reader, CPlimbSpawnedEventWeaponTask& task)
{
    reader.GetValue(task.Duration, "Duration");
}

void ReadKeys(const STaskReader& reader, CChainWeaponTask& task)
{
    reader.GetValue(task.NumPersists, "NumPersists");
    reader.GetValue(task.NumJumps, "NumJumps");
    Scaled(reader).GetValue(task.CutOffDistance, "CutOffDistance");
}

void ReadKeys(const STaskReader& reader, CCollectableTask& task)
{
    // As with projectiles, a cell from "GraphicName" wins, and "SpriteFile" is read only when
    // there is none.
    if (SSpriteInfo* cell = reader.FindCell("GraphicName"))
        task.Visual.SetCell(cell);
    else
        task.Visual.SetCompound(reader.FindSpriteFile());
    TryGetPair(reader, task.MoneyRange, "MoneyRange");
    TryGetPair(reader, task.LivesRange, "LivesRange");
    TryGetPair(reader, task.ZoderiVerurRange, "ZoderiVerurRange");
    reader.TryGetValue(task.MoneyMultiplier, "MoneyMultiplier");
    reader.TryGetValue(task.LivesMultiplier, "LivesMultiplier");
    reader.TryGetValue(task.ZoderiVerurMultiplier, "ZoderiVerurMultiplier");
    reader.TryGetValue(task.AgentAward, "AgentAward");
    reader.TryGetValue(task.Duration, "Duration");
    reader.TryGetValue(task.CollectionRadius, "CollectionRadius");
    reader.TryGetValue(task.ClickOnly, "ClickOnly");
    reader.TryGetValue(task.AllowMagnetCollection, "AllowMagnetCollection");
    reader.TryGetValue(task.Bank, "Bank");
    reader.TryGetValue(task.ZoderiVerurAward, "ZoderiVerurAward");
    reader.TryGetValue(task.GivesCashWhenExpired, "GivesCashWhenExpired");
    reader.TryGetValue(task.BonusMultiplierForManualCollection, "BonusMultiplierForManualCollection");
    reader.TryGetValue(task.LoopAnimation, "LoopAnimation");
    reader.TryGetDrawLayer(task);
}

void ReadKeys(const STaskReader& reader, CCollectCollectableTask& task)
{
    reader.GetValue(task.Range, "Range");
    reader.GetValue(task.Speed, "Speed");
    reader.TryGetValue(task.CollectionDelay, "CollectionDelay");
    ChangeIndexList(reader, task.EnableSlots, "EnableSlots");
    reader.TryGetValue(task.AnimateOnCollection, "AnimateOnCollection");
}

void ReadKeys(const STaskReader& reader, CLaunchAircraftTask& task)
{
    reader.GetValue(task.Aircraft, "Aircraft");
    reader.TryGetValue(task.PathIndex, "PathIndex");
    reader.TryGetValue(task.MaxAircraft, "MaxAircraft");
    reader.TryGetValue(task.UseTargetPath, "UseTargetPath");
    reader.TryGetValue(task.EvenlySpace, "EvenlySpace");
    reader.TryGetValue(task.ResetToIdle, "ResetToIdle");
    task.HasPathOrigin |= TryGetPair(reader, task.PathOrigin, "PathOrigin");
    // A change without "Path" keeps the old one. Because of this return, a key read further down
    // would count only when "Path" is present, so new keys belong above it.
    if (!FindArray(reader, "Path"))
        return;
    task.HasPath = true;
    // Cleared in every operation: a path is given whole, and even an Adjust does not extend it.
    task.Path.clear();
    // Each entry must be two points, which are flattened in order: (1, 2) and (3, 4) become {1, 2,
    // 3, 4}.
    for (const std::vector<CVec2>& ranges : GetPointLists(reader, 2, "Path"))
        task.Path.push_back({ranges[0].x, ranges[0].y, ranges[1].x, ranges[1].y});
}

void ReadKeys(const STaskReader& reader, CApplyTowerModifierTask& task)
{
    // The key that is present picks the shape. "Range" wins, and "Area" is then not read at all.
    // With neither, a change keeps both the shape and its size.
    if (Scaled(reader).TryGetValue(task.Range, "Range"))
        task.UsesArea = false;
    else if (TryGetPair(reader, task.AreaSize, "Area"))
        task.UsesArea = true;
    reader.GetValue(task.PriorityLevel, "PriorityLevel");
    reader.GetValue(task.TerminateOnUserUpgrade, "TerminateOnUserUpgrade");
    reader.TryGetValue(task.TerminateOnUserTargetChange, "TerminateOnUserTargetChange");
    reader.TryGetValue(task.Duration, "Duration");
    reader.TryGetValue(task.ApplyToUserTower, "ApplyToUserTower");
    reader.TryGetValue(task.NumPersists, "NumPersists");
    reader.TryGetValue(task.ModifyNewlySpawnedTowers, "ModifyNewlySpawnedTowers");
    reader.TryGetValue(task.ModifyMovingTowers, "ModifyMovingTowers");
    reader.TryGetValue(task.TargetIsWeaponTaskOrigin, "TargetIsWeaponTaskOrigin");
    reader.TryGetValue(task.CanApplyToUserTower, "CanApplyToUserTower");
    reader.TryGetValue(task.ReplacesPriorityLevel, "ReplacesPriorityLevel");
    // A Replace starts from a default modifier, so values it does not name are lost and not kept.
    // In the other operations ReadStatModifier is given the modifier as it stands.
    if (reader.IsReplacing())
        task.Modifier = {};
    // The tower factory is used without a test, so it must be set in the systems before such a
    // task is read. It gets the raw object, not the reader, and so is not told the operation.
    reader.systems.towerFactory->ReadStatModifier(reader.object, &task.Modifier, &task.TowerFilter);
}

void ReadKeys(const STaskReader& reader, CSacrificeTask& task)
{
    task.Sprite.SetCompound(reader.FindSpriteFile());
}

void ReadKeys(const STaskReader& reader, CAddChildSprite& task)
{
    std::string name;
    reader.GetValue(name, "SpriteName");
    // An empty name, as when a change lacks the key, keeps the present child sprite.
    if (!name.empty())
        task.ChildSprite.SetCompound(LoadStage(reader.systems.textureManager, c_TowerSpriteFolder, name));
}

void ReadKeys(const STaskReader& reader, CChangeTerrainTask& task)
{
    // Both keys are read here, unlike in the tower modifier: AreaSize is stored even when "Radius"
    // is also given, but "Radius" still decides the shape. With neither key UsesArea stays as it
    // was.
    const bool hasArea = TryGetPair(reader, task.AreaSize, "Area");
    if (reader.TryGetValue(task.Radius, "Radius"))
        task.UsesArea = false;
    else if (hasArea)
        task.UsesArea = true;
    reader.GetFlags(task.Mask, &reader.factory, CWeaponFactory::CATEGORY_TERRAIN_MASK, "Mask");
}

void ReadKeys(const STaskReader& reader, CCreateTowerTask& task)
{
    reader.GetFlags(task.TowerType, reader.systems.towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE, "TowerType");
    std::vector<int> parts;
    reader.GetValue(parts, "TowerColour");
    // The test for the key comes first because a change may lack it, and the empty list would then
    // be measured against 4. The parts are whole bytes from 0 to 255, not fractions as in a text's
    // "Colour"; the casts keep only the low eight bits.
    if (reader.object.contains("TowerColour") && HasLength(parts.size(), 4, "TowerColour"))
        task.TowerColour = {static_cast<uint8_t>(parts[0]), static_cast<uint8_t>(parts[1]),
                            static_cast<uint8_t>(parts[2]), static_cast<uint8_t>(parts[3])};
    // As with the other Has flags, a change that lacks the key does not take the lifetime away.
    task.HasLifetime |= reader.TryGetValue(task.TowerLifetime, "TowerLifetime");
    reader.TryGetValue(task.HasParentTower, "HasParentTower");
    reader.TryGetValue(task.UseParentTowerUpgradeLevel, "UseParentTowerUpgradeLevel");
}

void ReadKeys(const STaskReader& reader, CEnableNextWeaponSlotTask& task)
{
    reader.TryGetValue(task.Loop, "Loop");
    reader.TryGetValue(task.DisableCurrentSlot, "DisableCurrentSlot");
}

void ReadKeys(const STaskReader& reader, CEnableWeaponSlotTask& task)
{
    reader.GetValue(task.SlotIndex, "SlotIndex");
    reader.TryGetValue(task.Enable, "Enable");
}

void ReadKeys(const STaskReader& reader, CChangeSubtaskEnabledTask& task)
{
    ChangeIndexList(reader, task.ToEnable, "ToEnable");
    ChangeIndexList(reader, task.ToDisable, "ToDisable");
}

void ReadKeys(const STaskReader& reader, CRestoreAmmoTask& task)
{
    reader.TryGetValue(task.Proxied, "Proxied");
    reader.GetValue(task.Amount, "Amount");
    reader.TryGetValue(task.RoundRobin, "RoundRobin");
    // Remembers that a slot was named at some time, since the value of SlotIndex alone does not
    // show it. Later changes cannot unset it.
    task.HasSlotIndex |= reader.TryGetValue(task.SlotIndex, "SlotIndex");
}

void ReadKeys(const STaskReader& reader, CTrapPlimbTask& task)
{
    reader.TryGetValue(task.RemovesPlimb, "RemovesPlimb");
}

// A new task is kept only when all its keys could be read.
template <class Task> void ReadKind(const STaskReader& reader, std::unique_ptr<CWeaponTask>& task)
{
    // An existing task is changed in place, so keys read before an exception stay changed. The
    // cast is unchecked: the caller must have picked this function by the TaskType of this very
    // task.
    if (task)
        return ReadKeys(reader, static_cast<Task&>(*task));
    auto made = std::make_unique<Task>(&reader.factory);
    made->GameSystems = &reader.systems;
    // The overload is chosen at compile time from Task. A kind without its own gets that of its
    // nearest base class, and in the last resort the empty one for CWeaponTask.
    ReadKeys(reader, *made);
    task = std::move(made);
}

// Holds the place of a type that has a name but no class, so that the entries after it keep their
// index. In a task list the exception is reported and the other tasks are still read.
void RefuseKind(const STaskReader&, std::unique_ptr<CWeaponTask>&)
{
    throw JSON_PropertyException("Type", "This name has no kind of task");
}

using ReadTaskKind = void(const STaskReader&, std::unique_ptr<CWeaponTask>&);

// In the order of TASK_TYPE.
constexpr ReadTaskKind* c_taskKinds[] = {ReadKind<CProjectile>,
                                         ReadKind<CMultiFireTask>,
                                         ReadKind<CApplyDamageTask>,
                                         ReadKind<CApplyStatusEffectTask>,
                                         ReadKind<CRemoveStatusEffectTask>,
                                         ReadKind<CAreaOfEffectTask>,
                                         ReadKind<CRandomFireTask>,
                                         ReadKind<CTimerFireTask>,
                                         ReadKind<CEffectTask>,
                                         ReadKind<CTextEffectTask>,
                                         ReadKind<CPlimbSpawnedEventWeaponTask>,
                                         ReadKind<CRayIntersectionTask>,
                                         ReadKind<CChainWeaponTask>,
                                         ReadKind<CCollectableTask>,
                                         ReadKind<CLaunchAircraftTask>,
                                         ReadKind<CApplyTowerModifierTask>,
                                         ReadKind<CHarpoon>,
                                         ReadKind<CSacrificeTask>,
                                         ReadKind<CAddChildSprite>,
                                         ReadKind<CChangeTerrainTask>,
                                         ReadKind<CCreateTowerTask>,
                                         ReadKind<CResetPopCountTask>,
                                         ReadKind<CEnableNextWeaponSlotTask>,
                                         ReadKind<CEnableWeaponSlotTask>,
                                         ReadKind<CResetCooldownWeaponTask>,
                                         ReadKind<CRedeployTowerTask>,
                                         ReadKind<CChangeSubtaskEnabledTask>,
                                         ReadKind<CCollectCollectableTask>,
                                         ReadKind<CRestoreAmmoTask>,
                                         RefuseKind,
                                         ReadKind<COverclockTowerTask>,
                                         ReadKind<CRBELimitedProjectile>,
                                         ReadKind<CTrapPlimbTask>,
                                         ReadKind<CDamageSpreadTask>,
                                         ReadKind<CTowerBoostTask>};
// This checks the number of entries, not their order. Two swapped entries would still compile, and
// ReadTask would then make the wrong class for a name.
static_assert(std::size(c_taskKinds) == TASK_TYPE_COUNT);

// The keys that every kind has.
void ReadSharedKeys(const STaskReader& reader, CWeaponTask& task)
{
    // The nested object gets the same operation as the task, so an Adjust also adds to the values
    // inside "Movement".
    if (const JsonObject* movement = FindObject(reader, "Movement"))
        reader.factory.ReadMovement(ReaderFor(*movement, reader.operation), task.Movement);
    std::vector<int> disabled;
    // A list given by Replace takes the place of the old one, while Adjust joins it. If 0 and 2
    // are disabled and the key is [1], Replace leaves only 1 disabled and Adjust leaves 0, 1 and
    // 2. Without the key nothing changes.
    if (reader.TryGetValue(disabled, "DisabledTasks") && reader.IsReplacing())
        task.SubtaskFilter.Clear();
    for (int index : disabled)
        task.SubtaskFilter.Disable(static_cast<uint32_t>(index));
}

} // namespace

void CWeaponFactory::ReadTaskList(const JsonArray& tasks, SWeaponTaskNode& parent)
{
    // An entry that is not an object is read as this empty one, so it fails on the missing "Type"
    // and is reported like any other broken task. Being an lvalue of the same type, it also lets
    // the conditional below yield a reference and not a copy.
    static const JsonObject s_nothing;
    for (const JsonValue& value : tasks)
    {
        // The node joins the tree before its task is read and stays there if that fails, perhaps
        // with a null task. Later siblings so keep their positions, but whoever walks the tree
        // must expect nodes without a task.
        SWeaponTaskNode& node = *parent.children.emplace_back(std::make_unique<SWeaponTaskNode>());
        node.parent = &parent;
        try
        {
            ReadTask(value.is_object() ? value.get_ref<const JsonObject&>() : s_nothing, node, TASK_OPERATION_NONE);
        }
        catch (const JSON_PropertyException& reason)
        {
            // Caught for each entry, so one broken task costs neither its siblings nor its parent.
            // Nested lists come through here too, and a fault is reported at the innermost one.
            ReportBroken(reason);
        }
    }
}

// Makes the task of a node or changes the one it has. Only a new task reads "Type" and "Tasks": a
// change can alter neither the kind nor the children, and on a node without a task it does
// nothing.
void CWeaponFactory::ReadTask(const JsonObject& object, SWeaponTaskNode& node, TASK_OPERATION operation)
{
    const STaskReader reader(object, operation, *this);
    if (reader.IsNew())
    {
        std::string type;
        reader.GetValue(type, "Type");
        // Must come before the table call, because ReadKind takes a task that is already there as
        // one to change and would cast it to the new type.
        node.task.reset();
        c_taskKinds[StringToFlags(CATEGORY_TASK_TYPE, type)](reader, node.task);
        ReadSharedKeys(reader, *node.task);
        // Children are read last, by recursion through ReadTaskList, so an exception in the task's
        // own keys leaves the node without them.
        if (const JsonArray* subTasks = FindArray(reader, "Tasks"))
            ReadTaskList(*subTasks, node);
    }
    else if (node.task)
    {
        // TaskType must equal the index of the entry that made the task, as that entry casts it
        // back to its class.
        c_taskKinds[node.task->TaskType](reader, node.task);
        ReadSharedKeys(reader, *node.task);
    }
}
