/*
 * Joins the server's records of crew members with their table rows, and keeps the player's list of
 * them. A complete list arrives between BeginList and EndList and is gathered in mComing, while
 * the methods that read go on using mProtomemberList. Later updates change the shared MemberData
 * objects in place, so whoever holds a pointer to one sees them. The checks for replacement and
 * promotion start at a member but ask the manager for candidates, so they depend on the current
 * list.
 */
#include "state/crew/members/MemberDataManager.h"

#include "base/Enum.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/items/ItemManager.h"
#include "tables/ids.h"
#include "tables/rows_crew.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>
#include <tuple>

using PROTO_MEMBER::TMember;
using namespace VehiclePropertyManager;

namespace {

// Sort key: better members compare greater.
auto Worth(const MemberData& member) {
  // Stars decide first, then the stage, then the level: 4 stars at stage 1 and level 1 beat 3
  // stars at stage 5 and level 40. Experience within a level doesn't count.
  return std::tuple(member.protoMember->memberstar, member.serverMember.Stage, member.serverMember.Level);
}

}  // namespace

// ---- MemberData: one crew member

std::shared_ptr<MemberData> MemberData::CreateMemberData(TMember member) {
  const auto* row = GetMetaData<StdMember>(member.MemberStdID);
  // Members without a row are refused here, because the other methods use protoMember without a
  // check.
  return row ? std::make_shared<MemberData>(MemberData{std::move(member), row}) : nullptr;
}

std::shared_ptr<MemberData> MemberData::CreateMemberData(const StdItem* card, bool grown) {
  if (!TurnsInto(card, PROTO_ITEMPACK::ItemType_Member)) return nullptr;
  const auto* row = GetMetaData<StdMember>(card->item_to_param2);
  if (!row) return nullptr;
  // MemberID stays empty, since this member comes from the tables and not from the server.
  return CreateMemberData({.MemberStdID = std::uint32_t(row->memberid),
                           .Level = std::uint32_t(grown ? row->max_level : card->item_to_param3),
                           .Stage = std::uint32_t(grown ? row->max_stage : card->item_to_param4)});
}

MemberVehicleTypeEnum MemberData::MVehicleType() const { return MemberVehicleTypeEnum(protoMember->ship_type); }
std::string MemberData::MemberName() const { return L(protoMember->member_name); }

std::string MemberData::MemberTypeName() const {
  using enum MemberVehicleTypeEnum;
  const auto* names = GetMetaData<StdMemberType>(protoMember->membertype);
  if (!names) return {};
  // The same membertype has another name on each kind of vehicle. The result is empty for a kind
  // that isn't listed, as for a missing row.
  switch (MVehicleType()) {
    case MemberVehicle_Razi: return L(names->type1_name);
    case MemberVehicle_Vavova: return L(names->type2_name);
    case MemberVehicle_Helicopter: return L(names->type3_name);
    case MemberVehicle_Artillery: return L(names->type4_name);
  }
  return {};
}

std::string MemberData::RankName() const {
  const auto* rank = GetMetaData<StdMemberRank>(serverMember.Stage);
  return rank ? L(rank->rank_name) : "";
}

bool MemberData::IsMaxLevel() const { return std::int64_t(serverMember.Level) >= protoMember->max_level; }

float MemberData::LevelShare() const {
  const std::int64_t step = MemberRules::ExpAfter(*protoMember, int(serverMember.Level));
  // A step of 0 means that there is no next level, and it mustn't become a divisor. Otherwise 30
  // of 120 points give 0.25.
  return step ? float(serverMember.Exp) / float(step) : 1;
}

bool MemberData::SamePlace(const MemberData& other) const {
  return protoMember->ship_type == other.protoMember->ship_type &&
         protoMember->membertype == other.protoMember->membertype;
}

bool MemberData::bCanReplaceMember() const {
  if (!serverMember.Select) return false;
  const auto others = MemberDataManager::Ins().GetSampleMemberTypeList(*this);
  // The list has the best first, so comparing its front is enough. An equal member is no reason to
  // replace this one.
  return !others.empty() && Worth(*others.front()) > Worth(*this);
}

bool MemberData::IsMaxRank() const { return std::int64_t(serverMember.Stage) >= protoMember->max_stage; }
MemberRules::PromotionPrice MemberData::StageUpPrice() const {
  return MemberRules::PriceOfPromotion(*protoMember, int(serverMember.Stage));
}

bool MemberData::bMemberISStageup() const {
  const MemberRules::PromotionPrice price = StageUpPrice();
  // Badges alone can pay. Otherwise it takes the other items and enough spare members: with a
  // price of 2 others, one candidate is too few and three are enough.
  if (ItemManager::CanPay(price.withBadges)) return true;
  return ItemManager::CanPay(price.withOthers) &&
         std::ssize(MemberDataManager::Ins().GetSampleMemberByMemberStdID(*this)) >= price.others;
}

MemberData MemberData::Learned(std::int64_t exp) const {
  MemberData next = *this;
  // The result is a copy, and the record in the list stays as it is. Exp becomes what is left over
  // within the level reached.
  const auto [level, rest] = MemberRules::Learned(*protoMember, {int(serverMember.Level), serverMember.Exp}, exp);
  next.serverMember.Level = std::uint32_t(level);
  next.serverMember.Exp = std::uint32_t(rest);
  return next;
}

MemberData MemberData::Promoted() const {
  MemberData next = *this;
  if (!IsMaxRank()) ++next.serverMember.Stage;
  return next;
}

std::vector<PropShowProperty> MemberData::GetMemberPropertyList() const {
  auto all = GetPropertys(GetMetaData<StdFightProp>(MemberLevelProps(*protoMember, int(serverMember.Level))),
                          GetMetaData<StdFightConvert>(protoMember->member_fightconvertid));
  // Level and stage have separate attributes, each with its own conversion. Those of the stage are
  // merged into those of the level, so that callers get one list.
  MergeProperty(GetPropertys(GetMetaData<StdFightProp>(MemberStageProps(*protoMember, int(serverMember.Stage))),
                             GetMetaData<StdFightConvert>(protoMember->member_rank_attributeconversion)),
                all);
  return all;
}

std::vector<UnLockMemberBufferStruct> MemberData::GetMemberUnlockPropertyList() const {
  std::vector<UnLockMemberBufferStruct> all;
  const auto* convert = GetMetaData<StdFightConvert>(protoMember->member_rank_unlockfightconvertid1);
  // Stages without a row are skipped, and a row with several properties gives several entries with
  // the same stage.
  for (int stage = 1; stage <= std::min(protoMember->max_stage, kMostRanks); ++stage)
    if (const auto* row = GetMetaData<StdUnlockFightprop>(MemberStageBonus(*protoMember, stage)))
      for (const PropShowProperty& one :
           GetPropertys(std::array{row->propid1, row->param11, row->param12, row->param13}, convert))
        all.push_back({stage, one});
  return all;
}

// ---- MemberDataManager: all crew members

MemberDataManager::Member MemberDataManager::Find(const std::string& id) const {
  const auto found =
      std::ranges::find(mProtomemberList, id, [](const Member& one) { return one->serverMember.MemberID; });
  return found == mProtomemberList.end() ? nullptr : *found;
}

void MemberDataManager::EndList() {
  // Does nothing if no list was begun. The exchange empties mComing, so members added later go to
  // the current list again.
  if (mComing) mProtomemberList = *std::exchange(mComing, {});
}

void MemberDataManager::AddMember(TMember member) {
  // While a list is coming, members are gathered there. Only that list is searched for duplicates,
  // or else members known from the old list would be missing in the new one.
  Members& list = mComing ? *mComing : mProtomemberList;
  const auto same = [&](const Member& one) { return one->serverMember.MemberID == member.MemberID; };
  // A known id is dropped without updating its record.
  if (std::ranges::any_of(list, same)) return;
  if (auto added = MemberData::CreateMemberData(std::move(member))) list.push_back(std::move(added));
}

void MemberDataManager::DelMember(const std::string& id) {
  std::erase_if(mProtomemberList, [&](const Member& one) { return one->serverMember.MemberID == id; });
}

void MemberDataManager::UpdateMemberWhenLevelUp(const std::string& id, std::uint32_t exp, std::uint32_t level) {
  // Exp and level are the server's totals, so they replace the old values. An unknown id changes
  // nothing.
  if (const Member member = Find(id)) {
    member->serverMember.Exp = exp;
    member->serverMember.Level = level;
  }
}

void MemberDataManager::UpdateMemberWhenRankUp(const std::string& id, std::uint32_t stage) {
  if (const Member member = Find(id)) member->serverMember.Stage = stage;
}

void MemberDataManager::UpdateMemberWhenSelect(const std::string& id) {
  const Member chosen = Find(id);
  if (!chosen) return;
  // Choosing a member retires whoever had the same place on the same kind of vehicle, and leaves
  // the other places alone. The chosen one is found before the loop, so an unknown id retires
  // nobody.
  for (const Member& one : mProtomemberList)
    if (one->SamePlace(*chosen)) one->serverMember.Select = one == chosen;
}

MemberDataManager::Members MemberDataManager::GetCurSelectMemberListByVehicletype(MemberVehicleTypeEnum type) const {
  Members serving;
  for (const Member& one : mProtomemberList)
    if (one->serverMember.Select && one->MVehicleType() == type) serving.push_back(one);
  std::ranges::sort(serving, {}, [](const Member& one) { return one->protoMember->membertype; });
  return serving;
}

MemberDataManager::Members MemberDataManager::GetSampleMemberTypeList(const MemberData& member) const {
  Members others;
  for (const Member& one : mProtomemberList)
    if (!one->serverMember.Select && one->SamePlace(member)) others.push_back(one);
  // Equal members keep their order in the list.
  std::ranges::stable_sort(others, std::greater(), [](const Member& one) { return Worth(*one); });
  return others;
}

std::size_t MemberDataManager::CountOf(const StdMember& row) const {
  // Compares addresses, so the row must be the one in the tables, not a copy of it.
  return std::size_t(std::ranges::count(mProtomemberList, &row, [](const Member& one) { return one->protoMember; }));
}

MemberDataManager::Members MemberDataManager::GetSampleMemberByMemberStdID(const MemberData& member) const {
  Members others;
  // Leaves out the member to be promoted, those in service and those of a higher stage. For a
  // member at stage 3, a spare at stage 3 counts, but one at stage 4 doesn't.
  for (const Member& one : mProtomemberList)
    if (!one->serverMember.Select && one->protoMember == member.protoMember &&
        one->serverMember.MemberID != member.serverMember.MemberID &&
        one->serverMember.Stage <= member.serverMember.Stage)
      others.push_back(one);
  // Ascending, so the least valuable are offered first.
  std::ranges::stable_sort(others, {}, [](const Member& one) { return Worth(*one); });
  return others;
}

MemberDataManager::Members MemberDataManager::GetLeaveMemberList(MemberVehicleTypeEnum type) const {
  Members others;
  // Covers all places on this kind of vehicle, unlike GetSampleMemberTypeList.
  for (const Member& one : mProtomemberList)
    if (!one->serverMember.Select && one->MVehicleType() == type) others.push_back(one);
  std::ranges::stable_sort(others, std::greater(), [](const Member& one) { return Worth(*one); });
  return others;
}

bool MemberDataManager::MemberRedPoint() const {
  return std::ranges::any_of(mProtomemberList, [](const Member& one) {
    // Spare members don't count, even if they could be promoted.
    return one->serverMember.Select && (one->bMemberISStageup() || one->bCanReplaceMember());
  });
}
