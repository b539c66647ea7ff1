#pragma once

#include "engine/assets/asset.h"
#include "engine_gl/context.h"
#include "engine_gl/handles.h"

#include <memory>
#include <span>
#include <unordered_map>

namespace engine::gl {

struct GpuMesh {
  VertexArray array;
  Buffer vertices, indices;
};

struct GpuTexture {
  TextureName name;
  bool grows = false;  // holds a GrowingTexture,
  int finished = 0;    // whose rows below this one are complete
};

void Upload(std::span<const Vertex> vertices, std::span<const std::uint32_t> indices, GpuMesh& gpu);

// A part of a picture in pixels, from the bottom left.
struct Viewport {
  int x = 0, y = 0;
  PixelSize size;
};

// A picture to draw into, with depth.
struct GpuTarget {
  Framebuffer framebuffer;
  TextureName color;
  Renderbuffer depth;
  PixelSize size;
  void Resize(PixelSize wanted);  // forgets the picture when the size changes
};

// What the display keeps of one kind of asset: rebuilt when its revision changes, gone soon after the asset.
template <class Gpu> class Uploads {
public:
  template <class Upload> Gpu& Get(const std::shared_ptr<const Asset>& asset, Upload&& upload) {
    Entry& entry = entries_[asset.get()];
    const bool same = entry.revision == asset->revision && !entry.owner.expired();
    if (!same) {
      if (entry.owner.expired()) entry.gpu = Gpu();  // another asset lived at this address
      entry.owner = asset;
      entry.revision = asset->revision;
      upload(entry.gpu);
    }
    return entry.gpu;
  }
  void Sweep() {
    std::erase_if(entries_, [](const auto& entry) { return entry.second.owner.expired(); });
  }
  std::size_t Count() const { return entries_.size(); }

private:
  struct Entry {
    std::weak_ptr<const Asset> owner;
    std::uint32_t revision = 0;
    Gpu gpu;
  };
  std::unordered_map<const Asset*, Entry> entries_;
};

class GpuAssets {
public:
  GpuMesh& Of(const std::shared_ptr<const Mesh>& mesh);
  GLuint Of(const std::shared_ptr<const Texture>& texture);  // also of a render texture
  GpuTarget& Target(const std::shared_ptr<const RenderTexture>& texture);
  GLuint Plain(std::uint8_t value);  // one pixel of 255 or 0 in all channels, in place of a missing texture
  void Sweep();                      // frees what belonged to assets that are gone
  std::size_t Count() const { return meshes_.Count() + textures_.Count() + targets_.Count(); }

private:
  Uploads<GpuMesh> meshes_;
  Uploads<GpuTexture> textures_;
  Uploads<GpuTarget> targets_;
  GpuTexture white_, clear_;
};

}  // namespace engine::gl
