/*
 * Shows the selected skill with its button to learn or upgrade it, and the description of a skill
 * that is held. Open stores the skill, ReloadDatas finds its level on the page in use and sets the
 * price or the reason that blocks the button, and OnPaid sends the request. While the button is
 * held, OnUpdate calls OnPaid again once ReloadDatas has shown another level than the one at the
 * last request. A level below 0 means that the skill isn't learned.
 */
#include "crew/science/screens/SkillPanels.h"

#include "base/Format.h"
#include "rules/crew/SkillTree.h"
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "tables/rows_item.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/controls/TipReading.h"
#include "ui/controls/UIEventListener.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SCIENCE;

// ---- SkillUnlockUpLevelUI: the selected skill

void SkillUnlockUpLevelUI::LoadResource() {
  need("SkillSide", mText);
  need("SkillCost", mCost);
  mCost->OnPay = {this, &SkillUnlockUpLevelUI::OnPaid};
  if (const auto listener = UIEventListener::Get(Find<engine::Node>("UpgradeButton")))
    listener->onPress += {this, &SkillUnlockUpLevelUI::OnClickPressButton};
}

void SkillUnlockUpLevelUI::Open(const StdScience& skill) {
  mStdScience = &skill;
  // With -1, ReloadDatas doesn't mistake the level of another skill for an upgrade. Clearing mHeld
  // below keeps a held button from going on with the new skill.
  mShownLevel = -1;
  mHeld = -1;
  ShowUI({});
}

void SkillUnlockUpLevelUI::ShowUI(const Param& param) {
  Listen(ScienceEvents::Ins().OnReceiveSkillError, &SkillUnlockUpLevelUI::OnReceiveSkillError);
  Screen::ShowUI(param);
}

void SkillUnlockUpLevelUI::ReloadDatas() {
  if (!mStdScience) return;
  const StdScience& skill = *mStdScience;
  const int type = int(skill.apply_warshiptype);
  const std::uint32_t page = SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(type);
  const bool samePage = std::exchange(mPage, page) == page;
  const int level = SkillDatas::Ins().GetSkillLevel(skill.id, mPage);
  mText->Show(skill, level);
  const int before = std::exchange(mShownLevel, level);
  // A rise from 2 to 3 on the same page plays the effect. Learning, from -1 to 0, doesn't, nor
  // does a change to a page where the skill is higher.
  if (samePage && before >= 0 && level > before) UIHelper::PlayParitcle(Find<engine::Node>("LevelFx"), true);

  const auto tiers = ScienceTiers(type);
  const auto tier = std::ranges::find(tiers, skill.skill_tier, &SkillTier::number);
  if (tier == tiers.end()) return;
  // The states stand in the order of the tiers, so the tier's offset is the index of its state:
  // the third tier reads state 2.
  const TierState state = StatesOf(tiers, SkillDatas::Ins().LevelsOn(mPage))[std::size_t(tier - tiers.begin())];
  const bool highest = level >= skill.max_level;
  UpdateActive("HighestLabel", highest);
  UpdateActive("SkillCost", !highest);
  std::string blocked;
  // The first reason that applies is the one shown, and an empty text blocks nothing. For a closed
  // tier it names the missing points: with opensAt 10 and 7 above, 3. The last case, a tier at its
  // cap, is checked just for learned skills.
  if (!state.open)
    blocked = Format(L("ID_SKill_UnlockDes"), tier->opensAt - state.above);
  else if (!state.Allows(*tier, level))
    blocked = Format(L("ID_Skill_LimitCount"), 0);
  else if (level >= 0 && state.points >= tier->cap)
    blocked = L("ID_ScienceFull");
  UpdateActive("EachLevelLabel", level < 0);
  if (level < 0) {
    const auto price = PriceOf(skill.level_up_expend);
    // Learning costs money, but later levels cost items. The label names the first of those items
    // in advance and stays empty if there is no such price.
    const auto* notes = price && !price->empty() ? GetMetaData<StdItem>(price->front().id) : nullptr;
    UpdateLabel("EachLevelLabel", notes ? Format(L("ID_Skill_EachLevel"), L(notes->item_name)) : "");
    mCost->Show(Items{{MoneyItem(std::uint32_t(skill.currencyType)), skill.price}}, L("ID_Skill_Learn"),
                std::move(blocked));
    return;
  }
  const int free = SkillDatas::Ins().GetSkillPointNum(tier->number, mPage);
  // While the tier has free points, a level costs nothing: the empty price goes with a text that
  // tells how many are left.
  mCost->Show(free > 0 ? Items() : PriceOf(skill.level_up_expend),
              free > 0 ? Format(L("ID_Skill_RaiseFree"), free) : L("ID_SKill_Research"), std::move(blocked));
}

void SkillUnlockUpLevelUI::OnPaid() {
  if (!mStdScience) return;
  const auto id = std::uint32_t(mStdScience->id);
  // Remembers the level at the time of the request, so that OnUpdate can tell when the answer has
  // arrived.
  mAsked = mShownLevel;
  SoundReplace::PlayUISound("点击升级");
  if (SkillDatas::Ins().GetSkillLevel(id, mPage) < 0)
    mCost->Send(TCM_SCIENCE_UNLOCK{.science_id = id, .page_idx = mPage});
  else
    mCost->Send(TCM_SCIENCE_LEVELUP{.science_id = id, .page_idx = mPage});
}

void SkillUnlockUpLevelUI::OnUpdate(float seconds) {
  constexpr float kNext = 0.1f;
  if (mHeld < 0 || !IsVisible()) return;
  mHeld += seconds;
  // After a fresh press mAsked is empty and differs from any level, so the first repetition waits
  // for the time alone.
  if (mHeld < mRepeatsAfter || mAsked == mShownLevel) return;  // until the answer shows another level
  // Sets the clock back by 0.1 s instead of to 0: with 0.7 s it continues at 0.6, so the next
  // request is due 0.1 s later.
  mHeld = mRepeatsAfter - kNext;
  const bool learned = mStdScience && SkillDatas::Ins().GetSkillLevel(mStdScience->id, mPage) >= 0;
  // Holding repeats upgrades but never the learning. It also ends at the highest level or when the
  // price can't be paid, and then needs a new press.
  if (!learned || mShownLevel >= mStdScience->max_level || !mCost->CanPay())
    mHeld = -1;
  else
    OnPaid();
}

// ---- SkillPopBox: the description beside a skill that the player holds

void SkillPopBox::LoadResource() {
  need("TipRoot", mTipRoot);
  mText = MakeCell<SkillText>(mTipRoot);
}

void SkillPopBox::Open(const StdScience& skill, int level, const Ref<engine::Node>& beside) {
  InitUI();
  mText->Show(skill, level);
  TipReading::Ins().Begin();
  HeldTip::Open(beside, TipsType::Tip_Auto, kHold);
}
void SkillPopBox::HideUI() {
  // The main screen also calls this when no description is open, and the check keeps End from
  // running then. It has to come before the base call, which hides the box.
  if (IsVisible()) TipReading::Ins().End(kHold);
  HeldTip::HideUI();
}
