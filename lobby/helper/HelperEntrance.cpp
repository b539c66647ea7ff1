/*
 * Puts the button for the server's web pages into the lobby. Its visibility and its red mark are
 * both worked out from HelperSDKManager whenever they are asked for, so nothing is stored here
 * that could grow stale. A click opens a single page directly and otherwise the list of pages.
 */
#include "core/state/GlobalDatas.h"
#include "lobby/helper/HelperSDKManager.h"
#include "lobby/main/MainEntrances.h"

#include <vector>

class HelperPagesUILogic;

namespace {

using HelperPage = HelperSDKManager::HelperSDKModule;

// The question comes in as a member function pointer, so that IsThere and IsNew share one filter.
std::vector<HelperPage> Those(bool (HelperSDKManager::*are)(HelperPage) const) {
  using enum HelperSDKManager::HelperSDKModule;
  std::vector<HelperPage> pages{Acitvity, PullNew, Tactic, Club};
  std::erase_if(pages, [are](HelperPage page) { return !(HelperSDKManager::Ins().*are)(page); });
  return pages;
}

// A single page needs no list.
void OpenHelperPages() {
  const std::vector<HelperPage> pages = Those(&HelperSDKManager::IsThere);
  if (pages.size() == 1) return HelperSDKManager::Ins().showActivitypotEntrance(pages[0]);
  UISubsystem::PushUIPlugin<HelperPagesUILogic>();
}

// These pages open outside the game, so new players aren't pointed to them.
bool HasNews() {
  constexpr std::uint32_t kSettled = 5;  // rank
  // Rank 4 sees no mark whatever the pages have; from rank 5 on, one new page is enough.
  return GlobalDatas::Datas().Militaryrank() >= kSettled && !Those(&HelperSDKManager::IsNew).empty();
}

}  // namespace

void HelperEntrance(MainEntrances& main) {
  main.Add({.name = "HelperSDKButton",
            .place = MainPlace::Options,
            .order = 65,
            .text = "ID_HelperPages",
            .open = OpensBy<HelperPagesUILogic>(OpenHelperPages),
            .shown = [] { return !Those(&HelperSDKManager::IsThere).empty(); },
            .red = &HasNews,
            .reminds = true,
            .ask = [] { HelperSDKManager::Ins().Ask(); }});  // there may be new posts
}
