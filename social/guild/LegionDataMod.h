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
  bool isTold = false;  // since they logged in
  bool isNew = false;   // they have just joined, and get its name next

  proto::One<PROTO_ARMY_FRAME::TSM_ARMY_INFO> Info;
  std::uint32_t Level() const { return Info->Level; }
  std::string Notice() const;  // or the default text until somebody writes one
  std::string Manifesto() const;
  bool IsLeader() const;  // has any post
  bool IsMaxLevel() const;
  std::uint32_t UpLevelNeedExp() const;                                        // 0 at the highest level
  bool CanInvite() const { return Info->InviteCount < Info->InviteCountMax; }  // into the world's chat, today
  const StdLegionMemLimit* GetJobPower() const;                                // what their post allows; null: nothing
  bool May(std::int32_t StdLegionMemLimit::*right) const;

  // ---- its members
  std::vector<PROTO_ARMY_FRAME::TMember> LegionMeberList;  // the others, the highest posts first
  proto::One<PROTO_ARMY_FRAME::TMember> SelfLegionMember;
  std::vector<PROTO_ARMY_FRAME::TJobInfo> JobInfos;      // officers, including the leader
  std::vector<PROTO_ARMY_FRAME::TApprove> Applications;  // for members who can accept them
  // Whom they have not met in the list yet. Stored settings remember the others.
  bool IsNewMember(const std::string& role) const;
  void Meet(const std::string& member);

  // ---- what waits for them
  bool HaveNewApprove = false;    // applications that they haven't looked at
  bool HaveWelfareCount = false;  // draws of the wheel
  bool HaveDonateCount() const;   // something that they have, and may still give today
  bool IsShowLegionRedPoint() const;

  // ---- donations, the wheel, and logs
  std::vector<PROTO_ARMY_FRAME::TDonate> CacheDonateData;
  PROTO_ARMY_FRAME::TSM_WELFARE_INFO Welfare{};  // the wheel's prizes, and the number of draws today
  std::vector<PROTO_ARMY_FRAME::TlogArmy> CacheLogData;
  std::vector<PROTO_ARMY_FRAME::TlogDonate> CacheLogDonate;    // the latest 30
  std::vector<PROTO_ARMY_FRAME::TlogWelfare> CacheLogWelfare;  // the latest 30

  VoidFunctionCallback changed;  // after each message
  // Moments that a screen can't see in what it holds. They come before `changed`.
  VoidFunctionCallback OnReceiveLegionId;                       // they have come into a guild, or out of it
  TFunctionCallback<std::uint32_t> OnReceiveLegionLevelChange;  // the new level
  TFunctionCallback<const PROTO_ARMY_FRAME::TSM_WELFARE_RESULT&> OnReceiveLegionWelfareResult;
  TFunctionCallback<const PROTO_ARMY_FRAME::TDonateCount&> OnReceiveLegionDonateCount;
  TFunctionCallback<const PROTO_ARMY_FRAME::TSM_ARMY_LIST&> OnReceiveLegionList;  // guilds that they look for
  TFunctionCallback<std::uint32_t> OnReceiveLegionError;

  // ---- what the server says (GuildMessages.cpp)
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_ID& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_INFO& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_MEMBER_LIST& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_JOB_INFO& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_LIST& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_ADD& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_APPROVE_DEL& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_DONATE_SET& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_DONATE_COUNT& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_WELFARE_INFO& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_WELFARE_RESULT& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_ARMY_LIST& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_WELFARE_LIST& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_DONATE_LIST& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_ARMY_ADD& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_WELFARE_ADD& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_LOG_DONATE_ADD& told);
  // Changes of `Info`. Without it there is nothing to change: the game then asks for all of it.
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_EXP_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NAME_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NOTICE_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MANIFESTO_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MEMBER_COUNT_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_MASTER_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_JOINSET_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_APPROVE_CHG& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_INVITE_COUNT& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_ARMY_NEW_JOB& told);
  void Apply(const PROTO_ARMY_FRAME::TSM_CONTRIBUTION_CHG& told);

private:
  void Clean();
  std::map<std::string, bool> CacheDictMemberAllIds;  // true: not yet
};

// The parameter of LegionMainUILogic.
enum class LegionTabType : std::int32_t { TabMain, TabShop, TabWelfare, TabDonate, TabMember, TabSkill };
