#include <fstream>
#include <map>
#include <sstream>
#include <unordered_map>

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/draw/asset_folder.h"
#include "engine/draw/gl_context.h"

namespace Engine {

struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
};

struct ShaderProgram::Data {
    struct Sampler {
        int Slot;
        std::shared_ptr<const Texture> Texture;
    };
    std::string Code;
    std::string Switches;
    GLuint Id = 0;
    bool IsBroken = false;
    std::unordered_map<std::string, GLint, TextHash, std::equal_to<>> Places;
    std::unordered_map<std::string, Sampler, TextHash, std::equal_to<>> Samplers;

    // Compiles it when that hasn't happened yet, and makes it the one that values go to.
    void Use(const std::string& name) {
        GlContext& context = GlContext::Get();
        if (Id == 0) Build(name);
        if (context.Program == Id) return;
        glUseProgram(Id);
        context.Program = Id;
    }

    GLint Find(std::string_view uniform) const {
        const auto found = Places.find(uniform);
        return found == Places.end() ? -1 : found->second;
    }

private:
    GLuint Compile(const std::string& name, GLenum stage, const char* stageName) const {
        const std::string head =
            std::string("#version 330 core\n#define ") + stageName + " 1\n" + Switches + "#line 1\n";
        const char* texts[] = {head.c_str(), Code.c_str()};
        const GLuint shader = glCreateShader(stage);
        glShaderSource(shader, 2, texts, nullptr);
        glCompileShader(shader);
        GLint isFine = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
        if (isFine) return shader;
        std::string log(4096, '\0');
        GLsizei length = 0;
        glGetShaderInfoLog(shader, GLsizei(log.size()), &length, log.data());
        log.resize(std::size_t(length));
        glDeleteShader(shader);
        throw FormatException("The shader " + name + " is broken (" + stageName + "): " + log);
    }

    void Build(const std::string& name) {
        if (IsBroken) throw FormatException("The shader " + name + " is broken.");
        IsBroken = true;
        const GLuint vertex = Compile(name, GL_VERTEX_SHADER, "VERTEX");
        GLuint fragment = 0;
        try {
            fragment = Compile(name, GL_FRAGMENT_SHADER, "FRAGMENT");
        } catch (...) {
            glDeleteShader(vertex);
            throw;
        }
        const GLuint program = glCreateProgram();
        glAttachShader(program, vertex);
        glAttachShader(program, fragment);
        glLinkProgram(program);
        glDeleteShader(vertex);
        glDeleteShader(fragment);
        GLint isFine = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &isFine);
        if (!isFine) {
            std::string log(4096, '\0');
            GLsizei length = 0;
            glGetProgramInfoLog(program, GLsizei(log.size()), &length, log.data());
            log.resize(std::size_t(length));
            glDeleteProgram(program);
            throw FormatException("The programs of the shader " + name + " don't fit together: " + log);
        }
        Id = program;
        IsBroken = false;
        ReadUniforms();
    }

    void ReadUniforms() {
        GlContext& context = GlContext::Get();
        glUseProgram(Id);
        context.Program = Id;
        GLint count = 0;
        glGetProgramiv(Id, GL_ACTIVE_UNIFORMS, &count);
        int slot = 0;
        for (GLint i = 0; i < count; ++i) {
            char text[256];
            GLsizei length = 0;
            GLint size = 0;
            GLenum type = 0;
            glGetActiveUniform(Id, GLuint(i), sizeof text, &length, &size, &type, text);
            std::string uniform(text, std::size_t(length));
            const GLint place = glGetUniformLocation(Id, text);
            if (uniform.ends_with("[0]")) uniform.resize(uniform.size() - 3);
            const bool isSampler = type == GL_SAMPLER_2D || type == GL_SAMPLER_2D_ARRAY ||
                                   type == GL_SAMPLER_2D_SHADOW || type == GL_SAMPLER_2D_ARRAY_SHADOW;
            if (isSampler) {
                glUniform1i(place, slot);
                Samplers[uniform] = {slot++, nullptr};
            } else {
                Places[uniform] = place;
            }
        }
    }
};

ShaderProgram::ShaderProgram(std::string name, std::string code, const std::vector<std::string>& switches)
    : _name(std::move(name)), _data(std::make_unique<Data>()) {
    _data->Code = std::move(code);
    for (const std::string& one : switches)
        _data->Switches += "#define " + one + " 1\n";
}

ShaderProgram::~ShaderProgram() {
    ReleaseLater(GpuKind::Program, _data->Id);
}

std::shared_ptr<ShaderProgram> ShaderProgram::Load(std::string_view name, const std::vector<std::string>& switches) {
    // Kept for good: there are few, and compiling takes time.
    static auto* const loaded = new std::map<std::string, std::shared_ptr<ShaderProgram>>;
    const std::filesystem::path file = AssetFolder() / "shaders" / (std::string(name) + ".glsl");
    std::string key = file.string();
    for (const std::string& one : switches)
        key += " " + one;
    std::shared_ptr<ShaderProgram>& program = (*loaded)[key];
    if (program) return program;
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw IoException("There is no shader " + file.string() + ".");
    std::ostringstream code;
    code << stream.rdbuf();
    return program = std::make_shared<ShaderProgram>(std::string(name) + ".glsl", code.str(), switches);
}

void ShaderProgram::Set(std::string_view uniform, int value) {
    _data->Use(_name);
    glUniform1i(_data->Find(uniform), value);
}

void ShaderProgram::SetFloats(std::string_view uniform, int components, std::span<const float> values) {
    _data->Use(_name);
    const GLint place = _data->Find(uniform);
    if (place < 0 || values.empty()) return;
    const GLsizei count = GLsizei(values.size()) / components;
    switch (components) {
        case 1:
            glUniform1fv(place, count, values.data());
            break;
        case 2:
            glUniform2fv(place, count, values.data());
            break;
        case 3:
            glUniform3fv(place, count, values.data());
            break;
        case 4:
            glUniform4fv(place, count, values.data());
            break;
        default:
            glUniformMatrix4fv(place, count, GL_FALSE, values.data());
    }
}

void ShaderProgram::Set(std::string_view uniform, std::span<const Vector3> values) {
    if (!values.empty()) SetFloats(uniform, 3, {&values[0].X, values.size() * 3});
}

void ShaderProgram::Set(std::string_view uniform, std::span<const Color> values) {
    if (!values.empty()) SetFloats(uniform, 4, {&values[0].R, values.size() * 4});
}

void ShaderProgram::Set(std::string_view uniform, std::span<const Matrix4> values) {
    if (!values.empty()) SetFloats(uniform, 16, {values[0].M.data(), values.size() * 16});
}

void ShaderProgram::Set(std::string_view sampler, std::shared_ptr<const Texture> texture) {
    _data->Use(_name);
    const auto found = _data->Samplers.find(sampler);
    if (found != _data->Samplers.end()) found->second.Texture = std::move(texture);
}

void DeviceAccess::Use(ShaderProgram& program) {
    program._data->Use(program._name);
    GlContext& context = GlContext::Get();
    for (const auto& [name, sampler] : program._data->Samplers) {
        if (sampler.Texture) context.BindTexture(sampler.Slot, Kind(*sampler.Texture), Id(*sampler.Texture));
    }
}

}
