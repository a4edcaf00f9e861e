/*
 * Works out how the logical screen lies in a window. ApplyLetterbox comes first: it stores the
 * view and its scale, from which ClientToLogical maps a pixel back to the layout and
 * GetFrameGeometry fills the record for drawing. ConstrainAspect stands apart and keeps no state;
 * it corrects a dragged frame with limits of its own, not those of the settings.
 */
#include "Framework/BaseApplication/WindowInfo.h"

#include "Framework/Utilities/ScreenSettings.h"

#include <algorithm>
#include <cmath>

void ApplyLetterbox(int clientWidth, int clientHeight, SWindowInfo& window, CScreenSettings& settings)
{
    if (clientWidth < 1 || clientHeight < 1)
        return;
    const float w = static_cast<float>(clientWidth);
    const float h = static_cast<float>(clientHeight);
    const float aspect = w / h;
    // Too wide a client keeps its height and too tall a one its width. With a lower limit of 4:3,
    // 800 x 800 keeps vw at 800 and gets vh 600.
    const float vw = aspect > settings.maxAspect ? h * settings.maxAspect : w;
    const float vh = aspect < settings.minAspect ? vw / settings.minAspect : h;

    window.clientWidth = clientWidth;
    window.clientHeight = clientHeight;
    // Rounded up, so that a partly covered pixel still belongs to the view: at 16:9, 1000 x 500
    // gives vw 888.9, a viewport of 889 and an x of 55.
    window.viewportWidth = static_cast<int32_t>(std::ceil(vw));
    window.viewportHeight = static_cast<int32_t>(std::ceil(vh));
    window.viewportX = static_cast<int32_t>((w - static_cast<float>(window.viewportWidth)) * 0.5f);
    window.viewportY = static_cast<int32_t>((h - static_cast<float>(window.viewportHeight)) * 0.5f);
    window.scale = vh / static_cast<float>(window.baseHeight);

    settings.width = window.baseWidth;
    settings.height = window.baseHeight;
    // The logical height is fixed and only the width follows the shape: 1920 / 1080 * 384 is cut
    // to 682.
    settings.logicalWidth = static_cast<int32_t>(vw / vh * static_cast<float>(window.baseHeight));
    settings.logicalHeight = window.baseHeight;
    settings.viewportWidth = window.viewportWidth;
    settings.viewportHeight = window.viewportHeight;
    settings.pixelScale = window.scale;
}

void ClientToLogical(const SWindowInfo& window, int clientX, int clientY, int& x, int& y)
{
    const float w = static_cast<float>(std::max(window.clientWidth, 1));
    const float h = static_cast<float>(std::max(window.clientHeight, 1));
    const float baseWidth = static_cast<float>(window.baseWidth);
    const float baseHeight = static_cast<float>(window.baseHeight);
    // The units between the client area's edge and the layout: those of the view beside it, and the bars.
    const float left = std::max(0.0f, (baseHeight * w / h - baseWidth) * 0.5f);
    // For 1024 x 1024 this is 64 units, so at scale 2 pixel row 128 becomes 64 - 64 = 0, the
    // layout's top. Pixels before the layout come out negative.
    const float top = std::max(0.0f, (baseWidth * h / w - baseHeight) * 0.5f);
    x = static_cast<int>(static_cast<float>(clientX) / window.scale - left);
    y = static_cast<int>(static_cast<float>(clientY) / window.scale - top);
}

SFrameGeometry GetFrameGeometry(const SWindowInfo& window, const CScreenSettings& settings)
{
    SFrameGeometry geometry;
    geometry.clientWidth = window.clientWidth;
    geometry.clientHeight = window.clientHeight;
    geometry.viewWidth = window.viewportWidth;
    geometry.viewHeight = window.viewportHeight;
    geometry.viewX = window.viewportX;
    // Counted from the bottom edge, unlike viewportY. The two differ when the rest is odd: a 750
    // high view in 1001 rows has 125 above it and 126 below.
    geometry.viewY = window.clientHeight - window.viewportHeight - window.viewportY;
    geometry.scale = window.scale;
    geometry.width = settings.width;
    geometry.height = settings.height;
    geometry.logicalWidth = settings.logicalWidth;
    geometry.logicalHeight = settings.logicalHeight;
    return geometry;
}

SWindowFrame ConstrainAspect(SWindowFrame client, eWindowEdge edge)
{
    const float widest = 16.0f / 9.0f;
    const float narrowest = 4.0f / 3.0f;
    const float w = static_cast<float>(client.right - client.left);
    const float h = static_cast<float>(client.bottom - client.top);
    if (edge == eWindowEdge::None || w < 1.0f || h < 1.0f)
        return client;
    // A dragged side keeps its length and the other dimension follows; a dragged corner gives way
    // itself. At 1000 x 500 the right edge makes the height 562, while the bottom right corner
    // makes the width 888.
    if (w / h > widest)
    {
        const int32_t width = static_cast<int32_t>(h * widest);
        switch (edge)
        {
        case eWindowEdge::Left:
        case eWindowEdge::Right:
            client.bottom = client.top + static_cast<int32_t>(w / widest);
            break;
        case eWindowEdge::TopLeft:
        case eWindowEdge::BottomLeft:
            client.left = client.right - width;
            break;
        default:
            client.right = client.left + width;
            break;
        }
    }
    else if (w / h < narrowest)
    {
        const int32_t height = static_cast<int32_t>(w / narrowest);
        switch (edge)
        {
        case eWindowEdge::TopLeft:
        case eWindowEdge::TopRight:
            client.top = client.bottom - height;
            break;
        case eWindowEdge::Top:
        case eWindowEdge::Bottom:
            client.right = client.left + static_cast<int32_t>(h * narrowest);
            break;
        default:
            client.bottom = client.top + height;
            break;
        }
    }
    return client;
}
