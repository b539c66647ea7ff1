/*
 * Keeps a pool of render textures and lends them by size. One is free when the pool holds its only
 * reference, so users return it just by dropping theirs. A reused one isn't reset here.
 */
#include "engine/render/texture.h"

#include "engine/engine.h"

#include <algorithm>

namespace engine {
namespace {
struct RenderTextures {
  std::vector<std::shared_ptr<RenderTexture>> all;  // unused while there is no other reference
};
constexpr std::size_t kMostFree = 4;
}  // namespace

std::shared_ptr<RenderTexture> TakeRenderTexture(int width, int height) {
  auto& all = Module<RenderTextures>().all;
  const auto free = [](const auto& texture) { return texture.use_count() == 1; };
  const auto fits = [&](const auto& texture) {
    return free(texture) && texture->width == width && texture->height == height;
  };
  if (const auto found = std::ranges::find_if(all, fits); found != all.end()) return *found;
  // Reached only if no free one fits. A fifth free one makes all of them go, so sizes no longer
  // asked for don't pile up.
  if (std::ranges::count_if(all, free) > std::ptrdiff_t(kMostFree)) std::erase_if(all, free);
  auto texture = std::make_shared<RenderTexture>();
  texture->name = "RenderTexture";
  texture->width = std::max(width, 1);
  texture->height = std::max(height, 1);
  texture->wrap = TextureWrap::Clamp;
  texture->mipmaps = false;
  return all.emplace_back(std::move(texture));
}

}  // namespace engine
