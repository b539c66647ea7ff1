/*
 * Shows the club's members as cards, filtered and sorted, and leads from them to the gift panel
 * and the lottery. The chosen vehicle, stars, places and order are kept in the screen; their
 * buttons change one of these and call UpdateMemberList, which sets the ticks and builds the list
 * again from MemberClubManager. A tap on a card pushes the gift panel with that member. Changes of
 * the club arrive through ReloadDatas, which keeps the scroll position.
 */
#include "crew/club/MemberClubMainUILogic.h"

#include "base/Format.h"
#include "crew/club/ClubPanels.h"
#include "engine/ui/controls/button.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_crew.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/crew/MemberBigCard.h"

#include <algorithm>

namespace {

// The numbers are compared with ship_type, except 0, which turns this filter off.
constexpr std::pair<const char*, int> kClubVehicles[] = {
    {"AllVehicleButton", 0}, {"RaziButton", 1}, {"VavovaButton", 3}, {"HelicopterButton", 2}, {"ArtilleryButton", 8}};
// mStars only ever holds numbers from this table, so a member with another number of stars isn't
// listed.
constexpr std::pair<const char*, int> kClubStars[] = {
    {"FiveStarSelect", 5}, {"FourStarSelect", 4}, {"ThreeStarSelect", 3}};
// The number serves twice: as the membertype that is filtered by and as the row of StdMemberType
// that names the box.
constexpr std::pair<const char*, int> kClubPlaces[] = {{"CaptainSelect", 1},     {"GunnerSelect", 2},
                                                       {"MechanicianSelect", 3}, {"FillingPersonSelect", 4},
                                                       {"JixieshiSelect", 5},    {"SupplyerSelect", 6}};

template <class Boxes> std::set<int> AllOf(const Boxes& boxes) {
  std::set<int> all;
  for (const auto& [box, value] : boxes) all.insert(value);
  return all;
}

// Looks at the whole club and not at the filtered list. Otherwise a box would vanish as soon as
// its own filter was off, and couldn't be switched on again.
bool AnybodyHas(std::int32_t StdMember::* column, int value) {  // otherwise the box is hidden
  return std::ranges::any_of(MemberClubManager::Ins().mMemberClubInRoleInfos,
                             [=](const auto& one) { return one->mStdMember->*column == value; });
}

}  // namespace

void MemberClubMemberItemLogic::ReloadDatas(MemberClubManager::Member member) {
  mMember = std::move(member);
  // A card without a member keeps its former look.
  if (!mMember) return;
  const StdMember& row = *mMember->mStdMember;
  RootObj->name = Format("Club{0}", row.memberid);  // scripts and tests look it up by this name
  UpdateTexture("Texture", GamePathHelper::GetMemberPath(row.member_icon_big));
  UpdateSprite("MemberType", UICommonUtil::GetMemberType(row.ship_type, row.membertype));
  UpdateSprite("VehicleType", UICommonUtil::GetVehicleType(row.ship_type));
  UpdateLabel("MebmerName", L(row.member_name));
  UpdateActive("SpecialSprite", row.member_sign == 1);
  ShowMemberStars(RootObj, row);
  const int percent = mMember->GetFeelingPercent();
  UpdateLabel("GgGoodFeelingLabel", Format("{0}%", percent));
  // The cast comes before the division, since 45 / 100 in whole numbers would be 0 and not 0.45. A
  // card without this line is accepted.
  if (const auto line = Part<engine::Sprite>("ExpLine")) UpdateFillAmount(line, float(percent) / 100);
  // The point marks a friend, who can now be invited.
  UpdateActive("RedPointSprite", mMember->IsFriend());
}

void MemberClubMainUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ReloadDatas({PROTO_ITEMPACK::CurrencyType_Silver, PROTO_ITEMPACK::CurrencyType_Gold});
  mGiveGift = AddSubUI<MemberClubGiveGiftUILogic>("GiveGiftPanel");
  mMembers.OnNew([this](MemberClubMemberItemLogic& card) {
    card.OnClickCardItem = {this, &MemberClubMainUILogic::PushUIGiveGiftUIPanel};
  });
  need("MGrid", mMembers);
  need("LotteryButton").click(this, &MemberClubMainUILogic::OnClickLottery);
  need("HelpButton").click(this, &MemberClubMainUILogic::OnClickHelp);
  // In spite of its name this box has nothing to do with stars: it switches whether friends come
  // first.
  need("TwoStarSelect").click(this, &MemberClubMainUILogic::OnFriendSelect);
  for (const auto& [button, vehicle] : kClubVehicles)
    need(button).click({*this, [this, vehicle](const Ref<engine::Node>&) {
                          SoundReplace::PlayUISound("切换载具类型");
                          OnType(vehicle);
                        }});
  for (const auto& [box, star] : kClubStars)
    need(box).click({*this, [this, star](const Ref<engine::Node>&) { Toggle(mStars, star); }});
  for (const auto& [box, place] : kClubPlaces) {
    need(box).click({*this, [this, place](const Ref<engine::Node>&) { Toggle(mPlaces, place); }});
    // A place without a row leaves its box without a text.
    const auto* names = GetMetaData<StdMemberType>(place);
    UpdateLabel(Find<engine::Node>(box), "BoxDesLabel", names ? L(names->type1_name) : "");
  }
  need("AllSelect").click({*this, [this](const Ref<engine::Node>&) {
                             // Works as a switch. With 5 and 4 chosen and three-star members in
                             // the club, the first tap chooses all three numbers; the second
                             // clears them, which empties the list.
                             mStars = ShowsAllStars() ? std::set<int>() : AllOf(kClubStars);
                             UpdateMemberList();
                           }});
}

void MemberClubMainUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::MemberClub);
  // Asked before Screen::ShowUI, so that it tells how the screen was left. A fresh opening resets
  // the filters and builds the list from its start; a return keeps both as they were.
  const bool returns = IsCovered();  // from the shop, for example
  if (!returns) {
    mStars = AllOf(kClubStars);
    mPlaces = AllOf(kClubPlaces);
    mFriendsFirst = true;
    mVehicle = 0;
  }
  Screen::ShowUI(param);
  if (!returns) UpdateMemberList();
  if (mGiveGift->IsVisible()) mGiveGift->ReloadDatas();  // they may have bought gifts
  Listen(MemberClubEvents::Ins().OnClubChanged, &MemberClubMainUILogic::ReloadDatas);
}

void MemberClubMainUILogic::HideUI() {
  if (!IsCovered()) PopAllUI();  // otherwise they return to the gifts that they were choosing
  Screen::HideUI();
}

void MemberClubMainUILogic::ReloadDatas() {
  // The free draw belongs to the lottery button but changes with the club's data, so it is
  // refreshed here and not with the filters.
  UpdateActive("RedPointSprite", MemberClubManager::Ins().G_IsAllowFreeLottery());
  UpdateMemberList(kKeepPlace);
}

void MemberClubMainUILogic::OnType(int vehicle) {
  mVehicle = vehicle;
  UpdateMemberList();
}
void MemberClubMainUILogic::Toggle(std::set<int>& filter, int value) {
  // erase returns how many it removed, so 0 means that the value was absent and has to be added.
  // From {4, 5}, toggling 4 gives {5}, and toggling it again gives {4, 5}.
  if (!filter.erase(value)) filter.insert(value);
  UpdateMemberList();
}
void MemberClubMainUILogic::OnFriendSelect() {
  mFriendsFirst = !mFriendsFirst;
  UpdateMemberList();
}

// A number that nobody has counts as shown, because its box is hidden and the player couldn't tick
// it. With 5 and 4 chosen and no three-star members, the answer is true.
bool MemberClubMainUILogic::ShowsAllStars() const {
  return std::ranges::all_of(kClubStars, [this](const auto& box) {
    return mStars.contains(box.second) || !AnybodyHas(&StdMember::memberstar, box.second);
  });
}

// Everything that changes a filter ends here, so the ticks and the list can't disagree. The boxes
// are also shown or hidden on each call, as the club's members may have changed.
void MemberClubMainUILogic::UpdateMemberList(const WrapReload& place) {
  const auto tick = [this](const char* box, bool on) {
    UpdateActive(GetUIGameObject(Find<engine::Node>(box), "SelectSprite"), on);
  };
  // The button of the chosen vehicle is disabled, which also marks it as the chosen one.
  for (const auto& [button, vehicle] : kClubVehicles) UpdateEnabled(Find<engine::Button>(button), vehicle != mVehicle);
  for (const auto& [box, star] : kClubStars) {
    tick(box, mStars.contains(star));
    UpdateActive(box, AnybodyHas(&StdMember::memberstar, star));
  }
  for (const auto& [box, place] : kClubPlaces) {
    tick(box, mPlaces.contains(place));
    UpdateActive(box, AnybodyHas(&StdMember::membertype, place));
  }
  tick("AllSelect", ShowsAllStars());
  tick("TwoStarSelect", mFriendsFirst);

  // A copy: the filter below erases from it, and the manager's own list must stay whole.
  auto members = MemberClubManager::Ins().mMemberClubInRoleInfos;
  // A member has to pass all three filters. With vehicle 3, one of ship_type 2 goes whatever its
  // stars; an empty set of places or stars removes everybody.
  std::erase_if(members, [this](const MemberClubManager::Member& one) {
    const StdMember& row = *one->mStdMember;
    return (mVehicle && row.ship_type != mVehicle) || !mPlaces.contains(row.membertype) ||
           !mStars.contains(row.memberstar);
  });
  // Sorts from high to low. Members with equal keys keep the manager's order, so cards don't swap
  // places between reloads.
  std::ranges::stable_sort(members, std::greater(), [this](const MemberClubManager::Member& one) {
    return mFriendsFirst ? one->MakingSort() : one->StarSort();
  });
  UpdateActive("NobodyLabel", members.empty());
  mMembers.Show(std::move(members), &MemberClubMemberItemLogic::ReloadDatas, place);
}

void MemberClubMainUILogic::PushUIGiveGiftUIPanel(MemberClubManager::Member member) {
  PushUIBase(mGiveGift, std::move(member));
}
void MemberClubMainUILogic::OnClickLottery() { UISubsystem::PushUIPlugin<MemberClubLotteryUILogic>(); }
void MemberClubMainUILogic::OnClickHelp() {
  UIHelper::ShowRuleDes({L("ID_MemberClub_HelpTips"), L("ID_MemberClub_Help")});
}
