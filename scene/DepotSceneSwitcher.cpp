/*
 * Shows one child of the node and hides its siblings, then adapts the main light to that look. The
 * first look's light is remembered on leaving it and restored on return.
 */
#include "scene/DepotSceneSwitcher.h"

#include "core/state/RunDatas.h"
#include "engine/render/light.h"
#include "scene/GameActor.h"

#include <utility>

namespace {
struct Loaded : RunDatas<Loaded> {
  Ref<DepotSceneSwitcher> switcher;
};
}  // namespace

Ref<DepotSceneSwitcher> DepotSceneSwitcher::Instance() { return Loaded::Ins().switcher; }
void DepotSceneSwitcher::OnAwake() { Loaded::Ins().switcher = this; }

void DepotSceneSwitcher::SwitchScene(DepotSceneSwitchType switchType) {
  const std::size_t look = std::size_t(switchType);
  if (look < Node().Children().size())
    for (std::size_t i = 0; i < Node().Children().size(); ++i) Node().Child(i)->SetActive(i == look);
  const auto light = GameActor::GetMainDirectionLight();
  if (!light) return;
  if (switchType == DepotSceneSwitchType::Default) {
    // Taking the value also empties the cache, so a repeated switch to Default changes nothing.
    if (const auto first = std::exchange(mCachedLight, {})) {
      light->color = first->color;
      light->intensity = first->intensity;
    }
    return;
  }
  // Saved only once: a second switch would otherwise store the lottery light as the original.
  if (!mCachedLight) mCachedLight = {light->color, light->intensity};
  light->color = LotteryLightColor;
  light->intensity = LotteryLightIntensity;
}
