#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "tables/rows_guild.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The player's guild, from the server. Screens redraw whenever it calls `changed`:
//
//   Listen(LegionDataMod::Ins().changed, &MineUILogic::ReloadDatas);
//   UpdateActive("NoticeButton", LegionDataMod::Ins().May(&StdLegionMemLimit::Notice));
struct LegionDataMod : LoginDatas<LegionDataMod> {
  std::string Id;  // empty: in none
  bool Exist() const { return !Id.empty(); }
  bool isKnown = false;  // since they logged in
  bool isNew = false;    // they have just joined, and get its name next
  bool invites = false;  // somebody else's guild has taken them, and they haven't been there yet

  proto::One<PROTO_ARMY_FRAME::TSM_ARMY_INFO> Info;
  std::uint32_t Level() const { return Info->Level; }
  std::string Notice() const;  // or the default text if there is none
  std::string Manifesto() const;
  bool IsMaxLevel() const;
  std::uint32_t UpLevelNeedExp() const;                                        // 0 at the highest level
  bool CanInvite() const { return Info->InviteCount < Info->InviteCountMax; }  // into the world's chat, today
  const StdLegionMemLimit* GetJobPower() const;                                // what their post allows; null: nothing
  bool May(std::int32_t StdLegionMemLimit::* right) const;

  // ---- its members
  std::vector<PROTO_ARMY_FRAME::TMember> LegionMeberList;  // the others, the highest posts first
  proto::One<PROTO_ARMY_FRAME::TMember> SelfLegionMember;
  std::vector<PROTO_ARMY_FRAME::TJobInfo> JobInfos;      // officers, including the leader
  std::vector<PROTO_ARMY_FRAME::TApprove> Applications;  // for members who can accept them
  // Members who have joined since the player last opened the list. Settings store the known ones.
  bool IsNewMember(const std::string& role) const;
  void Meet(const std::string& member);
  bool TakeFirstVisit() const;  // to the list, in this guild: true only once

  // ---- red dots
  bool HaveNewApprove = false;    // applications that they haven't looked at
  bool HaveWelfareCount = false;  // draws of the wheel
  bool HaveDonateCount() const;   // the player has an item that they can still donate today
  bool IsShowLegionRedPoint() const;

  // ---- donations, the wheel, and logs
  std::vector<PROTO_ARMY_FRAME::TDonate> CacheDonateData;
  PROTO_ARMY_FRAME::TSM_WELFARE_INFO Welfare{};  // the wheel's prizes, and the number of draws today
  std::vector<PROTO_ARMY_FRAME::TlogArmy> CacheLogData;
  std::vector<PROTO_ARMY_FRAME::TlogDonate> CacheLogDonate;    // the latest 30
  std::vector<PROTO_ARMY_FRAME::TlogWelfare> CacheLogWelfare;  // the latest 30

  VoidFunctionCallback changed;  // after each message
  // Events that can't be derived from the data. They are called before `changed`.
  VoidFunctionCallback OnReceiveLegionId;                       // the player has joined or left a guild
  TFunctionCallback<std::uint32_t> OnReceiveLegionLevelChange;  // the new level
  // `shown`: the wheel shows the prizes. Otherwise a window does, such as after a lost connection.
  Callback<void(const PROTO_ARMY_FRAME::TSM_WELFARE_RESULT&, bool& shown)> OnReceiveLegionWelfareResult;
  TFunctionCallback<const PROTO_ARMY_FRAME::TDonateCount&> OnReceiveLegionDonateCount;
  // the result of a search, or all guilds
  TFunctionCallback<const PROTO_ARMY_FRAME::TSM_ARMY_LIST&> OnReceiveLegionList;
  TFunctionCallback<std::uint32_t> OnReceiveLegionError;

  // ---- what the server says (GuildMessages.cpp)
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_ID& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_INFO& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_MEMBER_LIST& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_JOB_INFO& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_LIST& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_ADD& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_DEL& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_DONATE_SET& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_DONATE_COUNT& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_WELFARE_INFO& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_WELFARE_RESULT& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_ARMY_LIST& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_WELFARE_LIST& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_DONATE_LIST& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_ARMY_ADD& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_WELFARE_ADD& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_DONATE_ADD& message);
  // Changes of `Info`. Without it there is nothing to change: the game then asks for all of it.
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_EXP_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NAME_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NOTICE_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MANIFESTO_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MEMBER_COUNT_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MASTER_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_JOINSET_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_APPROVE_CHG& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_INVITE_COUNT& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NEW_JOB& message);
  void Apply(const PROTO_ARMY_FRAME::TSM_CONTRIBUTION_CHG& message);

private:
  void Clean();
  std::map<std::string, bool> CacheDictMemberAllIds;  // true: not yet
};

// The parameter of LegionMainUILogic.
enum class LegionTabType : std::int32_t { TabMain, TabShop, TabWelfare, TabDonate, TabMember, TabSkill };
