/*
 * Draws the picture a camera left in picture_ into its final target, with effects applied on the
 * way. Picture comes first and hands out the target to draw into; Show then reads it, makes a
 * small softened copy if bloom or blur asks for one, and draws one triangle with the program that
 * fits the settings. There is a single picture_, so each view must be shown before the next one
 * asks for it.
 */
#include "engine_gl/post.h"

#include "engine/render/frame_list.h"

#include <algorithm>

namespace engine::gl {
namespace {

// OpenGL ES 3 promises 16 units to a fragment shader, so 15 is the last one that is sure to exist.
constexpr int kPictureUnit = 14, kSoftUnit = 15;  // textures of the effects use the units from 0

void Bind(int unit, GpuTarget& target) {
  glActiveTexture(GL_TEXTURE0 + GLenum(unit));
  glBindTexture(GL_TEXTURE_2D, target.color.Id());
}

}  // namespace

GpuTarget& Post::Picture(PixelSize size) {
  picture_.Resize(size);
  return picture_;
}

Program& Post::ProgramFor(const PostSettings& settings) {
  const std::pair<const char*, bool> switches[] = {{"GRADING", settings.grading},
                                                   {"SCREEN", settings.screen || settings.grey || settings.glass},
                                                   {"NIGHT", settings.nightVision},
                                                   {"SMOOTH", settings.grading}};
  // Each switch is one bit of the key. Grading sets bits 0 and 3, so grading with grey gives 1 + 2
  // + 8 = 11.
  unsigned key = 0;
  std::vector<std::string> defines;
  for (std::size_t i = 0; i < std::size(switches); ++i)
    if (switches[i].second) {
      key |= 1u << i;
      defines.emplace_back(switches[i].first);
    }
  auto& program = programs_[key];
  if (!program) {
    program = std::make_unique<Program>("post", defines);
    // Works without Use, since the constructor of Program leaves the new program current.
    glUniform1i(program->Place("uPicture"), kPictureUnit);
    glUniform1i(program->Place("uSoft"), kSoftUnit);
  }
  return *program;
}

void Post::Soften() {
  const auto [width, height] = picture_.size;
  // A quarter in each direction: 1920 x 1080 becomes 480 x 270. Show has already bound picture_
  // and the empty vertex array, which this pass relies on.
  soft_.Resize({width / 4, height / 4});
  glBindFramebuffer(GL_FRAMEBUFFER, soft_.framebuffer.Id());
  glViewport(0, 0, soft_.size.width, soft_.size.height);
  soften_.Use();
  glUniform1i(soften_.Place("uPicture"), kPictureUnit);
  glUniform2f(soften_.Place("uPixel"), 1 / float(width), 1 / float(height));
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void Post::Show(const PostSettings& settings, float seconds, GpuTarget& target, const Viewport& viewport) {
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_SCISSOR_TEST);
  glBindVertexArray(empty_.Id());
  Bind(kPictureUnit, picture_);
  if (settings.bloom > 0 || settings.blur > 0) Soften();

  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  glViewport(viewport.x, viewport.y, viewport.size.width, viewport.size.height);
  Program& program = ProgramFor(settings);
  program.Use();
  for (const Input& input : program.Inputs()) SetInput(input, settings.inputs.Find(input.property), assets_);
  Bind(kSoftUnit, soft_);
  glUniform4f(program.Place("uStrength"), settings.bloom, settings.blur, settings.grey, settings.glass);
  glUniform1f(program.Place("uSeconds"), seconds);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace engine::gl
