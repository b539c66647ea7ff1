#pragma once

#include "engine/assets/asset.h"

#include <GLES3/gl3.h>

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine::gl {

// The texts of engine_gl/shaders by file name without ending; the build makes this table.
extern const std::map<std::string_view, std::string_view> kShaders;

class GpuAssets;

// A value that a shader takes from the material. Its line names the default: `uniform vec4 _Color;  // = 1 1 1 1`.
// A missing texture is white, or, with `// = nothing`, clear.
struct Input {
  PropertyId property;
  GLint place;
  GLenum type;
  int unit;  // of a texture
  Vec4 fallback;
  mutable std::optional<Vec4> given{};  // what the program holds already
};

using BoundTextures = std::array<GLuint, 12>;  // by unit

// For the program in use; null uses the default. Callers that know what is bound can skip it.
void SetInput(const Input& input, const PropertyValue* value, GpuAssets& assets, BoundTextures* bound = nullptr);

class Program {
public:
  // `defines` enable parts of the text. A fault in a shader throws with the compiler's message.
  Program(std::string_view shader, std::span<const std::string> defines);
  ~Program();
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;

  void Use() const { glUseProgram(id_); }
  std::span<const Input> Inputs() const { return inputs_; }
  GLint Place(const char* uniform) const { return glGetUniformLocation(id_, uniform); }

private:
  void FindInputs(std::string_view text);
  GLuint id_ = 0;
  std::vector<Input> inputs_;
};

}  // namespace engine::gl
