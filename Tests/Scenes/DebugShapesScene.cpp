/*
 * Draws the plain shapes that need no texture, so that their colours, angles and batches can be
 * judged by eye. The constructor fills in the points, and Draw passes over the members in a fixed
 * order.
 */
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Tests/Scenes/Scene.h"

namespace
{

class CDebugShapesScene : public CBaseScreen
{
public:
    CDebugShapesScene() : CBaseScreen("DebugShapes")
    {
        m_lines.AddPoint(0, 0);
        m_lines.AddPoint(100, 0);
        m_lines.AddPoint(100, 40); // waits for a partner, and must not pair with the next object's first point
        m_moreLines.AddPoint(0, 0);
        // This point's own colour takes the place of the white that the object gives to its other
        // point.
        m_moreLines.AddPoint(100, 0, CRGBA(40, 90, 220, 255));
        // White in the middle against the yellow given below, so the colour changes towards the
        // rim.
        m_sector.centreColour = CRGBA(255, 255, 255, 255);
    }

    void Draw() override
    {
        // The two line objects have to follow each other directly: m_lines ends with an odd point,
        // and a wrong pairing would show as a stray line to the first point of m_moreLines.
        CBasePositionableObject* const shapes[] = {&m_disc, &m_sector, &m_outline, &m_lines, &m_moreLines};
        for (CBasePositionableObject* shape : shapes)
            shape->Draw(true);
    }

private:
    CDebugCircle m_disc{{100, 100}, 60, CRGBA(220, 60, 50, 255)};
    // The last value is the angle in degrees, which makes it a quarter.
    CDebugCircle m_sector{{256, 100}, 60, CRGBA(240, 200, 40, 255), 90};
    CDebugOutlineCircle m_outline{{412, 100}, 60, CRGBA(80, 200, 90, 255)};
    CDebugLines m_lines{{100, 250}, CRGBA(255, 255, 255, 255)};
    CDebugLines m_moreLines{{300, 250}, CRGBA(255, 255, 255, 255)};
};

const CSceneEntry s_debugShapes("DebugShapes", "A disc, a quarter of one, an outline and lines in plain colours",
                                [] { return std::make_unique<CDebugShapesScene>(); });

} // namespace
