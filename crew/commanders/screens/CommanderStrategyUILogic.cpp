/*
 * Runs the screen where passive skills are learned for points, page by page, and the list that
 * switches pages or offers to buy one. Taps send requests and change no strategy data themselves;
 * OnStrategyChanged leads to ReloadDatas, which redraws the tree, the points and the reset price
 * and ends in OnClickSkill to refresh the details. page_ and picked_ link these steps: ReloadDatas
 * sets page_ before anything reads it, so learning a skill or holding one refers to the page last
 * drawn.
 */
#include "crew/commanders/screens/CommanderStrategyUILogic.h"

#include "base/Format.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "crew/science/screens/SkillPanels.h"
#include "engine/ui/controls/button.h"
#include "net/session/NetSubsystem.h"
#include "net/wait/AnswerWait.h"
#include "rules/crew/StrategyTree.h"
#include "state/crew/commanders/StrategyDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "ui/UISoundPlayer.h"
#include "ui/controls/WidgetDropDown.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/RollingNumber.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

using namespace PROTO_COMMANDER;

// ---- CommanderStrategyPageSelectUILogic: choosing a page

void CommanderStrategyPageSelectUILogic::LoadResource() {
  need("CurSelectLabel").click(this, &CommanderStrategyPageSelectUILogic::OnClickSort);
  uiDropDown_ = AddSubUI<WidgetDropDown>("ScieneDropDown");
  uiDropDown_->RegeditDropDownSelectHandler({this, &CommanderStrategyPageSelectUILogic::OnDropDownSelect});
}

void CommanderStrategyPageSelectUILogic::HideUI() {
  uiDropDown_->HideUI();
  Screen::HideUI();
}

// Pages count from 1, so the loop includes the last one. With five pages and
// UnlockStrategyPage_Index at 2, pages 1 and 2 are unlocked and 3 to 5 are listed as locked; they
// stay in the list because picking one leads to the offer to buy.
void CommanderStrategyPageSelectUILogic::ReloadDatas() {
  const StrategyDatas& strategy = StrategyDatas::Ins();
  UpdateLabel("PageName", Format(L("ID_Strategy_page1"), strategy.CurSelectStrategyPage_Index));
  std::vector<DropDownData> pages;
  for (int page = 1; page <= StrategyTree::PageTerms().pages; ++page)
    pages.push_back({.DDText = Format(L("ID_Strategy_page1"), page),
                     .Index = page,
                     .IsUnlock = page <= strategy.UnlockStrategyPage_Index});
  uiDropDown_->SetData(pages);
  uiDropDown_->ShowSelectItem(strategy.CurSelectStrategyPage_Index);
}

void CommanderStrategyPageSelectUILogic::OnClickSort() {
  if (uiDropDown_->IsVisible()) return uiDropDown_->HideUI();
  ReloadDatas();  // a tap on a locked page has moved the mark
  uiDropDown_->ShowUI({});
}

// An unlocked page is only requested here. The label and the mark keep the old page until
// StrategyDatas holds the new one and ReloadDatas runs.
void CommanderStrategyPageSelectUILogic::OnDropDownSelect(const std::string&, int page) {
  const int last = StrategyDatas::Ins().UnlockStrategyPage_Index;
  if (page <= last) return void(NetSubsystem::Send(TCM_COMMANDER_CHOOSE_PAGE{.page_idx = std::uint32_t(page)}));
  // Whichever locked page is tapped, the offer is for the first locked one: with two unlocked, a
  // tap on page 5 asks about page 3. The number is captured by value, so the request names the
  // page that the question was about.
  const auto next = std::uint32_t(last + 1);  // pages are bought one after the other
  AskToBuyPage(PROTO_ITEMPACK::CurrencyType_Gold, StrategyTree::PageTerms().page,
               [next] { NetSubsystem::Send(TCM_COMMANDER_UNLOCK_PAGE{.page_idx = next}); });
}

// ---- CommanderStrategyUILogic: the skill tree

void CommanderStrategyUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", playerCurrencyUI_, this);
  need("SkillGridLayer", tree_);
  tree_.Hint = "ID_Strategy_UnlockDes";  // each skill has one level
  tree_.OnPick = {this, &CommanderStrategyUILogic::OnClickSkill};
  tree_.OnHold = {this, &CommanderStrategyUILogic::OnPressSkill};
  need("UnlockSkill", text_);
  need("UnlockButton").click(this, &CommanderStrategyUILogic::OnClickUnlockButton);
  learning_.Holds(Find<engine::Node>("UnlockButton"));
  need("ResetButton").click(this, &CommanderStrategyUILogic::OnResetPage);
  need("HelpButton").click({*this, [](const Ref<engine::Node>&) {
                              UIHelper::ShowRuleDes({L("ID_CommanderStrategy"), L("ID_CommanderStrategyHelp")});
                            }});
  skillPopBox_ = AddSubUI<SkillPopBox>("PopBox");
  pages_ = AddSubUI<CommanderStrategyPageSelectUILogic>("StrategyPageObj");
}

void CommanderStrategyUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::StrategicPoint);
  // A covered screen keeps its page and pick for the return. Otherwise both are cleared: 0 is no
  // page in a list that counts from 1, so the next ReloadDatas treats the page as changed, and
  // without a pick it falls back to the first skill.
  if (!IsCovered()) {
    page_ = 0;
    picked_ = nullptr;
  }
  Screen::ShowUI(param);
  playerCurrencyUI_->ShowUsual();
  pages_->ShowUI({});
  Listen(StrategyEvents::Ins().OnStrategyChanged, &CommanderStrategyUILogic::ReloadDatas);
}

void CommanderStrategyUILogic::HideUI() {
  skillPopBox_->HideUI();
  pages_->HideUI();
  Screen::HideUI();
}

void CommanderStrategyUILogic::ReloadDatas() {
  const StrategyDatas& strategy = StrategyDatas::Ins();
  const auto tiers = StrategyTree::Tiers();
  // std::exchange stores the new page and returns the old one, so this tells whether the page
  // stayed the same. Going from 1 to 2 compares 1 with 2 and gives false, and page_ is already 2
  // for the lines below.
  const bool same = std::exchange(page_, strategy.CurSelectStrategyPage_Index) == strategy.CurSelectStrategyPage_Index;
  tree_.Show(tiers, strategy.LevelsOn(page_), same);
  RollingNumber::Roll(Find<engine::Label>("SkillPointLabel"), std::uint64_t(strategy.GetSkillPointByPageindex(page_)),
                      L("ID_CommanderStrategyTotal"));
  const std::int64_t reset = StrategyTree::PageTerms().reset;
  UpdateLabel("ResetLabel", Format("{0}", reset));
  UpdateColor(Find<engine::Label>("ResetLabel"), InkOfPrice({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), reset}}));
  if (pages_->IsVisible()) pages_->ReloadDatas();
  // Keeps the pick, or takes the first skill of the first tier. If there is no such skill, the
  // null pick is passed on and hides the details. The call comes last because it reads page_ and
  // must show the levels and points that have just changed.
  OnClickSkill(picked_ || tiers.empty() || tiers[0].skills.empty() ? picked_ : tiers[0].skills[0]);
}

void CommanderStrategyUILogic::OnClickSkill(const StdScience* skill) {
  picked_ = skill;
  UpdateActive("UnlockSkill", skill != nullptr);
  if (!skill) return;
  tree_.SetPicked(skill);
  text_->Show(*skill, 1);  // the effect once the skill is learned
  const StrategyDatas& strategy = StrategyDatas::Ins();
  const LevelOf levels = strategy.LevelsOn(page_);
  const auto tiers = StrategyTree::Tiers();
  const auto* row = StrategyTree::RowOf(skill->id);
  // A skill without a row is sought as tier 0. The check against end() has to come before the next
  // step, which uses the tier's position as an index into the states.
  const auto tier = std::ranges::find(tiers, row ? int(row->skill_tier) : 0, &SkillTier::number);
  if (tier == tiers.end()) return;
  const TierState state = StatesOf(tiers, levels)[std::size_t(tier - tiers.begin())];
  const bool learned = levels(*skill) > 0;
  const int price = StrategyTree::PointsFor(*skill, *tier, levels), points = strategy.GetSkillPointByPageindex(page_);
  // The first reason that applies is shown, so a learned skill never complains about points. If a
  // tier opens at 10 and state.above is 7, the text asks for 3 more; with a price of 2 and 1 point
  // left, it names that 1 point. An empty text means the skill can be learned now.
  std::string why;
  if (learned)
    why = L("ID_CommanderStrategyLearned");
  else if (!state.open)
    why = Format(L("ID_Strategy_UnlockDes"), tier->opensAt - state.above);
  else if (state.points >= tier->cap)
    why = L("ID_ScienceFull");
  else if (points < price)
    why = Format(L("ID_CommanderStrategyNotEnough"), points);
  UpdateActive("WhyLabel", !why.empty());
  UpdateLabel("WhyLabel", why);
  // A learned skill takes the button away, while the other reasons leave it in view but disabled.
  UpdateActive("UnlockButton", !learned);
  UpdateEnabled(Find<engine::Button>("UnlockButton"), why.empty());
  UpdateLabel("UnlockValue", Format(L("ID_CommanderStrategyPrice"), price));
}

// A null skill closes the pop-up. The level is read for page_, since the same skill can have
// different levels on different pages.
void CommanderStrategyUILogic::OnPressSkill(const StdScience* skill, Ref<engine::Node> object) {
  if (skill)
    skillPopBox_->Open(*skill, StrategyDatas::Ins().GetSkillLevel(skill->id, page_), object);
  else
    skillPopBox_->HideUI();
}

// Without a pick that has a row, or while an answer is awaited, a tap does nothing, not even the
// sound. The points aren't checked again here; OnClickSkill has disabled the button if they are
// too few.
void CommanderStrategyUILogic::OnClickUnlockButton() {
  const StdCommanderSkill* row = picked_ ? StrategyTree::RowOf(picked_->id) : nullptr;
  if (!row || AnswerWait::Any()) return;
  SoundReplace::PlayUISound("点击升级");
  TCM_COMMANDER_SCIENCE_UNLOCK request;
  request.science.Make() = {.id = std::uint32_t(row->ID), .page_idx = std::uint32_t(page_)};
  learning_.Send(std::move(request));
}

void CommanderStrategyUILogic::OnResetPage() {
  if (AnswerWait::Any()) return;
  if (!StrategyDatas::Ins().IsHaveUnlockSkillInPage()) return UIHelper::ShowToast({L("ID_CommanderStrategyNothing")});
  // Read once, so that the question and the price to pay show the same number.
  const auto price = StrategyTree::PageTerms().reset;
  AskToPay(mRoot, {.question = Format(L("ID_CommanderStrategydialog"), price),
                   .ok = L("ID_OK"),
                   .price = {{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), price}},
                   .done = Unseen::Done(L("ID_Skill_Reset")),
                   .send = [] {  // the page that is seen by now: the answer to a choice may have come meanwhile
                     const auto page = std::uint32_t(StrategyDatas::Ins().CurSelectStrategyPage_Index);
                     NetSubsystem::Send(TCM_COMMANDER_RESET_PAGE{.page_idx = page});
                   }});
}
