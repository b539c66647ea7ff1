/*
 * Shows a box of actions beside a player tapped in a list and offers just those that suit him.
 * LoadUI wires the buttons once and hides the box; Open then stores the role and name, decides
 * which buttons appear and sets the height. The handlers read the stored role at the tap, so one
 * box can serve a whole list.
 */
#include "social/people/PlayerOperateBox.h"

#include "base/Format.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/GlobalConfig.h"
#include "engine/ui/touch.h"
#include "social/people/FriendDataManager.h"
#include "social/people/OtherRoles.h"
#include "social/people/PeopleRequests.h"
#include "ui/ScreenTable.h"
#include "ui/TweenPlayback.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

class ChatMainUILogic;
class UserInfoUILogic;

void PlayerOperateBox::LoadUI() {
  const auto button = [this](const char* name, auto&& work) {
    need(name).click({*this, [this, work](const Ref<engine::Node>&) {
                        // Hiding comes first, so that a dialog or screen opened by the work finds
                        // the box gone. Closing only deactivates it, so mRoleId still holds for
                        // the work.
                        Close();
                        work();
                      }});
  };
  button("Mask", [] {});
  button("AddFriendButton", [this] { DepotStageEvent::SendToServerAddFriend(mRoleId); });
  button("DetailButton", [this] { UISubsystem::PushUIPlugin<UserInfoUILogic>({}, mRoleId); });
  button("PrivateChatButton", [this] {
    if (onPrivateChat) onPrivateChat(mRoleId);
    else UISubsystem::PushUIPlugin<ChatMainUILogic>({}, mRoleId);
  });
  button("BlockButton", [this] { Ask("ID_BlackListTip", "ID_Block", &DepotStageEvent::SendToServerMoveToBlackList); });
  button("DeleteButton", [this] { Ask("ID_DeleteFriendTip", "ID_DeleteFriend", &DepotStageEvent::SendToServerRemoveFriend); });
  button("ReportButton", [this] { onReport(); });
  button("CaptainButton", [this] { onCaptain(); });
  Close();
}

// About the player whom the box shows now.
void PlayerOperateBox::Ask(const char* question, const char* yes, void (*deed)(const std::string& role)) const {
  // The deed gets a copy of the role: if the box is opened for somebody else before the answer, it
  // still concerns the player whom the question named.
  UIHelper::PushDialog({.Desc = Format(L(question), mName),
                        .OKStr = L(yes),
                        .OKCallback = [deed, role = mRoleId] { deed(role); },
                        .CancelStr = L("ID_Cancel")});
}

void PlayerOperateBox::Open(const std::string& role, const std::string& name, bool ai, const Ref<engine::Node>& beside) {
  mRoleId = role;
  // Sets mName along with the label, so that Ask names the player just as the box does.
  const auto show = [this](const std::string& shown) { UpdateLabel("NameLabel", mName = shown); };
  show(name);
  if (!ai)
    OtherRoles::Ins().GetOtherRoleInfo(role, {*this, [this, role, show](const OtherRoleInfo& who) {
                                                // If the box was opened for A and then for B, A's
                                                // late answer finds B in mRoleId and is dropped. An
                                                // empty name leaves the one that the caller gave.
                                                if (role == mRoleId && !who.about.RoleName.empty()) show(who.about.RoleName);
                                              }});
  const FriendDataManager& friends = FriendDataManager::Ins();
  const bool known = friends.IsFriend(role), blocked = friends.IsBlocked(role);
  const std::pair<const char*, bool> buttons[] = {
      {"AddFriendButton", !ai && !known && !blocked},
      {"DetailButton", !ai && ScreenTable::Ins().Find(kScreenType<UserInfoUILogic>)},
      {"PrivateChatButton", !ai && !blocked && GlobalConfig::Ins().EnableChat && StageSubsystem::CurStateType() == StageType_Depot},
      {"CaptainButton", bool(onCaptain)},
      {"BlockButton", !ai && !blocked},
      {"DeleteButton", known && deletes},
      {"ReportButton", bool(onReport)}};
  for (const auto& [name, shown] : buttons) UpdateActive(name, shown);
  SetActive(std::ranges::any_of(buttons, [](const auto& one) { return one.second; }));  // else there is nothing to do
  Place(beside);
  UICommonUtil::PlayAnimation(Find<engine::Node>("Box"));
}

// Level with whom he tapped, in the middle of the screen's width, so that no finger covers it.
void PlayerOperateBox::Place(const Ref<engine::Node>& beside) {
  const Ref<engine::Node> box = Find<engine::Node>("Box");
  // With nothing to stand beside, the box keeps the height it had.
  if (!beside || !box) return;
  constexpr float kHighest = 180;  // units from the middle, so that all buttons have room
  const float y = engine::FromScreen(*RootObj, engine::ToScreen(*beside)).y;
  // A row 300 units above the middle gives 180, while one at -50 stays at -50.
  box->SetLocalPosition({box->LocalPosition().x, std::clamp(y, -kHighest, kHighest), 0});
}
