/*
 * Joins the commander tables with the server's records and answers what the player has, who serves
 * and what can be promoted or recruited. The store keeps just the server's records and the ids of
 * the posts. GetCommander builds a new CommanderData from them on each call, and most other
 * queries go through it. Its result is a copy, so changing it, as Learned and Promoted do for
 * their own copies, doesn't affect the store.
 */
#include "state/crew/commanders/CommanderDataManager.h"

#include "base/Format.h"
#include "base/MergeBy.h"
#include "state/crew/commanders/StrategyDatas.h"
#include "state/garage/items/ItemManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/enums.h"
#include "tables/ids.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <tuple>

using PROTO_COMMANDER::TCommander;

// ---- CommanderData: one commander

CommanderData::CommanderData(const StdCommander& row)
    : ServerCommander{.stdID = std::uint32_t(row.commanderid),
                      .level = std::uint32_t(row.start_level),
                      .rank = std::uint32_t(row.start_stage)},
      protoCommander(&row) {}

int CommanderData::CurLevel() const {
  // The server's level may exceed the table: 65 with a `max_level` of 60 counts as 60. The raw
  // value stays in ServerCommander, so callers that need a valid level should use this.
  return int(std::min<std::int64_t>(ServerCommander.level, protoCommander->max_level));
}
int CommanderData::CurRank() const {
  return int(std::min<std::int64_t>(ServerCommander.rank, protoCommander->max_stage));
}
std::string CommanderData::CommanderName() const { return L(protoCommander->commander_name); }
std::string CommanderData::CommanderDes() const { return L(protoCommander->story); }

std::string CommanderData::GetMilitaryRankNameByrank(int rank) const {
  // The row depends on the rank and the column on the country: for country 2, it is
  // "Upgrade_militaryrank_2".
  const auto* names = GetMetaData<StdCommanderRank>(CommanderRankKey(rank));
  return names ? L(names->GetStringProperty(Format("Upgrade_militaryrank_{0}", protoCommander->itemcountry))) : "";
}

bool CommanderData::IsMaxLevel() const { return CurLevel() >= protoCommander->max_level; }
bool CommanderData::IsMaxRank() const { return CurRank() >= protoCommander->max_stage; }

float CommanderData::LevelShare() const {
  const std::int64_t step = CommanderRules::ExpAfter(*protoCommander, CurLevel());
  // A step of 0 counts as full, which also avoids a division by zero. Otherwise 50 of 200 gives
  // 0.25.
  return step ? float(ServerCommander.cur_exp) / float(step) : 1;
}

std::vector<CommanderRules::UnlockSkillstruct> CommanderData::GetSkillList() const {
  return CommanderRules::SkillsOf(*protoCommander);
}

std::string CommanderData::RankBrings(int rank) const {
  std::string all;
  // Lists what exactly this rank unlocks, not what lower ranks already have. Skills without a
  // table row are left out.
  for (const auto& [id, from] : GetSkillList())
    if (const auto* skill = GetMetaData<StdScience>(id); skill && from == rank) AppendAnd(all, L(skill->name));
  if (const auto* points =
          GetMetaData<StdCommanderPromotestrategy>(CommanderStrategyKey(protoCommander->commanderid, rank)))
    AppendAnd(all, Format(L("ID_CommanderPointsMore"), points->strategy));
  return all;
}

bool CommanderData::bCommanderISStageup() const {
  // A commander that the player hasn't got has no next step here, whatever the player could pay.
  const auto* step = isHave ? CommanderRules::NextRank(*protoCommander, CurRank()) : nullptr;
  return step && ItemManager::CanPay(Items{CommanderRules::MedalsFor(*step, 0)});
}

const StdSynthesis* CommanderData::SynthesisInfo() const {
  const StdSynthesis* last = nullptr;  // later rows replace earlier ones
  // The highest ID wins regardless of the table's order: of matching recipes 12 and 40, it is 40.
  for (const StdSynthesis& recipe : GetMetaDataMap<StdSynthesis>())
    if (ESynthesisType(recipe.Tapy) == ESynthesisType::E_Commander &&
        recipe.parameter1 == protoCommander->commanderid && (!last || recipe.ID > last->ID))
      last = &recipe;
  return last;
}

bool CommanderData::CanRecruit() const {
  const StdSynthesis* recipe = isHave ? nullptr : SynthesisInfo();
  return recipe && ItemManager::CanPay(Items{{recipe->TargetItem, recipe->TargetNum}});
}

CommanderData CommanderData::Learned(std::int64_t exp) const {
  CommanderData next = *this;
  // Counts from the capped level, not the server's raw one. What is left after the last level
  // gained becomes the new `cur_exp`.
  const auto [level, rest] = CommanderRules::Learned(*protoCommander, {CurLevel(), ServerCommander.cur_exp}, exp);
  next.ServerCommander.level = std::uint32_t(level);
  next.ServerCommander.cur_exp = std::uint32_t(rest);
  return next;
}

CommanderData CommanderData::Promoted() const {
  CommanderData next = *this;
  // At the highest rank the copy is returned unchanged, so callers needn't check first.
  if (!IsMaxRank()) ++next.ServerCommander.rank;
  return next;
}

// ---- CommanderDataManager: all commanders

void CommanderDataManager::UpdateCommander(const TCommander& commander) {
  MergeBy(mOwned, commander, &TCommander::stdID);
}

void CommanderDataManager::UpdateCommanderSet(std::uint32_t chief, std::vector<std::uint32_t> seconds) {
  SetCurCommanderID = chief;
  SetCurCommanderIDSecend = std::move(seconds);
}

bool CommanderDataManager::GetIsHave(std::int32_t id) const {
  return std::ranges::find(mOwned, std::uint32_t(id), &TCommander::stdID) != mOwned.end();
}

std::optional<CommanderData> CommanderDataManager::GetCommander(std::uint32_t id) const {
  const auto* row = GetMetaData<StdCommander>(id);
  // Without a table row the result is empty, even for a commander in `mOwned`. Second relies on an
  // id of 0 having no row when nobody holds that post.
  if (!row) return {};
  CommanderData one(*row);
  if (const auto owned = std::ranges::find(mOwned, id, &TCommander::stdID); owned != mOwned.end()) {
    // Overwrites the initial values as a whole, including `status`, so the status has to be set
    // after this.
    one.ServerCommander = *owned;
    one.isHave = true;
    one.useFlag = id == SetCurCommanderID;
    one.IsAideFlag = std::ranges::count(SetCurCommanderIDSecend, id) > 0;
    // Someone who is both chief and second counts as chief. A commander without a post also gets
    // kChief, so check `useFlag` or `IsAideFlag` before relying on it.
    one.ServerCommander.status =
        // the server doesn't resend a commander whose post has changed
        one.IsAideFlag && !one.useFlag ? CommanderRules::kSecond : CommanderRules::kChief;
  }
  return one;
}

std::vector<TCommander> CommanderDataManager::Serving() const {
  std::vector<TCommander> all;
  // Takes the records from GetCommander because the `status` in `mOwned` may be out of date.
  for (const TCommander& one : mOwned)
    if (const auto commander = GetCommander(one.stdID); commander && (commander->useFlag || commander->IsAideFlag))
      all.push_back(commander->ServerCommander);
  std::ranges::stable_sort(all, {}, &TCommander::status);
  return all;
}

std::vector<CommanderData> CommanderDataManager::ListstdCommander() const {
  std::vector<CommanderData> all;
  // Hidden commanders are listed too once the player has them. The optional can be dereferenced
  // because the id comes from an existing row.
  for (const StdCommander& row : GetMetaDataMap<StdCommander>())
    if (row.display == 1 || GetIsHave(row.commanderid)) all.push_back(*GetCommander(std::uint32_t(row.commanderid)));
  // Descending, so true precedes false. The id is negated to put lower ids first among otherwise
  // equal commanders.
  std::ranges::sort(all, std::greater(), [](const CommanderData& one) {
    return std::tuple(one.useFlag, one.IsAideFlag, one.isHave, one.CurRank(), one.CurLevel(),
                      -one.protoCommander->commanderid);
  });
  return all;
}

bool CommanderDataManager::GetCommandersCanRankup() const {
  return std::ranges::any_of(mOwned, [this](const TCommander& one) {
    const auto commander = GetCommander(one.stdID);
    return commander && commander->bCommanderISStageup();
  });
}

int CommanderDataManager::CountWaiting() const {
  const auto opens = [](FunctionType function) {
    return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(function));
  };
  if (!opens(FunctionType::Commander)) return 0;
  // A commander built from the row alone has `isHave` false, so CanRecruit goes straight to the
  // recipe and its price.
  const bool recruits = std::ranges::any_of(GetMetaDataMap<StdCommander>(), [this](const StdCommander& row) {
    return row.display == 1 && !GetIsHave(row.commanderid) && CommanderData(row).CanRecruit();
  });
  const bool learns = opens(FunctionType::StrategicPoint) && StrategyDatas::Ins().CanLearn();
  // Adds kinds, not commanders: two possible promotions, no recruit and a skill to learn give 1 +
  // 0 + 1 = 2.
  return int(GetCommandersCanRankup()) + int(recruits) + int(learns);
}
