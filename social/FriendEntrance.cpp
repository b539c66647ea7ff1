/*
 * Adds the entrances for friends, comrades and the player's own profile to the main screen. Each
 * opens its screen and reads its red dot from a data manager when asked, so nothing is stored
 * here.
 */
#include "lobby/main/MainEntrances.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/titles/TitleNameManager.h"

class FriendMainUILogic;
class SolderFriendUILogic;
class UserInfoUILogic;

void FriendEntrance(MainEntrances& main) {
  // The dot stays off until the guide is finished, whatever waits.
  main.Add({.name = "FriendButton",
            .place = MainPlace::Menu,
            .order = 90,
            .text = "ID_Friend",
            .function = FunctionType::Friend,
            .open = Opens<FriendMainUILogic>(),
            .red = [] { return GuideDatas::IsFinished() && FriendDataManager::Ins().AnythingWaits(); }});
  // Has no function type; it is shown only while comrade data is present.
  main.Add({.name = "SolderFriendButton",
            .place = MainPlace::Events,
            .order = 25,
            .text = "ID_SolderFriend",
            .open = Opens<SolderFriendUILogic>(),
            .shown = [] { return SolderFriendDataManager::Ins().IsHaveSolderInfo(); },
            .red = [] { return SolderFriendDataManager::Ins().ShowSolderFreindBtnRed(); }});
  // Its red dot depends on titles, so `ask` requests them.
  main.Add({.name = "LTAnchor",
            .place = MainPlace::Own,
            .open = Opens<UserInfoUILogic>(),
            .sound = "打开个人信息",
            .red = [] { return TitleNameManager::Ins().HasNew(); },
            .ask = [] { TitleNameManager::Ins().RequestTitle(); }});  // rewards also show which titles the player has
}
