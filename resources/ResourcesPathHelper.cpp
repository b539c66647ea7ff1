/*
 * Derives the program's folders and the names of bundle files. The folder functions build on one
 * another, from the persistent folder through the package version to the node graphs, so each
 * version of the package has downloads of its own.
 */
#include "resources/ResourcesPathHelper.h"

#include "base/Files.h"
#include "engine/assets/store.h"
#include "engine/platform.h"
#include "engine/scene.h"

namespace ResourcesPathHelper {
path PersistentDataPath() { return engine::Module<engine::Folders>().Persistent(); }
path GetResourceCacheRootPath() { return PersistentDataPath() / "Resources"; }
path GetCDNBundleCachePath() { return GetResourceCacheRootPath() / GetLocalPackageVersion(); }
path GetAIPath() { return GetCDNBundleCachePath() / "AI"; }
path GetKismitPath() { return GetCDNBundleCachePath() / "LevelKismit"; }
// A relative path, so it depends on the working directory of the process.
path GetStreamingAssetsPath() { return "data/bundles"; }

std::string GetLocalPackageVersion() {
  const auto text = engine::assets::Load<engine::TextAsset>("PackageVersion");
  const std::string version = text ? text->text.substr(0, text->text.find_first_not_of("0123456789.")) : "";
  return version.empty() ? "0.0.0.0" : version;
}

std::string_view GetObjectPostfix(const engine::AssetKind& kind) {
  struct Postfix {
    const engine::AssetKind* kind;
    std::string_view text;
  };
  static constexpr Postfix kPostfixes[] = {{&engine::SoundClip::kKind, "clp"},    {&engine::Texture::kKind, "tex"},
                                           {&engine::NodeTemplate::kKind, "pfb"}, {&engine::Material::kKind, "mat"},
                                           {&engine::kSceneKind, "scn"},          {&engine::TextAsset::kKind, "txt"}};
  // Kinds are compared by address, so only these very objects match; others get "asset".
  for (const Postfix& one : kPostfixes)
    if (one.kind == &kind) return one.text;
  return "asset";
}

std::string GetStreamingPath(std::string_view resourcePath, const engine::AssetKind& kind) {
  return std::string(resourcePath) + "." + std::string(GetObjectPostfix(kind));
}
path GetBundlePath(std::string_view resourcePath, const engine::AssetKind& kind, const path& folder) {
  return GameUtil::SafeJoin(folder, GetStreamingPath(resourcePath, kind) + ".asset").value_or(path());
}

}  // namespace ResourcesPathHelper
