/*
 * Lets the player pick gifts for a club member, shows what the member gives back, and runs the
 * club's lottery. MemberClubGiveGiftUILogic holds the member and passes it to its sub panel, which
 * sends the picked gifts. When OnClubChanged fires, the screen compares the friendship with the
 * value it showed last and hands the member on again, so that the picks can be kept or dropped.
 * Returned gifts stay in mReturned until the player takes them or the screen is hidden.
 */
#include "crew/club/ClubPanels.h"

#include "base/Format.h"
#include "crew/school/SchoolPanels.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Ink.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_crew.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"
#include "widgets/crew/MemberBigCard.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <map>
#include <random>
#include <utility>

using namespace PROTO_MEMBER_CLUB;

namespace {

// Folds the names from left to right, so two groups become one text joined by "ID_MemberClub_And".
// A group without a row is skipped: with one found its name stands alone, with none the text is
// empty.
std::string GroupNames(std::initializer_list<int> groups) {
  std::string names;
  for (const int group : groups)
    if (const auto* row = GetMetaData<StdMemberLoveGift>(group))
      names = names.empty() ? L(row->TypeName) : Format(L("ID_MemberClub_And"), names, L(row->TypeName));
  return names;
}

}  // namespace

// ---- choosing gifts

void GiveGiftItem::Load(const std::uint32_t& gift, E_MemberClubItemType liking) {
  Init(gift);
  using enum E_MemberClubItemType;
  // Only Like and Boring have a sign. For any other liking the picture below is still set, but its
  // node is off.
  UpdateActive("LikeSprite", liking == Like || liking == Boring);
  UpdateSprite("LikeSprite", liking == Like ? "member_club_like" : "member_club_dislike");
}

void MemberClubGiveGiftSubUILogic::LoadResource() {
  // A change in one cell affects them all, because the limit is for their sum. That is why each
  // cell reports to OnCount.
  mGifts.OnNew([this](GiveGiftItem& cell) { cell.AddDelbutHandler = {this, &MemberClubGiveGiftSubUILogic::OnCount}; });
  need("GgsGrid", mGifts);
  need("GgsGiveGiftBytton").click(this, &MemberClubGiveGiftSubUILogic::OnClickGiveGiftButton);
  mGiving.Holds(Find<engine::Node>("GgsGiveGiftBytton"));
}

// Another member clears mProgress, which makes ReloadDatas treat the list as new and drop the
// picks. Null is allowed: it is stored and nothing is reloaded, so the next member counts as
// another one even if it is the one from before.
void MemberClubGiveGiftSubUILogic::SetMember(MemberClubManager::Member member) {
  if (mMember != member) mProgress.reset();
  mMember = std::move(member);
  ReloadDatas();
}

// Gifts that are picked stay picked until they have been given, also when a new day begins or the player fetches more.
void MemberClubGiveGiftSubUILogic::ReloadDatas() {
  if (!mMember) return;
  std::map<std::int64_t, std::int64_t> picked;
  // Stores the present progress and compares the former one with it. Listed at 40 and still at 40,
  // the picks stay; at 55 the gifts have arrived and the picks go. An empty mProgress equals no
  // number.
  const bool same = std::exchange(mProgress, mMember->mFriendProgress) == mMember->mFriendProgress;
  // The picks live only in the cells, so they must be read before Show fills these anew.
  if (same) mGifts.Each([&picked](GiveGiftItem& cell, int) { picked[cell.Picked().id] = cell.Picked().count; });
  using enum E_MemberClubItemType;
  std::vector<std::pair<std::uint32_t, E_MemberClubItemType>> gifts;  // the liked ones first
  for (const auto& item : ItemManager::GetItemList(ItemManager::ItemType::ItemType_Stuff,
                                                   ItemManager::ItemStuffType::StuffType_MemberGift))
    if (std::ranges::none_of(gifts, [&](const auto& one) { return one.first == item->ItemStdID(); }))
      gifts.emplace_back(item->ItemStdID(), LikingOf(*mMember->mStdMember, item->ItemStdID()));
  // Sorts by the order of the liking enum, then by falling id: 9 comes before 7, as -9 is less
  // than -7. The id is widened first, because an unsigned one would wrap when negated.
  std::ranges::stable_sort(gifts, {}, [](const auto& one) { return std::pair(one.second, -std::int64_t(one.first)); });
  UpdateActive("GgsNullGiftLabel", gifts.empty());
  // The picks are captured by value, so the function doesn't depend on this call's local map.
  const auto fill = [picked](GiveGiftItem& cell, const auto& gift) {
    cell.Load(gift.first, gift.second);
    if (const auto count = picked.find(gift.first); count != picked.end()) cell.Pick(std::uint32_t(count->second));
  };
  mGifts.Show(std::move(gifts), fill, same ? kKeepPlace : WrapReload());
  OnCount();
}

// Needs two passes, since no cell can be told whether the limit is reached before all are counted.
// With a limit of 5, picks of 2 and 3 make every cell full and leave 0 in the label.
void MemberClubGiveGiftSubUILogic::OnCount() {
  const std::uint32_t most = MemberClubManager::Ins().mMemberGiveGiftNumber;
  std::uint32_t count = 0;  // only the server knows how many of them the friendship still needs
  mGifts.Each([&count](GiveGiftItem& cell, int) { count += std::uint32_t(cell.Picked().count); });
  mGifts.Each([&](GiveGiftItem& cell, int) { cell.SetFull(count >= most); });
  // The min keeps the unsigned difference from wrapping when the limit has dropped below what is
  // picked: limit 4 with 5 picked shows 0.
  UpdateLabel("GgsGiftCountLabel", Format(L("ID_MemberClub_GiveGiftCount"), most - std::min(count, most)));
  const bool gives = count > 0 && count <= most;  // otherwise a tap says why not
  UpdateNormalSprite(Find<engine::Button>("GgsGiveGiftBytton"), gives ? "button.main" : "button.quiet");
  UpdateColor(Find<engine::Label>("GiveLabel"), UICommonUtil::Ink(gives ? "onmain" : "text"));
}

// Relies on the member from SetMember. Cells with a count of 0 are left out of the request; if
// nothing remains, the toast depends on whether gifts can still be given today.
void MemberClubGiveGiftSubUILogic::OnClickGiveGiftButton() {
  TCM_PRESENT_GIFT request{.memberId = std::uint32_t(mMember->mStdMember->memberid)};
  mGifts.Each([&request](GiveGiftItem& cell, int) {
    const ItemCount gift = cell.Picked();
    if (gift.count)
      request.giftList.push_back({.itemId = std::uint32_t(gift.id), .itemCount = std::uint32_t(gift.count)});
  });
  if (request.giftList.empty())
    return UIHelper::ShowToast({.mDesc = MemberClubManager::Ins().mMemberGiveGiftNumber
                                             ? L("ID_MemberClub_Tip2")
                                             : Format(L("ID_MemberClub_GiveGiftCount"), 0)});
  // The list is copied for Unseen before the request is moved into Send, after which its contents
  // can't be relied on.
  Items gifts;
  for (const auto& gift : request.giftList) gifts.push_back({gift.itemId, gift.itemCount});
  Unseen::Pays(mRoot, gifts, Unseen::Done(L("ID_MemberClub_GiveGift")));
  mGiving.Send(std::move(request));
}

// ---- MemberClubGiveGiftUILogic: one member

void MemberClubGiveGiftUILogic::LoadResource() {
  ClosesWith("CloseButton", &MemberClubGiveGiftUILogic::OnClickClose);
  need("GgMemberItem", mCard, false);
  need("GgInviteButton").click(this, &MemberClubGiveGiftUILogic::OnClickInvite);
  mInviting.Holds(Find<engine::Node>("GgInviteButton"));
  need("PgCloseButton").click(this, &MemberClubGiveGiftUILogic::OnTakeReturned);
  mChoice = AddSubUI<MemberClubGiveGiftSubUILogic>("GiveGiftSubPanel");
  mObtained = AddSubUI<MemberGetRewarMemberUIlogic>("GgsGetMemberObj");
}

void MemberClubGiveGiftUILogic::ShowUI(const Param& member) {
  // Without a member in the parameter, the one shown before stays.
  if (auto shown = member.As<MemberClubMemberData>()) mMember = std::move(shown);
  // Starting from the present progress keeps the first reload from announcing old friendship as
  // newly gained.
  mShownProgress = mMember ? mMember->mFriendProgress : 0;
  mReturned.clear();
  // Makes the sub panel forget its picks, even when the same member is opened again.
  mChoice->SetMember(nullptr);
  Screen::ShowUI(member);
  Listen(MemberClubEvents::Ins().OnClubChanged, &MemberClubGiveGiftUILogic::ReloadDatas);
  Listen(MemberClubEvents::Ins().OnReturnGifts, &MemberClubGiveGiftUILogic::OnReturnGifts);
  Listen(MemberEvents::Ins().OnMemberAdded, &MemberClubGiveGiftUILogic::OnAddMember);
}

// If a battle closes it above a member's thanks, the main screen shows these.
void MemberClubGiveGiftUILogic::HideUI() {
  // The exchange empties mReturned while handing it over, so the gifts can't be shown a second
  // time.
  ObtainedEarlier::Ins().Add(std::exchange(mReturned, {}), &TReturnGift::itemId, &TReturnGift::itemCount);
  PopAllUI();
  Screen::HideUI();
}

void MemberClubGiveGiftUILogic::ReloadDatas() {
  if (!mMember) return;
  const StdMember& row = *mMember->mStdMember;
  // The exchange announces each growth once: from 40 to 55 the toast says +15, and the next reload
  // finds 55 on both sides. A fall shows nothing, and the unsigned difference is only taken when
  // it is positive.
  const std::uint32_t progress = mMember->mFriendProgress, before = std::exchange(mShownProgress, progress);
  if (progress > before)  // the gifts have come
    UIHelper::ShowToast({.mDesc = Format("{0} +{1}", L("ID_MemberClub_Feeling"), progress - before)});
  mCard->ReloadDatas(mMember);
  UpdateLabel("GgTitle", L(row.member_name));
  UpdateLabel("GgMemberDesc", L(row.describe));
  UpdateLabel("GgLikeItem", GroupNames({row.LoveGift1, row.LoveGift2}));
  UpdateLabel("GgHateItem", GroupNames({row.HateGift1, row.HateGift2}));
  UpdateLabel("GgGoodFeelingProgress", Format("{0}/{1}", mMember->mFriendProgress, row.KnowValue));
  const bool friendly = mMember->IsFriend();
  UpdateActive("GgInvite", friendly);
  // A reload may come while returned gifts are waiting, so their panel follows mReturned and isn't
  // simply closed.
  UpdateActive("PresentGiftSubPanel", !mReturned.empty());
  // A friend needs no more gifts: the sub panel goes and the invitation takes its place.
  if (friendly) {
    mChoice->ActiveRoot(false);
  } else {
    mChoice->ShowUI({});
    mChoice->SetMember(mMember);
  }
}

// The Back key first takes what the member gives in return, so that the player sees it.
void MemberClubGiveGiftUILogic::OnClickClose() { mReturned.empty() ? NamedUI::Close(this) : OnTakeReturned(); }

// Only sends the wish. The new crew member is shown by OnAddMember, when that event comes.
void MemberClubGiveGiftUILogic::OnClickInvite() {
  mInviting.Send(TCM_TAKE_MEMBER{.memberId = std::uint32_t(mMember->mStdMember->memberid)});
}

void MemberClubGiveGiftUILogic::OnAddMember(std::shared_ptr<MemberData> member) {
  if (IsVisible()) PushUIBase(mObtained, std::move(member));  // else another screen over it shows them
}

void MemberClubGiveGiftUILogic::OnReturnGifts(const TSM_MEMBER_RETURN_GIFTS& gifts) {
  constexpr int kLines = 5;  // number of texts, of which one is shown
  // The thanks may come from a member other than the one on the screen. If the club's list doesn't
  // have the giver, the shown member's face is used.
  const auto giver = MemberClubManager::Ins().GetSingleMemberClubInRoleInfo(gifts.memberId);
  mReturned = gifts.giftList;
  UpdateActive("PresentGiftSubPanel", true);
  UICommonUtil::PlayAnimation(Find<engine::Node>("PresentGiftSubPanel"));
  UpdateTexture("PgIconTexture", SmallFaceOf(*(giver ? giver : mMember)->mStdMember));
  // The remainder is 0 to 4, so the text's number is 1 to 5: 13 leaves 3 and picks text 4.
  UpdateLabel("PgDescLabel", L(Format("ID_MemberClubPresentReturn_{0}", std::random_device()() % kLines + 1)));
}

// Emptying mReturned also changes what Back does: the next press closes the screen.
void MemberClubGiveGiftUILogic::OnTakeReturned() {
  UpdateActive("PresentGiftSubPanel", false);
  ObtainEvents::Ins().show(
      ObtainItemData::CreatObtainItemData(std::exchange(mReturned, {}), &TReturnGift::itemId, &TReturnGift::itemCount));
}

// ---- MemberClubLotteryUILogic: the lottery

void MemberClubLotteryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ReloadDatas({PROTO_ITEMPACK::CurrencyType_Silver, PROTO_ITEMPACK::CurrencyType_Gold});
  need("LotteryCost", mCost);
  mCost->SetDraw();
  mCost->OnPay = {this, &MemberClubLotteryUILogic::OnDraw};
  LoadProbabilityPrompt(L("ID_MemberClub_HelpContent"), "ID_MemberClub_HelpTitle");
}

void MemberClubLotteryUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(MemberClubEvents::Ins().OnClubChanged, &MemberClubLotteryUILogic::ReloadDatas);
}

void MemberClubLotteryUILogic::ReloadDatas() {
  const auto& draw = MemberClubManager::Ins().mMemberClubLotteryData;
  if (!draw) return;
  // Used draws are capped at the total, so 5 used of 3 gives 0 and not a huge unsigned number.
  const std::uint32_t left = draw->totalTimes - std::min(draw->usedTimes, draw->totalTimes);
  UpdateLabel("LotteryCount", Format(L("ID_MemberClub_LotteryCount"), left));
  // No price at all means that nothing can be drawn, whereas the empty Items further down mean a
  // free draw.
  if (!left) return mCost->Show(std::nullopt, L("ID_DayGiftMedal_Button"));
  constexpr std::uint32_t kGold = 1, kSilver = 2;
  // Every money type other than kGold is treated as silver.
  const std::uint32_t money = draw->moneyType == kGold ? kGold : kSilver;
  if (draw->lotteryMoney)
    mCost->Show(Items{{MoneyItem(money), draw->lotteryMoney}}, L("ID_MemberClub_GetGift"));
  else
    mCost->Show(Items(), L("ID_MemberClub_FreeGift"));
}

void MemberClubLotteryUILogic::OnDraw() { mCost->Send(TCM_LOTTERY_REQUEST()); }
