/*
 * Constructors that take a tower, copies and the destructor all pass through here, so counts stay
 * paired.
 */
#include "Game/Objects/Towers/TowerReference.h"

#include "Game/Objects/Towers/BaseTower.h"

CTowerReference& CTowerReference::operator=(CBaseTower* tower)
{
    CBaseTower* const previous = Get();
    if (tower == previous)
        return *this;
    if (previous)
        --previous->RefCount;
    if (tower)
        ++tower->RefCount;
    m_tower = tower;
    return *this;
}
