/*
 * Gives materials of an effect the textures that they lack. The first OnEnable goes through the
 * renderers below the node and passes each material to Reload, which looks up its name in Keys and
 * uses that position in both lists of paths. A transparent pixel stands in as the main texture
 * until the real one arrives.
 */
#include "scene/effects/ParticleMaterialTextureDesc.h"

#include "engine/render/renderer.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>

using engine::Material;
using engine::Texture;

namespace {

constexpr std::string_view kNothing = "_Nothing_";  // the texture of particles that can't be seen yet

std::shared_ptr<Texture> Nothing() {
  const auto texture = std::make_shared<Texture>();
  texture->name = kNothing;
  texture->width = texture->height = 1;
  texture->pixels = {0, 0, 0, 0};
  return texture;
}

// All copies of an effect share its materials, so the texture serves them, too.
void Load(const std::vector<std::string>& paths, std::size_t index, const std::shared_ptr<Material>& material,
          engine::PropertyId place) {
  if (index >= paths.size() || paths[index].empty()) return;
  ResourceSubsystem::LoadResourceAsyn<Texture>(
      paths[index], [place, to = std::weak_ptr<Material>(material)](std::shared_ptr<Texture> texture) {
        // The load doesn't keep the material alive, so it may be gone by now.
        const auto shown = to.lock();
        if (texture && shown) shown->properties.Set(place, std::move(texture));
      });
}

}  // namespace

void ParticleMaterialTextureDesc::OnEnable() {
  if (std::exchange(loaded_, true)) return;
  std::vector<Ref<engine::Renderer>> renderers;
  Node().Collect(renderers, engine::Include::All);
  for (const auto& renderer : renderers)
    for (const auto& material : renderer->materials)
      if (material) Reload(material);
}

void ParticleMaterialTextureDesc::Reload(const std::shared_ptr<Material>& material) const {
  const auto own = material->properties.Picture("_MainTex");
  const auto key = std::ranges::find(Keys, material->name);
  if ((own && own->name != kNothing) || key == Keys.end()) return;
  material->properties.Set("_MainTex", Nothing());
  const auto index = std::size_t(key - Keys.begin());
  Load(ValuesAlphaTex, index, material, "_AlphaTex");
  Load(ValuesMainTex, index, material, "_MainTex");
}
