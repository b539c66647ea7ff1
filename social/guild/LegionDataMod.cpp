/*
 * Keeps the client's copy of the player's guild and answers questions about rights, limits and red
 * dots from it. Server messages arrive in the Apply overloads, which store what was told and end
 * with changed(), so listeners find the data already updated. TSM_ARMY_ID comes before the rest in
 * effect: it wipes everything cached, and later messages fill it again. The two flags
 * HaveWelfareCount and HaveNewApprove are kept beside the lists, because the first message brings
 * them before the lists are there.
 */
#include "social/guild/LegionDataMod.h"

#include "core/setting/GamePrefs.h"
#include "garage/items/ItemManager.h"
#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "social/chat/ChatMsgDataManager.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kDonations = 30, kDraws = 30, kEvents = 100;  // maximum lengths of the logs

// Drops the oldest line once the log is full: with 100 events, the 101st is appended and the first
// erased.
template <class T> void AddLine(std::vector<T>& log, const T& line, std::size_t most) {
  log.push_back(line);
  if (log.size() > most) log.erase(log.begin());
}

}  // namespace

// ---- the guild, and the player's rights in it

std::string LegionDataMod::Notice() const {
  // An empty text means that the guild has written none, so the default is shown. Info must be
  // present here.
  return Info->Notice.empty() ? L("ID_Legion_Notice_Default_Content") : std::string(Info->Notice);
}
std::string LegionDataMod::Manifesto() const {
  return Info->Manifesto.empty() ? L("ID_Legion_Manifesto_Default_Content") : std::string(Info->Manifesto);
}
// True for every job above the normal one, not just for the highest.
bool LegionDataMod::IsLeader() const { return Info->Job > eArmyJob_Normal; }
bool LegionDataMod::IsMaxLevel() const {
  // The highest level is the one with a row in StdLegion but none after it. The first lookup keeps
  // a level missing from the table from counting as the highest.
  return Info && GetMetaData<StdLegion>(Level()) && !GetMetaData<StdLegion>(Level() + 1);
}
std::uint32_t LegionDataMod::UpLevelNeedExp() const {
  // The need is stored in the row of the next level: at level 4, row 5 is read. 0 means that there
  // is no next level, or no guild record yet.
  const StdLegion* next = Info ? GetMetaData<StdLegion>(Level() + 1) : nullptr;
  return next ? std::uint32_t(next->MaxExp) : 0;
}
const StdLegionMemLimit* LegionDataMod::GetJobPower() const {
  return Info ? GetMetaData<StdLegionMemLimit>(Info->Job) : nullptr;
}
bool LegionDataMod::May(std::int32_t StdLegionMemLimit::*right) const {
  const StdLegionMemLimit* power = GetJobPower();
  // No record or no row for the job means no right, so callers needn't check for a guild first.
  return power && power->*right != 0;
}

bool LegionDataMod::IsNewMember(const std::string& role) const {
  // Somebody who isn't in the map counts as not new.
  const auto member = CacheDictMemberAllIds.find(role);
  return member != CacheDictMemberAllIds.end() && member->second;
}
void LegionDataMod::Meet(const std::string& member) {
  // Both are needed: IsNewMember reads the map, while the stored value keeps the member known
  // after a restart. This doesn't call changed().
  GamePrefs::SetBoolValue(member, false);
  CacheDictMemberAllIds[member] = false;
}

bool LegionDataMod::HaveDonateCount() const {
  return std::ranges::any_of(CacheDonateData, [](const TDonate& one) {
    // A donation must be both left and affordable. At 2 of 3 donations with a price of 100, owning
    // 100 items is enough and 99 is not.
    return one.DonateCount < one.MaxDonateCount && ItemManager::GetItemCount(one.ItemID) >= one.Count;
  });
}
bool LegionDataMod::IsShowLegionRedPoint() const {
  // While the function is locked or the guide is still running, no dot appears, whatever waits.
  if (!FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::ArmyGroup))) return false;
  if (!FunctionGuideSubsystem::IsFunctionGuideFinish()) return false;
  return Exist() && (HaveNewApprove || HaveWelfareCount || HaveDonateCount());
}

// ---- messages of the server

void LegionDataMod::Clean() {
  // Leaves HaveWelfareCount, HaveNewApprove and CacheDictMemberAllIds alone; Apply(TSM_ARMY_ID)
  // deals with these itself.
  Id.clear();
  Info.reset();
  LegionMeberList.clear();
  SelfLegionMember.reset();
  JobInfos.clear();
  Applications.clear();
  CacheDonateData.clear();
  Welfare = {};
  CacheLogData.clear();
  CacheLogDonate.clear();
  CacheLogWelfare.clear();
}

void LegionDataMod::Apply(const TSM_ARMY_ID& told) {
  // Has to run before Clean, which empties the old Id. The chat goes only when the guild really
  // changes; the same ID told again keeps it, though the cached lists are still dropped.
  if (Exist() && Id != told.ID) ChatMsgDataManager::Ins().DeleteChatMsg(ChatChannel::Legion);
  Clean();
  Id = told.ID;
  HaveWelfareCount = told.WelfareCountSurplus != 0;
  HaveNewApprove = told.ApproveCount != 0;
  if (!Exist()) {  // if the player joins again later, all members count as new
    // The map is the only record of which keys were stored, so they are cleared before it is.
    for (const auto& [role, isNew] : CacheDictMemberAllIds) GamePrefs::ClearKey(role);
    CacheDictMemberAllIds.clear();
    GamePrefs::ClearKey(PrefsTyp_First_Open_LegionMemberUI);
  }
  OnReceiveLegionId();
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_INFO& told) {
  Info = told;
  changed();
}
void LegionDataMod::Apply(const TSM_MEMBER_LIST& told) {
  LegionMeberList.clear();
  for (const TMember& one : told.List) {
    // The player is kept apart, so LegionMeberList holds only the others.
    if (GlobalDatas::Datas().IsSelf(one.RoleID)) {
      SelfLegionMember = one;
      continue;
    }
    LegionMeberList.push_back(one);
    // The stored value is read once for each member, and one without a value is new. Entries stay
    // in the map when somebody leaves, so a member who returns isn't new again.
    if (!CacheDictMemberAllIds.contains(one.RoleID))
      CacheDictMemberAllIds[one.RoleID] = GamePrefs::GetBoolValue(one.RoleID, true);
  }
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_JOB_INFO& told) {
  JobInfos = told.info_list;
  changed();
}

void LegionDataMod::Apply(const TSM_APPROVE_LIST& told) {
  Applications = told.List;
  // Can only put the dot out, never light it: a list with entries may hold applications already
  // seen. New ones light it through TSM_APPROVE_ADD.
  HaveNewApprove &= !Applications.empty();
  changed();
}
void LegionDataMod::Apply(const TSM_APPROVE_ADD& told) {
  Applications.push_back({.ID = told.ID, .RoleID = told.RoleID});
  HaveNewApprove = true;
  changed();
}
void LegionDataMod::Apply(const TSM_APPROVE_DEL& told) {
  std::erase_if(Applications, [&](const TApprove& one) { return one.ID == told.ID; });
  HaveNewApprove &= !Applications.empty();
  changed();
}

void LegionDataMod::Apply(const TSM_DONATE_SET& told) {
  CacheDonateData = told.List;
  changed();
}
void LegionDataMod::Apply(const TSM_DONATE_COUNT& told) {
  const auto one = std::ranges::find(CacheDonateData, told.List->ItemID, &TDonate::ItemID);
  // An item that isn't in the list changes nothing there, but OnReceiveLegionDonateCount is still
  // called.
  if (one != CacheDonateData.end()) one->DonateCount = told.List->Count;
  OnReceiveLegionDonateCount(*told.List);
  changed();
}
void LegionDataMod::Apply(const TSM_WELFARE_INFO& told) {
  Welfare = told;
  HaveWelfareCount = told.Count < told.MaxCount;
  changed();
}
void LegionDataMod::Apply(const TSM_WELFARE_RESULT& told) {
  Welfare.Count = told.Count;
  // The result is measured against the maximum from the last TSM_WELFARE_INFO. With 3 allowed, a
  // count of 2 keeps the dot and 3 puts it out.
  HaveWelfareCount = told.Count < Welfare.MaxCount;
  OnReceiveLegionWelfareResult(told);
  changed();
}

void LegionDataMod::Apply(const TSM_LOG_ARMY_LIST& told) {
  CacheLogData = told.List;
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_WELFARE_LIST& told) {
  CacheLogWelfare = told.List;
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_DONATE_LIST& told) {
  CacheLogDonate = told.List;
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_ARMY_ADD& told) {
  AddLine(CacheLogData, *told.Log, kEvents);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_WELFARE_ADD& told) {
  AddLine(CacheLogWelfare, *told.Log, kDraws);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_DONATE_ADD& told) {
  AddLine(CacheLogDonate, *told.Log, kDonations);
  changed();
}

// ---- changes of the guild's record

void LegionDataMod::Apply(const TSM_ARMY_EXP_CHG& told) {
  TSM_ARMY_INFO& info = Info.Make();
  // The old level is taken while the new one is stored. Going from 4 to 5 raises the event below,
  // while gaining experience within level 5 doesn't; the event comes last, so its listeners see
  // the new limits too.
  const std::uint32_t before = std::exchange(info.Level, told.Level);
  info.Exp = told.Exp;
  info.MemberMax = told.MemberMax;
  info.InviteCountMax = told.InviteCountMax;
  if (before != told.Level) OnReceiveLegionLevelChange(told.Level);
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NAME_CHG& told) {
  Info.Make().Name = told.Name;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NOTICE_CHG& told) {
  Info.Make().Notice = told.Notice;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MANIFESTO_CHG& told) {
  Info.Make().Manifesto = told.Manifesto;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MEMBER_COUNT_CHG& told) {
  Info.Make().Member = told.Member;
  Info.Make().MemberMax = told.MemberMax;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MASTER_CHG& told) {
  Info.Make().MasterID = told.MasterID;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_JOINSET_CHG& told) {
  Info.Make().JoinLevel = told.JoinLevel;
  Info.Make().JoinVip = told.JoinVip;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_APPROVE_CHG& told) {
  Info.Make().JoinSet = told.JoinSet;
  changed();
}
void LegionDataMod::Apply(const TSM_INVITE_COUNT& told) {
  Info.Make().InviteCount = told.Count;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NEW_JOB& told) {
  Info.Make().Job = told.Job;
  // May reads the job stored just above, so the order matters. Whoever loses the right to approve
  // also loses the applications and their dot.
  if (!May(&StdLegionMemLimit::Approval)) {
    Applications.clear();
    HaveNewApprove = false;
  }
  changed();
}
void LegionDataMod::Apply(const TSM_CONTRIBUTION_CHG& told) {
  Info.Make().Contribution = told.Value;
  changed();
}
