#pragma once

#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"

// The lodge in the town, or the sign on its empty plot. It hides while its sheet is loading.
class CSpecialtyBuilding : public CCompoundSpriteButton
{
public:
    CSpecialtyBuilding(CInput* input, const std::string& name, SCompoundSprite* definition, std::string buildingFile);

    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;

    std::string buildingFile; // the definition of what it shows; empty for the sign

private:
    void ShowWhenLoaded();
};
