/*
 * Runs the blueprint screen: tabs for the kinds of vehicles, a filter, the list of blueprints and
 * a side panel for whatever is picked. The selection lives in three fields, the vehicle type, the
 * filter and the picked id, and every redraw is made from them. A tab or a filter goes through
 * SortPrints, which rebuilds prints_ and picks an entry with OnPick; that calls ReloadDatas, which
 * ends in ShowPicked. Events from the data stores enter at ReloadDatas instead, so they refresh
 * the numbers but leave the order and the pick alone.
 */
#include "garage/blueprints/BluePrintUILogic.h"

#include "base/Format.h"
#include "engine/ui/controls/button.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/ids.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <numeric>
#include <set>
#include <utility>

namespace {

// Pairs each button with the vehicle type that it selects. The first entry is also the tab with
// which a newly opened screen begins.
constexpr std::pair<const char*, int> kBluePrintTabs[] = {
    {"RaziButton", 1}, {"VavovaButton", 3}, {"HelicopterButton", 2}, {"RocketGunButton", 8}};

// The skill of a class has its picture among those for all vehicles, even if its row names the class.
std::string PictureOf(const StdScience& skill) { return GamePathHelper::GetSkillNoTypeIcon(skill.icon); }

}  // namespace

// Fills one cell of the list. The id is kept because OnClickItem reports it as the pick.
void BluePrintPropertyItem::Show(const StdBluePrint& print, bool chosen) {
  bluePrintID_ = print.ID;
  RootObj->name = Format("BluePrint{0}", print.ID);  // scripts and the guide look for this name
  const int level = BluePrintDataManager::Ins().GetBluePrintLevel(print.ID),
            most = BluePrints::BluePrintMaxLevel(print);
  if (const auto* science = GetMetaData<StdScience>(print.StdScienceid)) {
    UpdateLabel("Title", L(science->name), UICommonUtil::Ink(level ? "text" : "dim"));
    UpdateTexture("PreviewIcon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  }
  // At level 3 of 5 the label reads "3/5" and the bar is filled to 0.6; at 5 of 5 the text for the
  // maximum replaces the numbers. If there are no levels at all, the blueprint counts as complete,
  // and the check below avoids a division by zero.
  UpdateLabel("LevelLabel", level >= most ? L("ID_LegionSkillMax") : Format("{0}/{1}", level, most),
              UICommonUtil::Ink(level >= most ? "accent" : "text"));
  UpdateFillAmount(Part<engine::Sprite>("LevelBar"), most ? float(level) / float(most) : 0);
  UpdateActive("PickedSprite", chosen);
  UpdateActive("UpgradeIcon", BluePrintDataManager::Ins().CanUpgrade(print));
}

void BluePrintClassifyTab::Show(std::int32_t sift, bool chosen) {
  // The click handler set in LoadUI passes on mTData, so the filter has to be stored here.
  mTData = sift;
  // Filter 0 stands for all blueprints; like any id without a row, it gets the general name.
  const auto* row = GetMetaData<StdBluePrintSiftType>(sift);
  const Ref<engine::Button> button = Find<engine::Button>("SiftTab");
  UpdateLabel(button, L(row ? row->siftName : "ID_ALL"));
  // The chosen filter can't be pressed again, which also marks it.
  UpdateEnabled(button, !chosen);
}

// Shows the effect of a single level. Only the first property of the skill is written, and the
// value stays empty if the skill has none at this level.
void BluePrintLevelRow::Show(const StdScience& science, int level, bool reached) {
  const auto lines = SkillUIHelper::GetSkillProperty(science, level);
  Write(Format(L("ID_X_Level"), level), lines.empty() ? std::string() : lines.front().Value);
  for (const char* label : {"PropertyLabel", "PropertyValue"})
    UpdateColor(Part<engine::Label>(label), UICommonUtil::Ink(reached ? "accent" : "dim"));
}

// Connects the parts of the layout with the handlers. The callbacks given to OnNew link each cell
// of the filter and blueprint lists to this screen.
void BluePrintUILogic::LoadResource() {
  ClosesWith("MainCloseButton");
  need("RoleCurrencyGrid", playerCurrency_, this);
  need("ClassifyGrid", classifyList_);
  classifyList_.OnNew(
      [this](BluePrintClassifyTab& tab) { tab.OnPick = {this, &BluePrintUILogic::OnClickClassifyTypeButton}; });
  need("PropertyWrap", propertyItemList_);
  propertyItemList_.OnNew([this](BluePrintPropertyItem& item) { item.OnPick = {this, &BluePrintUILogic::OnPick}; });
  need("SkillClickBg").click(this, &BluePrintUILogic::OnSkill);
  need("TotalsButton").click(this, &BluePrintUILogic::OnTotals);
  need("Picked", text_);
  need("LevelList", levels_);
  need("TotalsList", totals_);
  constexpr std::uint32_t kPlanShop = 1013;
  need("UpgradeCost", cost_);
  cost_->SetShop(kPlanShop);
  cost_->OnPay = {this, &BluePrintUILogic::OnUpgrade};
  // The type is copied into the handler, because the loop variable is gone by the time of a click.
  for (const auto& [button, type] : kBluePrintTabs)
    need(button).click({*this, [this, type](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换载具类型");
                          OnClickVehicleButton(type);
                        }});
}

// A screen that was only covered by another one keeps its tab, filter and pick; otherwise it
// starts over with the first tab.
void BluePrintUILogic::ShowUI(const Param& param) {
  using enum PROTO_ITEMPACK::CurrencyType;
  const bool returns = IsCovered();  // from where the player gets what an upgrade costs
  FunctionUnlockManager::OpenFunction(FunctionType::BluePrint);
  Screen::ShowUI(param);
  playerCurrency_->ShowUsual({CurrencyType_BluePrint});
  if (!returns) {
    // The filter has to be reset before the tab is selected, because selecting it already sorts
    // and filters the list.
    selectBluePrintSiftID_ = 0;
    OnClickVehicleButton(kBluePrintTabs[0].second);
  }
  // These events lead to ReloadDatas and not to SortPrints, so the pick survives an upgrade and
  // the list isn't reordered under the player's finger.
  for (VoidFunctionCallback* event :
       {&BluePrintEvents::Ins().OnBluePrintsChanged, &ItemPackEvents::Ins().changed,
        &CurrencyEvents::Ins().OnReceiveCurrencyupdate})  // the player may have bought what was missing
    Listen(*event, &BluePrintUILogic::ReloadDatas);
}

void BluePrintUILogic::OnClickVehicleButton(int type) {
  selectVehicleType_ = type;
  SortPrints();
}

void BluePrintUILogic::OnClickClassifyTypeButton(std::int32_t sift) {
  selectBluePrintSiftID_ = sift;
  SortPrints();
}

// Only sorts when the list changes, so that blueprints keep their places while the player upgrades them.
void BluePrintUILogic::SortPrints() {
  const BluePrintDataManager& store = BluePrintDataManager::Ins();
  prints_ = BluePrints::BluePrintsOf(selectVehicleType_);
  // With filter 0 the condition is false for every blueprint, so nothing is removed.
  std::erase_if(prints_, [this](const StdBluePrint* print) {
    return selectBluePrintSiftID_ && print->SiftType != selectBluePrintSiftID_;
  });
  // Sorts into four groups: 0 for owned ones that can be upgraded, 1 for those that can be
  // unlocked, 2 for those that can't be raised now, 3 for complete ones. A blueprint at level 2 of
  // 5 thus gets 0 if CanUpgrade agrees, else 2. The sort is stable, so the order from BluePrintsOf
  // remains within a group.
  std::ranges::stable_sort(prints_, {}, [&store](const StdBluePrint* print) {
    const int level = store.GetBluePrintLevel(print->ID);
    if (store.CanUpgrade(*print)) return level ? 0 : 1;
    return level < BluePrints::BluePrintMaxLevel(*print) ? 2 : 3;
  });
  // The old pick may not be in the new list, so the first entry replaces it. If the filter leaves
  // nothing, the skill of the class is picked. OnPick also does the redraw.
  OnPick(prints_.empty() ? kSkill : std::int64_t(prints_.front()->ID));
  UpdateScrollViewReposition("PropertyScrollView");
}

// Redraws everything from the stored selection. It shows prints_ as SortPrints left it, so a
// change of vehicle type or filter must go through SortPrints first.
void BluePrintUILogic::ReloadDatas() {
  const BluePrintDataManager& store = BluePrintDataManager::Ins();
  for (const auto& [button, type] : kBluePrintTabs) {
    UpdateEnabled(Find<engine::Button>(button), type != selectVehicleType_);
    UpdateActive(GetUIGameObject(Find<engine::Node>(button), "RedSprite"), store.ShowBluePrintRed(type));
  }
  // The filter stays when the kind of vehicles changes, even if it finds nothing there.
  std::set<std::int32_t> sifts{0, selectBluePrintSiftID_};
  // The set removes duplicates and sorts the filters. With filter 4 selected and blueprints of the
  // types 5, 2 and 2, the tabs are 0, 2, 4 and 5.
  for (const StdBluePrint* print : BluePrints::BluePrintsOf(selectVehicleType_)) sifts.insert(print->SiftType);
  classifyList_.Show(
      std::vector(sifts.begin(), sifts.end()),
      [this](BluePrintClassifyTab& tab, std::int32_t sift) { tab.Show(sift, sift == selectBluePrintSiftID_); },
      kKeepPlace);
  propertyItemList_.Show(
      prints_,
      [this](BluePrintPropertyItem& item, const StdBluePrint* print) {
        item.Show(*print, print->ID == operableBluePrintID_);
      },
      kKeepPlace);
  // Not every class needs to have a skill; without one its button is hidden and the block below is
  // skipped.
  const auto* skill = BluePrints::SkillOfClass(selectVehicleType_);
  UpdateActive("SkillClickBg", skill != nullptr);
  const bool picture = skill && !skill->SkillBg.empty();
  UpdateActive("SkillBg", picture);
  if (picture) UpdateTexture("SkillBg", GamePathHelper::GetFlashGiftTexturePath(skill->SkillBg));
  if (const auto* science = skill ? GetMetaData<StdScience>(skill->SkillID) : nullptr) {
    const int level = store.GetSkillLevel(skill->ID), most = BluePrints::SkillMaxLevel(*skill);
    const std::uint32_t value = store.BluePrintValue(selectVehicleType_);
    // Compares by numeric value even if one side is signed and the other isn't. ShowPicked tests
    // the opposite to block the upgrade, so the two conditions must stay in step.
    const bool open = std::cmp_greater_equal(value, skill->ConsumeValue);
    UpdateLabel("ClassSkillName", L(science->name));
    UpdateTexture("ClassSkillIcon", PictureOf(*science));
    // A value of 30 with 120 needed fills a quarter; 150 is capped at a full bar. If nothing is
    // needed, the bar is full and no division takes place.
    UpdateFillAmount(Find<engine::Sprite>("SkillProgress"),
                     skill->ConsumeValue > 0 ? std::min(1.f, float(value) / float(skill->ConsumeValue)) : 1);
    // Until the class has enough blueprint value, the label shows the value and what is needed;
    // after that, the level of the skill.
    UpdateLabel("SkillBluePrintValueProgress",
                open ? Format("{0}/{1}", level, most) : Format(L("ID_BluePrintSkillAt"), value, skill->ConsumeValue));
    UpdateActive("SkillPicked", operableBluePrintID_ == kSkill);
    UpdateActive("SkillRed", store.CanUpgrade(*skill));
  }
  ShowPicked();
}

// Takes the id of a blueprint, kSkill or kTotals. The side panel scrolls back only here and not in
// ReloadDatas, so an upgrade doesn't move what the player is reading.
void BluePrintUILogic::OnPick(std::int64_t print) {
  operableBluePrintID_ = print;
  ReloadDatas();
  UpdateScrollViewReposition("SideView");
}

// Switches the side panel between the totals and the picked entry. The sums are only computed
// while they are visible.
void BluePrintUILogic::ShowTotals() {
  const bool shown = operableBluePrintID_ == kTotals;
  UpdateActive("Totals", shown);
  UpdateActive("Picked", !shown);
  UpdateEnabled(Find<engine::Button>("TotalsButton"), !shown);
  if (!shown) return;
  std::vector<PropShowProperty> totals;
  // Goes through all blueprints of the vehicle type and not through prints_, so the filter has no
  // influence on the totals.
  for (const StdBluePrint* print : BluePrints::BluePrintsOf(selectVehicleType_))
    if (const auto* science = GetMetaData<StdScience>(print->StdScienceid))
      VehiclePropertyManager::MergeProperty(
          SkillUIHelper::PropertiesOf(*science, BluePrintDataManager::Ins().GetBluePrintLevel(print->ID)), totals);
  totals_.Show(std::move(totals), [](ValueRow& row, const PropShowProperty& one) {
    row.Write(one.PropName(), one.ValueUI() + one.ShowUnit());
  });
}

// Fills the side panel. Each branch collects its price, button text and notes in local variables,
// and the lines at the end show or hide the controls accordingly, so nothing remains from the
// previous pick.
void BluePrintUILogic::ShowPicked() {
  const BluePrintDataManager& store = BluePrintDataManager::Ins();
  ShowTotals();
  std::optional<Items> price;
  std::string button, blocked, note;
  std::vector<int> levels;
  // The table is asked first, so kSkill and kTotals depend on there being no blueprint with the id
  // 0 or -1.
  if (const auto* print = GetMetaData<StdBluePrint>(operableBluePrintID_)) {
    const int level = store.GetBluePrintLevel(print->ID);
    if (const auto* science = GetMetaData<StdScience>(print->StdScienceid)) {
      text_->Show(*science, level, true, std::to_string(print->ID));  // all kinds of vehicles have the same ones
      // For a highest level of 5 the rows are 1 to 5; at level 3 the first three are marked as
      // reached. The highest level must not be negative, since the cast would turn it into a huge
      // size.
      levels.resize(std::size_t(BluePrints::BluePrintMaxLevel(*print)));
      std::iota(levels.begin(), levels.end(), 1);
      levels_.Show(levels,
                   [science, level](BluePrintLevelRow& row, int one) { row.Show(*science, one, one <= level); });
    }
    price = BluePrints::UpgradePrice(*print, level);
    button = L(level ? "ID_BluePrintUpgrade" : "ID_BluePrintUnLock");
    // The row is found by blueprint and current level, and tells how much value the next step
    // adds. Without a price there is no next step and no note.
    if (const auto* step = GetMetaData<StdBluePrintUpgrade>(BluePrintKey(print->ID, level)); step && price)
      note = Format(L("ID_BluePrintAddValue"), step->IncreasePrice);
  } else if (const auto* skill = BluePrints::SkillOfClass(selectVehicleType_);
             skill && operableBluePrintID_ == kSkill) {
    const int level = store.GetSkillLevel(skill->ID);
    if (const auto* science = GetMetaData<StdScience>(skill->SkillID)) {
      text_->Show(*science, level);
      UpdateTexture("SkillIcon", PictureOf(*science));
    }
    price = BluePrints::SkillPrice(*skill, level);
    button = L("ID_BluePrintUpgrade");
    const std::uint32_t value = store.BluePrintValue(selectVehicleType_);
    // The price is shown even while the skill is locked, together with the reason: with 80 of 100
    // the text names both numbers.
    if (std::cmp_less(value, skill->ConsumeValue))
      blocked = Format(L("ID_BluePrintSkillAt"), value, skill->ConsumeValue);
  }
  UpdateActive("LevelList", !levels.empty());
  // A missing price means that there is nothing left to buy, except for the totals, which never
  // have one.
  UpdateActive("MaxLabel", !price && operableBluePrintID_ != kTotals);
  UpdateActive("ValueLabel", !note.empty());
  UpdateLabel("ValueLabel", note);
  UpdateActive("UpgradeCost", price.has_value());
  if (price) cost_->Show(price, button, blocked);
}

// Sends the request for the current pick; unlocking a blueprint and raising it use the same
// message. Nothing is changed locally: the screen is redrawn when the data stores report a change.
void BluePrintUILogic::OnUpgrade() {
  SoundReplace::PlayUISound("点击升级");
  if (operableBluePrintID_ != kSkill)
    return cost_->Send(PROTO_BLUEPRINT::TCM_BLUEPRINT_ACTIVATE{.bluePrintID = std::uint32_t(operableBluePrintID_)});
  if (const auto* skill = BluePrints::SkillOfClass(selectVehicleType_))
    cost_->Send(PROTO_BLUEPRINT::TCM_BLUEPRINT_SKILL_INC{.stdBluePrintSkillID = std::uint32_t(skill->ID)});
}
