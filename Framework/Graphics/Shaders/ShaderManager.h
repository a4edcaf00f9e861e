#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CBaseFileIO;

// One uniform of a shader, with the value it was last given.
struct SShaderParameter
{
    std::string name;
    int location = -1;
    int count = 0;     // of an array
    uint32_t type = 0; // as OpenGL names it
    std::vector<std::byte> data;
    bool changed = false; // not yet sent
};

struct SShader
{
    std::string name;
    uint32_t id = 0; // the FNV-1a hash of its name
    uint32_t program = 0;
    std::unordered_map<uint32_t, SShaderParameter> parameters; // by the FNV-1a hash of their names
    SShaderParameter* modelViewProjection = nullptr;
    bool changed = false; // some parameter has

    SShaderParameter* FindParameter(uint32_t nameHash);
    SShaderParameter* FindParameter(std::string_view name);
    // Takes bytes into a parameter's value. False, and nothing is written, when they reach past its end.
    bool WriteParameter(SShaderParameter& parameter, const void* source, uint32_t size, uint32_t offset = 0);
};

// Compiles shaders, from text or from "Assets/Shaders/<name>.vert" and ".frag", and sends them their parameters, each
// only when its bytes changed. Sources are GLSL of OpenGL 2.0; the precision words of the mobile dialect are accepted.
//
// Render thread only. Shaders stay until the manager goes; adding one again replaces its program in place.
class CShaderManager
{
public:
    // The version text ("2.1") names files made for one version of OpenGL, glow.vert.2.1, which go before glow.vert.
    CShaderManager(CBaseFileIO* fileIO, std::string versionText);
    CShaderManager(const CShaderManager&) = delete;
    CShaderManager& operator=(const CShaderManager&) = delete;
    virtual ~CShaderManager();

    bool AddShader(const std::string& name);
    bool AddShader(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource);
    uint32_t CompileShader(const std::string& name, uint32_t shaderType, const std::string& source);

    SShader* GetShader(uint32_t id);
    bool UseShader(uint32_t id);
    // Sends what changed to the shader in use.
    void UploadParameters(SShader& shader);
    void SetParameter(const SShaderParameter& parameter);

    static uint32_t GetParameterSize(uint32_t type, int count);

private:
    bool ReadSource(const std::string& path, std::string& text) const;
    void ReadParameters(SShader& shader);

    CBaseFileIO* m_fileIO;
    std::string m_versionText;
    std::map<uint32_t, SShader> m_shaders; // they stay where they are: the render layer points at the one in use
};
