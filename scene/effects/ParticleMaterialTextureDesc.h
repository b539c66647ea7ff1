#pragma once

#include "engine/node.h"

#include <string>
#include <vector>

// Downloaded effects may come without their textures. This component on an effect's root names them by material, and
// loads them when the effect is first used.
class ParticleMaterialTextureDesc final : public engine::Component {
public:
  static constexpr std::string_view kName = "ParticleMaterialTextureDesc";
  std::vector<std::string> Keys;                           // names of materials; the first of a name counts
  std::vector<std::string> ValuesMainTex, ValuesAlphaTex;  // for each of them, paths of resources; may be empty
  static void Describe(auto& v) {
    v("Keys", &ParticleMaterialTextureDesc::Keys);
    v("ValuesMainTex", &ParticleMaterialTextureDesc::ValuesMainTex);
    v("ValuesAlphaTex", &ParticleMaterialTextureDesc::ValuesAlphaTex);
  }
  void OnEnable() override;

private:
  void Reload(const std::shared_ptr<engine::Material>& material) const;
  bool loaded_ = false;
};
