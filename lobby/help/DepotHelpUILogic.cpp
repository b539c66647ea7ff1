/*
 * Drives the help screen as a chain: the chosen topic fills the list of entries, and the chosen
 * entry picks one page and hands it its content. LoadResource builds the lists and pages that the
 * other methods index, so it has to run first. ReloadDatas redraws the topics and puts the display
 * for the current controls into the first page slot. From there, as after a click,
 * RefreshFirstBtnState and RefreshSceondBtnState carry the choice down. mFirst keeps the topic
 * between reloads; 0 means that none was chosen yet.
 */
#include "lobby/help/DepotHelpUILogic.h"

#include "battle/hud/PlayedByFingers.h"
#include "core/state/GlobalDatas.h"
#include "lobby/helper/HelperSDKManager.h"
#include "net/http/ResolveHost.h"
#include "platform/WebPage.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/enums.h"

#include <utility>

namespace {

bool IsOpen(const HelpBtnInfo& info) {
  constexpr std::int32_t kFingers = 2;  // playedBy
  // 0 suits both kinds of controls, 2 needs touch controls, and another value needs keys: with
  // playedBy 1 and Now() true, the test is true != false, so the button is hidden.
  if (info.playedBy && PlayedByFingers::Now() != (info.playedBy == kFingers)) return false;
  // Function 0 is tied to no unlock and skips the rank check.
  return !info.function ||
         FunctionUnlockManager::FunctionSatisfyUnlockLevel(info.function, GlobalDatas::Datas().Militaryrank());
}

constexpr std::uint32_t kService = 2;  // its id in the server's CustomParams

// The web page on which players reach the server's operator; empty if there is none. The launcher service has one for
// servers that don't name their own.
std::string ServicePage() {
  const auto* param = CustomParams::Ins().Find(kService);
  // A leading "1" switches the page on and a second part may name its address, so {"1"} alone
  // leads to the launcher's page.
  if (!param || param->empty() || param->front() != "1") return "";
  return param->size() > 1 && !(*param)[1].empty() ? (*param)[1] : ResolveHost::LauncherUrl("/service.html");
}

}  // namespace

void HelpBtnItem::ReloadDatas(HelpBtnInfo info) {
  UpdateLabel("BtnItemLabel", info.BtnLabel);
  // Whatever reads info has to come before the move below.
  SetActive(IsOpen(info));
  mTData = std::move(info);
}
void HelpBtnItem::RefreshItemState(std::int32_t currentID) {
  UpdateEnabled(RootObj->Get<engine::Button>(), ItemDatas().BtnID != currentID);
}

template <class Page> void DepotHelpUILogic::AddPage(std::string_view name) { mPages.push_back(AddSubUI<Page>(name)); }

void DepotHelpUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ServiceButton").click({*this, [](const Ref<engine::Node>&) {
                                 if (const std::string page = ServicePage(); !page.empty()) OpenWebPage(page);
                               }});
  need("FaceBookServiceBtn").click({*this, [](const Ref<engine::Node>&) {
                                      HelperSDKManager::Ins().showActivitypotEntrance(HelperSDKManager::Club);
                                    }});
  need("TopFirstBtnParent", mTopFirstBtn);
  need("ButtomSecondParent", mButtomSecondBtn);
  mTopFirstBtn.OnNew([this](HelpBtnItem& item) { item.onClick = {this, &DepotHelpUILogic::RefreshFirstBtnState}; });
  mButtomSecondBtn.OnNew(
      [this](HelpBtnItem& item) { item.onClick = {this, &DepotHelpUILogic::RefreshSceondBtnState}; });
  // PlayedByFingers::Now() is the index into this array, so keys stay at 0 and touch controls at
  // 1.
  mDisplays = {AddSubUI<HelpFirstKeysIntroduceUILogic>("FirstIntroduceKeys"),
               AddSubUI<HelpFirstIntroduceUILogic>("FirstIntroduce")};
  // The order of the pushes is the template number: this slot is 1, SixTemplateIntroduce is 6.
  mPages.push_back(mDisplays[0]);
  AddPage<HelpSecondIntroduceUILogic>("SecondIntroduce");
  AddPage<HelpThirdIntroduceUILogic>("ThirdIntroduce");
  AddPage<HelpFourthIntroduceUILogic>("FourthIntroduce");
  AddPage<HelpFifthIntroduceUILogic>("FifthIntroduce");
  AddPage<HelpSixTemplateUILogic>("SixTemplateIntroduce");
}

// Keeps the chosen topic and entry.
void DepotHelpUILogic::ReloadDatas() {
  UpdateActive("ServiceButton", !ServicePage().empty());
  UpdateActive("FaceBookServiceBtn", HelperSDKManager::Ins().IsThere(HelperSDKManager::Club));
  const auto topics = HelpDataManager::GetFirstBtnInfo();
  mTopFirstBtn.Show(topics, &HelpBtnItem::ReloadDatas);
  const Ref<HelpIntroduceUIBase> display = mDisplays[PlayedByFingers::Now()];
  // The old display is kept because, once out of mPages, the loop in RefreshSceondBtnState no
  // longer reaches it to hide it.
  const Ref<HelpIntroduceUIBase> before = std::exchange(mPages[0], display);
  if (mFirst == 0 && !topics.empty()) return RefreshFirstBtnState(topics[0].BtnID);
  mTopFirstBtn.Each([this](HelpBtnItem& item, int) { item.RefreshItemState(mFirst); });
  if (before == display) return;
  before->HideUI();  // since then, the player has changed from keys to touch controls, or back
  // Choosing the topic anew also goes back to its first entry.
  RefreshFirstBtnState(mFirst);
}

void DepotHelpUILogic::RefreshFirstBtnState(std::int32_t firstID) {
  mFirst = firstID;
  mTopFirstBtn.Each([firstID](HelpBtnItem& item, int) { item.RefreshItemState(firstID); });
  const auto entries = HelpDataManager::GetSecondBtnInfo(firstID);
  mButtomSecondBtn.Show(entries, &HelpBtnItem::ReloadDatas);
  RefreshSceondBtnState(entries.empty() ? 0 : entries[0].BtnID);
}

void DepotHelpUILogic::RefreshSceondBtnState(std::int32_t secondID) {
  mSecond = secondID;
  mButtomSecondBtn.Each([secondID](HelpBtnItem& item, int) { item.RefreshItemState(secondID); });
  const int page = HelpDataManager::GetHelpUITemplate(secondID);
  // Templates count from 1, so page 3 is mPages[2]; a number outside 1 to 6 hides all pages and is
  // kept from indexing by the test below.
  for (int i = 0; i < int(mPages.size()); ++i)
    if (i + 1 == page)
      mPages[i]->ShowUI({});
    else
      mPages[i]->HideUI();
  if (page >= 1 && page <= int(mPages.size()))
    mPages[page - 1]->RefreshIntroduceInfo(HelpDataManager::GetHelpContent(secondID));
}
