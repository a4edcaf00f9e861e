#pragma once

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <cmath>

// A tree for widgets to hang in, and a clock to run them by.
class WidgetFixture : public testing::Test
{
protected:
    // Also proves that a tree takes its widgets' transitions along.
    void TearDown() override
    {
        root.reset();
        EXPECT_EQ(systems.transitions->GetCount(), transitionsBefore);
    }

    void Run(float seconds)
    {
        constexpr float c_frame = 0.01f;
        for (long frame = std::lround(seconds / c_frame); frame > 0; --frame)
        {
            systems.transitions->Process(c_frame);
            root->ProcessTree(SGameTime(c_frame));
        }
    }

    SSpriteInfo* Cell(const char* name) { return systems.textureManager->GetSpriteInfoPtr("in_game_hud", name); }

    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    const int transitionsBefore = systems.transitions->GetCount();
    OwnedTree<> root{new CBasePositionableObject};
};
