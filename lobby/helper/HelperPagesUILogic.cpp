/*
 * Ties each module to its button in one table, which LoadResource walks to set the clicks and
 * ReloadDatas walks to show the pages that exist and mark those with news.
 */
#include "lobby/helper/HelperPagesUILogic.h"

#include "lobby/helper/HelperSDKManager.h"

namespace {

constexpr struct {
  HelperSDKManager::HelperSDKModule module;
  const char* button;
} kPages[] = {{HelperSDKManager::Acitvity, "HelperSDKActivityButton"},
              {HelperSDKManager::PullNew, "HelperSDKPullNewButton"},
              {HelperSDKManager::Tactic, "HelperSDKTacticButton"},
              {HelperSDKManager::Club, "HelperSDKClubButton"}};

}  // namespace

void HelperPagesUILogic::LoadResource() {
  ClosesWith("Mask");
  for (const auto& [module, button] : kPages)
    need(button).click({*this, [this, module = module](const Ref<engine::Node>&) {
                          HelperSDKManager::Ins().showActivitypotEntrance(module);
                          // Opening a page clears its mark in the manager, and the reload makes
                          // that visible while this screen is still open.
                          ReloadDatas();
                        }});
}

void HelperPagesUILogic::ReloadDatas() {
  const HelperSDKManager& pages = HelperSDKManager::Ins();
  for (const auto& [module, button] : kPages) {
    const Ref<engine::Node> page = Find<engine::Node>(button);
    UpdateActive(page, pages.IsThere(module));
    UpdateActive(GetUIGameObject(page, "FunctionState"), pages.IsNew(module));
  }
}
