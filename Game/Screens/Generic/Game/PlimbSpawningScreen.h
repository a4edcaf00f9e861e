#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <vector>

class CPlimbSelectionButton;

// What any bar does from which the player of a Sandbox game sends Plimbs: a button a type, and two switches that make
// them camo and regrowing. The switches keep their position until the program ends.
//
// A derived bar builds the members under the root, calls CreatePlimbButtons, and then sets both switches as they are.
class CPlimbSpawningScreen : public CPlimbsBaseScreen, public IButtonDelegate
{
public:
    explicit CPlimbSpawningScreen(CGameSystemPointers* systems);

    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    virtual void Close() { MarkForRemoval(); }

    // Nothing before the switch's mark exists.
    void SetCamo(bool on);
    void SetRegen(bool on);

    // All but the bosses, the golden Plimb and the one for tests.
    static bool IsSpawnableType(const std::string& name);

protected:
    virtual void CreatePlimbButtons() = 0;

    static inline bool s_camo = false;
    static inline bool s_regen = false;

    OwnedTree<> m_root; // owns all below; each may be null
    CSpriteButton* m_closeButton = nullptr;
    CSpriteButton* m_regenButton = nullptr;
    CSpriteButton* m_camoButton = nullptr;
    CSprite* m_regenToggle = nullptr;
    CSprite* m_camoToggle = nullptr;
    std::vector<CPlimbSelectionButton*> m_plimbButtons;

private:
    void SetSwitch(bool& position, CSprite* mark, eStatusKind status, bool on);
    void Spawn(const std::string& typeName);
};
