#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

class CPlimb;
struct SCompoundSprite;

// One ".plimb" file. What a Plimb may change in its life (immunities, layer, effects, scale) is the prototype's.
struct SPlimbInfo
{
    SPlimbInfo();
    ~SPlimbInfo();

    std::vector<std::string> childPlimbs; // the definitions that a pop releases
    std::vector<SPlimbInfo*> childInfos;  // the same, looked up at the first pop; null for one that is missing
    uint32_t applyChildStatus = 0;
    std::string spriteFile;
    uint32_t type = 0;
    uint32_t rbe = 0; // the pops that it takes with all its children
    float radius = 0.0f;
    float hitAddon = 0.0f;
    float baseSpeed = 0.0f;
    float speedMultiplier = 1.0f;
    bool canGoUnderground = true;
    bool rotateToPathDirection = false;
    std::map<int32_t, float> graphicsAtDamageLevels;           // by health: a time in the stage file
    std::map<int32_t, SCompoundSprite*> spritesAtDamageLevels; // by health: a stage file, the texture manager's
    std::vector<SCompoundSprite*>
        damageSprites; // the same as listed, intact first: a boss spreads them over its health
    float initialHealth = 0.0f;
    std::unique_ptr<CPlimb> prototype;
};
