#include "ui/diagnostics/RuntimeProfier.h"

#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/log/GameProfiler.h"
#include "core/setting/GameQuality.h"
#include "engine/scene.h"
#include "engine/ui/layout.h"
#include "engine/ui/widget.h"
#include "scene/effects/CameraBattleEffect.h"
#include "scene/scenery/DynamicMeshChunkManager.h"

namespace {

constexpr const char* kRoot = "_RuntimeProfier_";

void EnablePostProcess(bool on) {
  if (const auto effect = CameraBattleEffect::Effect()) effect->EnablePostProcess = on;
}

// Buttons of the layout, and what they switch.
constexpr struct {
  const char *enable, *disable;
  void (*apply)(bool on);
} kSwitches[] = {
    {"EnableGrass", "DisableGrass", GameSetting::ShowTerrainGrass},
    {"EnableTree", "DisableTree", DynamicMeshChunkManager::EnableDynamicMeshManager},
    {"EnablePP", "DisablePP", EnablePostProcess},
};

}  // namespace

void RuntimeProfier::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand("EnableProfiler", "Enable/Disable Profiler",
                                                                 [](const std::string&) { Toggle(); });
}

void RuntimeProfier::Toggle() {
  if (const Ref<engine::Node> shown = engine::Find(kRoot)) return engine::Destroy(shown);
  const Ref<engine::Node> root = engine::Node::New(kRoot);
  root->Add<engine::Canvas>()->band = engine::Band::LoadingDialog;
  engine::KeepForever(*root);
  engine::Module<engine::Layouts>().Make("RuntimeProfier", root);
  root->Add<RuntimeProfier>()->Bind();
}

void RuntimeProfier::Bind() {
  for (const auto& one : kSwitches) {
    need(one.enable).click([apply = one.apply](const Ref<engine::Node>&) { apply(true); });
    need(one.disable).click([apply = one.apply](const Ref<engine::Node>&) { apply(false); });
  }
  GameProfiler::Ins().BeginProfiler();
}

void RuntimeProfier::OnUpdate() {
  GameProfiler::Ins().AddProfiler("frame", engine::Time().delta);
  GameProfiler::Ins().EndSample();
}

void RuntimeProfier::OnDestroy() { GameProfiler::Ins().EndProfiler(); }
