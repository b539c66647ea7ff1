#include "core/state/GlobalDatas.h"
#include "lobby/helper/HelperSDKManager.h"
#include "lobby/main/MainEntrances.h"

#include <algorithm>
#include <array>

class HelperPagesUILogic;

namespace {

bool Any(bool (HelperSDKManager::*is)(HelperSDKManager::HelperSDKModule) const) {
  using enum HelperSDKManager::HelperSDKModule;
  return std::ranges::any_of(std::array{Acitvity, PullNew, Tactic, Club},
                             [is](auto module) { return (HelperSDKManager::Ins().*is)(module); });
}

// These pages open outside the game, so new players aren't pointed to them.
bool HasNews() {
  constexpr std::uint32_t kSettled = 5;  // rank
  return GlobalDatas::Datas().Militaryrank() >= kSettled && Any(&HelperSDKManager::IsNew);
}

}  // namespace

void HelperEntrance(MainEntrances& main) {
  main.Add({.name = "HelperSDKButton",
            .place = MainPlace::Options,
            .order = 65,
            .text = "ID_HelperPages",
            .open = Opens<HelperPagesUILogic>(),
            .shown = [] { return Any(&HelperSDKManager::IsThere); },
            .red = &HasNews,
            .reminds = true,
            .ask = [] { HelperSDKManager::Ins().Ask(); }});  // there may be new posts
}
