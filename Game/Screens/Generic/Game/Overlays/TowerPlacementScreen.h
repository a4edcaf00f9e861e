#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Game/Events/GameEvents.h"
#include "Game/Screens/Generic/Game/Overlays/PartnerHalfFade.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <vector>

class CBaseTower;
class CGameScreen;
class CMapMaskModifier;
class CTextObject;

// Open while the player places towers of one type. A ghost follows the pointer, its range red where it may not stand;
// it is no part of the game until it is paid for. By control scheme:
//
//     off      the ghost is dragged, and placed where it is let go
//     mouse    it also follows the hovering mouse; a click places it, and with Shift another follows
//     touch    it stays where it is let go, and waits for the tick or the cross
//
// A ghost that was left standing moves at a quarter of the pointer's pace, until the pointer catches it. If it waits
// for no tick, a press beside the track or on the HUD gives it back, and so do a click on another tower and the start
// of the round. Space, which starts that, also gives back one that hovers. Every payment and every cancel is announced
// with CTowerPlacementDone.
class CTowerPlacementScreen : public CPlimbsBaseScreen, public IButtonDelegate, private CObserver<CLostGameEvent>
{
public:
    explicit CTowerPlacementScreen(CGameSystemPointers* systems);
    ~CTowerPlacementScreen() override;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Activate() override;
    void Suspend() override;
    void BackButtonPressed() override { CancelPlacement(); }
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    // Nothing unless the screen is running.
    void CancelPlacement();
    // Cancels for the next tower: the player carries one at a time, and the drag that brings it goes on.
    static void GiveWay(CGameScreen& game);

    std::vector<AABoundingBox2D> m_blockedAreas; // other screens add what they cover

private:
    void HandleEvent(const CLostGameEvent&) override { CancelPlacement(); }

    void CreateButtons();
    std::unique_ptr<CSpriteButton> CreateButton(const char* iconCell, float x, float y);
    bool IsTrashShown() const;

    void CreateGhost(CVec2 position);
    void ShowGhost();
    void MoveGhost(CVec2 position);
    bool IsCaughtBy(CVec2 pointer, float distance) const;
    void FollowPointer();
    void DragGhost();
    void MoveGhostToHover();
    void GhostMoved(CVec2 pointer);
    void WatchPlayAreaEdge();
    bool IsGhostInPlayArea() const;
    bool IsGhostInOwnHalf() const;
    bool IsInBlockedArea() const;
    bool IsUnderPanel() const;
    bool IsSpotValid(CMapMaskModifier** modifier = nullptr) const;
    bool IsRefused(bool valid) const;
    void DrawRefusal();
    bool IsOtherTowerAt(CVec2 pointer) const;
    bool IsOtherTowerClicked() const;
    bool IsLeftForSomethingElse() const;

    void TryPlaceTower();
    void SnapGhostToPath();
    bool CanPlaceAnother(const CBaseTower& placed) const;
    uint32_t GetPlacementCost(const CBaseTower& tower) const;
    bool TakeFreeTower(CBaseTower& tower);
    bool PayForTower(CBaseTower& tower);
    void CommitPlacement(CBaseTower* tower); // the tower manager takes it
    void SendTips(const CBaseTower& tower);

    CGameScreen* m_gameScreen = nullptr;
    std::unique_ptr<CBaseTower> m_ghostTower;
    std::string m_towerFileName;
    std::unique_ptr<CSpriteButton> m_confirmButton;
    std::unique_ptr<CSpriteButton> m_rejectButton;
    std::unique_ptr<CSpriteButton> m_trashButton;
    std::unique_ptr<CTextObject> m_refusal; // what a ghost waits for that was let go where it may not stand
    CPartnerHalfFade m_partnerHalf;
    CVec2 m_lastPointer;
    bool m_fineAdjust = false;
    bool m_armed = true; // else the next tower waits until the pointer goes down again
    bool m_keepsPointer = false;
    bool m_pressedOtherTower = false; // where the pointer last went down
    bool m_placeImmediately = false;
    bool m_dragLock; // letting go does not place
    bool m_enteredPlayArea = false;
    bool m_manualTargetHidesBelow = false;
};
