/*
 * Shows a weapon with its next upgrade, and sends the requests to raise its level or rank.
 * ReloadDatas reads the mounted weapon into mCurEquipData, works out what comes next and passes it
 * to ShowGrowth; the click handlers then act on that copy. While a step is left, OnPaid sends a
 * request, and after the last one it opens the screen for the next version. ShowOneKey handles the
 * purchase of several steps and stores the price and text that OnOneKeyUpgrade uses, so it must
 * run before that button can be clicked. Changes to items or currency refresh this part alone,
 * through OnBag.
 */
#include "garage/equipment/screens/EquipPanel.h"

#include "base/Format.h"
#include "net/wait/AnswerWait.h"
#include "resources/looks/Currency.h"
#include "resources/looks/Ink.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "state/economy/CurrencyMessages.h"
#include "state/garage/equipment/EquipPlaceParam.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/skills/SkillUIHelper.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

// Declared but not defined here, because the names are needed only as template arguments of
// PushUIPlugin.
class EquipForgeUILogic;
class EquipRemouldUILogic;
class EquipSkillHandleUILogic;
class EquipSkillViewUILogic;
class EquipcomparisonUILogic;

using namespace PROTO_VEHICLE;

void EquipPanel::LoadResource() {
  GrowthPanel::LoadResource();
  need("OneKeyUpgradeButton").click(this, &EquipPanel::OnOneKeyUpgrade);
  mOneKey.Holds(Find<engine::Node>("OneKeyUpgradeButton"));
  // The normal pay button is held as well, since both buttons spend on the same weapon.
  mOneKey.Holds(mCost->PayButton());
  need("ChangeButton").click({*this, [this](const Ref<engine::Node>&) { OnChangeEquip(); }});
  need("Forgeprofile").click(this, &EquipPanel::OnForge);
  need("ViewChangedButton").click(this, &EquipPanel::OnViewNextVersion);
  need("Effects", mEffects);
  need("skillGrid", mSkills);
  mSkills.OnNew([this](EquipSkillItem& cell) { cell.OnSelect = {this, &EquipPanel::OnSelectSkill}; });
}

void EquipPanel::ShowUI(const Param& param) {
  if (const auto shown = param.As<VehicleEquipParam>()) mShown = *shown;
  // Cleared before the panel is shown, so that OnBag does nothing until ReloadDatas has found a
  // weapon for the new parameter.
  mCurEquipData = {};
  GrowthPanel::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipPanel::ReloadDatas);
  Listen(ItemPackEvents::Ins().changed, &EquipPanel::OnBag);
  Listen(CurrencyEvents::Ins().OnReceiveCurrencyupdate, &EquipPanel::OnBag);
}

void EquipPanel::ReloadDatas() {
  const auto mounted = mShown.Mounted();
  const auto* row = mounted ? GetMetaData<StdEquip>(mounted->EquipStdID) : nullptr;
  if (!row) return;
  const stEquip equip = mCurEquipData = *mounted;
  const bool own = mShown.IsOwn();
  const auto step = own ? NextStep(equip) : std::nullopt;
  // The next version is considered only for the player's own weapon and when no step is left, so
  // step and version are never both set.
  const auto version = !own || step ? std::nullopt : NextVersion(equip);
  // A step raises either the rank or just the level: from rank 2, a step to rank 3 raises the
  // rank, and a step that stays at rank 2 raises the level.
  const bool raisesRank = step && step->rank != equip.Rank;
  // Starts as a copy, so if there is neither a step nor a version, it equals the current weapon
  // and the comparison below has two equal sides.
  stEquip next = equip;
  if (step) {
    next.Rank = step->rank;
    next.Level = step->level;
  }
  if (version) {
    next.EquipStdID = version->kind;
    // A new version starts again at rank 1 and level 1, whatever the old one had reached.
    next.Rank = next.Level = 1;
  }
  UpdateActive("EquipLevel", row->rank_max > 0);
  const int stars = std::max(row->equip_star, 1);
  UpdateLabel("EquipLevel", ServesAllWeapons(*row) ? Format(L("ID_EquipRankOf"), stars, equip.Rank, row->rank_max)
                                                   : Format(L("ID_EquipLevelOf"), stars, equip.Rank, row->rank_max,
                                                            equip.Level, TopLevel(*row, int(equip.Rank))));
  ShowOneKey(equip, raisesRank);
  mEffects->Show(equip, EquipEffects::Which::OfItsKind, raisesRank ? int(next.Rank) : 0);
  ShowExtras(equip);
  UpdateActive("ChangeButton", HasOthers());
  UpdateActive("UpgradeIcon", HasBetter());
  // A version without a price gets an empty list, while no price at all is passed when nothing
  // comes next. The stages show stars for a version, and the rank and level for a step.
  ShowGrowth({.title = LParsed(row->name),
              .now = version ? VersionOf(equip) : StepOf(equip),
              .next = version ? std::optional(VersionOf(next))
                      : step  ? std::optional(StepOf(next))
                              : std::nullopt,
              .changes = mShown.Changes(equip, next),
              .price = version ? version->price.value_or(Items())
                       : step  ? step->price
                               : std::nullopt,
              .button = L(version      ? version->button.c_str()
                          : raisesRank ? "ID_EquipRankUp"
                                       : "ID_Levelup"),
              .blocked = Blocked(version ? GetMetaData<StdEquip>(version->kind) : nullptr),
              .finished = L(!own                ? IsLent(*mShown.vehicle) ? "ID_LentStaysAsItIs" : "ID_EquipNotYours"
                            : row->rank_max > 0 ? "ID_EquipFinished"
                                                : "ID_EquipHasNoLevels"),
              .what = equip.EquipID,
              .height = {stars, int(equip.Rank), int(equip.Level)}});
}

std::string EquipPanel::Blocked(const StdEquip* nextVersion) const {
  // Only a new version can be blocked, as callers pass null for a step. A weapon in the storage
  // isn't blocked either: with spare set, there is no vehicle whose rank could be too low.
  const bool tooEarly =
      nextVersion && mShown.spare.empty() && !EquipFits(*nextVersion, *mShown.slot, mShown.vehicle->CurRank);
  return tooEarly ? Format(L("ID_EquipNeedsVehicleRank"), nextVersion->vehicle_rank) : std::string();
}

// ---- skills and forging

void EquipPanel::ShowExtras(const stEquip& equip) {
  const auto places = EquipSkills::PlacesOf(equip);
  const bool forges = mShown.IsOwn() && EquipForging::RowOf(equip);
  UpdateActive("Extras", !places.empty() || forges);
  // The lambda keeps its own copy of the weapon, so the cells don't depend on the caller's
  // reference.
  mSkills.Show(places, [equip](EquipSkillItem& cell, const EquipSkills::Place& place) { cell.Init(place, equip); });
  UpdateActive("Forgeprofile", forges);
  UpdateActive("ViewChangedButton", !mShown.vehicle->SharedSetup && NextVersion(equip));
}

void EquipPanel::OnSelectSkill(const EquipSkills::Place& place) {
  if (!mShown.IsOwn()) {  // only explains the skill, or lists those that the weapon may get
    const EquipSkills::Skill* skill = EquipSkills::SkillIn(mCurEquipData, place.number);
    const auto* row = skill ? GetMetaData<StdScience>(skill->EquipSkillStdID) : nullptr;
    // An empty slot, or a skill without a row, has nothing to explain, so the list of possible
    // skills opens instead.
    if (!row) return UISubsystem::PushUIPlugin<EquipSkillViewUILogic>(nullptr, mCurEquipData);
    return UIHelper::ShowRuleDes(
        {.Title = L(row->name),
         .Rule = Format(L("ID_LvOf"), skill->EquipSkillLevel, EquipSkills::HighestLevel(*skill)) + "\n" +
                 SkillUIHelper::ExplainSkill(row, int(skill->EquipSkillLevel), UICommonUtil::Ink("good"))});
  }
  if (!place.IsOpen(mCurEquipData)) {
    UISubsystem::PushUIPlugin<EquipSkillViewUILogic>(nullptr, mCurEquipData);  // which skills it may get
    return UIHelper::ShowToast({.mDesc = Format(L("ID_EquipSkillSlotUnlockTip"), place.rank, place.level)});
  }
  UISubsystem::PushUIPlugin<EquipSkillHandleUILogic>(nullptr, EquipPlaceParam{mCurEquipData.EquipID, place.number});
}

void EquipPanel::OnForge() {
  UISubsystem::PushUIPlugin<EquipForgeUILogic>(nullptr, EquipPlaceParam{mCurEquipData.EquipID});
}
void EquipPanel::OnViewNextVersion() { UISubsystem::PushUIPlugin<EquipcomparisonUILogic>(nullptr, mShown); }

// ---- several steps at once

void EquipPanel::ShowOneKey(const stEquip& equip, bool raisesRank) {
  // Reach is asked only for the player's own weapon, once the function is unlocked, and not when
  // the next step raises the rank. It gets the player's item counts, to find how far they suffice.
  const auto reached =
      mShown.IsOwn() && !raisesRank && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::OneKeyLevel))
          ? Reach(equip, [](std::uint32_t item) { return std::int64_t(ItemManager::HowMany(item)); })
          : std::nullopt;
  // A single step is left to the normal button: with steps at 1 this button is hidden, and with 3
  // it is shown.
  const bool several = reached && reached->steps > 1;
  UpdateActive("OneKeyUpgradeButton", several);
  UpdateActive("EquipRecommendBtn", HasRecommended());
  UpdateActive("Ways", several || HasOthers() || HasRecommended());
  if (!several) return;
  mOneKeyAim = Format(L("ID_EquipOneKeyTips"), reached->rank, reached->level);
  UpdateLabel("OneKeyUpgradeButton", mOneKeyAim);
  // The reference is bound to the member, so the iterator found below points into a list that
  // outlives this call.
  const Items& price = mOneKeyPrice = reached->price.value_or(Items());
  const auto currency = [](const ItemCount& one) { return int(CurrencyOf(GetMetaData<StdItem>(one.id))); };
  // The first entry with a currency other than zero is the money. If the steps cost only other
  // items, the price display stays hidden.
  const auto money = std::ranges::find_if(price, currency);
  UpdateActive("OneKeyPrice", money != price.end());
  if (money == price.end()) return;
  UpdateSprite("OneKeyCurrency", UICommonUtil::GetCurrencySpriteName(currency(*money), false));
  UpdateLabel("OneKeyMoney", std::to_string(money->count));
}

// The player may afford other steps now, for example with what they have just bought for this one.
void EquipPanel::OnBag() {
  // A kind of 0 means that no weapon has been loaded since the panel was shown.
  if (!mCurEquipData.EquipStdID) return;
  const auto step = NextStep(mCurEquipData);
  ShowOneKey(mCurEquipData, step && step->rank != mCurEquipData.Rank);
}

void EquipPanel::OnOneKeyUpgrade() {
  // Clicks are ignored while an answer is awaited, so the same steps are not requested twice.
  if (AnswerWait::Any()) return;
  SoundReplace::PlayUISound("点击装备的升级");
  // Uses the price and text that ShowOneKey stored last, which belong to the steps that the button
  // displays.
  Unseen::Pays(mRoot, mOneKeyPrice, Unseen::Done(mOneKeyAim));
  mOneKey.Send(TCM_EQUIP_LEVELUP_ONEKEY{.EquipID = mCurEquipData.EquipID, .RankUP = 0});
}

void EquipPanel::OnPaid() {
  const auto step = NextStep(mCurEquipData);
  // Nothing is paid here for a new version: the conversion screen opens and sends its own request.
  if (!step) return UISubsystem::PushUIPlugin<EquipRemouldUILogic>(nullptr, mShown);
  SoundReplace::PlayUISound("点击装备的升级");
  // Raising the rank and raising the level are separate requests, so the step is worked out again
  // from the displayed weapon to choose between them.
  if (step->rank != mCurEquipData.Rank)
    mCost->Send(TCM_EQUIP_RANKUP{.EquipID = mCurEquipData.EquipID});
  else
    mCost->Send(TCM_EQUIP_LEVELUP{.EquipID = mCurEquipData.EquipID});
}
