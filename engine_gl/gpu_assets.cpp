/*
 * Copies meshes and textures to the graphics card and keeps them there for later draws. GpuAssets
 * looks up an asset in its cache and passes an upload function, which fills the entry from the
 * asset's data. Textures that are drawn into take another path: they have no pixels to copy, only
 * a GpuTarget that is resized to fit. The functions need a current context, and those for textures
 * change what is bound to the upload unit.
 */
#include "engine_gl/gpu_assets.h"

#include "engine/render/growing_texture.h"

#include <algorithm>
#include <cstddef>
#include <utility>

namespace engine::gl {
namespace {

void Attribute(GLuint place, GLint count, GLenum type, GLboolean normalized, std::size_t offset) {
  glEnableVertexAttribArray(place);
  // With a buffer bound, OpenGL takes the pointer as an offset into it and remembers that buffer
  // for the attribute. The vertex buffer must therefore be bound before.
  glVertexAttribPointer(place, count, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
}

void DescribeVertex() {
  Attribute(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
  Attribute(1, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, normal));
  Attribute(2, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
  Attribute(3, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv2));
  // Normalised, so the shader sees 255 as 1.0.
  Attribute(4, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
  for (GLuint column = 5; column < 9; ++column) {  // the instance's matrix; each draw sets its offset
    glEnableVertexAttribArray(column);
    glVertexAttribDivisor(column, 1);
  }
}

// Uploads use their own texture unit, so that they don't replace a texture that was set for a draw.
void BindForUpload(TextureName& name) {
  glActiveTexture(GL_TEXTURE0 + 13);
  glBindTexture(GL_TEXTURE_2D, name.Id());
}

// Changes the texture that is bound at the moment, so BindForUpload must come first.
void SetSampling(bool smooth, bool repeat, bool mipmaps) {
  const GLint wrap = repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE, filter = smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  // A filter that uses mipmaps on a texture without them would make it incomplete, and it would be
  // sampled as black.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_NEAREST : filter);
}

void Upload(const Texture& texture, GpuTexture& gpu) {
  BindForUpload(gpu.name);
  // Rows are stored without gaps. With OpenGL's default of 4, a one-channel texture 5 wide would
  // be read as if its rows took 8 bytes.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (const auto* growing = dynamic_cast<const GrowingTexture*>(&texture)) {
    // The first upload sends the whole texture, later ones only the rows from the old `finished`
    // up to `begun`. With 40 rows finished before and 64 begun now, rows 40 to 63 are sent. Rows
    // that were begun but not finished last time are thus sent again.
    const int known = std::exchange(gpu.finished, growing->finished);
    if (std::exchange(gpu.grows, true)) {
      const std::size_t first = std::size_t(known) * std::size_t(texture.width) * std::size_t(texture.channels);
      glTexSubImage2D(GL_TEXTURE_2D, 0, 0, known, texture.width, growing->begun - known,
                      texture.channels == 1 ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, &texture.pixels[first]);
      return;
    }
  }
  const std::size_t size = std::size_t(texture.width) * std::size_t(texture.height) * std::size_t(texture.channels);
  // Too few pixels for the stated size count as none, since OpenGL would read beyond their end.
  const bool whole = size > 0 && texture.pixels.size() >= size;
  const std::uint8_t nothing[4] = {255, 0, 255, 255};  // magenta, so that a texture without pixels is noticed
  const GLint inner = whole && texture.channels == 1 ? GL_R8 : GL_RGBA8;
  glTexImage2D(GL_TEXTURE_2D, 0, inner, whole ? texture.width : 1, whole ? texture.height : 1, 0,
               inner == GL_R8 ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE, whole ? texture.pixels.data() : nothing);
  // One channel then answers for all four, so shaders read the same value in red, green, blue and
  // alpha.
  for (const GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
    if (inner == GL_R8) glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
  const bool mipmaps = texture.mipmaps && texture.filter == TextureFilter::Smooth && whole;
  if (mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  SetSampling(texture.filter == TextureFilter::Smooth, texture.wrap == TextureWrap::Repeat, mipmaps);
}

}  // namespace

void Upload(std::span<const Vertex> vertices, std::span<const std::uint32_t> indices, GpuMesh& gpu) {
  // Must be asked before Id() is used below. The vertex array remembers the layout and its
  // buffers, so later uploads only replace the data.
  const bool fresh = !gpu.array;
  // Bound before the index buffer, because that binding is stored in the vertex array that is
  // current.
  glBindVertexArray(gpu.array.Id());
  glBindBuffer(GL_ARRAY_BUFFER, gpu.vertices.Id());
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu.indices.Id());
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(), GL_STATIC_DRAW);
  if (fresh) DescribeVertex();
  // Keeps later index buffer bindings from changing this mesh.
  glBindVertexArray(0);
}

void GpuTarget::Resize(PixelSize wanted) {
  // A framebuffer with an attachment of size 0 can't be drawn to.
  wanted = {std::max(wanted.width, 1), std::max(wanted.height, 1)};
  if (size == wanted) return;
  size = wanted;
  BindForUpload(color);
  // Reserves memory only; the content is undefined until something is drawn.
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.width, size.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  SetSampling(true, false, false);
  glBindRenderbuffer(GL_RENDERBUFFER, depth.Id());
  glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, size.width, size.height);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Id());
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color.Id(), 0);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth.Id());
}

GpuMesh& GpuAssets::Of(const std::shared_ptr<const Mesh>& mesh) {
  return meshes_.Get(mesh, [&](GpuMesh& gpu) { Upload(mesh->vertices, mesh->indices, gpu); });
}

GLuint GpuAssets::Of(const std::shared_ptr<const Texture>& texture) {
  // Comes first because a RenderTexture is a Texture too, and would otherwise be uploaded as one.
  if (auto target = std::dynamic_pointer_cast<const RenderTexture>(texture)) return Target(target).color.Id();
  return textures_.Get(texture, [&](GpuTexture& gpu) { Upload(*texture, gpu); }).name.Id();
}

GpuTarget& GpuAssets::Target(const std::shared_ptr<const RenderTexture>& texture) {
  GpuTarget& target = targets_.Get(texture, [](GpuTarget&) {});
  // Done at each request, since the size asked for can change; with an equal size it returns at
  // once.
  target.Resize({texture->width, texture->height});
  return target;
}

// Gives a texture of one pixel for draws without one of their own, made at first use. There are
// just two: 0 selects clear_, and the first other value fills white_ for good.
GLuint GpuAssets::Plain(std::uint8_t value) {
  GpuTexture& gpu = value ? white_ : clear_;
  if (!gpu.name) {
    Texture texture;
    texture.width = texture.height = 1;
    texture.pixels.assign(4, value);
    Upload(texture, gpu);
  }
  return gpu.name.Id();
}

// Leaves out white_ and clear_, which belong to no asset and stay as long as this object.
void GpuAssets::Sweep() {
  meshes_.Sweep();
  textures_.Sweep();
  targets_.Sweep();
}

}  // namespace engine::gl
