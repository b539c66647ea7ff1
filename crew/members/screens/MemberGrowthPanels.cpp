/*
 * Fills the panels that raise a crew member's level or rank. Each derived panel works out the
 * member as they would be after the step and passes that to ShowNext, which adds faces, changed
 * properties and identity before GrowthPanel shows them. OnPaid then sends the matching request:
 * picked items for a level, or badges or duplicates for a rank. ShowMember has to come first,
 * since ReloadDatas does nothing without a member and OnPaid relies on one.
 */
#include "crew/members/screens/MemberGrowthPanels.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/crew/MemberBigCard.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>

using namespace PROTO_MEMBER;

namespace {

// Properties are matched by the address of their table row, so both lists must point to the same
// row objects. One that rises from 120 to 135 gives 120 and 135; one that first appears with 8
// gives 0 and 8. The result follows the order of next, and a property found only in now is left
// out.
std::vector<PropertyChange> MemberChanges(const MemberData& now, const MemberData& next) {
  const auto before = now.GetMemberPropertyList();
  std::vector<PropertyChange> changes;
  for (const PropShowProperty& one : next.GetMemberPropertyList()) {
    const auto same = std::ranges::find(before, &one.Row(), [](const PropShowProperty& other) { return &other.Row(); });
    changes.push_back({&one.Row(), same == before.end() ? 0 : same->PropValue(), one.PropValue()});
  }
  return changes;
}

}  // namespace

void MemberGrowthPanel::ShowMember(MemberDataManager::Member member) {
  mMemberData = std::move(member);
  ReloadDatas();
}

void MemberGrowthPanel::ShowNext(const MemberData& next, Growth growth) {
  const auto face = [](const MemberData& member) {
    return Stage{.icon = SmallFaceOf(*member.protoMember),
                 .quality = int(member.serverMember.Stage),
                 .sign = UICommonUtil::RankSign(member.serverMember.Stage),
                 .text = member.RankName()};
  };
  growth.title = mMemberData->MemberName();
  growth.now = face(*mMemberData);
  // The caller's value serves as a flag: an empty Stage says that there is a next step and is
  // replaced by the real face, while nullopt marks the maximum and stays as it is.
  if (growth.next) growth.next = face(next);
  growth.changes = MemberChanges(*mMemberData, next);
  growth.what = mMemberData->serverMember.MemberID;
  growth.height = {int(mMemberData->serverMember.Stage), int(mMemberData->serverMember.Level)};
  ShowGrowth(std::move(growth));
}

// ---- MemberLevelUpExpend: raising the level

void MemberLevelUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  need("More", mLessons, PROTO_ITEMPACK::ItemType_MemberExp);
  mLessons->OnPicked = {this, &MemberLevelUpExpend::OnAddDelBtnhandle};
}

void MemberLevelUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  const auto& member = mMemberData->serverMember;
  // The key changes with the member, the level or the experience, so the picker is told whether it
  // still shows the same state. The preview follows, because it reads the picker's sum.
  mLessons->Show(StillShows(Format("{0} {1} {2}", member.MemberID, member.Level, member.Exp)));
  OnAddDelBtnhandle();
  mLessons->Jump();
}

// Runs on a reload and whenever the picked items change. The picked experience goes into a
// separate MemberData, which supplies the level, the bar and the comparison; the member itself
// stays untouched until the data changes. Without a price the button asks the player to pick
// books.
void MemberLevelUpExpend::OnAddDelBtnhandle() {
  const std::int64_t exp = mLessons->Exp();
  const MemberData next = mMemberData->Learned(exp);
  mLessons->ShowLevel(int(mMemberData->serverMember.Level), int(next.serverMember.Level), next.LevelShare(),
                      mMemberData->protoMember->max_level);
  ShowNext(next, {.next = mMemberData->IsMaxLevel() ? std::nullopt : std::optional<Stage>(Stage{}),
                  .price = mLessons->Price(),
                  .button = L(mLessons->Price() ? "ID_MemberTrain" : "ID_MemberPickBooks"),
                  .finished = L("ID_MemberLevelMax")});
}

void MemberLevelUpExpend::OnUpdate(float DeltaTime) {
  // Frames can pass before ShowMember has supplied somebody, and until then the picker is left
  // alone.
  if (mMemberData) mLessons->Update(DeltaTime);
}

void MemberLevelUpExpend::OnPaid() {
  SoundReplace::PlayUISound("点击升级");
  // The request names the items and their counts, not the level that the preview reached.
  TCM_MEMBER_LEVELUP request{.MemberID = mMemberData->serverMember.MemberID};
  for (const ItemCount& one : mLessons->Picked())
    request.List.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  Unseen::Pays(mRoot, mLessons->Picked(), Unseen::Done(L("ID_MemberTrain")));
  mCost->Send(std::move(request));
}

// ---- MemberStageUpExpend: raising the rank

void MemberStageUpExpend::LoadResource() {
  GrowthPanel::LoadResource();
  need("BadgesButton").click({*this, [this](const Ref<engine::Node>&) { Choose(false); }});
  need("CardButton").click({*this, [this](const Ref<engine::Node>&) { Choose(true); }});
  mRising.Holds(mCost->PayButton());
}

// At first the duplicates pay, if there are enough.
void MemberStageUpExpend::ReloadDatas() {
  if (!mMemberData) return;
  MemberRules::PromotionPrice price = mMemberData->StageUpPrice();
  const int others = int(MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData).size());
  const std::string needed = Format(L("ID_MemberSpendOthers"), others, price.others);
  // Choose comes back through this method, so the default is set only for another member or stage;
  // otherwise it would undo the player's choice. If three duplicates are needed, four of them with
  // a payable price select the duplicates, and two select the badges. Where no badge price exists,
  // duplicates stay selected even if there are too few.
  if (!StillShows(Format("{0} {1}", mMemberData->serverMember.MemberID, mMemberData->serverMember.Stage)))
    mWithOthers = !price.withBadges || (others >= price.others && ItemManager::CanPay(price.withOthers));
  UpdateActive("Others", price.withOthers.has_value());
  UpdateActive("BadgesButton", price.withBadges.has_value());  // some are only promoted with others
  // The last item of the badge price names the button. This has to be read before the price is
  // moved out below.
  const auto* badge =
      price.withBadges && !price.withBadges->empty() ? GetMetaData<StdItem>(price.withBadges->back().id) : nullptr;
  UpdateLabel("BadgesButton", badge ? L(badge->item_name) : "");
  UpdateLabel("CardButton", needed);
  UpdateActive("BadgesPicked", !mWithOthers);
  UpdateActive("OthersPicked", mWithOthers);
  // Only one of the two optional prices is moved away, so price.others can still be read for the
  // blocked text. With two duplicates of three needed, that text is the same count as on the card
  // button.
  ShowNext(mMemberData->Promoted(), {.next = mMemberData->IsMaxRank() ? std::nullopt : std::optional<Stage>(Stage{}),
                                     .price = mWithOthers ? std::move(price.withOthers) : std::move(price.withBadges),
                                     .button = L("ID_MemberRankUp"),
                                     .blocked = mWithOthers && others < price.others ? needed : "",
                                     .finished = L("ID_MemberGradeMax")});
}

void MemberStageUpExpend::Choose(bool others) {
  mWithOthers = others;
  ReloadDatas();
}

// Badges go out as an empty list of ids. Duplicates are looked up again, since they may have
// changed since the panel was drawn; with too few nothing is sent, and with five found for three
// wanted the first three are used.
void MemberStageUpExpend::OnPaid() {
  if (!mWithOthers) return Send({});
  auto others = MemberDataManager::Ins().GetSampleMemberByMemberStdID(*mMemberData);
  const auto wanted = std::size_t(mMemberData->StageUpPrice().others);
  if (others.size() < wanted) return;
  others.resize(wanted);
  std::vector<std::string> ids;
  for (const auto& one : others) ids.push_back(one->serverMember.MemberID);
  // The dialog may be answered after the panel has moved on to another member. The ids were
  // gathered for the earlier one, so they are sent only if that member is still shown.
  const auto send = [this, ids, member = mMemberData->serverMember.MemberID] {
    if (mMemberData->serverMember.MemberID == member) Send(ids);
  };
  // The player is asked only if somebody who would be used up has grown; otherwise the request
  // goes out at once.
  if (std::ranges::none_of(others, [](const auto& one) { return one->HasGrown(); })) return send();
  UIHelper::ShowDialog({.Desc = L("ID_MemberGradeUpTip"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, send},
                        .CancelStr = L("ID_Cancel")});
}

void MemberStageUpExpend::Send(std::vector<std::string> others) {
  SoundReplace::PlayUISound("点击升级");
  mRising.Send(TCM_MEMBER_STAGEUP{.MemberID = mMemberData->serverMember.MemberID, .MemberIDs = std::move(others)});
}
