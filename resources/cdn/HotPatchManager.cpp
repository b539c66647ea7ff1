#include "resources/cdn/HotPatchManager.h"

#include "base/Files.h"
#include "core/log/LogSubsystem.h"
#include "engine/assets/asset.h"
#include "engine/log.h"
#include "resources/ResourcesPathHelper.h"

#include <string>

void HotPatchManager::CheckLoadPatchs() {
  struct Patch {
    std::string path;
    const char* missing;
  };
  const Patch patches[] = {{"Datas/tarskwar.patch", "[HPM] warning ac pt_[{0}]..."},
                           {"Datas/tarskwar-firstpass.patch", "[HPM] warning acf pt_[{0}]..."}};
  for (const Patch& patch : patches)
    if (GameUtil::FileExsit(ResourcesPathHelper::GetBundlePath(patch.path, engine::TextAsset::kKind)))
      engine::LogError("[HPM] failure, pt_[{0}]", patch.path);
    else
      LogSubsystem::Log(patch.missing, patch.path);
}
