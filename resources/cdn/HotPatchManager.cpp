/*
 * Puts layouts from downloaded patch files in place of those the game came with. Each check first
 * restores the layouts replaced earlier and then applies the patches in the order of kPatches. A
 * patch that is missing or can't be loaded is logged and doesn't keep the next from being applied.
 */
#include "resources/cdn/HotPatchManager.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Split.h"
#include "core/log/LogSubsystem.h"
#include "core/state/RunDatas.h"
#include "engine/assets/asset.h"
#include "engine/log.h"
#include "engine/ui/layout.h"
#include "resources/ResourceSubsystem.h"
#include "resources/ResourcesPathHelper.h"

#include <map>
#include <string>

namespace {

// The files of all layouts that patches have replaced since the game started, by the layouts' names.
struct Replaced : RunDatas<Replaced> {
  std::map<std::string, std::string> files;
};

// Before an update the game may have run with patches that were changed or withdrawn.
void UndoPatches() {
  for (const auto& [name, file] : Replaced::Ins().files)
    engine::Module<engine::Layouts>().Put(name, GameUtil::GetStringFromFile(file));
}

void Load(std::string_view patch) {
  auto& layouts = engine::Module<engine::Layouts>();
  std::string name, layout;
  // Stores the layout collected so far, at each header and once more at the end. "@ Main", "A",
  // "B", "@ Shop", "C" gives Main two lines and Shop one. Before the first header the name is
  // empty, and no warning is logged for it.
  const auto take = [&] {
    if (layouts.Exists(name)) {
      // If another patch replaces the same layout again, try_emplace keeps the place noted first,
      // which UndoPatches needs.
      Replaced::Ins().files.try_emplace(name, layouts.PlaceOf(name));
      layouts.Put(name, layout);
    } else if (!name.empty()) {
      engine::LogWarning("[HPM] this game has no layout {0}", name);
    }
    layout.clear();
  };
  ForEachPart(patch, "\n", [&](std::string_view line) {
    if (line.starts_with(HotPatchManager::kLayout)) {
      take();
      name = Trimmed(line.substr(HotPatchManager::kLayout.size()));
    } else {
      layout.append(line) += '\n';
    }
  });
  take();
}

}  // namespace

void HotPatchManager::CheckLoadPatchs() {
  UndoPatches();
  constexpr const char* kMissing[] = {"[HPM] warning ac pt_[{0}]...", "[HPM] warning acf pt_[{0}]..."};
  for (std::size_t i = 0; i < std::size(kPatches); ++i) {
    const std::string path(kPatches[i]);
    if (!GameUtil::FileExsit(ResourcesPathHelper::GetBundlePath(path, engine::TextAsset::kKind))) {
      LogSubsystem::Log(kMissing[i], path);
      continue;
    }
    // Cleared before loading, so that a copy cached before the update isn't used, and again
    // afterwards, so that the cache doesn't keep the text.
    ResourceSubsystem::ClearResourceFromCache(path);
    const auto patch = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(path);
    ResourceSubsystem::ClearResourceFromCache(path);
    if (!patch) {
      engine::LogError("[HPM] failure, pt_[{0}]", path);
      continue;
    }
    const double start = Clock::Now();
    Load(patch->text);
    LogSubsystem::Log("[HPM] succeed, using [{0}] ms", int((Clock::Now() - start) * 1000));
  }
}
