#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <string>
#include <vector>

// One item of news, as the screen "MoreGames" shows it. What is empty is left out.
struct CMoreGamesData : IScreenData
{
    struct SPicture
    {
        std::string cell; // of the sheet imageContent
        CVec2 position;
    };

    CMoreGamesData(std::string title, std::string text, std::string url, std::string imageContent)
        : title(std::move(title)), text(std::move(text)), url(std::move(url)), imageContent(std::move(imageContent))
    {
    }

    std::string title;
    std::string text;
    float textOffsetX = 0.0f;
    float textOffsetY = 0.0f;
    std::string url;
    std::string imageContent;
    SPicture picture; // without a cell: the one that is named like the sheet
    float textWidth = static_cast<float>(CScreenSettings::GetInstance().width) * 5.0f / 6.0f;
    bool showGoButton = false; // beside the picture
    std::string pictureCaption;
    SPicture pictureButton; // opens the address
    SPicture noButton;      // "AdvertNo"
    std::vector<SPicture> extraPictures;
};
