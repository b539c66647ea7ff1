#pragma once

#include "engine_gl/looks.h"
#include "engine_gl/programs.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace engine {
struct DrawItem;
struct FrameList;
}  // namespace engine

namespace engine::gl {

class GpuAssets;

// Programs and state for materials. Remembers what is set, so that draws of one material cost little.
class Surfaces {
public:
  explicit Surfaces(GpuAssets& assets) : assets_(assets) {}

  enum class Pass : std::uint8_t { Picture, Depth };
  // `shadowMap`: 0 in a pass without shadows.
  void Begin(const FrameList& frame, Pass pass, GLuint shadowMap);

  const Look& LookOf(const DrawItem& item);
  void SetBehind(GLuint picture);  // for looks that bend what is behind them

  // Prepares drawing an item again; false when it has been drawn in all its looks.
  //   for (int round = 0; surfaces.Prepare(item, round); ++round) draw();
  bool Prepare(const DrawItem& item, int round);

private:
  // The programs of one look by the switches that are on.
  struct Surface {
    const Look* look = nullptr;
    std::uint32_t supported = 0;  // switches that its shader supports
    std::map<std::uint32_t, Program*> programs;
    Surface* then = nullptr;
    Surface* casts = nullptr;  // how it looks to the sun
  };
  Surface& Find(const std::string& shader);
  Program& ProgramOf(Surface& surface, std::uint32_t switches);
  std::uint32_t SwitchesFor(const DrawItem& item) const;
  const std::shared_ptr<const Texture>* LightmapOf(const DrawItem& item) const;
  void Apply(const Look& look);
  void SetInputs(const DrawItem& item);

  GpuAssets& assets_;
  std::unordered_map<std::string, Surface> surfaces_;         // by the materials' shader name
  std::map<std::string, std::unique_ptr<Program>> programs_;  // by file and switches; looks share them

  // The running pass, and what is set in it.
  const FrameList* frame_ = nullptr;
  Pass pass_ = Pass::Picture;
  std::uint32_t globalSwitches_ = 0;
  const Look* look_ = nullptr;
  const Program* program_ = nullptr;
  const DrawItem* item_ = nullptr;
  BoundTextures bound_{};
};

}  // namespace engine::gl
