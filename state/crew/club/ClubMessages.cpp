// Messages about the members' club.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/club/MemberClubManager.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/rows_crew.h"

using namespace PROTO_MEMBER_CLUB;

// The member's window shows what they give in return, if the player hasn't closed it yet.
static void ReceiveReturnGifts(const TSM_MEMBER_RETURN_GIFTS& gifts) {
  // A set callback takes over the whole message, so the gifts appear once: either through it or
  // through ObtainEvents.
  if (const auto& thank = MemberClubEvents::Ins().OnReturnGifts) return thank(gifts);
  ObtainEvents::Ins().show(
      ObtainItemData::CreatObtainItemData(gifts.giftList, &TReturnGift::itemId, &TReturnGift::itemCount));
}

// The same for a friend who has joined the crew: their friendship begins again.
static void ShowRecruit(const TMemberInfo& now) {
  // A recruit is recognised by comparing two states: the store still says friend, while the
  // message says progress 0. With a KnowValue of 500, stored 500 and reported 0 shows the item;
  // stored 300 and reported 0 doesn't.
  const auto member = MemberClubManager::Ins().GetSingleMemberClubInRoleInfo(now.memberId);
  if (!member || !member->IsFriend() || now.progress || MemberEvents::Ins().OnMemberAdded) return;
  const auto items = ObtainItemData::CreatObtainItemData();
  items->Add(ItemData::CreatItemData(std::uint32_t(member->mStdMember->itemid), 1));
  ObtainEvents::Ins().show(items);
}

std::span<const StageMessage> ClubMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_MEMBER_CLUB;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_MEMBER_CLUB, SM_UPDATE_MEMBER_INFO,
       [](const TSM_UPDATE_MEMBER_INFO& update) {
         // Must run before Update, which overwrites the stored progress. Afterwards the member
         // would no longer look like a friend and their item wouldn't be shown.
         ShowRecruit(*update.memberInfo);
         MemberClubManager::Ins().mMemberGiveGiftNumber = update.remainderPresent;
         MemberClubManager::Ins().Update(*update.memberInfo);
         // Comes last, so listeners that read the store find both the new gift count and the new
         // progress.
         MemberClubEvents::Ins().OnClubChanged();
       }},
      {CMD_TYPE_MEMBER_CLUB, SM_MEMBER_RETURN_GIFTS, HandledBy<ReceiveReturnGifts>},
      {CMD_TYPE_MEMBER_CLUB, SM_FETCH_REMAINDER_PRESENT,
       [](const TSM_FETCH_REMAINDER_PRESENT& club) {
         MemberClubManager::Ins().mMemberGiveGiftNumber = club.remainderPresent;
         // Merges into the existing records: members that the message leaves out keep their
         // progress, and ids outside the club are ignored. Listeners are notified once, after the
         // whole list.
         for (const TMemberInfo& one : club.memberInfo) MemberClubManager::Ins().Update(one);
         MemberClubEvents::Ins().OnClubChanged();
       }},
      {CMD_TYPE_MEMBER_CLUB, SM_LOTTERY_INFO,
       [](const TSM_LOTTERY_INFO& draw) {
         MemberClubManager::Ins().mMemberClubLotteryData = draw;
         MemberClubEvents::Ins().OnClubChanged();
       }},
      {CMD_TYPE_MEMBER_CLUB, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.errorNo); }},
  };
  return kMessages;
}
