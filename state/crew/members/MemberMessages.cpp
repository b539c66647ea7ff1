// Messages about the player's crew members.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/members/MemberDataManager.h"

using namespace PROTO_MEMBER;

// Passes the server's crew messages to MemberDataManager and then tells the screens through
// MemberEvents. A full list takes a begin message, its members and an end message, and only the
// end fires the event, because the old list is in use until then. Other changes are announced at
// once, after they are stored. A refusal changes no data and is only shown.
std::span<const StageMessage> MemberMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_MEMBER;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_MEMBER, SM_MEMBER_LIST_BEGIN, [](const MessageObject&) { MemberDataManager::Ins().BeginList(); }},
      {CMD_TYPE_MEMBER, SM_MEMBER_LIST,
       [](const TSM_MEMBER_LIST& list) {
         // Taken over at once, while the members wait for the end of the list.
         MemberDataManager::Ins().most = list.most;
         for (const TMember& member : list.List) MemberDataManager::Ins().AddMember(member);
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_LIST_END,
       [](const MessageObject&) {
         MemberDataManager::Ins().EndList();
         MemberEvents::Ins().OnMembersChanged();
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_LEVELUP,
       [](const TSM_MEMBER_LEVELUP& risen) {
         MemberDataManager::Ins().UpdateMemberWhenLevelUp(risen.MemberID, risen.Exp, risen.Level);
         MemberEvents::Ins().OnMembersChanged();
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_STAGEUP,
       [](const TSM_MEMBER_STAGEUP& risen) {
         MemberDataManager::Ins().UpdateMemberWhenRankUp(risen.MemberID, risen.Stagr);
         MemberEvents::Ins().OnMembersChanged();
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_ADD,
       [](const TSM_MEMBER_ADD& added) {
         MemberDataManager::Ins().AddMember(*added.Member);
         MemberEvents::Ins().OnMembersChanged();
         // OnMemberAdded gets its own object, made from the message, so later updates of the list
         // don't reach it. A member without a table row is not announced.
         if (auto member = MemberData::CreateMemberData(*added.Member))
           MemberEvents::Ins().OnMemberAdded(std::move(member));
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_DEL,
       [](const TSM_MEMBER_DEL& gone) {
         MemberDataManager::Ins().DelMember(gone.MemberID);
         MemberEvents::Ins().OnMembersChanged();
       }},
      {CMD_TYPE_MEMBER, SM_MEMBER_SELECT,
       [](const TSM_MEMBER_SELECT& chosen) {
         // This also takes the previous member out of service, so one message covers both.
         MemberDataManager::Ins().UpdateMemberWhenSelect(chosen.MemberID);
         MemberEvents::Ins().OnMembersChanged();
       }},
      {CMD_TYPE_MEMBER, SM_ERROR, [](const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
