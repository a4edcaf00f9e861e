#pragma once

#include "Framework/Utilities/TrackedPointer.h"

class CBaseTower;

// A pointer to a tower that counts in its RefCount: a sold tower is not deleted while a shot, a status effect, an
// aircraft or a screen still names it. When the game ends all towers go, and what is left of these turns null.
class CTowerReference
{
public:
    CTowerReference() = default;
    explicit CTowerReference(CBaseTower* tower) { *this = tower; }
    CTowerReference(const CTowerReference& other) { *this = other.Get(); }
    CTowerReference& operator=(const CTowerReference& other) { return *this = other.Get(); }
    CTowerReference& operator=(CBaseTower* tower);
    ~CTowerReference() { *this = nullptr; }

    CBaseTower* Get() const { return m_tower.Get(); }
    operator CBaseTower*() const { return Get(); }
    CBaseTower* operator->() const { return Get(); }

private:
    CTrackedPointer<CBaseTower> m_tower;
};
