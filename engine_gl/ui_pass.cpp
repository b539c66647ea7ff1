/*
 * Draws a list of widgets over a target. Upload streams the vertices and indices into reused
 * buffers, then Draw sets up blending without depth test or culling and issues one call per
 * command. Commands run in list order, so later ones cover earlier ones. Each brings its own
 * matrix, clip area and softness, and Scissor narrows the pixels to shade.
 */
#include "engine_gl/ui_pass.h"

#include "engine/ui/draw_list.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace engine::gl {
namespace {

const void* At(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

void DescribeVertex() {
  const GLsizei size = sizeof(UiVertex);
  for (GLuint place = 0; place < 6; ++place) glEnableVertexAttribArray(place);
  glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, size, At(offsetof(UiVertex, position)));
  glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, size, At(offsetof(UiVertex, uv)));
  glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, At(offsetof(UiVertex, color)));
  glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, At(offsetof(UiVertex, border)));
  glVertexAttribPointer(4, 4, GL_FLOAT, GL_FALSE, size, At(offsetof(UiVertex, shape)));
  glVertexAttribIPointer(5, 1, GL_UNSIGNED_INT, size, At(offsetof(UiVertex, paint)));
}

// Avoids shading pixels far outside the clip area. This is only its bounding box: the shader clips exactly.
void Scissor(const UiCommand& command, PixelSize size) {
  Bounds box;
  for (const float x : {command.clip.x, command.clip.z})
    for (const float y : {command.clip.y, command.clip.w}) {
      const Vec3 corner = TransformPoint(command.matrix, {x, y, 0});
      // The fourth coordinate of the transformed corner; after division by it, the visible range
      // is -1 to 1.
      const float depth = command.matrix(3, 0) * x + command.matrix(3, 1) * y + command.matrix(3, 3);
      if (depth <= 0) return glDisable(GL_SCISSOR_TEST);  // a corner behind the camera
      box.Add(corner / depth);
    }
  // Maps -1 to 1 onto the picture: at a width of 800, 0 gives 400 and 1.5 is clamped to 800.
  const auto pixel = [](float place, int length) {
    return int(Clamp(place * 0.5f + 0.5f, 0.0f, 1.0f) * float(length));
  };
  const int left = pixel(box.min.x, size.width), low = pixel(box.min.y, size.height);
  glEnable(GL_SCISSOR_TEST);
  // One more pixel covers the part that rounding down cuts off, and keeps the size above zero.
  glScissor(left, low, pixel(box.max.x, size.width) + 1 - left, pixel(box.max.y, size.height) + 1 - low);
}

}  // namespace

void UiPass::Upload(const DrawList& list) {
  const bool fresh = !array_;
  glBindVertexArray(array_.Id());
  glBindBuffer(GL_ARRAY_BUFFER, vertices_.Id());
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.vertices.size() * sizeof(UiVertex)), list.vertices.data(),
               GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_.Id());
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(list.indices.size() * sizeof(std::uint32_t)), list.indices.data(),
               GL_STREAM_DRAW);
  // The vertex array remembers the layout and the buffer bound above, so once is enough; refilling
  // the buffer keeps both valid.
  if (fresh) DescribeVertex();
}

void UiPass::Draw(const DrawList& list, GpuTarget& target) {
  if (list.commands.empty()) return;
  Upload(list);
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.Id());
  glViewport(0, 0, target.size.width, target.size.height);
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  glEnable(GL_BLEND);
  // Expects colours already multiplied by their alpha.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  program_.Use();
  glUniform1i(program_.Place("uPicture"), 0);
  const GLint matrix = program_.Place("uMatrix"), clip = program_.Place("uClip"),
              softness = program_.Place("uSoftness");
  for (const UiCommand& command : list.commands) {
    const GLuint texture = command.texture ? assets_.Of(command.texture) : assets_.Plain(255);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glUniformMatrix4fv(matrix, 1, GL_FALSE, command.matrix.m.data());
    glUniform4f(clip, command.clip.x, command.clip.y, command.clip.z, command.clip.w);
    glUniform2f(softness, command.softness.x, command.softness.y);
    Scissor(command, target.size);
    glDrawElements(GL_TRIANGLES, GLsizei(command.count), GL_UNSIGNED_INT, At(command.first * sizeof(std::uint32_t)));
  }
  // Left on, it would also cut the next clear or draw to the last widget's box.
  glDisable(GL_SCISSOR_TEST);
  glBindVertexArray(0);
}

}  // namespace engine::gl
