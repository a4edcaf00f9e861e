#pragma once

#include "Framework/Graphics/Objects/Sprite.h"

#include <memory>

class CCompoundSprite;
class CFont;
class CTextObject;
class CTextureManager;

// Marks an entry of a menu that has something new. It waits under a star; once that has burst it shows the count.
class CNewSashNotification : public CBasePositionableObject
{
public:
    CNewSashNotification(CTextureManager* textures, const std::shared_ptr<CFont>& font, uint32_t count);
    ~CNewSashNotification() override { DeleteChildren(); }

    void PlayBurst();

    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override;

    float playDelay = 0.0f; // above 0: the seconds until the burst

private:
    CCompoundSprite* m_unlockFlare; // these are children
    CTextObject* m_countText;
    CCompoundSprite* m_starAnimation;
};

// A dot with a number on it. Its owner shows and hides it.
class CNotificationDot : public CSprite
{
public:
    CNotificationDot(float x, float y, SSpriteInfo* cell, const std::shared_ptr<CFont>& font);
    ~CNotificationDot() override { DeleteChildren(); }

    void SetCount(int count);
    int GetCount() const { return m_count; }

private:
    int m_count = 0;
    CTextObject* m_countText; // a child
};
