/*
 * Lists the members of one vehicle type who can leave, lets the player tick them, and confirms
 * their dismissal with the items it returns. mType decides who is available, mStar narrows what is
 * listed, and mTicked keeps ids, so ticks survive when the list is fetched again. ShowList brings
 * the three into line and redraws. The confirming screen works on the members handed to its ShowUI
 * and sends their ids; the list changes only when the crew data does.
 */
#include "crew/members/screens/MemberLeavePanels.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/ItemSums.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/Valuables.h"

#include <algorithm>
#include <utility>

namespace {
constexpr int kMostStars = 5;
std::string StarButton(int star) { return Format("StarSelect{0}", star); }
}  // namespace

void MemberLeaveSubUILogic::LoadResource() {
  // The callback is copied when a card is made, so the owner can set OnSelect after loading but
  // must do so before the first card appears. OnDismiss is read at the click instead.
  mLeaveMemberList.OnNew([this](MemberLeaveCard& card) {
    card.OnSelect = OnSelect;
    card.OnTick = {this, &MemberLeaveSubUILogic::OnTick};
  });
  need("LeaveGrid", mLeaveMemberList);
  need("DismissButton").click({*this, [this](const Ref<engine::Node>&) { OnDismiss(); }});
  need("AllSelect").click(this, &MemberLeaveSubUILogic::OnSelectAll);
  for (int star = 1; star <= kMostStars; ++star) {
    need(StarButton(star)).click({*this, [this, star](const Ref<engine::Node>&) { OnSelectStar(star); }});
    UpdateLabel(StarButton(star), std::to_string(star));
  }
}

void MemberLeaveSubUILogic::ShowUI(const Param& type) {
  if (type.Int()) {  // else the player returns from the details of a member, and goes on choosing
    mType = MemberVehicleTypeEnum(*type.Int());
    mTicked.clear();
    mStar = 0;
  }
  Screen::ShowUI(type);
  if (type.Int()) ShowList();
}

// Ticks belong to the former type and are dropped. The star filter stays, and ShowList clears it
// if nobody of the new type has that many stars.
void MemberLeaveSubUILogic::ShowType(MemberVehicleTypeEnum type) {
  mType = type;
  mTicked.clear();
  ShowList();
}

void MemberLeaveSubUILogic::ShowList(const WrapReload& place) {
  // Taken without the star filter, because the star buttons depend on it: from the filtered list,
  // all buttons but the chosen one would vanish.
  const auto all = MemberDataManager::Ins().GetLeaveMemberList(mType);
  UpdateActive("NoMember", all.empty());
  UpdateActive("AllSelect", !all.empty());
  const auto has = [&all](int star) {
    return std::ranges::any_of(all, [star](const auto& one) { return one->protoMember->memberstar == star; });
  };
  // When the last member with the chosen stars has gone, the filter falls back to everybody
  // instead of leaving an empty list.
  if (!has(mStar)) mStar = 0;
  for (int star = 1; star <= kMostStars; ++star) {
    UpdateActive(StarButton(star), has(star));
    UpdateNormalSprite(Find<engine::Button>(StarButton(star)), star == mStar ? "tab.on" : "button.quiet");
  }
  // The filter also limits the ticks: with a three-star and a four-star member ticked, choosing
  // four stars leaves only the second ticked. This has to happen before the list is moved into the
  // cards.
  auto listed = Listed();
  std::erase_if(mTicked, [&listed](const std::string& id) {  // whoever isn't listed can't be dismissed
    return std::ranges::none_of(listed, [&id](const auto& one) { return one->serverMember.MemberID == id; });
  });
  mLeaveMemberList.Show(
      std::move(listed),
      [this](MemberLeaveCard& card, const MemberDataManager::Member& member) {
        card.ReloadDatas(member);
        card.SetSelectActive(mTicked.contains(member->serverMember.MemberID));
      },
      place);
  RefresDismissMemberNum();
}

MemberDataManager::Members MemberLeaveSubUILogic::Listed() const {
  auto listed = MemberDataManager::Ins().GetLeaveMemberList(mType);
  if (mStar) std::erase_if(listed, [this](const auto& one) { return one->protoMember->memberstar != mStar; });
  return listed;
}

// Looks the ticked ids up in the current data, so an id whose member has gone yields nobody. The
// result can therefore be shorter than mTicked until ShowList has run.
MemberDataManager::Members MemberLeaveSubUILogic::DismissMemList() const {
  auto ticked = MemberDataManager::Ins().GetLeaveMemberList(mType);
  std::erase_if(ticked, [this](const auto& one) { return !mTicked.contains(one->serverMember.MemberID); });
  return ticked;
}

void MemberLeaveSubUILogic::OnTick(MemberDataManager::Member member) {
  const std::string& id = member->serverMember.MemberID;
  // erase returns 0 if the id wasn't ticked, and only then is it added. The listed people stay the
  // same, so a refresh of the cards is enough.
  if (!mTicked.erase(id)) mTicked.insert(id);
  mLeaveMemberList.Refresh();
  RefresDismissMemberNum();
}

void MemberLeaveSubUILogic::OnSelectStar(int star) {
  mStar = mStar == star ? 0 : star;
  ShowList();
}

void MemberLeaveSubUILogic::OnSelectAll() {
  std::set<std::string> listed;
  for (const auto& one : Listed()) listed.insert(one->serverMember.MemberID);
  // std::includes needs sorted ranges, which both sets are. With a and b listed, ticks on both are
  // removed, while a tick on a alone gains b.
  if (std::ranges::includes(mTicked, listed))
    for (const std::string& id : listed) mTicked.erase(id);
  else
    mTicked.merge(listed);
  ReloadDatas();
}

void MemberLeaveSubUILogic::RefresDismissMemberNum() {
  const MemberDataManager& crew = MemberDataManager::Ins();
  // Ticks come first, then the crew's size against its limit; a limit of 0 leaves the label empty.
  UpdateLabel("DismissNumobj", !mTicked.empty() ? Format(L("ID_SelectedNum"), mTicked.size())
                               : crew.most      ? Format(L("ID_MemberCount"), crew.Count(), crew.most)
                                                : "");
  UpdateActive("DismissButton", !mTicked.empty());
}

// ---- MemberBreakSubUILogic: confirming a dismissal

void MemberBreakSubUILogic::LoadResource() {
  need("ItemGrid", mListItemUI);
  ClosesWith("CloseButton", "CancleButton");
  need("OkButton").click(this, &MemberBreakSubUILogic::OnClickDismiss);
}

void MemberBreakSubUILogic::ShowUI(const Param& members) {
  // A param that carries no members keeps the list from before.
  if (const auto all = members.As<MemberDataManager::Members>()) mDataList = *all;
  Screen::ShowUI(members);
}

void MemberBreakSubUILogic::ReloadDatas() {
  Items returns;
  for (const auto& one : mDataList)
    AddTo(returns, MemberRules::ReturnsOfDismissal(*one->protoMember, int(one->serverMember.Level),
                                                   int(one->serverMember.Stage)));
  std::vector<std::shared_ptr<ItemData>> items;
  // An id for which no item can be created is left out of the refund shown.
  for (const ItemCount& one : returns)
    if (auto item = ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)))
      items.push_back(std::move(item));
  // Best quality first; the stable sort keeps equal ones in their order, so qualities 2, 4, 2
  // become 4, 2, 2 with the two 2s not swapped.
  std::ranges::stable_sort(items, std::greater(), [](const auto& item) { return item->mItemData->item_quality; });
  UpdateActive("NothingLabel", items.empty());
  mListItemUI.Show(std::move(items),
                   [](PublicItemUI& cell, const std::shared_ptr<ItemData>& item) { cell.Init(item); });
}

void MemberBreakSubUILogic::OnClickDismiss() {
  using Member = MemberDataManager::Member;
  // Either kind calls for a second question: a member with three stars does even if untrained, one
  // with two stars only if they have grown. The lambdas capture nothing, which lets them be stored
  // as plain function pointers.
  static constexpr std::pair<const char*, bool (*)(const Member&)> kKinds[] = {
      {"ID_DismissStars", [](const Member& one) { return one->protoMember->memberstar > 2; }},
      {"ID_DismissTrained", [](const Member& one) { return one->HasGrown(); }}};
  const std::string valuables = Valuables(mDataList, kKinds);
  if (valuables.empty()) return SendtoServerDismiss();
  UIHelper::ShowDialog({.Desc = Format(L("ID_QianSanTip1"), valuables),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &MemberBreakSubUILogic::SendtoServerDismiss},
                        .CancelStr = L("ID_Cancel")});
}

void MemberBreakSubUILogic::SendtoServerDismiss() {
  if (!IsVisible()) return;  // they had gone before the player confirmed it
  PROTO_MEMBER::TCM_MEMBER_DISMISS request;
  for (const auto& one : mDataList) request.MemberID.push_back(one->serverMember.MemberID);
  NetSubsystem::Send(std::move(request));
  // The owner pops this screen, since it lies on the owner's stack.
  GetOwner()->PopUIBase();
}
