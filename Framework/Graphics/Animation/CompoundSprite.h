#pragma once

#include "Framework/Graphics/Objects/Sprite.h"

#include <memory>
#include <string>
#include <vector>

class CAnimationSystem;
class CEventManager;
class CStageObject;
struct SCompoundSprite;
struct SStageEvent;

// A sprite made of sprites: built from a stage file's definition, one object for each actor, and moved by the
// definition's keyframes. Actors may be compound sprites themselves.
//
// The actors and every child that is attached hang under an inner node, the root, which the alignment moves. Colour,
// alpha and shader go on to the actors; the bounds are those of all actors together.
class CCompoundSprite : public CSprite
{
public:
    // Without a definition it is empty. Without an event manager its animation tells nobody anything.
    CCompoundSprite(CVec2 position, SCompoundSprite* definition, CEventManager* eventManager);
    ~CCompoundSprite() override;

    // Builds all actors anew; null is ignored. `bounds` measures them, `bake` saves drawing time for those that never
    // move.
    void CreateFromCompound(SCompoundSprite* definition, bool bounds = true, bool bake = true);
    void ClearObjects();

    // The actor whose uid in the stage file this is, or null.
    CSprite* GetObjectById(int32_t id) const;
    const std::vector<CSprite*>& GetObjects() const { return m_objects; }
    const std::vector<CCompoundSprite*>& GetSubCompounds() const { return m_subCompounds; }
    SCompoundSprite* GetDefinition() const { return m_definition; }
    // Null without a definition, or with one that could not be read.
    CAnimationSystem* GetAnimation() const { return m_animation.get(); }
    CEventManager* GetEventManager() const { return m_eventManager; }
    const CBasePositionableObject& GetRoot() const { return m_root; }

    void CalculateBounds(bool onlyShown);
    // For a sprite whose actors are yet to be built from the model's definition.
    void CopyBounds(const CCompoundSprite& model);
    void ApplyAlignment();
    // The bounds in the compound's own coordinates.
    CVec2 GetBoundsMinimum() const { return m_boundsMinimum; }
    CVec2 GetBoundsMaximum() const { return m_boundsMaximum; }

    void SetTime(float time);
    // Sets the time and lets the animation loop, in the compounds below too.
    void SetAnimationTime(float time);
    void SetSubCompoundsAnimationTime(float time);

    void SendEndedEvent();
    void SendLoopedEvent();
    void SendTimedEvent(const SStageEvent& event);

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;
    // Puts the child on top of the actors.
    void AttachChild(CBasePositionableObject* child) override;
    void UpdateLocalTransform() override;
    void UpdateVerts() override {}
    void OnDeleteChildren() override;

    float GetLeft() const override;
    float GetTop() const override;
    float GetRight() const override;
    float GetBottom() const override;
    void SetShader(uint32_t id) override;

    void SetRGBBytes(uint8_t r, uint8_t g, uint8_t b, int corner = CORNER_ALL) override;
    void SetColour(const CRGBA& colour, int corner = CORNER_ALL) override;
    void SetAlpha(float alpha, int corner = CORNER_ALL) override;
    void SetAlphaByte(uint8_t alpha, int corner = CORNER_ALL) override;
    void SetAlphaRecursive(float alpha, int corner = CORNER_ALL) override;
    CRGBA GetColour(int corner = CORNER_ALL) const override;
    float GetAlpha(int corner = CORNER_ALL) const override;
    bool BindTexture() override;
    void SetSecondaryColourMultiplyRecursive(const SColourFactors& factors) override;

    // Of the first actor that has one, else empty.
    virtual std::string GetTextureName() const;

private:
    CSprite* CreateActor(const CStageObject& actor, bool bake);
    // The colour reaches plain actors only; a compound among them has one of its own.
    void TintActors();
    // Makes and sends an event when somebody observes its class.
    template <class Event, class... Details> void Tell(const Details&... details);

    CBasePositionableObject m_root;
    CEventManager* m_eventManager;
    std::vector<CSprite*> m_objects; // owned, in the order of the actors
    std::vector<CCompoundSprite*> m_subCompounds;
    std::unique_ptr<CAnimationSystem> m_animation;
    SCompoundSprite* m_definition = nullptr; // the texture manager's
    CVec2 m_boundsMinimum;
    CVec2 m_boundsMaximum;
    CRGBA m_colour = c_White;
    bool m_alignmentDirty = true;
};
