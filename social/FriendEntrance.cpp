#include "lobby/guide/FunctionGuideSubsystem.h"
#include "lobby/main/MainEntrances.h"
#include "social/comrades/SolderFriendDataManager.h"
#include "social/people/FriendDataManager.h"
#include "social/titles/TitleNameManager.h"

class FriendMainUILogic;
class SolderFriendUILogic;
class UserInfoUILogic;

void FriendEntrance(MainEntrances& main) {
  main.Add(
      {.name = "FriendButton",
       .place = MainPlace::Menu,
       .order = 90,
       .text = "ID_Friend",
       .function = FunctionType::Friend,
       .open = Opens<FriendMainUILogic>(),
       .red =
           [] { return FunctionGuideSubsystem::IsFunctionGuideFinish() && FriendDataManager::Ins().AnythingWaits(); },
       .marksNew = true});
  main.Add({.name = "SolderFriendButton",
            .place = MainPlace::Events,
            .order = 25,
            .text = "ID_SolderFriend",
            .open = Opens<SolderFriendUILogic>(),
            .shown = [] { return SolderFriendDataManager::Ins().IsHaveSolderInfo(); },
            .red = [] { return SolderFriendDataManager::Ins().ShowSolderFreindBtnRed(); }});
  main.Add({.name = "LTAnchor", .place = MainPlace::Own, .open = Opens<UserInfoUILogic>(), .sound = 12, .red = [] {
              return TitleNameManager::Ins().HasNew();
            }});
}
