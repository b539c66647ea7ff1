/*
 * Runs the commander screen: a list of cards, the details of the chosen commander, and buttons
 * that send orders or open one of two upgrade panels on top. The methods share mChosen, an id;
 * they look the commander up again by it, so they work on current data. Sending an order changes
 * nothing on the screen by itself: the events that ShowUI listens to redraw the cards, the details
 * and an open upgrade panel. LoadResource has to bind the widgets and create the panels before the
 * other methods use them.
 */
#include "crew/commanders/screens/CommanderMainUILogic.h"

#include "base/Format.h"
#include "crew/commanders/screens/CommanderGrowthPanels.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemKind.h"
#include "state/crew/commanders/StrategyDatas.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/ids.h"
#include "tables/rows_commander.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/items/GoodsSourceParam.h"

#include <algorithm>
#include <utility>

// The type is only named as a template argument here, so a declaration is enough.
class CommanderStrategyUILogic;

using namespace PROTO_COMMANDER;

// What becomes this commander, or else the letters that recruit them.
static std::shared_ptr<ItemData> ItemOf(const CommanderData& commander) {
  // An item that turns directly into the commander wins over the recipe, and the first match is
  // taken. The result is null if there is neither, which callers have to check.
  for (const StdItem& item : GetMetaDataMap<StdItem>())
    if (TurnsInto(&item, PROTO_ITEMPACK::ItemType_Commander) &&
        item.item_to_param2 == commander.protoCommander->commanderid)
      return ItemData::CreatItemData(std::uint32_t(item.id), 1);
  const StdSynthesis* recipe = commander.SynthesisInfo();
  return recipe ? ItemData::CreatItemData(std::uint32_t(recipe->TargetItem), std::uint32_t(recipe->TargetNum))
                : nullptr;
}

void CommanderStrategyLabel::Show(const Line& line) {
  const engine::Color ink = UICommonUtil::Ink(line.reached ? "text" : "dim");
  UpdateLabel("StrategyRankLabel", line.from, ink);
  UpdateLabel("StrategyPointLabel", Format("+{0}", line.points), ink);
}

void CommanderMainUILogic::LoadResource() {
  ClosesWith("MainCloseButton", &CommanderMainUILogic::OnClickCloseButton);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ShowUsual();
  need("CardList", mCards);
  mCards.OnNew([this](CommanderCard& card) { card.OnSelect = {this, &CommanderMainUILogic::OnSelect}; });
  need("SkillTable", mSkills);
  need("StrategyGrid", mStrategyList);
  need("StrategyButton").click(this, &CommanderMainUILogic::OnStrategy);
  need("OpenStrategyButton").click(this, &CommanderMainUILogic::OnOpenStrategy);
  need("Who", mPortrait, false);
  need("Promoted", mRisen, false);
  need("RecruitCost", mRecruit);
  mRecruit->OnPay = {this, &CommanderMainUILogic::OnClickRecruitButton};
  // Both buttons end in SendSynthesisMsg, so they share one wait: a request sent from either
  // counts for both.
  mRecruiting.Holds(mRecruit->PayButton());
  mRecruiting.Holds(Find<engine::Node>("AgainButton"));
  need("SourceButton").click(this, &CommanderMainUILogic::OnClickSourceButton);
  need("UpLevelButton").click(this, &CommanderMainUILogic::OnLevelUp);
  need("UpRankButton").click(this, &CommanderMainUILogic::OnRankUp);
  need("ChiefButton").click(this, &CommanderMainUILogic::OnChief);
  need("AideButton").click(this, &CommanderMainUILogic::OnAide);
  need("AgainButton").click(this, &CommanderMainUILogic::OnRecruitAgain);
  need("GetMemberObj").click(this, &CommanderMainUILogic::OnEffectClick);
  mLevelHandle = AddSubUI<CommanderLevelHandle>("CommanderLevelHandle");
  mRankHandle = AddSubUI<CommanderRankHandle>("CommanderRankHandle");
  // Closing a panel takes the same path as closing the screen, so OnClickCloseButton alone decides
  // which layer goes.
  for (const Ref<UIBase>& panel : {Ref<UIBase>(mLevelHandle), Ref<UIBase>(mRankHandle)})
    panel->OnCloseUI = {*this, [this](const Ref<engine::Node>&) { OnClickCloseButton(); }};
}

void CommanderMainUILogic::ShowUI(const Param& commander) {
  FunctionUnlockManager::OpenFunction(FunctionType::Commander);
  SoundReplace::PlayUISound("打开军官");
  // On a return from a screen that covered this one, the chosen commander, the list positions and
  // the skill or strategy view are kept. A fresh opening clears them.
  const bool returns = IsCovered();  // from where the player gets what an upgrade costs, for example
  if (!returns) mChosen = mListed = 0;
  // An id passed in overrides the kept choice; without either, the first commander of the list is
  // chosen.
  if (commander.Int()) mChosen = std::uint32_t(*commander.Int());
  const auto all = CommanderDataManager::Ins().ListstdCommander();
  if (!mChosen && !all.empty()) mChosen = all.front().CommanderStdID();
  Screen::ShowUI(commander);
  UpdateActive("GetMemberObj", false);
  if (!returns) CtrolShowStrategy(false);
  // Changes to commanders or strategy redraw everything, while a change of items refreshes only
  // the cards and the orders.
  Listen(CommanderEvents::Ins().OnCommandersChanged, &CommanderMainUILogic::ReloadDatas);
  Listen(StrategyEvents::Ins().OnStrategyChanged, &CommanderMainUILogic::ReloadDatas);
  Listen(CommanderEvents::Ins().OnRankUp, &CommanderMainUILogic::OnRankUpResult);
  Listen(ItemPackEvents::Ins().changed, &CommanderMainUILogic::OnItemsChanged);
}

void CommanderMainUILogic::HideUI() {
  // A covered screen keeps its open panel, so the player finds it again on return; a screen that
  // really closes drops it.
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void CommanderMainUILogic::OnClickCloseButton() {
  // One tap undoes one layer, from the top down: first the promotion display, then an open panel,
  // then the screen itself. Testing in another order would close something beneath what the player
  // sees.
  if (Find<engine::Node>("GetMemberObj")->ActiveSelf()) return OnEffectClick();  // the Back key
  if (GetSubTopUI()) return PopUIBase();
  UISubsystem::CloseUI(this);
}

void CommanderMainUILogic::ReloadDatas() {
  ShowCards();
  // Selecting the same id again refreshes the details without closing an open panel, which then
  // gets the fresh record below.
  OnSelect(mChosen);
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  if (const auto shown = RefCast<CommanderGrowthPanel>(GetSubTopUI()); shown && chosen) shown->ShowCommander(*chosen);
}

void CommanderMainUILogic::ShowCards() {
  mCards.Show(
      CommanderDataManager::Ins().ListstdCommander(),
      [this](CommanderCard& card, const CommanderData& one) {
        // Scripts and the guide look it up by this name.
        card.GetItemObj()->name = Format("Commander{0}", one.CommanderStdID());
        card.Show(one, one.CommanderStdID() == mChosen);
      },
      kKeepPlace);
}

void CommanderMainUILogic::OnSelect(std::uint32_t commander) {
  const auto chosen = CommanderDataManager::Ins().GetCommander(commander);
  // An unknown id leaves the present selection and everything on display as they were.
  if (!chosen) return;
  // An open upgrade panel belongs to the previous commander, so it has to go before the choice
  // changes. The same id must not close it, because ReloadDatas comes through here as well.
  if (mChosen != commander) PopAllUI();
  mChosen = commander;
  mCards.Each([this](CommanderCard& card, int) { card.SetSelected(mChosen); });
  mPortrait->Show(*chosen);
  UpdateActive(GetUIGameObject(mPortrait->GetItemObj(), "Level"), chosen->isHave);  // letters are beside the button
  UpdateLabel("StoryLabel", chosen->CommanderDes());
  UpdateActive("LevelBar", chosen->isHave);
  UpdateFillAmount(Find<engine::Sprite>("LevelBar"), chosen->LevelShare());
  // std::exchange stores the new id and returns the old one. If 7 was listed and 7 is chosen, the
  // lists keep their place; if 9 is chosen, they start afresh and 9 is remembered. ShowUI sets
  // mListed to 0 on a fresh opening, which has the same effect.
  const WrapReload place = std::exchange(mListed, mChosen) == mChosen ? kKeepPlace : WrapReload();
  mSkills.Show(
      chosen->GetSkillList(),
      [one = *chosen](CommanderSkill& cell, const CommanderRules::UnlockSkillstruct& skill) { cell.Show(one, skill); },
      place);
  ShowStrategy(*chosen, place);
  ShowOrders(*chosen);
}

// ---- strategy points

std::vector<CommanderStrategyLabel::Line> CommanderMainUILogic::StatisticsStrategyPoint(
    const CommanderData& commander) const {
  // Levels count from 1 and ranks from 0, and those without a row in the tables give no line. For
  // a commander whom the player does not have, no line counts as reached, so the list shows only
  // what they could contribute.
  std::vector<CommanderStrategyLabel::Line> lines;
  const StdCommander& row = *commander.protoCommander;
  for (int level = 1; level <= std::min(row.max_level, kMostLevels); ++level)
    if (const auto* points = GetMetaData<StdCommanderLvstrategy>(CommanderStrategyKey(row.commanderid, level)))
      lines.push_back(
          {Format(L("ID_CurrentLevel"), level), points->strategy, commander.isHave && commander.CurLevel() >= level});
  for (int rank = 0; rank <= std::min(row.max_stage, kMostRanks); ++rank)
    if (const auto* points = GetMetaData<StdCommanderPromotestrategy>(CommanderStrategyKey(row.commanderid, rank)))
      lines.push_back({Format(L("ID_CommanderPointsOfRank"), commander.GetMilitaryRankNameByrank(rank)),
                       points->strategy, commander.isHave && commander.CurRank() >= rank});
  return lines;
}

void CommanderMainUILogic::ShowStrategy(const CommanderData& commander, const WrapReload& place) {
  const bool open = FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::StrategicPoint));
  UpdateActive("OpenStrategyButton", open);
  UpdateActive("StrategyRed", open && StrategyDatas::Ins().CanLearn());
  UpdateActive("StrategyButton", open);
  const auto lines = StatisticsStrategyPoint(commander);
  // Adds up reached lines only: at level 12, with 5 points for level 10 and 8 for level 20, the
  // total is 5.
  std::int64_t total = 0;
  for (const auto& line : lines) total += line.reached ? line.points : 0;
  UpdateLabel("StrategyButton", Format("{0}  +{1}", L("ID_CommanderStrategyPoint"), total));
  mStrategyList.Show(lines, &CommanderStrategyLabel::Show, place);
}

void CommanderMainUILogic::CtrolShowStrategy(bool shown) {
  mShowsStrategy = shown;
  UpdateActive("SkillView", !shown);
  UpdateActive("StrategyView", shown);
  UpdateLabel("SkillTitle", L(shown ? "ID_CommanderPointsTitle" : "ID_CommanderSkillList"));
}
void CommanderMainUILogic::OnStrategy() { CtrolShowStrategy(!mShowsStrategy); }
void CommanderMainUILogic::OnOpenStrategy() { UISubsystem::PushUIPlugin<CommanderStrategyUILogic>(); }

void CommanderMainUILogic::ShowOrders(const CommanderData& commander) {
  for (const char* order : {"UpLevelButton", "UpRankButton"}) UpdateActive(order, commander.isHave);
  // At the top level the button only gets a quieter look and stays active; the panel then shows
  // its text for a finished upgrade.
  const bool learns = !commander.IsMaxLevel();
  UpdateNormalSprite(Find<engine::Button>("UpLevelButton"), learns ? "button.main" : "button.quiet");
  UpdateColor(Find<engine::Label>("UpLevelLabel"), UICommonUtil::Ink(learns ? "onmain" : "text"));
  UpdateActive("RedSprite", commander.bCommanderISStageup());
  UpdateActive("ChiefButton", commander.isHave && !commander.useFlag);
  UpdateActive("IsChiefLabel", commander.useFlag);
  UpdateActive("AideButton", commander.isHave && !commander.useFlag);  // a commander has at most one post
  // The label follows the toggle in OnAide: for a commander who is already an aide, the button
  // ends that post.
  UpdateLabel("AideButton", L(commander.IsAideFlag ? "ID_OrderAideEnds" : "ID_OrderAide"));
  UpdateActive("AideTip", commander.isHave && !commander.useFlag);
  const StdSynthesis* recipe = commander.SynthesisInfo();
  // Commanders without a recipe have no letters, and the note and the cost are hidden for them.
  const std::optional<Items> letters =
      recipe ? std::optional(Items{{recipe->TargetItem, recipe->TargetNum}}) : std::nullopt;
  UpdateActive("Recruiting", !commander.isHave);
  for (const char* part : {"RecruitNote", "RecruitCost"}) UpdateActive(part, letters.has_value());  // or only a prize
  if (!commander.isHave) mRecruit->Show(letters, L("ID_CommanderRecruit"));
  UpdateActive("SourceButton", commander.protoCommander->commandersourceid > 0);
  UpdateActive("AgainButton", commander.isHave && ItemManager::CanPay(letters));
  // The text needs the numbers of the recipe, so without one the label is left alone.
  if (recipe)
    UpdateLabel("AgainButton",
                Format(L("ID_CommanderAgain"), recipe->TargetNum, commander.protoCommander->commander_repeatitem_num));
}

// ---- buttons

void CommanderMainUILogic::ShowGrowth(const Ref<CommanderGrowthPanel>& panel) {
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  if (!chosen) return;
  SoundReplace::PlayUISound("打开军官信息");
  // Any other panel is closed first, so the two upgrade panels do not stack. The commander is
  // handed over before the panel is pushed, so it has data to draw when it opens.
  PopAllUI();
  panel->ShowCommander(*chosen);
  PushUIBase(panel);
}
void CommanderMainUILogic::OnLevelUp() { ShowGrowth(mLevelHandle); }
void CommanderMainUILogic::OnRankUp() { ShowGrowth(mRankHandle); }

// Nothing is marked as chief here; the buttons and the label change once the commander data does.
void CommanderMainUILogic::OnChief() { NetSubsystem::Send(TCM_COMMANDER_SET{.commanderID = mChosen}); }

void CommanderMainUILogic::OnAide() {
  TCM_COMMANDER_SET request;
  const auto& seconds = CommanderDataManager::Ins().SetCurCommanderIDSecend;
  // Works as a toggle: status 0 takes the post away, 1 gives it.
  request.setList.push_back({.stdID = mChosen, .status = std::ranges::count(seconds, mChosen) ? 0u : 1u});
  // All other aides are dismissed in the same request, which leaves at most one. If 5 is the aide
  // and 8 is chosen, it sends 8 with 1 and 5 with 0; if 8 is the aide already, it sends only 8
  // with 0.
  for (const std::uint32_t other : seconds)
    if (other != mChosen) request.setList.push_back({.stdID = other, .status = 0});
  NetSubsystem::Send(std::move(request));
}

void CommanderMainUILogic::OnClickRecruitButton() { SendSynthesisMsg(); }

void CommanderMainUILogic::OnClickSourceButton() {
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  const auto item = chosen ? ItemOf(*chosen) : nullptr;
  // If neither an item nor a recipe leads to this commander, the tap does nothing.
  if (item) UISubsystem::ShowGoodsSource({.Items = {item}, .Sources = chosen->protoCommander->commandersourceid});
}

// Recruiting a commander whom the player already has gives medals instead.
void CommanderMainUILogic::OnRecruitAgain() {
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  const StdSynthesis* recipe = chosen ? chosen->SynthesisInfo() : nullptr;
  if (!recipe) return;
  // The request goes out only after the player confirms, since letters are spent on someone they
  // already have.
  UIHelper::ShowDialog(
      {.Desc = Format(L("ID_CommanderAgainTip"), recipe->TargetNum, chosen->protoCommander->commander_repeatitem_num),
       .OKStr = L("ID_OK"),
       .OKCallback = {this, &CommanderMainUILogic::SendSynthesisMsg},
       .CancelStr = L("ID_Cancel")});
}

// Serves the first recruiting and the repeated one alike. It looks up mChosen at the moment of
// sending, so after the dialog it does not rely on the earlier lookup.
void CommanderMainUILogic::SendSynthesisMsg() {
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  const StdSynthesis* recipe = chosen ? chosen->SynthesisInfo() : nullptr;
  if (!recipe) return;
  // The effect plays only if Send returns true, so a tap that sends no request shows no sign of
  // success.
  if (mRecruiting.Send(PROTO_EXCHANGE::TCM_SYNTHESIS{.synthesis_id = std::uint32_t(recipe->ID), .synthesis_num = 1}))
    UIHelper::PlayParitcle(Find<engine::Node>("RecruitEffect"), true);
}

// ---- messages of the server

// Letters and medals decide who can be recruited or promoted.
void CommanderMainUILogic::OnItemsChanged() {
  // The skill list and the strategy points are left alone, and so are their scroll positions.
  ShowCards();
  if (const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen)) ShowOrders(*chosen);
}

void CommanderMainUILogic::OnRankUpResult(CommanderData before, bool success) {
  if (!success) {
    // The effect is shown only while the rank panel is still open for the same commander; the
    // toast appears in either case, as the player may have moved on.
    if (mRankHandle->IsVisible() && before.CommanderStdID() == mChosen)
      UIHelper::PlayParitcle(Find<engine::Node>("FailEffect"), true);
    return UIHelper::ShowToast({.mDesc = L("ID_CommanderUpgradeFail")});
  }
  // The event carries the state before the promotion, and the new one is read from the manager,
  // which therefore has to be up to date when the event is raised.
  const auto now = CommanderDataManager::Ins().GetCommander(before.CommanderStdID());
  if (!now) return;
  mRisen->Show(*now);
  UpdateLabel("RankFromTo", Format("{0} → {1}", before.MilitaryRankName(), now->MilitaryRankName()));
  const std::string unlocked = now->RankBrings(now->CurRank());
  UpdateActive("Unlocked", !unlocked.empty());
  UpdateLabel("UnlockedSkill", unlocked);
  const auto skills = now->GetSkillList();
  // Looks for a skill that unlocks at exactly the new rank. Not every rank has one, so the end of
  // the list is tested before the entry is read, and the icon is hidden if no row is found.
  const auto skill = std::ranges::find(skills, now->CurRank(), &CommanderRules::UnlockSkillstruct::UnlockRank);
  const auto* science = skill == skills.end() ? nullptr : GetMetaData<StdScience>(skill->SkillID);
  UpdateActive("UnlockedIcon", science != nullptr);
  if (science) UpdateTexture("UnlockedIcon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  SoundReplace::PlayUISound("打开军官信息");
  UpdateActive("GetMemberObj", true);
  UICommonUtil::PlayAnimation(Find<engine::Node>("GetMemberObj"));
}

// Their portrait then lights up in the colour of the new rank; two ranks have the same.
void CommanderMainUILogic::OnEffectClick() {
  UpdateActive("GetMemberObj", false);
  if (mRisen->ItemDatas() != mChosen) return;  // the player has chosen another one before the answer
  const auto chosen = CommanderDataManager::Ins().GetCommander(mChosen);
  // Ranks 1 and 2 give 1 and play nothing, 3 and 4 give 2, 5 and 6 give 3. From rank 9 on the
  // number stays at 5, the highest effect used.
  if (const int colour = chosen ? (chosen->CurRank() + 1) / 2 : 0; colour > 1)
    UIHelper::PlayParitcle(Find<engine::Node>(Format("RankUp{0}", std::min(colour, 5))), true);
}
