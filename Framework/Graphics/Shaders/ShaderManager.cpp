/*
 * Builds OpenGL programs from shader sources and keeps them in a table under the FNV-1a hash of
 * their name. AddShader reads or takes the sources, compiles and links them, and ReadParameters
 * then lists the program's uniforms, each with a copy of its value in main memory. WriteParameter
 * changes only that copy and marks it; UseShader makes the program current and sends what is
 * marked. What calls OpenGL here, the destructor included, needs the context to be current on the
 * calling thread.
 */
#include "Framework/Graphics/Shaders/ShaderManager.h"

#include "Framework/Graphics/Render/RenderTypes.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <glbinding/gl/gl.h>

#include <algorithm>
#include <cstring>

using namespace gl;

namespace
{

// The index is the attribute slot that AddShader binds the name to, so the order must follow
// eShaderAttribute.
const char* const c_AttributeNames[c_ShaderAttributes] = {
    "Pos",         "SrcColour",   "Normal",      "TexCoordIn",  "TexCoord1In",   "TexCoord2In", "TexCoord3In",
    "TexCoord4In", "TexCoord5In", "TexCoord6In", "TexCoord7In", "MatrixIndices", "BoneWeights"};

constexpr uint32_t c_ModelViewProjection = StringHelper::HashFNV1a("ModelViewProj");

// Where the line after "#version" begins, which only comments may go before; 0 without one.
size_t EndOfVersionLine(std::string_view source)
{
    // For "// a", then "#version 330", the first line ends at 5 and does not match; the second
    // starts there and ends at 18, which is returned.
    for (size_t line = 0; line < source.size();)
    {
        // A last line without a line break ends at the size of the source, which also ends the
        // loop. The source is not empty here, so size minus 1 cannot wrap.
        const size_t next = std::min(source.find('\n', line), source.size() - 1) + 1;
        // The line break is not among the skipped characters, so the search stops at the end of a
        // blank line and does not run on into the next.
        const size_t text = source.find_first_not_of(" \t\r", line);
        if (text != std::string_view::npos && source.substr(text).starts_with("#version"))
            return next;
        line = next;
    }
    return 0;
}

// Lets sources with the precision words of the mobile dialect compile here.
std::string WithPrecisionWords(const std::string& source)
{
    if (source.find("#define lowp") != std::string::npos)
        return source;
    std::string result = source;
    // The words become empty macros, so "lowp vec4" reads as "vec4". They go behind "#version"
    // because GLSL allows no other directive before it. The three added lines shift the line
    // numbers in compile logs by three for all that follows.
    result.insert(EndOfVersionLine(source), "#define lowp\n\t\t\t#define mediump\n\t\t\t#define highp\n");
    return result;
}

} // namespace

// Null when the shader has no such uniform. The pointer leads into the table and dies when
// ReadParameters clears it, that is, when the shader is added again.
SShaderParameter* SShader::FindParameter(uint32_t nameHash)
{
    const auto found = parameters.find(nameHash);
    return found == parameters.end() ? nullptr : &found->second;
}

SShaderParameter* SShader::FindParameter(std::string_view parameterName)
{
    return FindParameter(StringHelper::HashFNV1a(parameterName));
}

// Changes part of the stored value; the parameter must be one of this shader's, as the shader's
// own flag is what UploadParameters looks at first. In a 64-byte matrix, 16 bytes at offset 48
// just fit, while at 52 they are refused and nothing is written.
bool SShader::WriteParameter(SShaderParameter& parameter, const void* source, uint32_t size, uint32_t offset)
{
    // Added in 64 bits, as a large offset plus the size could wrap in 32 and pass the test.
    if (uint64_t(offset) + size > parameter.data.size())
    {
        QZLog("Shader '%s': %u bytes at %u do not fit the parameter '%s' of %u.", name, size, offset, parameter.name,
              parameter.data.size());
        return false;
    }
    std::byte* const value = parameter.data.data() + offset;
    // Equal bytes leave the flags alone, which saves an upload. With size 0 the source is not
    // touched.
    if (size && std::memcmp(value, source, size) != 0)
    {
        std::memcpy(value, source, size);
        parameter.changed = true;
        changed = true;
    }
    return true;
}

CShaderManager::CShaderManager(CBaseFileIO* fileIO, std::string versionText)
    : m_fileIO(fileIO), m_versionText(std::move(versionText))
{
}

CShaderManager::~CShaderManager()
{
    for (const auto& [id, shader] : m_shaders)
        glDeleteProgram(shader.program);
}

bool CShaderManager::ReadSource(const std::string& path, std::string& text) const
{
    if (!m_fileIO)
        return false;
    // A file with the version text as an extra ending wins over the plain one, so a shader can
    // have a variant for one version and share the rest.
    const std::string versioned = path + "." + m_versionText;
    const bool hasVersion = m_fileIO->FileExists(versioned, m_fileIO->m_asset);
    const std::unique_ptr<IFile> file =
        m_fileIO->OpenFile(hasVersion ? versioned : path, m_fileIO->m_asset, eFileOpenMode::Read);
    return file && file->ReadString(text);
}

bool CShaderManager::AddShader(const std::string& name)
{
    // A known name succeeds without reading any file. To replace a shader, call the overload that
    // takes sources.
    if (GetShader(StringHelper::HashFNV1a(name)))
        return true;
    const std::string path = "Assets/Shaders/" + name;
    std::string vertexSource;
    std::string fragmentSource;
    if (!ReadSource(path + ".vert", vertexSource))
    {
        QZLog("Could not find vertex shader at path '%s'.", path + ".vert");
        return false;
    }
    if (!ReadSource(path + ".frag", fragmentSource))
    {
        QZLog("Could not find fragment shader at path '%s'.", path + ".frag");
        return false;
    }
    return AddShader(name, vertexSource, fragmentSource);
}

// Returns a shader object that the caller must delete, or 0 after reporting the failure.
uint32_t CShaderManager::CompileShader(const std::string& name, uint32_t shaderType, const std::string& source)
{
    const GLuint shader = glCreateShader(GLenum(shaderType));
    if (!shader)
    {
        QZLog("glCreateShader returned 0.");
        if (const GLenum error = glGetError(); error != GL_NO_ERROR)
            QZLog("GL error: %x\n", uint32_t(error));
        return 0;
    }
    const std::string text = WithPrecisionWords(source);
    const char* const start = text.data();
    const GLint length = GLint(text.size());
    glShaderSource(shader, 1, &start, &length);
    glCompileShader(shader);

    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return shader;
    char log[1024] = {};
    glGetShaderInfoLog(shader, sizeof(log), nullptr, log);
    glDeleteShader(shader);
    CLogger::GetInstance().ReportShaderError("compile", name.c_str(), log);
    QZAssert(false, StringHelper::Format("Shader problems for shader '%s':\n%s", name, log));
    return 0;
}

bool CShaderManager::AddShader(const std::string& name, const std::string& vertexSource,
                               const std::string& fragmentSource)
{
    // Both are compiled before either is checked, so errors in both get reported in one go.
    const GLuint vertex = CompileShader(name + ".vert", uint32_t(GL_VERTEX_SHADER), vertexSource);
    const GLuint fragment = CompileShader(name + ".frag", uint32_t(GL_FRAGMENT_SHADER), fragmentSource);
    GLuint program = 0;
    if (vertex && fragment)
    {
        program = glCreateProgram();
        glAttachShader(program, vertex);
        glAttachShader(program, fragment);
        // Bindings take effect only when the program is linked, so they must come before
        // glLinkProgram. Fixed slots let one vertex format serve every shader.
        for (int slot = 0; slot < c_ShaderAttributes; ++slot)
            glBindAttribLocation(program, slot, c_AttributeNames[slot]);
        glLinkProgram(program);
    }
    // The program keeps them as long as it needs them.
    glDeleteShader(vertex);
    // A failed compile leaves 0 here, which glDeleteShader ignores.
    glDeleteShader(fragment);
    if (!program)
        return false;

    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked)
    {
        char log[256] = {};
        glGetProgramInfoLog(program, sizeof(log), nullptr, log);
        glDeleteProgram(program);
        CLogger::GetInstance().ReportShaderError("link", name.c_str(), log);
        QZLog("%s", log);
        return false;
    }

    // The table is touched only now that linking has worked: a failed replacement leaves the old
    // program in use. A successful one takes over the entry and its id, but the values written
    // before are lost.
    const uint32_t id = StringHelper::HashFNV1a(name);
    SShader& shader = m_shaders[id];
    if (shader.program)
        glDeleteProgram(shader.program);
    shader.name = name;
    shader.id = id;
    shader.program = program;
    ReadParameters(shader);
    return true;
}

void CShaderManager::ReadParameters(SShader& shader)
{
    shader.parameters.clear();
    shader.changed = false;
    GLint count = 0;
    glGetProgramiv(shader.program, GL_ACTIVE_UNIFORMS, &count);
    for (GLint index = 0; index < count; ++index)
    {
        // Zeroed, and one byte longer than the length passed on, so the name is always terminated.
        char name[256] = {};
        GLenum type = GL_NONE;
        SShaderParameter parameter;
        glGetActiveUniform(shader.program, index, sizeof(name) - 1, nullptr, &parameter.count, &type, name);
        parameter.name = name;
        parameter.location = glGetUniformLocation(shader.program, name);
        parameter.type = uint32_t(type);
        // Values start as zero bytes and unmarked, so nothing is sent until a write changes them.
        parameter.data.resize(GetParameterSize(parameter.type, parameter.count));
        // The hash is computed before emplace moves the name away. OpenGL reports an array with
        // "[0]" behind its name, and that belongs to the hashed text.
        shader.parameters.emplace(StringHelper::HashFNV1a(parameter.name), std::move(parameter));
    }
    // Looked up after the last insertion and anew after each link, since clearing the table made
    // the old pointer invalid. Null if the shader does not use it.
    shader.modelViewProjection = shader.FindParameter(c_ModelViewProjection);
}

SShader* CShaderManager::GetShader(uint32_t id)
{
    const auto found = m_shaders.find(id);
    return found == m_shaders.end() ? nullptr : &found->second;
}

bool CShaderManager::UseShader(uint32_t id)
{
    SShader* const shader = GetShader(id);
    if (!shader)
    {
        QZLog("Tried to use nonexistant shader id '%lu'.", id);
        return false;
    }
    // Must come before the upload, because glUniform writes to the current program. An unknown id
    // returns earlier and leaves the program before it in use.
    glUseProgram(shader->program);
    UploadParameters(*shader);
    return true;
}

void CShaderManager::UploadParameters(SShader& shader)
{
    // A program keeps its uniform values while others are in use, so only changes need sending.
    if (!shader.changed)
        return;
    for (auto& [hash, parameter] : shader.parameters)
    {
        if (parameter.changed)
            SetParameter(parameter);
        parameter.changed = false;
    }
    shader.changed = false;
}

void CShaderManager::SetParameter(const SShaderParameter& parameter)
{
    const GLint location = parameter.location;
    // Number of array elements, 1 for a plain uniform. An array is sent whole, even if only one
    // element was written.
    const GLsizei count = parameter.count;
    const auto* const integers = reinterpret_cast<const GLint*>(parameter.data.data());
    const auto* const floats = reinterpret_cast<const GLfloat*>(parameter.data.data());
    switch (GLenum(parameter.type))
    {
    case GL_INT:
    case GL_BOOL:
    // A sampler's value is the number of a texture unit, hence an integer.
    case GL_SAMPLER_2D:
    case GL_SAMPLER_CUBE:
        return glUniform1iv(location, count, integers);
    case GL_INT_VEC2:
    case GL_BOOL_VEC2:
        return glUniform2iv(location, count, integers);
    case GL_INT_VEC3:
    case GL_BOOL_VEC3:
        return glUniform3iv(location, count, integers);
    case GL_INT_VEC4:
    case GL_BOOL_VEC4:
        return glUniform4iv(location, count, integers);
    case GL_FLOAT:
        return glUniform1fv(location, count, floats);
    case GL_FLOAT_VEC2:
        return glUniform2fv(location, count, floats);
    case GL_FLOAT_VEC3:
        return glUniform3fv(location, count, floats);
    case GL_FLOAT_VEC4:
        return glUniform4fv(location, count, floats);
    case GL_FLOAT_MAT2:
        // Not transposed: the stored matrices must be column by column.
        return glUniformMatrix2fv(location, count, GL_FALSE, floats);
    case GL_FLOAT_MAT3:
        return glUniformMatrix3fv(location, count, GL_FALSE, floats);
    case GL_FLOAT_MAT4:
        return glUniformMatrix4fv(location, count, GL_FALSE, floats);
    default:
        QZLog("Unknown shader parameter type %lu", parameter.type);
    }
}

// Bytes that SetParameter will read, so both must know the same types. An array of 32 four-by-four
// matrices takes 64 * 32 = 2048.
uint32_t CShaderManager::GetParameterSize(uint32_t type, int count)
{
    switch (GLenum(type))
    {
    case GL_INT:
    case GL_FLOAT:
    case GL_BOOL:
    case GL_SAMPLER_2D:
    case GL_SAMPLER_CUBE:
        return 4 * count;
    case GL_FLOAT_VEC2:
    case GL_INT_VEC2:
    case GL_BOOL_VEC2:
        return 8 * count;
    case GL_FLOAT_VEC3:
    case GL_INT_VEC3:
    case GL_BOOL_VEC3:
        return 12 * count;
    case GL_FLOAT_VEC4:
    case GL_INT_VEC4:
    case GL_BOOL_VEC4:
    case GL_FLOAT_MAT2:
        return 16 * count;
    // Nine floats without padding, as glUniformMatrix3fv reads them.
    case GL_FLOAT_MAT3:
        return 36 * count;
    case GL_FLOAT_MAT4:
        return 64 * count;
    default:
        QZLog("Unknown shader parameter type %lu", type);
        // Without room for a value, WriteParameter refuses everything but an empty write, so
        // SetParameter is not reached for such a type.
        return 0;
    }
}
