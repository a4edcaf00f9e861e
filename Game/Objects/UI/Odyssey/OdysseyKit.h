#pragma once

// The widgets of the Long Trek. COdysseyInfoPanel is the whole picture: a sea that is dragged sideways, and over it a
// layer with the texts and the rewards. On the sea lies a COdysseyPathDisplay, a row of islands
// (COdysseyTrackInfoScrollerItem): one for each track and a last one for the medal. COdysseyResultsPanel hands out what
// was won. All of them read the registry's COdysseyManager, and none changes it.

#include "Game/Objects/UI/WidgetKit.h"

#include <string>
#include <vector>

class CCompoundSprite;
struct IBasePointers;

// A stage file of the trek's folder, as the parent's last child.
CCompoundSprite* AddOdysseyLayout(const IBasePointers& services, CBasePositionableObject& parent,
                                  const std::string& file, CVec2 place = {});
CCompoundSprite* AddLoopingOdysseyLayout(const IBasePointers& services, CBasePositionableObject& parent,
                                         const std::string& file, CVec2 place = {});
const char* GetOdysseyMedalLayout(int32_t path);

// Lets nodes pop in or out one after the other.
class CStaggeredPop
{
public:
    enum eDirection
    {
        POP_IN,
        POP_OUT
    };

    explicit CStaggeredPop(CTransitions* transitions) : m_transitions(transitions) {}

    // In place of the running one. The nodes may go meanwhile.
    void Play(eDirection direction, const std::vector<CBasePositionableObject*>& nodes);
    void Process();
    bool IsRunning() const { return !m_pops.empty(); }

private:
    struct SPop
    {
        CTrackedPointer<CBasePositionableObject> node;
        TransitionSlot scale;
    };

    CTransitions* m_transitions;
    std::vector<SPop> m_pops;
};
