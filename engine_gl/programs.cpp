/*
 * Builds shader programs from the embedded texts and hands material values to them. The
 * constructor expands includes, compiles one text for both stages, links them and then lists the
 * uniforms that belong to materials, with their defaults read from the source. SetInput later
 * fills one such uniform from a material's property or from that default. It remembers what the
 * program holds already and skips repeated values.
 */
#include "engine_gl/programs.h"

#include "engine_gl/gpu_assets.h"

#include <charconv>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace engine::gl {
namespace {

// The caller owns the returned shader. On failure it is deleted here, before the exception leaves
// with the log.
GLuint Compile(GLenum stage, const std::string& text, std::string_view name) {
  const GLuint shader = glCreateShader(stage);
  const char* start = text.c_str();
  glShaderSource(shader, 1, &start, nullptr);
  glCompileShader(shader);
  GLint good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char log[2000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  glDeleteShader(shader);
  throw std::runtime_error("shader " + std::string(name) + ": " + log);
}

// A shader's text with the files that it includes.
std::string TextOf(std::string_view shader) {
  const auto found = kShaders.find(shader);
  if (found == kShaders.end()) throw std::runtime_error("there is no shader " + std::string(shader));
  std::string text(found->second);
  constexpr std::string_view kInclude = "#include \"", kEnd = ".glsl\"";
  // The search starts from the top again after each replacement, until no include is left. For
  // `#include "x.glsl"` the name begins 10 characters after `at`, and 10 + 1 + 6 = 17 characters
  // are replaced. Files must not include each other in a circle, or the recursion would never end.
  for (std::size_t at; (at = text.find(kInclude)) != std::string::npos;) {
    const std::size_t name = at + kInclude.size(), end = text.find(kEnd, name);
    text.replace(at, end + kEnd.size() - at, TextOf(text.substr(name, end - name)));
  }
  return text;
}

// The default value of a uniform: the numbers after "= " in the line that declares it. For a texture 1 (white), or 0
// (transparent) if it says "nothing".
Vec4 DefaultOf(std::string_view text, std::string_view uniform) {
  // Not found in lists of textures.
  const std::size_t at = std::min(text.find(" " + std::string(uniform) + ";"), text.size());
  const std::string_view line = text.substr(at, text.find('\n', at) - at);
  const std::size_t equals = line.find("// = ");
  Vec4 value;
  if (equals == std::string_view::npos) return {1, 1, 1, 1};
  // With "nothing" the first read fails and sets x to 0, and SetInput takes a texture's default
  // from x alone.
  std::istringstream numbers{std::string(line.substr(equals + 5))};
  // Under a global locale with decimal commas, "0.5" would be read as 0.
  numbers.imbue(std::locale::classic());
  numbers >> value.x >> value.y >> value.z >> value.w;
  return value;
}

}  // namespace

Program::Program(std::string_view shader, std::span<const std::string> defines) {
  std::string text;
  for (const std::string& name : defines) text += "#define " + name + "\n";
  text += TextOf(shader);
  // The version has to be the first line, so it goes before the defines. VERTEX tells the shared
  // text which stage it is compiled for.
  const GLuint vertex = Compile(GL_VERTEX_SHADER, "#version 300 es\n#define VERTEX\n" + text, shader);
  const GLuint fragment = Compile(GL_FRAGMENT_SHADER, "#version 300 es\n" + text, shader);
  id_ = glCreateProgram();
  glAttachShader(id_, vertex);
  glAttachShader(id_, fragment);
  glLinkProgram(id_);
  // Attached shaders are only marked here; they go when the program goes.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  GLint good = 0;
  glGetProgramiv(id_, GL_LINK_STATUS, &good);
  if (!good) {
    char log[2000] = "";
    glGetProgramInfoLog(id_, sizeof log, nullptr, log);
    // The destructor doesn't run for an object whose constructor throws.
    glDeleteProgram(id_);
    throw std::runtime_error("shader " + std::string(shader) + ": " + log);
  }
  FindInputs(text);
}

Program::~Program() { glDeleteProgram(id_); }

void Program::FindInputs(std::string_view text) {
  Use();
  const GLuint frame = glGetUniformBlockIndex(id_, "Frame");
  // Binding 0 is where Renderer::UseFrameBlock puts the block of the current view.
  if (frame != GL_INVALID_INDEX) glUniformBlockBinding(id_, frame, 0);
  GLint count = 0;
  glGetProgramiv(id_, GL_ACTIVE_UNIFORMS, &count);
  int unit = 0;
  for (GLint i = 0; i < count; ++i) {
    char name[100];
    GLint size = 0;
    GLenum type = 0;
    glGetActiveUniform(id_, GLuint(i), sizeof name, nullptr, &size, &type, name);
    const GLint place = glGetUniformLocation(id_, name);
    // Members of a uniform block are listed too, but have no location.
    if (place < 0 || name[0] != '_') continue;  // uniforms with _ belong to materials, those with u to the display
    const bool texture = type == GL_SAMPLER_2D;
    // Textures get units 0, 1, 2 and so on in the order OpenGL lists them.
    if (texture) glUniform1i(place, unit);
    inputs_.push_back({PropertyId(name), place, type, texture ? unit++ : -1, DefaultOf(text, name)});
  }
}

void SetInput(const Input& input, const PropertyValue* value, GpuAssets& assets, BoundTextures* bound) {
  if (input.unit >= 0) {
    const auto* texture = value ? std::get_if<std::shared_ptr<const Texture>>(value) : nullptr;
    // A value of another kind, or an empty pointer, counts as a missing texture.
    const GLuint name = texture && *texture ? assets.Of(*texture) : assets.Plain(input.fallback.x > 0 ? 255 : 0);
    // Stores the new name and compares it with the old one in one step. The array must match what
    // is really bound, or a needed binding is skipped.
    if (bound && std::exchange(bound->at(std::size_t(input.unit)), name) == name) return;
    glActiveTexture(GL_TEXTURE0 + GLenum(input.unit));
    glBindTexture(GL_TEXTURE_2D, name);
    return;
  }
  Vec4 v = input.fallback;
  // A single number fills all four channels, so 0.5 also works for a vec4. A float uniform given a
  // vector takes its x.
  if (const auto* number = value ? std::get_if<float>(value) : nullptr) v = {*number, *number, *number, *number};
  if (const auto* vector = value ? std::get_if<Vec4>(value) : nullptr) v = *vector;
  // Uniforms keep their values in the program while others are in use, so this holds across
  // frames. `given` starts empty, so the first value is always sent.
  if (input.given == v) return;
  input.given = v;
  if (input.type == GL_FLOAT)
    glUniform1f(input.place, v.x);
  else if (input.type == GL_FLOAT_VEC4)
    glUniform4f(input.place, v.x, v.y, v.z, v.w);
}

}  // namespace engine::gl
