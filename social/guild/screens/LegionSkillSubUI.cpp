/*
 * Shows the guild's skills and, for the chosen one, two places in which a member gives something:
 * a donation while the skill gathers experience, or a speed-up while its next level is in
 * progress. ClickSkillItem decides between them by the skill's state, and OnClickDonate sends the
 * matching request. The server's answer changes LegionSkillDatas, and OnSkillsChanged then
 * confirms the player's own donation and redraws the page. EverySecond keeps countdowns and prices
 * in step with the time. Places count from 0 and kinds from 1, so place 0 is kind 1.
 */
#include "social/guild/screens/LegionSkillSubUI.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "resources/looks/Vehicles.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <array>

using namespace PROTO_ARMY_FRAME;
using GuildSkills::SkillDonateState;

namespace {

std::int64_t SecondsLeft(const GuildSkills::Skill& skill) {
  // A skill without a level in progress has complete at 0. A time that has already passed also
  // gives 0 and not a negative number.
  return skill.complete ? std::max<std::int64_t>(0, std::int64_t(skill.complete) - GlobalDatas::Datas().CurServerTime())
                        : 0;
}

// Units of a speed-up that complete the next level at once.
int UnitsNeeded(const StdBianconeriskillsCD& row, const GuildSkills::Skill& skill) {
  // At least 1, because the next line divides by it.
  const std::int64_t unit = std::max(1, int(row.Speeduptime1));
  // Rounds up: 125 s left with units of 60 s give 184 / 60 = 3 units, as two would leave 5 s.
  return int((SecondsLeft(skill) + unit - 1) / unit);
}

std::string OpensFrom(const char* text, std::uint32_t level) {
  // kNever isn't a level that a guild can reach, so it gets its own text instead of a number.
  return level == GuildSkills::kNever ? L("ID_ForgeClosed") : Format(L(text), level);
}

// A negative number stands for no daily limit, so nothing is written; 0 is written, as the limit
// is used up.
std::string LeftToday(int left) { return left < 0 ? "" : Format(L("ID_Legion_SkillDonate_Surplus"), left); }

}  // namespace

// ---- LegionSkillItem: one skill

void LegionSkillItem::Show(const StdBianconeriskills& row, bool chosen) {
  skillID_ = std::uint32_t(row.Skillid);
  RootObj->name = Format("Skill{0}", row.Skillid);  // scripts and tests look it up by this name
  const GuildSkills::Skill skill = LegionSkillDatas::Ins().GetLegionSkill(skillID_);
  if (const auto* science = GetMetaData<StdScience>(row.Skillid)) {
    UpdateLabel("SkillName", L(science->name));
    UpdateTexture("ItemIcon", UICommonUtil::GetScienceIcon(science->apply_warshiptype, science->icon));
  }
  UpdateActive("RankSprite", !row.RankSprite.empty());
  UpdateSprite("RankSprite", row.RankSprite);
  const std::uint32_t opens = GuildSkills::OpensAt(row);
  const bool locked = LegionDataMod::Ins().Level() < opens;
  // MaxExp gives 0 for a skill at its highest level. The labels and the bar below rely on this.
  const std::uint32_t needed = GuildSkills::MaxExp(skill);
  const std::int64_t left = SecondsLeft(skill);
  UpdateActive("Frame", chosen);
  UpdateActive("ItemMaskBg", locked);
  UpdateLabel("ProgressLevel", needed ? Format("{0}/{1}", skill.level, row.Skillmax) : L("ID_LegionSkillMax"));
  std::string state;
  // The order matters: a lock hides everything else, and a countdown replaces the experience. At
  // the highest level none applies and the text stays empty.
  if (locked)
    state = OpensFrom("ID_Legion_SkillLockTip", opens);
  else if (left)
    state = Format(L("ID_Legion_SkillSkillCDTip"), GameUtil::FormatTimerToStringEx(left));
  else if (needed)
    state = Format("{0}/{1}", skill.exp, needed);
  UpdateLabel("ProgressExp", state);
  const std::uint32_t lasts = GuildSkills::CompleteTime(skill);
  // During a countdown the bar shows the time that has passed: 30 s left of 120 s give 0.75.
  // Otherwise it shows experience, and it is full when no more is needed. The clamp covers a
  // remaining time longer than the whole.
  const float share = left && lasts ? 1 - float(left) / float(lasts) : needed ? float(skill.exp) / float(needed) : 1;
  UpdateFillAmount(Part<engine::Sprite>("ProgressParent"), std::clamp(share, 0.f, 1.f));
}

void LegionSkillItem::PlayDonateParticle(bool gold) {
  UIHelper::PlayParitcle(Part<engine::Node>(gold ? "GoldEffect" : "SilverEffect"), true);
}

// ---- LegionDonateOperation: a donation for the skill, or a speed-up of its next level

void LegionDonateOperation::LoadUI() {
  need("DonateCost", cost_);
  cost_->OnPay = {this, &LegionDonateOperation::Pay};
  need("CDDonateCount", counts_, CountPicker::CountChanged{this, &LegionDonateOperation::OnCount});
}

void LegionDonateOperation::ShowDonation(std::uint32_t kind, const GuildSkills::Skill& skill) {
  // A null speedUp_ marks the place as a donation: OnCount then ignores the picker, Count gives 1
  // and KeepPace does nothing.
  speedUp_ = nullptr;
  const std::uint32_t count = LegionSkillDatas::Ins().DonateCount(kind);
  // The row depends on how many donations of this kind the player has made, so the price and the
  // gain can change with each one. The place is hidden if there is no row for that number.
  const auto* row = GuildSkills::GetDonateData(kind, count);
  UpdateActive(RootObj, row != nullptr);
  if (!row) return;
  donateDataID_ = std::uint32_t(row->ID);
  const int left = GuildSkills::DonationsLeft(*row, count);
  UpdateActive("CDDonateCount", false);
  UpdateLabel("DonateTitle", L(Format("ID_LegionTechnology{0}", kind)));
  UpdateLabel("DonateAddValue", Format(L("ID_Legion_SkillDonate_AddValue"), row->Donation, row->ThegiftsNum1));
  UpdateLabel("TodayDonateSurplusCount", LeftToday(left));
  // Compared with 0 and not tested for more than 0, since a negative number means no limit.
  const bool can =
      left != 0 && GuildSkills::StateOf(skill, LegionDataMod::Ins().Level()) == SkillDonateState::CanDonate;
  cost_->Show(
      can ? std::optional(Items{GuildSkills::CostOf(row->Type, row->Parameter1, row->Parameter2)}) : std::nullopt,
      L("ID_Legion_Donate_Title1"));
}

void LegionDonateOperation::ShowSpeedUp(std::uint32_t kind, const GuildSkills::Skill& skill) {
  speedUp_ = GetMetaData<StdBianconeriskillsCD>(kind);
  UpdateActive(RootObj, speedUp_ != nullptr);
  // Without a positive time per unit, neither the number of units nor their effect can be worked
  // out.
  if (!speedUp_ || speedUp_->Speeduptime1 <= 0) return;
  donateDataID_ = kind;
  // The player's choice in the picker belongs to this skill and this number of speed-ups used.
  // When either changes, the choice starts again at 1.
  const std::pair countFor(skill.stdID, LegionSkillDatas::Ins().SkillCDCount(kind));
  const int left = GuildSkills::SpeedUpsLeft(*speedUp_, countFor.second);
  needed_ = UnitsNeeded(*speedUp_, skill);
  // No more units than complete the level: with 5 left today and 3 needed, the picker ends at 3.
  const int most = left < 0 ? needed_ : std::min(left, needed_);
  UpdateLabel("DonateTitle", L(Format("ID_LegionTechnology{0}", kind)));
  UpdateLabel("TodayDonateSurplusCount", LeftToday(left));
  UpdateActive("CDDonateCount", most > 1);
  // The exchange stores the new pair and returns the old one for the comparison.
  const bool same = std::exchange(countFor_, countFor) == countFor;
  // The range is at least 1 even if nothing can be bought; the next line then takes the price
  // away.
  counts_.ReloadDatas(std::uint32_t(std::max(most, 1)), same ? counts_.GetItemCount() : 1);
  // This follows the picker's update, because OnCount shows a price for at least one unit.
  if (most < 1) cost_->Show(std::nullopt, L("ID_Legion_SkillCD_Btn"));
}

void LegionDonateOperation::KeepPace(std::uint32_t kind, const GuildSkills::Skill& skill) {
  // Called each second, but redraws only when the number of units changes. With units of 60 s that
  // is when 121 s become 120 s, and 3 units become 2.
  if (speedUp_ && skill.complete && UnitsNeeded(*speedUp_, skill) != needed_) ShowSpeedUp(kind, skill);
}

void LegionDonateOperation::PlayDonateParticle(bool play) {
  UIHelper::PlayParitcle(Part<engine::Node>("DonateEffect"), play);
}

// What is sent with a speed-up; it uses the same lower bound as the price in OnCount.
std::uint32_t LegionDonateOperation::Count() const { return speedUp_ ? std::max(1u, counts_.GetItemCount()) : 1; }

void LegionDonateOperation::OnCount(std::uint32_t count) {
  if (!speedUp_) return;
  // Held in 64 bits, so that the products with the time and the price below are worked out in that
  // width.
  const std::int64_t units = std::max(1u, count);
  UpdateLabel("DonateAddValue", Format(L("ID_Legion_SkillCDDonate_AddValue"),
                                       GameUtil::FormatTimerToStringEx(units * speedUp_->Speeduptime1)));
  cost_->Show(Items{GuildSkills::CostOf(speedUp_->Type, speedUp_->Currencyspeedup, speedUp_->Quantityofmoney * units)},
              L("ID_Legion_SkillCD_Btn"));
}

// ---- LegionSkillSubUI: the page

void LegionSkillSubUI::LoadResource() {
  need("ItemInfoWrap", legionSkillItemList_);
  legionSkillItemList_.OnNew(
      [this](LegionSkillItem& item) { item.OnSelect = {this, &LegionSkillSubUI::ClickSkillItem}; });
  need("ClickSkillItem", checkSkillItemInfo_);
  constexpr std::array kPlaces = {"Donate1", "Donate2"};
  for (std::size_t i = 0; i < kPlaces.size(); ++i) {
    need(kPlaces[i], operations_[i]);
    // The place is copied into the handler, so each button passes its own number and not the
    // loop's last one.
    operations_[i]->OnDonate = {*this, [this, i] { OnClickDonate(i); }};
    giving_.Holds(GetUIGameObject(Find<engine::Node>(kPlaces[i]), "UpgradeButton"));
  }
}

void LegionSkillSubUI::ShowUI(const Param& param) {
  DepotStageEvent::SendLegionSkillsToServer();
  // Donations from before the page was shown are no longer waited for, so a late answer brings no
  // message or effect.
  donations_ = {};
  if (!GetOwner()->IsCovered()) {  // otherwise they return to the skill that they were looking at
    checkSkill_ = 0;
    legionSkillItemList_.Clear();
    for (const auto& operation : operations_) operation->StartAnew();
  }
  Listen(LegionSkillDatas::Ins().changed, &LegionSkillSubUI::OnSkillsChanged);
  Listen(LegionDataMod::Ins().changed, &LegionSkillSubUI::ReloadDatas);
  const auto all = GuildSkills::All();
  // The first skill is chosen at the start; a choice kept from before is left alone.
  if (!checkSkill_ && !all.empty()) checkSkill_ = std::uint32_t(all.front()->Skillid);
  Screen::ShowUI(param);
}

void LegionSkillSubUI::OnSkillsChanged() {
  // Other members raise the same skills: only the player's own number shows that the server has accepted theirs.
  for (std::size_t place = 0; place < donations_.size(); ++place) {
    const Donation given = donations_[place];
    // The donation stays pending until the player's own number exceeds the one noted when it was
    // sent. If it was 2, a list that still says 2 came from another member's gift.
    if (!given.row || LegionSkillDatas::Ins().DonateCount(std::uint32_t(place + 1)) <= given.before) continue;
    // Cleared at once, so that later lists don't announce the same donation again.
    donations_[place] = {};
    UIHelper::ShowToast({Format(L("ID_LegionTechnology3"), given.row->Donation, given.row->ThegiftsNum1)});
    // Passing false to the other place stops an effect that may still be running there.
    for (std::size_t i = 0; i < std::size(operations_); ++i) operations_[i]->PlayDonateParticle(i == place);
    legionSkillItemList_.Each([&](LegionSkillItem& item, int) {
      // The second place plays the gold effect and the first the silver one, on the skill that was
      // given to, even if another has been chosen since.
      if (item.SkillID() == given.skill) item.PlayDonateParticle(place == 1);
    });
  }
  ReloadDatas();
}

void LegionSkillSubUI::ReloadDatas() {
  const std::uint32_t opens = GuildSkills::UnlockLevel();
  const bool open = LegionDataMod::Ins().Level() >= opens;
  UpdateActive("SkillLockMaskPanelTip", !open);
  UpdateLabel("SkillLockMaskPanelTip", OpensFrom("ID_Legion_Skill_LockMaskTips", opens));
  ShowSkills();
  // Choosing the same skill again refreshes its details and both places without drawing the list
  // twice.
  ClickSkillItem(checkSkill_);
}

void LegionSkillSubUI::ShowSkills() {
  legionSkillItemList_.Show(
      GuildSkills::All(),
      [this](LegionSkillItem& item, const StdBianconeriskills* skill) {
        item.Show(*skill, std::uint32_t(skill->Skillid) == checkSkill_);
      },
      kKeepPlace);
}

void LegionSkillSubUI::ClickSkillItem(std::uint32_t id) {
  const bool same = checkSkill_ == id;
  checkSkill_ = id;
  // The list is drawn again only to move the frame to the new choice.
  if (!same) ShowSkills();
  const GuildSkills::Skill skill = LegionSkillDatas::Ins().GetLegionSkill(id);
  const auto* row = GuildSkills::RowOf(id);
  if (const auto* science = GetMetaData<StdScience>(id)) {
    // A copy, so that the guild's limit doesn't change the table's row.
    StdScience shown = *science;
    if (row) shown.max_level = row->Skillmax;  // guilds have their own limit
    checkSkillItemInfo_->Show(shown, int(skill.level));
  }
  const SkillDonateState state = GuildSkills::StateOf(skill, LegionDataMod::Ins().Level());
  const bool gives = state == SkillDonateState::CanDonate, waits = state == SkillDonateState::Completing;
  for (std::uint32_t kind = 1; kind <= std::size(operations_); ++kind) {
    LegionDonateOperation& operation = *operations_[kind - 1];
    if (waits)
      operation.ShowSpeedUp(kind, skill);
    else if (gives)
      operation.ShowDonation(kind, skill);
    else
      operation.Hide();
  }
  // The text takes the place of both operations when neither can be used, and gives the reason:
  // highest level reached, held back by the guild's level, or not open yet.
  UpdateActive("FullPropertyTip", !gives && !waits);
  UpdateLabel("FullPropertyTip", state == SkillDonateState::SkillMax ? L("ID_LegionSkillFull")
                                 : state == SkillDonateState::SkillLevelReachLegionLevel
                                     ? L("ID_LegionSkil_Level_limit")
                                 : row ? OpensFrom("ID_Legion_SkillLockTip", GuildSkills::OpensAt(*row))
                                       : "");
}

// The answer is the list of skills. All members get it with each gift, so another's may end the wait a moment too
// early.
void LegionSkillSubUI::OnClickDonate(std::size_t place) {
  const LegionDonateOperation& operation = *operations_[place];
  SoundReplace::PlayUISound("点击升级");
  // Must agree with what the place shows, as DonateDataID is the kind for a speed-up but the id of
  // a table row for a donation.
  if (LegionSkillDatas::Ins().GetLegionSkill(checkSkill_).complete) {
    giving_.Send(TCM_SKILL_COMPLETE_DEC{
        .std_id = operation.DonateDataID(), .count = operation.Count(), .skill_id = checkSkill_});
  } else {
    // Noted before sending, so that OnSkillsChanged can compare the number in the answer with the
    // one from before.
    donations_[place] = {checkSkill_, GetMetaData<StdBianconeriskillsdonation>(operation.DonateDataID()),
                         LegionSkillDatas::Ins().DonateCount(std::uint32_t(place + 1))};
    giving_.Send(TCM_SKILL_DONATE{.skill_id = checkSkill_, .buy_id = operation.DonateDataID(), .buy_count = 1});
  }
}

// Levels in progress count down. When one has finished, this request makes the server inform all members.
void LegionSkillSubUI::EverySecond() {
  std::set<std::uint32_t> counting;
  for (const GuildSkills::Skill& skill : LegionSkillDatas::Ins().All())
    if (skill.complete) counting.insert(skill.stdID);
  // counting_ takes the new set right away, so a finished skill is in the old set just once and
  // gets one request. With 3 and 5 before and only 5 now, the request is for 3.
  const std::set<std::uint32_t> before = std::exchange(counting_, counting);
  for (const std::uint32_t skill : before)
    if (!counting.contains(skill)) NetSubsystem::Send(TCM_SKILL_REFRESH{.skill_id = skill});
  // The old set counts too: in the second when the last countdown ends, its row must still be
  // redrawn.
  if (!before.empty() || !counting.empty()) ShowSkills();
  // When a level starts or ends, the two places may have to change between donation and speed-up.
  if (before != counting) ClickSkillItem(checkSkill_);
  const GuildSkills::Skill chosen = LegionSkillDatas::Ins().GetLegionSkill(checkSkill_);
  for (std::uint32_t kind = 1; kind <= std::size(operations_); ++kind) operations_[kind - 1]->KeepPace(kind, chosen);
}
