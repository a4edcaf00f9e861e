#pragma once

#include "Framework/Graphics/Render/RenderLayer.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Graphics/Shaders/ShaderManager.h"

#include <algorithm>

// What a counting layer saw. The render thread writes it; read it while that thread is stopped.
struct SRenderCounts
{
    int presented = 0;
    int suspended = 0;
    int batches = 0;
    int mostBatches = 0; // of one frame
    int binds = 0;
    int released = 0;

    void Count(const SRenderFrame& frame)
    {
        const int before = batches;
        for (const SRenderOperation& operation : frame.operations)
        {
            batches += TypeOf(operation) == eRenderOperation::DrawBatch;
            binds += TypeOf(operation) == eRenderOperation::BindTexture;
        }
        mostBatches = std::max(mostBatches, batches - before);
    }
};

// Stands in for OpenGL where only the hand-over of frames is of interest.
class CCountingRenderLayer : public CRenderLayer
{
public:
    explicit CCountingRenderLayer(SRenderCounts& counts, bool works = true) : m_counts(counts), m_works(works) {}

    bool Init(const IBasePointers&) override { return m_works; }
    void Release() override { ++m_counts.released; }
    bool SetShader(uint32_t) override { return true; }
    void SetAttributeMask(uint32_t) override {}
    void ApplyMatrices(SShader*) override {}
    void BeginFrame(const SFrameGeometry&) override {}
    void EndFrame() override { ++m_counts.presented; }
    void DrawSuspended(SRenderFrame&) override { ++m_counts.suspended; }
    void Draw(SRenderFrame& frame) override { m_counts.Count(frame); }

private:
    SRenderCounts& m_counts;
    bool m_works;
};
