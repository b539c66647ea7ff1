#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_MEMBER.h"
#include "rules/crew/MemberRules.h"
#include "state/garage/properties/PropShowProperty.h"
#include "tables/enums.h"

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct StdItem;
struct StdMember;

// A bonus that a stage unlocks.
struct UnLockMemberBufferStruct {
  int LockLevel = 0;  // the stage
  PropShowProperty LockPsp;
};

// A crew member: the server's record, and their row.
struct MemberData {
  // Null if the tables don't have them.
  static std::shared_ptr<MemberData> CreateMemberData(PROTO_MEMBER::TMember member);
  // The member that an item gives; `grown`: fully developed. Null for other items.
  static std::shared_ptr<MemberData> CreateMemberData(const StdItem* card, bool grown);

  PROTO_MEMBER::TMember serverMember;
  const StdMember* protoMember = nullptr;

  MemberVehicleTypeEnum MVehicleType() const;
  std::string MemberName() const;
  std::string MemberTypeName() const;  // their place, as vehicles of their kind call it
  std::string RankName() const;        // of their stage
  bool IsMaxLevel() const;
  float LevelShare() const;  // of the way to their next level; 1 at the highest
  bool SamePlace(const MemberData& other) const;
  bool bCanReplaceMember() const;  // in service, although there is a better replacement
  bool bMemberISStageup() const;   // the player has what their promotion takes

  // has experience or a higher stage, so dismissing them needs a confirmation
  bool HasGrown() const { return serverMember.Level > 1 || serverMember.Stage > 1; }
  bool IsMaxRank() const;
  MemberRules::PromotionPrice StageUpPrice() const;
  MemberData Learned(std::int64_t exp) const;  // the member with this much more experience
  MemberData Promoted() const;                 // the member with the next stage, if there is one

  std::vector<PropShowProperty> GetMemberPropertyList() const;                // their current attributes
  std::vector<UnLockMemberBufferStruct> GetMemberUnlockPropertyList() const;  // stage by stage, up to their highest
};

// The player's crews. Only the server's messages change them (MemberMessages.cpp).
struct MemberDataManager : LoginDatas<MemberDataManager> {
  using Member = std::shared_ptr<MemberData>;
  using Members = std::vector<Member>;

  // A new list from the server replaces the old one as soon as it is complete.
  void BeginList() { mComing.emplace(); }
  void EndList();

  void AddMember(PROTO_MEMBER::TMember member);  // unless they exist already
  void DelMember(const std::string& id);
  void UpdateMemberWhenLevelUp(const std::string& id, std::uint32_t exp, std::uint32_t level);
  void UpdateMemberWhenRankUp(const std::string& id, std::uint32_t stage);
  void UpdateMemberWhenSelect(const std::string& id);

  std::size_t Count() const { return mProtomemberList.size(); }  // active or not
  std::size_t CountOf(const StdMember& row) const;               // the same member several times
  std::uint32_t most = 0;                                        // for whom there is room; 0: the server doesn't say
  bool IsFull() const { return most && Count() >= most; }
  Members GetCurSelectMemberListByVehicletype(MemberVehicleTypeEnum type) const;  // active members, by their places
  Members GetSampleMemberTypeList(const MemberData& member) const;  // possible replacements, the best first
  // Members who can be spent for this one's promotion, the worst first.
  Members GetSampleMemberByMemberStdID(const MemberData& member) const;
  // Members who aren't active on vehicles of this kind, the best first.
  Members GetLeaveMemberList(MemberVehicleTypeEnum type) const;
  bool MemberRedPoint() const;  // a member can be promoted, or there is a better replacement

private:
  Member Find(const std::string& id) const;
  Members mProtomemberList;
  std::optional<Members> mComing;
};

// For screens that show them: something has changed.
struct MemberEvents : RunDatas<MemberEvents> {
  VoidFunctionCallback OnMembersChanged;
  TFunctionCallback<std::shared_ptr<MemberData>> OnMemberAdded;  // after that
};
