/*
 * Switches the fires of all running scenes; inactive ones are collected too, or hidden fires could
 * not be shown again.
 */
#include "scene/scenery/CornfieldActive.h"

#include "engine/engine.h"
#include "engine/scene.h"

void CornfieldBurnActive::ShowAll(bool Show) {
  std::vector<Ref<CornfieldBurnActive>> fires;
  for (const auto& scene : engine::Engine::Current().scenes)
    for (const engine::Node* root : scene->roots) root->Collect(fires, engine::Include::All);
  for (const auto& fire : fires) fire->Node().SetActive(Show);
}
