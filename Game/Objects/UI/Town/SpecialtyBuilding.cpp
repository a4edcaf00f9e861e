/*
 * A building button that is visible only while its sheet's texture is ready. Both ways of updating
 * end in ShowWhenLoaded.
 */
#include "Game/Objects/UI/Town/SpecialtyBuilding.h"

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/Texture.h"

CSpecialtyBuilding::CSpecialtyBuilding(CInput* input, const std::string& name, SCompoundSprite* definition,
                                       std::string buildingFile)
    : CCompoundSpriteButton(input, name, false, {}, definition), buildingFile(std::move(buildingFile))
{
}

void CSpecialtyBuilding::Process(const SGameTime& time)
{
    CCompoundSprite::Process(time);
    ShowWhenLoaded();
}

void CSpecialtyBuilding::ProcessTree(const SGameTime& time)
{
    CCompoundSprite::ProcessTree(time);
    ShowWhenLoaded();
}

// The state is read at each update, so the building also hides again if the texture stops being
// ready. Without a definition or a texture the visibility is left as it was.
void CSpecialtyBuilding::ShowWhenLoaded()
{
    if (const SCompoundSprite* const art = GetDefinition(); art && art->texture)
        SetVisible(art->texture->state == eTextureState::Ready);
}
