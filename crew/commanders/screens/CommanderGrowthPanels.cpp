/*
 * Fills the two upgrade panels of a commander. Each panel builds a copy of the commander as the
 * upgrade would leave them, and ShowNext compares it with the present one in the selected
 * vehicle's setup to list the values that change. ShowCommander has to come first, because
 * ReloadDatas returns at once while no commander is stored. Picking lectures or boosts
 * recalculates the preview and the price, and OnPaid turns the same picks into a request to the
 * server.
 */
#include "crew/commanders/screens/CommanderGrowthPanels.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tables/ids.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/skills/SkillUIHelper.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

using PROTO_COMMANDER::TCommander;

namespace {

// The setup with this commander in their post. A commander without a post replaces the chief.
VehicleSetup WithCommander(const CommanderData& commander, VehicleSetup setup) {
  // The setup is passed by value, so the preview edits a copy and the vehicle keeps its real crew.
  auto& serving = setup.All<TCommander>();
  const TCommander& record = commander.ServerCommander;
  const bool posted = std::ranges::count(serving, record.stdID, &TCommander::stdID) > 0;
  // Erasing has to come before push_back, since the condition for a posted commander would match
  // the new record as well. With a chief 3 and an aide 5, previewing 5 replaces only the record of
  // 5, while previewing 8, who has no post, removes 3.
  std::erase_if(serving, [&](const TCommander& other) {
    return posted ? other.stdID == record.stdID : other.status == CommanderRules::kChief;
  });
  serving.push_back(record);
  return setup;
}

// The commander's skills that depend on their level, as they are now and at another one. They are shown because one
// level hardly changes a vehicle's own values.
std::string SkillsAt(const CommanderData& commander, int level) {
  std::string all;
  for (const CommanderRules::UnlockSkillstruct& one : commander.GetSkillList()) {
    const auto* skill = GetMetaData<StdScience>(one.SkillID);
    // Skills of a higher rank are left out: one unlocked at rank 4 does not show for a commander
    // of rank 3.
    if (!skill || one.UnlockRank > commander.CurRank()) continue;
    // If the texts for levels 1 and 2 are equal, the skill does not grow with the level, and there
    // is nothing to compare.
    if (SkillUIHelper::GetSkillDes(skill, 1) == SkillUIHelper::GetSkillDes(skill, 2)) continue;
    all += (all.empty() ? "" : "\n") +
           SkillUIHelper::GetSkillGrowth(skill, commander.CurLevel(), level, UICommonUtil::Ink("good"));
  }
  return all;
}

// The integer division cuts off instead of rounding: 333999 becomes 333.
std::string Percent(int millionths) { return GameUtil::PercentText(millionths / 1000); }

}  // namespace

void CommanderGrowthPanel::ShowCommander(CommanderData commander) {
  mCommander = std::move(commander);
  ReloadDatas();
}

void CommanderGrowthPanel::ShowNext(const CommanderData& next, Growth growth) {
  const auto face = [](const CommanderData& commander) {
    return Stage{.icon = GamePathHelper::GetMemberPath(commander.protoCommander->commander_icon_big),
                 .text = commander.MilitaryRankName()};
  };
  growth.title = mCommander->CommanderName();
  growth.now = face(*mCommander);
  // The caller passes an empty Stage if there is a next one and nullopt at the top. Only the
  // former is filled in, so nullopt survives to tell the panel that the upgrade is finished.
  if (growth.next) growth.next = face(next);
  // Without a selected vehicle the list of changes stays as the caller passed it.
  if (const auto vehicle = SelectedVehicle::Ins().Get())
    growth.changes = PropertyChanges(WithCommander(*mCommander, vehicle->Setup()),
                                     WithCommander(next, vehicle->Setup()), PropertyShowInUI::SHOW_VEHICLEDETAIL);
  std::erase_if(growth.changes, [](const PropertyChange& one) { return one.now == one.next; });
  growth.what = std::to_string(mCommander->CommanderStdID());
  growth.height = {mCommander->CurRank(), mCommander->CurLevel()};
  ShowGrowth(std::move(growth));
}

// ---- CommanderLevelHandle: raising the level

void CommanderLevelHandle::LoadResource() {
  GrowthPanel::LoadResource();
  need("More", mLessons, PROTO_ITEMPACK::ItemType_CommanderExp);
  mLessons->OnPicked = {this, &CommanderLevelHandle::OnAddDelBtnhandle};
}

void CommanderLevelHandle::ReloadDatas() {
  if (!mCommander) return;
  const TCommander& record = mCommander->ServerCommander;
  // The key is made of the commander, their level and their experience, the values that the picked
  // lectures build on.
  mLessons->Show(StillShows(Format("{0} {1} {2}", record.stdID, record.level, record.cur_exp)));
  OnAddDelBtnhandle();
  mLessons->Jump();
}

void CommanderLevelHandle::OnAddDelBtnhandle() {
  const std::int64_t exp = mLessons->Exp();
  // Learned gives the commander as the picked experience would leave them. The level bar shows
  // exactly this, without the extra level that is added below for the preview.
  const CommanderData next = mCommander->Learned(exp);
  mLessons->ShowLevel(mCommander->CurLevel(), next.CurLevel(), next.LevelShare(),
                      mCommander->protoCommander->max_level);
  CommanderData shown = next;  // the next level until lectures for one are picked
  // With nothing picked, a commander of level 10 is previewed at 11, so the panel shows what one
  // level would bring. If the lectures lead to 12, the preview stays at 12. At the top level
  // nothing is added.
  if (shown.CurLevel() == mCommander->CurLevel() && !mCommander->IsMaxLevel()) ++shown.ServerCommander.level;
  UpdateLabel("SkillsLabel", SkillsAt(*mCommander, shown.CurLevel()));
  // Without a price the button asks for lectures to be picked instead of offering the upgrade.
  ShowNext(shown, {.next = mCommander->IsMaxLevel() ? std::nullopt : std::optional<Stage>(Stage{}),
                   .price = mLessons->Price(),
                   .button = L(mLessons->Price() ? "ID_Levelup" : "ID_CommanderPickLectures"),
                   .finished = L("ID_CommanderFullLevel")});
}

void CommanderLevelHandle::OnUpdate(float DeltaTime) {
  // The panel can be updated before ShowCommander has given it a commander.
  if (mCommander) mLessons->Update(DeltaTime);
}

void CommanderLevelHandle::OnPaid() {
  SoundReplace::PlayUISound("点击升级");
  PROTO_COMMANDER::TCM_COMMANDER_LEVEL_UP request{.commanderID = mCommander->CommanderStdID()};
  // Each kind of lecture becomes its own entry, so one request can spend several kinds together.
  for (const ItemCount& one : mLessons->Picked())
    request.item_list.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  Unseen::Pays(mRoot, mLessons->Picked(), Unseen::Done(L("ID_Levelup")));
  mCost->Send(std::move(request));
}

// ---- CommanderRankHandle: raising the rank

void CommanderRankHandle::LoadResource() {
  GrowthPanel::LoadResource();
  need("Boosts", mBoosts, CountPicker::CountChanged{this, &CommanderRankHandle::ResetRankUpExpend});
}

void CommanderRankHandle::ReloadDatas() {
  if (!mCommander) return;
  const auto* step = CommanderRules::NextRank(*mCommander->protoCommander, mCommander->CurRank());
  // Limits the boosts to the number that makes success certain.
  int most = 0;
  // Dereferences step, so it may be called only if there is a next rank; the loop below tests step
  // first. If the chance is 70% without boosts, 90% with one and certain with two, the limit is 2.
  // Earlier failures are included in the chance.
  const auto chance = [&](int boosts) {
    return CommanderRules::ChanceOf(*step, boosts, mCommander->ServerCommander.failed);
  };
  while (step && most < step->Upgradeid_upmax && chance(most) < CommanderRules::kCertain) ++most;
  const TCommander& record = mCommander->ServerCommander;
  // The picked boosts survive a reload while commander, rank and failures are unchanged; otherwise
  // the count starts again at 0.
  const bool same = StillShows(Format("{0} {1} {2}", record.stdID, record.rank, record.failed));
  mBoosts.ReloadDatas(most, same ? int(mBoosts.GetItemCount()) : 0);
  ResetRankUpExpend(mBoosts.GetItemCount());
}

void CommanderRankHandle::ResetRankUpExpend(std::uint32_t boosts) {
  if (!mCommander) return;
  const TCommander& record = mCommander->ServerCommander;
  const auto* step = CommanderRules::NextRank(*mCommander->protoCommander, mCommander->CurRank());
  // Judged without boosts or earlier failures: if the plain chance is already certain, both rows
  // that deal with luck are hidden.
  const bool mayFail = step && CommanderRules::ChanceOf(*step, 0) < CommanderRules::kCertain;
  UpdateActive("ChanceRow", step != nullptr);
  for (const char* control : {"Boosts", "LuckRow"}) UpdateActive(control, mayFail);
  const CommanderData next = mCommander->Promoted();
  if (step) {
    // The chance is split into what the boosts give and what earlier failures add. With 60% in all
    // and 45% without the failures, the labels read 45% and +15%. The minimum keeps the added part
    // from going below zero.
    const int whole = CommanderRules::ChanceOf(*step, int(boosts), record.failed);
    const int own = std::min(whole, CommanderRules::ChanceOf(*step, int(boosts)));
    UpdateLabel("SuccessLabel", Percent(own));
    UpdateColor(Find<engine::Label>("SuccessLabel"), UICommonUtil::Ink(boosts ? "good" : "text"));
    UpdateLabel("BonusLabel", whole > own ? "+" + Percent(whole - own) : "");
    // A max_failed of 0 gives an empty line instead of a division by zero; 3 failures of 10 fill
    // it to 0.3.
    UpdateFillAmount(Find<engine::Sprite>("LuckLine"),
                     record.max_failed ? std::min(1.f, float(record.failed) / float(record.max_failed)) : 0);
    UpdateLabel("TipsLabel", Format(L("ID_CommanderTips"), step->Upgrade_successmakeupcount));
  }
  // What this rank unlocks, or else the next rank that unlocks more than attributes.
  std::string unlocks;
  // The search begins at the rank after this promotion and stops at the first one with a text. If
  // ranks 4 and 5 bring nothing and 6 does, a promotion to 4 announces rank 6. At the top rank
  // step is null, and the label is hidden.
  const int last = std::min(mCommander->protoCommander->max_stage, kMostRanks);
  for (int rank = next.CurRank(); step && unlocks.empty() && rank <= last; ++rank)
    if (const std::string brings = mCommander->RankBrings(rank); !brings.empty())
      unlocks = Format(L("ID_Tip_Value"), mCommander->GetMilitaryRankNameByrank(rank), brings);
  UpdateActive("UnlocksLabel", !unlocks.empty());
  UpdateLabel("UnlocksLabel", unlocks);
  // This runs again whenever the number of boosts changes, so the price follows the picker.
  ShowNext(next, {.next = step ? std::optional<Stage>(Stage{}) : std::nullopt,
                  .price = step ? std::optional(Items{CommanderRules::MedalsFor(*step, int(boosts))}) : std::nullopt,
                  .button = L("ID_MemberRankUp"),
                  .finished = L("ID_CommanderFullRank")});
}

void CommanderRankHandle::OnPaid() {
  const auto* step = CommanderRules::NextRank(*mCommander->protoCommander, mCommander->CurRank());
  if (!step) return;
  SoundReplace::PlayUISound("点击升级");
  // Uses the same formula and the same picker count as the price on show, so the request asks for
  // the medals that the player saw.
  const ItemCount medals = CommanderRules::MedalsFor(*step, int(mBoosts.GetItemCount()));
  PROTO_COMMANDER::TCM_COMMANDER_RANK_UP request{.commanderID = mCommander->CommanderStdID()};
  request.item.Make() = {.ItemID = std::uint32_t(medals.id), .ItemCount = std::uint32_t(medals.count)};
  mCost->Send(std::move(request));
}
