/*
 * Keeps the matrix stack and switches shaders, remembering the current one so that asking for it
 * again skips the lookup.
 */
#include "Framework/Graphics/Render/RenderLayer.h"

#include "Framework/Graphics/Shaders/ShaderManager.h"
#include "Framework/Utilities/Logger.h"

bool CRenderLayer::s_nonPowerOfTwoTextures = false;

void CMatrixStack::Pop()
{
    if (m_saved.empty())
        return;
    current = m_saved.back();
    m_saved.pop_back();
}

CRenderLayer::CRenderLayer() = default;
CRenderLayer::~CRenderLayer() = default;

bool CRenderLayer::SetShader(uint32_t shaderId)
{
    if (m_shader && m_shader->id == shaderId)
    {
        // The matrices and parameters may have changed since this shader was made current, so both
        // are sent again.
        ApplyMatrices(m_shader);
        m_shaders->UploadParameters(*m_shader);
        return true;
    }
    SShader* const shader = m_shaders ? m_shaders->GetShader(shaderId) : nullptr;
    // An unknown shader arrives here as null.
    ApplyMatrices(shader);
    if (!m_shaders || !m_shaders->UseShader(shaderId))
    {
        QZLog("Could not find shader with id '%lu'.", shaderId);
        return false;
    }
    m_shader = shader;
    return true;
}
