#pragma once

#include "engine_gl/programs.h"

#include <map>
#include <memory>
#include <string>

namespace engine {
struct ShaderGlobals;
}

namespace engine::gl {

class GpuAssets;

enum class Blend : std::uint8_t { None, Alpha, Add };

// How a shader name of the game's materials is drawn.
struct Look {
  std::string_view name;
  std::string_view shader;   // in engine_gl/shaders
  std::string_view defines;  // separated by spaces
  Blend blend = Blend::None;
  bool twoSided = false, depthTest = true, depthWrite = true;
};

// Programs and state for materials. Remembers what is set, so that draws of one material cost little.
class Surfaces {
public:
  explicit Surfaces(GpuAssets& assets) : assets_(assets) {}

  // Before a pass: what is set is unknown, and these values stand behind every material's own.
  void Begin(const ShaderGlobals& globals);
  void Set(const Material* material, const Properties* extra);

private:
  struct Surface {
    const Look* look;
    std::unique_ptr<Program> program;
  };
  Surface& Find(const Material& material);
  void Apply(const Look& look);
  void SetInput(const Input& input, const Material& material, const Properties* extra);

  GpuAssets& assets_;
  const ShaderGlobals* globals_ = nullptr;
  std::map<std::string, Surface, std::less<>> surfaces_;  // by shader name and keywords
  std::string key_;
  const Surface* current_ = nullptr;
  const Material* material_ = nullptr;
  const Properties* extra_ = nullptr;
};

}  // namespace engine::gl
