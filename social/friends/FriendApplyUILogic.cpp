#include "social/friends/FriendApplyUILogic.h"

#include "state/social/people/PeopleRequests.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using DepotStageEvent::SendToServerAgreeAddFriend, DepotStageEvent::SendToServerRefuseAddFriend;

void FriendApplyUILogic::LoadResource() {
  TakeRows("FriendApplyView");
  const auto each = [this](const char* button, void (*action)(const std::string& role)) {
    need(button).click({*this, [this, action](const Ref<engine::Node>&) {
                          for (const std::string& role : GetRoles()) action(role);
                        }});
  };
  each("OneKeyAgreeButton", SendToServerAgreeAddFriend);
  each("OneKeyRefuseButton", SendToServerRefuseAddFriend);
}

void FriendApplyUILogic::NewRow(PersonCell& row) {
  row.Does("AgreeButton", &SendToServerAgreeAddFriend);
  row.Does("RefuseButton", [](const std::string& role) {
    SendToServerRefuseAddFriend(role);
    UIHelper::ShowToast({L("ID_AddRefuse")});
  });
}
