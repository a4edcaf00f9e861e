#pragma once

class CWeapon;
struct CGameSystemPointers;

// Asks a weapon to fire at the target it holds. False, without asking, between rounds or when it lacks a target that it
// needs; true does not promise that the weapon was ready.
bool FireAbilityWeapon(CWeapon* weapon, const CGameSystemPointers& systems);
