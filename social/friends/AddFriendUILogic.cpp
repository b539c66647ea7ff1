#include "social/friends/AddFriendUILogic.h"

#include "engine/ui/controls/input_field.h"
#include "social/people/PeopleRequests.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void AddFriendUILogic::LoadResource() {
  TakeRows("AddFriendView");
  need("NameInput", mName);
  if (mName) mName->onSubmit += {*this, [this](const std::string&) { Search(); }};
  need("FindButton").click(this, &AddFriendUILogic::Search);
}

void AddFriendUILogic::ClearFindData() {
  if (mName) mName->SetValue("");
  FriendDataManager::Ins().ClearProposed();
}

// Who searches for a friend finds them, too.
AddFriendUILogic::Roles AddFriendUILogic::GetRoles() const {
  const FriendDataManager& people = FriendDataManager::Ins();
  Roles roles = people.GetFindFriendList();
  std::ranges::copy_if(people.GetRecommendFriendList(), std::back_inserter(roles),
                       [&people](const std::string& role) { return !people.IsFriend(role); });
  return roles;
}

void AddFriendUILogic::Search() {
  if (!mName || mName->Value().empty()) return UIHelper::ShowToast({L("ID_FindName")});
  DepotStageEvent::SendFindRoleNamePlayersToServer(mName->Value(), FindPlayerSource::Friend, FindPlayerType::Vague);
}

void AddFriendUILogic::NewRow(PersonCell& row) { row.Does("AddButton", {this, &AddFriendUILogic::Add}); }

// Sent before the row leaves: they may close the screen meanwhile.
void AddFriendUILogic::Add(const std::string& role) {
  const std::string chosen = role;  // the row forgets it
  DepotStageEvent::SendToServerAddFriend(chosen);
  FriendDataManager::Ins().RemoveProposed(chosen);
  FriendDataManager::Ins().CheckRecommendData();
}

void AddFriendUILogic::FillRow(PersonCell& row, const std::string& role) {
  row.ReloadDatas(role);
  const Roles& found = FriendDataManager::Ins().GetFindFriendList();
  row.UpdateActive("RecommendLabel", std::ranges::find(found, role) == found.end());
}
