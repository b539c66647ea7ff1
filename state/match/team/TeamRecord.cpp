/*
 * Keeps one team's members and mode in step with the server's messages. TSM_TEAM_INFO replaces the
 * whole record and starts the team, the other Apply overloads edit it and do nothing while there
 * is no team, and Clear ends it. Listeners of `changed` are called after an edit is complete, so
 * they read the new state.
 */
#include "state/match/team/TeamRecord.h"

#include "core/state/GlobalDatas.h"
#include "rules/battle/ModeFunctions.h"
#include "rules/battle/TeamVehicle.h"
#include "tables/rows_guide.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_TEAM;

const StdTeamMode* TeamRecord::Mode() const { return exists_ ? GetMetaData<StdTeamMode>(info_.StdModeID) : nullptr; }

// The highest level among the rows for teams and for the mode's function: with 5 and 8 it is 8. A
// missing row adds no condition, and the result is at least 1.
std::uint32_t TeamRecord::LeastRank() const {
  const StdTeamMode* mode = Mode();
  std::uint32_t least = 1;
  for (const FunctionType function :
       {FunctionType::Team, mode ? FunctionOfMode(EMatchMode(mode->battle_mode)) : FunctionType::None})
    if (const auto* row = GetMetaData<StdFunctionOpen>(std::int32_t(function)))
      least = std::max(least, std::uint32_t(row->level));
  return least;
}

// Points into info_.Members, so it is valid only until that list changes.
stTeamMember* TeamRecord::Find(const std::string& role) {
  const auto found = std::ranges::find(info_.Members, role, &stTeamMember::MemberID);
  return found == info_.Members.end() ? nullptr : &*found;
}
const stTeamMember* TeamRecord::Member(const std::string& role) const {
  return const_cast<TeamRecord*>(this)->Find(role);
}
const stTeamMember* TeamRecord::Own() const { return Member(GlobalDatas::Datas().Uid); }

void TeamRecord::Change(const std::string& role, const std::function<void(stTeamMember&)>& change) {
  stTeamMember* member = exists_ ? Find(role) : nullptr;
  if (!member) return;
  change(*member);
  changed();
}

void TeamRecord::Apply(const TSM_TEAM_INFO& info) {
  info_ = info;
  exists_ = true;
  changed();
}
void TeamRecord::Apply(const TSM_TEAM_ADD& added) {
  // A member who is already listed isn't added again, and screens aren't told.
  if (!exists_ || !added.Members || Find(added.Members->MemberID)) return;
  info_.Members.push_back(*added.Members);
  changed();
}
void TeamRecord::Apply(const TSM_TEAM_DEL& gone) {
  if (exists_ && std::erase_if(info_.Members, [&](const stTeamMember& one) { return one.MemberID == gone.MemberID; }))
    changed();
}
void TeamRecord::Apply(const TSM_TEAM_READY& ready) {
  Change(ready.MemberID, [&](stTeamMember& member) { member.IsReady = ready.IsReady; });
}
void TeamRecord::Apply(const TSM_TEAM_CAPTAIN_CHG& captain) {
  if (!exists_) return;
  // In the guild war all members then say again that they are ready.
  const bool all = EMatchMode(captain.MatchMode) == EMatchMode::EMatchModeLegionWar;
  // Flags are taken away before they are given, so a captain who is named again still ends with
  // both at 1.
  for (stTeamMember& member : info_.Members) {
    if (all || member.IsCaptain == 1) member.IsCaptain = member.IsReady = 0;
    if (member.MemberID == captain.MemberID) member.IsCaptain = member.IsReady = 1;
  }
  changed();
}
void TeamRecord::Apply(const TSM_TEAM_CHANGE_MODE& mode) {
  if (!exists_) return;
  info_.StdModeID = mode.StdModeID;
  // Members have to confirm the new mode; the captain's flag stays as it is.
  for (stTeamMember& member : info_.Members)
    if (member.IsCaptain != 1) member.IsReady = 0;
  changed();
}
void TeamRecord::Apply(const TSM_TEAM_CHANGE_VEHICLE& vehicle) {
  Change(vehicle.MemberID, [&](stTeamMember& member) { TeamVehicle(member) = TeamVehicle(vehicle); });
}

void TeamRecord::Clear() {
  info_ = {};
  // A second Clear finds exists_ false and doesn't call `changed` again.
  if (std::exchange(exists_, false)) changed();
}
