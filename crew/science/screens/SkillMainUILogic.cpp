/*
 * Runs the screen where skills are learned, upgraded and reset, with a tab for each vehicle type.
 * OnType stores the type, shows the tree and calls ReloadDatas, which looks up the page in use,
 * fills the tree, settles which skill the side panel shows and updates the red marks. Events about
 * skills, pages and items lead to ReloadDatas as well. The tree, the held description and the
 * reset all work on mPage, so it has to be current before they are used. The research takes the
 * tree's place until its OnClose brings the tree back.
 */
#include "crew/science/screens/SkillMainUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "crew/science/screens/SkillPanels.h"
#include "crew/science/screens/SkillResearchPanels.h"
#include "engine/ui/controls/button.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "resources/looks/Currency.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_science.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

namespace {

// The first entry is also the tab that a fresh opening selects.
constexpr std::pair<const char*, int> kTreeTabs[] = {
    {"RaziButton", 1}, {"VavovaButton", 3}, {"HelicopterButton", 2}, {"RocketGunButton", 8}};

}  // namespace

void SkillMainUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("SkillGridLayer", mTree);
  mTree.OnPick = {this, &SkillMainUILogic::OnPickSkill};
  mTree.OnHold = {this, &SkillMainUILogic::OnHoldSkill};
  // Reads mPage when it is called, not now, so the free points follow the page that ReloadDatas
  // stored last.
  mTree.FreePoints = [this](const SkillTier& tier) { return SkillDatas::Ins().GetSkillPointNum(tier.number, mPage); };
  mSkill = AddSubUI<SkillUnlockUpLevelUI>("UnlockSkill");
  mPopBox = AddSubUI<SkillPopBox>("PopBox");
  mResearch = AddSubUI<SKillResearchUILogic>("ResearchPanel");
  mPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
  mPages->CanBuy = true;
  need("ResetButton").click(this, &SkillMainUILogic::OnReset);
  need("ResearchButton").click(this, &SkillMainUILogic::OnResearch);
  for (const auto& [button, type] : kTreeTabs)
    need(button).click({*this, [this, type](const Ref<engine::Node>&) {
                          // The sound belongs to the tap and not to OnType, which ShowUI also
                          // calls after playing its own sound.
                          SoundReplace::PlayUISound("切换载具类型");
                          OnType(type);
                        }});
}

void SkillMainUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::Skill);
  SoundReplace::PlayUISound("打开科技");
  // OnType would pop the open research panel, so ShowUI leaves it out in this case.
  const bool researches = IsCovered() && GetSubTopUI();  // the player returns to it
  if (!IsCovered()) {
    // A fresh opening starts on the first tab without a picked skill, so ReloadDatas falls back to
    // the first skill of the tree. A return from a covering screen keeps both.
    mCurSelectedVehicle = kTreeTabs[0].second;
    mSkill->Forget();
  }
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
  if (!researches) OnType(mCurSelectedVehicle);
  Listen(ScienceEvents::Ins().OnReceiveSkillDataCallback, &SkillMainUILogic::ReloadDatas);
  Listen(ScienceEvents::Ins().OnReceiveSkillPageUpdate, &SkillMainUILogic::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &SkillMainUILogic::ReloadDatas);
}

void SkillMainUILogic::HideUI() {
  // Under a covering screen the panels stay pushed, which is how ShowUI recognises an open
  // research on the way back.
  if (!IsCovered()) {
    SoundReplace::PlayUISound("关闭（退出）科技");
    PopAllUI();
  }
  mPopBox->HideUI();
  mPages->HideUI();
  Screen::HideUI();
}

void SkillMainUILogic::OnType(int type) {
  mCurSelectedVehicle = type;
  // ReloadDatas compares the page in use with mPage. Clearing it first makes any page other than 0
  // count as a new one, so the tree isn't told that it still shows the same page.
  mPage = 0;
  PopAllUI();
  for (const auto& [button, its] : kTreeTabs) UpdateEnabled(Find<engine::Button>(button), its != type);
  ShowTree(true);
  ReloadDatas();
  SlideIn(Find<engine::Node>("TreeView"));
}

void SkillMainUILogic::ReloadDatas() {
  const auto tiers = ScienceTiers(mCurSelectedVehicle);
  const std::uint32_t page = SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(mCurSelectedVehicle);
  // Stores the page and compares it with the former one in one step: with mPage at 2 and page 3,
  // same is false and mPage becomes 3. This comes before the tree is filled, because FreePoints
  // reads mPage.
  const bool same = std::exchange(mPage, page) == page;
  mTree.Show(tiers, SkillDatas::Ins().LevelsOn(page), same);
  const StdScience* picked = mSkill->Skill();
  // A picked skill stays as long as it belongs to the shown type. After a change of tab the first
  // skill of the first tier replaces it, or null if there is none, which hides the side panel.
  if (!picked || picked->apply_warshiptype != mCurSelectedVehicle)
    picked = tiers.empty() || tiers[0].skills.empty() ? nullptr : tiers[0].skills[0];
  OnPickSkill(picked);
  for (const auto& [button, type] : kTreeTabs)
    UpdateActive(GetUIGameObject(Find<engine::Node>(button), "RedSprite"), SkillDatas::Ins().RedPoint(type));
  UpdateActive("ResearchButton", SkillDatas::Ins().IsCanShowResearch(mCurSelectedVehicle));
  if (mResearch->IsVisible()) mResearch->ReloadDatas();
  ShowReset();
}

void SkillMainUILogic::OnPickSkill(const StdScience* skill) {
  UpdateActive("UnlockSkill", skill != nullptr);
  if (!skill) return;
  // Open clears the panel's shown level and its held time. Calling it on each refresh would end an
  // upgrade that repeats while the button is held, and would suppress the effect for a new level.
  if (skill == mSkill->Skill() && mSkill->IsVisible())
    mSkill->ReloadDatas();
  else
    mSkill->Open(*skill);
  mTree.SetPicked(skill);
}

void SkillMainUILogic::OnHoldSkill(const StdScience* skill, Ref<engine::Node> object) {
  // A null skill means that the description has to go.
  if (skill)
    mPopBox->Open(*skill, SkillDatas::Ins().GetSkillLevel(skill->id, mPage), object);
  else
    mPopBox->HideUI();
}

void SkillMainUILogic::ShowTree(bool shown) {
  UpdateActive("SkillSub", shown);
  // The page selector is a separate panel, so it has to be shown and hidden together with the
  // tree. Showing it again also hands it the current type after a change of tab.
  if (shown)
    mPages->ShowUI(mCurSelectedVehicle);
  else
    mPages->HideUI();
}

void SkillMainUILogic::OnResearch() {
  ShowTree(false);
  // The research panel doesn't pop itself: its close button just calls OnClose, so the callback is
  // set before the panel is pushed.
  mResearch->OnClose = {*this, [this] {
                          PopUIBase();
                          ShowTree(true);
                        }};
  PushUIBase(mResearch, mCurSelectedVehicle);
}

// ---- resetting the skills

void SkillMainUILogic::EverySecond() { ShowReset(); }

void SkillMainUILogic::ShowReset() {
  const SkillDatas& datas = SkillDatas::Ins();
  // With a reset time of 500 and a server time of 440, wait is 60 and the cost is shown beside the
  // remaining time. From 500 on, wait is 0 or less, the reset is free and the cost is hidden.
  const std::int64_t wait = datas.GetSkillResetTime() - GlobalDatas::Datas().CurServerTime();
  const bool free = wait <= 0;
  const std::string when = GameUtil::FormatTimerToStringEx(wait);
  UpdateLabel("FreeTimeLabel", free ? L("ID_Skill_ResetFree") : Format(L("ID_Skill_NextFreeTime"), when));
  UpdateActive("CurrencySprite", !free);
  UpdateSprite("CurrencySprite", UICommonUtil::GetCurrencySpriteName(int(datas.GetSkillResetCurrencyType()), false));
  UpdateActive("ResetLabel", !free);
  UpdateLabel("ResetLabel", Format("{0}", datas.GetSkillResetCost()));
  UpdateColor(Find<engine::Label>("ResetLabel"),
              InkOfPrice({{MoneyItem(datas.GetSkillResetCurrencyType()), datas.GetSkillResetCost()}}));
}

void SkillMainUILogic::OnReset() {
  if (AnswerWait::Any()) return;
  SoundReplace::PlayUISound("点击重置");
  const auto levels = SkillDatas::Ins().SkillsOn(mPage);
  // A page without skills has nothing to reset, so the player is told so before any question about
  // a price.
  if (levels.empty()) return UIHelper::ShowToast({L("ID_Skill_ResetTip")});
  const SkillDatas& datas = SkillDatas::Ins();
  // Decides just the wording of the question. SendReset compares the times again, because the
  // reset may become free while the dialog is open.
  const bool free = datas.GetSkillResetTime() <= GlobalDatas::Datas().CurServerTime();
  const std::string currency = UICommonUtil::NameOfMoney(int(datas.GetSkillResetCurrencyType()));
  UIHelper::ShowDialog(
      {.Desc = free ? L("ID_Skill_ResetTip1") : Format(L("ID_Skill_ResetTip2"), datas.GetSkillResetCost(), currency),
       .OKStr = L("ID_OK"),
       .OKCallback = {this, &SkillMainUILogic::SendReset},
       .CancelStr = L("ID_Cancel")});
}

void SkillMainUILogic::SendReset() {
  const SkillDatas& datas = SkillDatas::Ins();
  // If the dialog opened 10 seconds before the free reset and OK comes 15 seconds later, no
  // payment is registered. The request itself carries the type and the page, but no price.
  if (datas.GetSkillResetTime() > GlobalDatas::Datas().CurServerTime())  // otherwise it is free
    Unseen::Pays(mRoot, {{MoneyItem(datas.GetSkillResetCurrencyType()), datas.GetSkillResetCost()}},
                 Unseen::Done(L("ID_Skill_Reset")));
  NetSubsystem::Send(
      PROTO_SCIENCE::TCM_SCIENCE_RESET{.vehicle_type = std::uint32_t(mCurSelectedVehicle), .page_idx = mPage});
}
