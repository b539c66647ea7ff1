/*
 * Answers friend requests, one by one from the rows or all at once with the two buttons. Answers
 * only go out to the server here; the list itself isn't touched.
 */
#include "social/friends/FriendApplyUILogic.h"

#include "state/social/people/PeopleRequests.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using DepotStageEvent::SendToServerAgreeAddFriend, DepotStageEvent::SendToServerRefuseAddFriend;

void FriendApplyUILogic::LoadResource() {
  TakeRows("FriendApplyView");
  need("OneKeyAgreeButton").click(this, &FriendApplyUILogic::OnClickAgree);
  need("OneKeyRefuseButton").click({*this, [this](const Ref<engine::Node>&) {
                                      // GetRoles returns its own copy, so the loop doesn't depend
                                      // on the manager's list staying the same while the refusals
                                      // go out.
                                      for (const std::string& role : GetRoles()) SendToServerRefuseAddFriend(role);
                                    }});
}

// If there isn't room for all, the server refuses one of them, which tells the player; the others needn't be asked.
void FriendApplyUILogic::OnClickAgree() {
  const std::size_t most = FriendDataManager::Ins().MaxFriendCount;
  const std::size_t now = FriendDataManager::Ins().GetFriendList().size();
  Roles roles = GetRoles();
  // With room for 50, 48 friends and 5 requests, 50 - 48 + 1 = 3 are sent: two fit and the third
  // draws the refusal. With 52 friends, std::max keeps the unsigned subtraction from wrapping, and
  // 52 - 52 + 1 leaves one.
  if (most) roles.resize(std::min(roles.size(), std::max(most, now) - now + 1));  // 0: the server doesn't say
  std::ranges::for_each(roles, SendToServerAgreeAddFriend);
}

void FriendApplyUILogic::NewRow(PersonCell& row) {
  row.Does("AgreeButton", &SendToServerAgreeAddFriend);
  row.Does("RefuseButton", [](const std::string& role) {
    // The toast follows the tap at once, without waiting for the server's answer.
    SendToServerRefuseAddFriend(role);
    UIHelper::ShowToast({L("ID_AddRefuse")});
  });
}
