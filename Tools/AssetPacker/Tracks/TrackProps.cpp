/*
 * Makes the pictures of a track and the stage file that puts them together and moves them. Each
 * layer becomes one still cell, and each moving piece a cell of its own. Gates run on the main
 * timeline because they depend on the round; other pieces loop in small stage files that the main
 * one places as actors. Along the way the writer collects cells, pairs of actor and layer, and
 * whether there are gates, and the variables written at the end depend on these. The sheet is
 * packed last, from the cells handed back.
 */
#include "Tools/AssetPacker/Tracks/TrackProps.h"

#include "Framework/Math/Angles.h"
#include "Tools/AssetPacker/Sheets.h"

#include <algorithm>

namespace
{

constexpr int c_ultraPixelsAUnit = 4;
constexpr float c_pieceFrame = 200.0f; // no moving part is larger; the sheet trims it
constexpr float c_snowflakeFrame = 16.0f;

// The numbers of Framework/Graphics/Animation/StageDefinition.h and AnimationSystem.h.
constexpr int c_actorSprite = 1, c_actorStage = 2;
constexpr int c_unsignedArray = 5, c_floatArray = 6;

constexpr int c_keysAWave = 16;
constexpr float c_bobHeight = 1.5f;
constexpr float c_bobAngle = 2.0f;
constexpr float c_swayAngle = 6.0f;
constexpr float c_glowDepth = 0.7f;

// The stage's own timeline has one period for each round of the cycle: first what plays as that round starts, then what
// plays as it ends.
constexpr float c_startSeconds = 0.5f;
constexpr float c_endSeconds = 2.0f;
// 2.5 seconds, so round n of the cycle starts at n * 2.5.
constexpr float c_period = c_startSeconds + c_endSeconds;
constexpr float c_gateSeconds = 0.75f;
constexpr float c_openGateHeight = 0.15f;
// Begins and ends at 0, so the gate does not jump sideways when the shaking starts or stops.
constexpr float c_gateShakes[] = {0.0f, 2.0f, -2.0f, 1.5f, -1.0f, 0.0f};
constexpr float c_sweepWidth = 160.0f;

// One key of an animation. Angles are in degrees; height squashes the picture upright only, as the
// width keeps the scale 1.
struct SLook
{
    float time = 0.0f;
    CVec2 position;
    float angle = 0.0f;
    float height = 1.0f;
    float alpha = 1.0f;
};

// A stage file in the making.
class CStageWriter
{
public:
    CStageWriter(std::string sheet, float length) : m_sheet(std::move(sheet))
    {
        m_file["stageOptions"] = {{"Version", 1}, {"StageLength", length}, {"SpriteInfo", nlohmann::json::array()}};
    }

    // Gives the actor's uid. It stands as its first look says.
    size_t Add(int type, const std::string& name, const std::vector<SLook>& looks)
    {
        // The list does not exist before the first actor, and a null value has the size 0, so uids
        // count from 1.
        const size_t uid = m_file["actors"].size() + 1;
        if (type == c_actorSprite)
            m_file["stageOptions"]["SpriteInfo"].push_back({{"Texture", m_sheet}, {"SpriteInfo", name}});

        // Takes the first look, so `looks` must not be empty.
        nlohmann::json actor = Describe(looks.front());
        actor.update({{"type", type}, {"uid", uid}, {"sprite", name}});
        m_file["actors"].push_back(actor);

        nlohmann::json keyframes = nlohmann::json::array();
        for (const SLook& look : looks)
        {
            keyframes.push_back(Describe(look));
            keyframes.back()["Time"] = look.time;
        }
        m_file["timelines"].push_back({{"spriteuid", uid}, {"stage", keyframes}});
        return uid;
    }

    void AddVariable(const char* name, int type, const nlohmann::json& value)
    {
        m_file["customvariables"].push_back({{"VariableName", name}, {"ValueType", type}, {"Value", value}});
    }

    void Write(const std::filesystem::path& file) const { WriteJsonFile(file, m_file); }

private:
    static nlohmann::json Describe(const SLook& look)
    {
        return {{"Position", ToJson(look.position)},
                {"Scale", ToJson({1.0f, look.height})},
                {"Angle", look.angle},
                {"Alignment", {0, 0}},
                {"Alpha", look.alpha}};
    }

    std::string m_sheet;
    nlohmann::json m_file;
};

// One cycle of a piece that moves by itself, placed at the origin: the main stage says where it
// stands. The last key shows the same picture as the first, a whole cycle later, so that the loop
// closes without a jump. A quarter through, spin has added 90 degrees, sway 6, and glow has
// lowered alpha to 1 - 0.5 * 0.7 = 0.65.
std::vector<SLook> AnimateLoop(const SPiece& piece)
{
    std::vector<SLook> looks;
    for (int key = 0; key <= c_keysAWave; ++key)
    {
        const float phase = float(key) / c_keysAWave;
        const CVec2 wave = UnitVector(phase * c_TwoPi);
        SLook look = {phase * piece.seconds, {}, piece.turn};
        if (piece.motion == eMotion::Spin)
            look.angle += phase * 360.0f;
        else if (piece.motion == eMotion::Sway)
            look.angle += wave.y * c_swayAngle;
        else if (piece.motion == eMotion::Glow)
            look.alpha -= (1.0f - wave.x) / 2.0f * c_glowDepth;
        else
        {
            // Height and tilt are a quarter of a wave apart: the piece is level at its highest and
            // lowest points and tilts most between them.
            look.position.y = wave.y * c_bobHeight;
            look.angle += wave.x * c_bobAngle;
        }
        looks.push_back(look);
    }
    return looks;
}

// A gate lies squashed in the rounds that use its route and stands at full height in the others.
// Every round of the cycle adds six keys for the shaking and one for the change to the next round.
std::vector<SLook> AnimateGate(const STrack& track, const SPiece& gate, CVec2 position)
{
    const auto isOpen = [&](int round) { return track.GetRoutesOfRound(round, false).contains(gate.route); };
    const auto lookAt = [&](float time, int round, float shake) -> SLook {
        return {time, position + CVec2(shake, 0.0f), gate.turn, isOpen(round) ? c_openGateHeight : 1.0f};
    };

    std::vector<SLook> looks;
    for (int round = 0; round < track.GetRoundCycle(); ++round)
    {
        const float start = float(round) * c_period;
        // Six keys leave five gaps, so they are 0.1 seconds apart. A closed gate gets the same
        // keys without the shaking.
        for (size_t i = 0; i < std::size(c_gateShakes); ++i)
            looks.push_back(lookAt(start + c_startSeconds * float(i) / float(std::size(c_gateShakes) - 1), round,
                                   isOpen(round) ? c_gateShakes[i] : 0.0f));
        // 1.25 seconds into the period the gate has the state of the next round, and keeps it
        // until that round's first key. After the last round this asks for a round equal to the
        // cycle's length.
        looks.push_back(lookAt(start + c_startSeconds + c_gateSeconds, round + 1, 0.0f));
    }
    return looks;
}

class CPropsWriter
{
public:
    CPropsWriter(const CTrackPainter& painter, std::filesystem::path folder)
        : m_painter(painter), m_track(painter.GetTrack()), m_folder(std::move(folder)),
          m_stage(m_track.id, float(m_track.GetRoundCycle()) * c_period)
    {
    }

    // Gives the cells that the stage files name.
    std::vector<SCellSource> Write()
    {
        // The layers go first: they add their actors from the bottom up and find out whether there
        // are gates, which is needed below.
        for (const STrackLayer& entry : c_trackLayers)
            AddLayer(entry);
        for (const SPlacedStage& stage : m_track.stages)
            AddActor(c_actorStage, stage.file, {{0.0f, FromCentre(stage.place)}}, eTrackLayer::Ground);
        if (std::ranges::count(m_track.effects, "Snowfall") > 0)
            AddCell("snowflake", m_track.land.Use("snowflake"), c_snowflakeFrame);

        // Must follow the last AddActor, or later actors would be missing from the pairs.
        m_stage.AddVariable("Layers", c_unsignedArray, m_layers);
        if (m_hasGates || !m_track.sweep.empty())
            AddRoundSteps();
        if (!m_track.sweep.empty())
            AddSweep();
        m_stage.Write(m_folder / (m_track.id + ".props"));
        // The cells are moved out, so a writer can be used for one call.
        return std::move(m_cells);
    }

private:
    // Stages count from the middle of the track, while places count from its corner.
    static CVec2 FromCentre(CVec2 place) { return place - c_trackSize / 2.0f; }

    void AddCell(const std::string& name, const std::string& drawing, float frame)
    {
        const int pixels = int(frame) * c_ultraPixelsAUnit;
        // The view is centred on the origin, so what is drawn about a pivot has it in the middle
        // of the cell, and the actor turns about that point.
        const CVec2 size = {frame, frame};
        m_cells.push_back(MakeCellOfUltra(name, m_painter.Render(drawing, {size / -2.0f, size}, pixels, pixels)));
    }

    void AddActor(int type, const std::string& name, const std::vector<SLook>& looks, eTrackLayer layer)
    {
        // A flat list: the uid, then the number of its layer. A sweep with uid 2 adds 2 and 16.
        m_layers.push_back(m_stage.Add(type, name, looks));
        m_layers.push_back(size_t(layer));
    }

    void AddLayer(const STrackLayer& entry)
    {
        // An empty layer gets neither a cell nor an actor. The moving parts are added after the
        // still picture of their layer.
        if (const std::string drawing = m_painter.DrawLayer(entry.layer); !drawing.empty())
        {
            m_cells.push_back(MakeCellOfUltra(entry.cell, m_painter.Render(drawing, c_ultraPixelsAUnit)));
            AddActor(c_actorSprite, entry.cell, {SLook()}, entry.layer);
        }
        for (const SPiece& piece : m_painter.GetScenery().pieces)
            if (piece.motion != eMotion::None && m_painter.GetLayerOf(piece) == entry.layer)
                AddMovingPart(piece, entry.layer);
    }

    void AddMovingPart(const SPiece& piece, eTrackLayer layer)
    {
        // The count of cells grows with each one added, so two pieces of one kind get different
        // names.
        const std::string cell = piece.kind.name + "_" + std::to_string(m_cells.size());
        AddCell(cell, m_painter.DrawMovingPart(piece), c_pieceFrame);
        const CVec2 position = FromCentre(CTrackPainter::GetPivot(piece));
        if (piece.motion == eMotion::Gate)
        {
            AddActor(c_actorSprite, cell, AnimateGate(m_track, piece, position), layer);
            m_hasGates = true;
            return;
        }

        const std::string file = "prop_" + std::to_string(++m_loopCount) + ".json";
        CStageWriter loop(m_track.id, piece.seconds);
        loop.Add(c_actorSprite, cell, AnimateLoop(piece));
        loop.Write(m_folder / file);
        // One key that only places the loop. The piece's turn is already in the loop's own keys.
        AddActor(c_actorStage, file, {{0.0f, position}}, layer);
    }

    void AddRoundSteps()
    {
        std::vector<float> starts;
        std::vector<float> ends;
        for (int round = 0; round < m_track.GetRoundCycle(); ++round)
        {
            // Each round adds one pair to either list. Round 1 starts with 2.5 to 3.0 and ends
            // with 3.0 to 5.0.
            const float start = float(round) * c_period;
            starts.insert(starts.end(), {start, start + c_startSeconds});
            ends.insert(ends.end(), {start + c_startSeconds, start + c_period});
        }
        m_stage.AddVariable("AnimationStartRoundSteps", c_floatArray, starts);
        m_stage.AddVariable("AnimationRoundSteps", c_floatArray, ends);
    }

    // The band opens at the left edge and closes at the right one; shut, it goes back while the next round starts.
    void AddSweep()
    {
        constexpr float c_edge = c_trackSize.x / 2.0f;
        // The time in which an edge crosses one band's width, chosen so that the band moves at one
        // speed throughout. On a track 480 wide it would be 2 * 160 / 640 = 0.5 seconds, or 320
        // units a second.
        constexpr float c_openingSeconds = c_endSeconds * c_sweepWidth / (c_trackSize.x + c_sweepWidth);
        std::vector<float> keys;
        for (int round = 0; round < m_track.GetRoundCycle(); ++round)
        {
            const float start = float(round) * c_period + c_startSeconds;
            const float end = start + c_endSeconds;
            // Each key is a time, a left edge and a right edge. Equal edges mean that the band is
            // shut.
            keys.insert(keys.end(), {start, -c_edge, -c_edge});
            keys.insert(keys.end(), {start + c_openingSeconds, -c_edge, c_sweepWidth - c_edge});
            keys.insert(keys.end(), {end - c_openingSeconds, c_edge - c_sweepWidth, c_edge});
            keys.insert(keys.end(), {end, c_edge, c_edge});
        }
        m_stage.AddVariable("ScissorArea", c_floatArray, keys);
    }

    const CTrackPainter& m_painter;
    // Stays above m_stage, whose initialiser reads it: members are initialised in the order of
    // their declaration.
    const STrack& m_track;
    std::filesystem::path m_folder;
    CStageWriter m_stage;
    std::vector<SCellSource> m_cells;
    std::vector<size_t> m_layers; // pairs of an actor and its layer
    int m_loopCount = 0;
    bool m_hasGates = false;
};

} // namespace

void WriteProps(const CTrackPainter& painter, const std::filesystem::path& folder,
                const std::filesystem::path& textures, const std::string& sheetType)
{
    // This writes the stage files too, so they are already there if the check below throws.
    const std::vector<SCellSource> cells = CPropsWriter(painter, folder).Write();
    // A jpg has no alpha, so it can hold a single cell that fills its frame but not layers that
    // lie over others.
    if (cells.size() > 1 && sheetType == "jpg")
        throw std::runtime_error("it is more than its ground, and its sheet needs transparency");
    WriteSheet(painter.GetTrack().id, cells, textures, sheetType);
}
