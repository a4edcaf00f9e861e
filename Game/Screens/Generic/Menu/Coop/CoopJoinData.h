#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Networking/PrivateGameInterface.h"

#include <string>
#include <vector>

// What the join screen gives the two popups that it opens, and how they answer.

class ICoopEnterCodeScreenDelegate
{
public:
    virtual ~ICoopEnterCodeScreenDelegate() = default;

    virtual void OnCodeChanged(const std::string& code) = 0;
    // Once, with six capital letters; the popup closes afterwards.
    virtual void OnCodeEntered(const std::string& code) = 0;
};

struct SCoopEnterCodeScreenData : IScreenData
{
    ICoopEnterCodeScreenDelegate* delegate = nullptr; // outlives the popup; may be null
};

// "CoopAvailableGameScreen" tells its parent of the chosen game, if the parent is one of these, and then closes.
class ICoopGameChooser
{
public:
    virtual ~ICoopGameChooser() = default;

    virtual void SetSelectedGame(const SPrivateGameInfo& game) = 0;
};

struct SCoopAvailableGameScreenData : IScreenData
{
    std::vector<SPrivateGameInfo> games;
};
