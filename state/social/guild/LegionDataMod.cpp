#include "state/social/guild/LegionDataMod.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kDonations = 30, kDraws = 30, kEvents = 100;  // maximum lengths of the logs

// Whether the player still has to meet this member.
std::string NewMemberKey(const std::string& member) {
  return Format("{0}_Member_{1}", GlobalDatas::Datas().Uid, member);
}

// The guild whose members the player has looked at.
std::string VisitedKey() { return Format("{0}_{1}", GlobalDatas::Datas().Uid, PrefsTyp_First_Open_LegionMemberUI); }

// Other servers may send more.
template <class T> std::vector<T> Latest(const std::vector<T>& log, std::size_t most) {
  return {log.end() - std::ptrdiff_t(std::min(log.size(), most)), log.end()};
}

template <class T> void AddLine(std::vector<T>& log, const T& line, std::size_t most) {
  log.push_back(line);
  if (log.size() > most) log.erase(log.begin());
}

}  // namespace

// ---- the guild, and the player's rights in it

std::string LegionDataMod::Notice() const {
  return Info->Notice.empty() ? L("ID_Legion_Notice_Default_Content") : std::string(Info->Notice);
}
std::string LegionDataMod::Manifesto() const {
  return Info->Manifesto.empty() ? L("ID_Legion_Manifesto_Default_Content") : std::string(Info->Manifesto);
}
bool LegionDataMod::IsMaxLevel() const {
  return Info && GetMetaData<StdLegion>(Level()) && !GetMetaData<StdLegion>(Level() + 1);
}
std::uint32_t LegionDataMod::UpLevelNeedExp() const {
  const StdLegion* next = Info ? GetMetaData<StdLegion>(Level() + 1) : nullptr;
  return next ? std::uint32_t(next->MaxExp) : 0;
}
const StdLegionMemLimit* LegionDataMod::GetJobPower() const {
  return Info ? GetMetaData<StdLegionMemLimit>(Info->Job) : nullptr;
}
bool LegionDataMod::May(std::int32_t StdLegionMemLimit::* right) const {
  const StdLegionMemLimit* power = GetJobPower();
  return power && power->*right != 0;
}

bool LegionDataMod::IsNewMember(const std::string& role) const {
  const auto member = CacheDictMemberAllIds.find(role);
  return member != CacheDictMemberAllIds.end() && member->second;
}
void LegionDataMod::Meet(const std::string& member) {
  GamePrefs::SetBoolValue(NewMemberKey(member), false);
  CacheDictMemberAllIds[member] = false;
}
bool LegionDataMod::TakeFirstVisit() const {
  const bool first = GamePrefs::GetStringValue(VisitedKey()) != Id;
  GamePrefs::SetStringValue(VisitedKey(), Id);
  return first;
}

bool LegionDataMod::HaveDonateCount() const {
  return std::ranges::any_of(CacheDonateData, [](const TDonate& one) {
    return one.DonateCount < one.MaxDonateCount && ItemManager::GetItemCount(one.ItemID) >= one.Count;
  });
}
bool LegionDataMod::IsShowLegionRedPoint() const {
  if (!FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::ArmyGroup))) return false;
  if (!GuideDatas::IsFinished()) return false;
  return Exist() && (HaveNewApprove || HaveWelfareCount || HaveDonateCount());
}

// ---- messages of the server

void LegionDataMod::Clean() {
  Id.clear();
  invites = false;
  Info.reset();
  Applications.clear();
  CacheDonateData.clear();
  Welfare = {};
  CacheLogData.clear();
  CacheLogDonate.clear();
  CacheLogWelfare.clear();
}

void LegionDataMod::Apply(const TSM_ARMY_ID& message) {
  if (Exist() && Id != message.ID) {
    ChatMsgDataManager::Ins().DeleteChatMsg(ChatChannel::Legion);
    // If the player joins again later, all members count as new.
    for (const auto& [role, isNew] : CacheDictMemberAllIds) GamePrefs::ClearKey(NewMemberKey(role));
    CacheDictMemberAllIds.clear();
    LegionMeberList.clear();
    SelfLegionMember.reset();
    JobInfos.clear();  // servers needn't send them again with the same guild, and can't be asked for them
  }
  // The guild may have expelled the player while they were away.
  if (GamePrefs::GetStringValue(VisitedKey()) != message.ID) GamePrefs::ClearKey(VisitedKey());
  Clean();
  Id = message.ID;
  HaveWelfareCount = message.WelfareCountSurplus != 0;
  HaveNewApprove = message.ApproveCount != 0;
  OnReceiveLegionId();
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_INFO& message) {
  const bool celebrates = Info->ShowSpecially;  // the server says it once, and the first page hasn't shown it yet
  Info = message;
  Info.Make().ShowSpecially |= celebrates;
  changed();
}
void LegionDataMod::Apply(const TSM_MEMBER_LIST& message) {
  LegionMeberList.clear();
  for (const TMember& one : message.List) {
    if (GlobalDatas::Datas().IsSelf(one.RoleID)) {
      SelfLegionMember = one;
      continue;
    }
    LegionMeberList.push_back(one);
    if (!CacheDictMemberAllIds.contains(one.RoleID))
      CacheDictMemberAllIds[one.RoleID] = GamePrefs::GetBoolValue(NewMemberKey(one.RoleID), true);
  }
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_JOB_INFO& message) {
  JobInfos = message.info_list;
  changed();
}

void LegionDataMod::Apply(const TSM_APPROVE_LIST& message) {
  Applications = message.List;
  HaveNewApprove &= !Applications.empty();
  changed();
}
void LegionDataMod::Apply(const TSM_APPROVE_ADD& message) {
  Applications.push_back({.ID = message.ID, .RoleID = message.RoleID});
  HaveNewApprove = true;
  changed();
}
void LegionDataMod::Apply(const TSM_APPROVE_DEL& message) {
  std::erase_if(Applications, [&](const TApprove& one) { return one.ID == message.ID; });
  HaveNewApprove &= !Applications.empty();
  changed();
}

void LegionDataMod::Apply(const TSM_DONATE_SET& message) {
  CacheDonateData = message.List;
  changed();
}
void LegionDataMod::Apply(const TSM_DONATE_COUNT& message) {
  const auto one = std::ranges::find(CacheDonateData, message.List->ItemID, &TDonate::ItemID);
  if (one != CacheDonateData.end()) one->DonateCount = message.List->Count;
  OnReceiveLegionDonateCount(*message.List);
  changed();
}
void LegionDataMod::Apply(const TSM_WELFARE_INFO& message) {
  auto places = std::move(Welfare.List);
  Welfare = message;
  if (Welfare.List.empty()) Welfare.List = std::move(places);  // other servers may leave them out
  HaveWelfareCount = message.Count < message.MaxCount;
  changed();
}
void LegionDataMod::Apply(const TSM_WELFARE_RESULT& message) {
  Welfare.Count = message.Count;
  HaveWelfareCount = message.Count < Welfare.MaxCount;
  bool shown = false;
  OnReceiveLegionWelfareResult(message, shown);
  // Each draw may change the wheel: its prize is one of those that were there before. After a restart of the game the
  // result can arrive first.
  const auto come = ObtainItemData::CreatObtainItemData();
  for (const TWelfareList& drawn : message.List) {
    for (const TWelfare& place : Welfare.List.empty() ? drawn.NextList : Welfare.List)
      if (place.ID == drawn.ID) come->Add(ItemData::CreatItemData(place.ItemID, place.Count));
    if (!drawn.NextList.empty()) Welfare.List = drawn.NextList;
  }
  changed();
  if (!shown) ObtainEvents::Ins().show(come);
}

void LegionDataMod::Apply(const TSM_LOG_ARMY_LIST& message) {
  CacheLogData = message.List;
  std::ranges::stable_sort(CacheLogData, {}, &TlogArmy::Time);  // else a new event would remove the latest one
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_WELFARE_LIST& message) {
  CacheLogWelfare = Latest(message.List, kDraws);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_DONATE_LIST& message) {
  CacheLogDonate = Latest(message.List, kDonations);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_ARMY_ADD& message) {
  AddLine(CacheLogData, *message.Log, kEvents);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_WELFARE_ADD& message) {
  AddLine(CacheLogWelfare, *message.Log, kDraws);
  changed();
}
void LegionDataMod::Apply(const TSM_LOG_DONATE_ADD& message) {
  AddLine(CacheLogDonate, *message.Log, kDonations);
  changed();
}

// ---- changes of the guild's record

void LegionDataMod::Apply(const TSM_ARMY_EXP_CHG& message) {
  TSM_ARMY_INFO& info = Info.Make();
  const std::uint32_t before = std::exchange(info.Level, message.Level);
  info.Exp = message.Exp;
  info.MemberMax = message.MemberMax;
  info.InviteCountMax = message.InviteCountMax;
  if (before != message.Level) OnReceiveLegionLevelChange(message.Level);
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NAME_CHG& message) {
  Info.Make().Name = message.Name;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NOTICE_CHG& message) {
  Info.Make().Notice = message.Notice;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MANIFESTO_CHG& message) {
  Info.Make().Manifesto = message.Manifesto;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MEMBER_COUNT_CHG& message) {
  Info.Make().Member = message.Member;
  Info.Make().MemberMax = message.MemberMax;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_MASTER_CHG& message) {
  Info.Make().MasterID = message.MasterID;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_JOINSET_CHG& message) {
  Info.Make().JoinLevel = message.JoinLevel;
  Info.Make().JoinVip = message.JoinVip;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_APPROVE_CHG& message) {
  Info.Make().JoinSet = message.JoinSet;
  changed();
}
void LegionDataMod::Apply(const TSM_INVITE_COUNT& message) {
  Info.Make().InviteCount = message.Count;
  changed();
}
void LegionDataMod::Apply(const TSM_ARMY_NEW_JOB& message) {
  const bool approved = May(&StdLegionMemLimit::Approval);
  Info.Make().Job = message.Job;
  if (!May(&StdLegionMemLimit::Approval)) {
    Applications.clear();
    HaveNewApprove = false;
  } else if (!approved) {
    HaveNewApprove = true;  // until the list, which comes next, is empty
  }
  changed();
}
void LegionDataMod::Apply(const TSM_CONTRIBUTION_CHG& message) {
  Info.Make().Contribution = message.Value;
  changed();
}
