#include "social/friends/AddFriendUILogic.h"

#include "base/Split.h"
#include "engine/ui/controls/input_field.h"
#include "state/social/people/PeopleRequests.h"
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

// A search also finds friends; recommendations exclude them.
AddFriendUILogic::Roles AddFriendUILogic::GetRoles() const {
  const FriendDataManager& people = FriendDataManager::Ins();
  Roles roles = people.GetFindFriendList();
  std::ranges::copy_if(people.GetRecommendFriendList(), std::back_inserter(roles),
                       [&people](const std::string& role) { return !people.IsFriend(role); });
  return roles;
}

void AddFriendUILogic::Search() {
  const std::string name(mName ? Trimmed(mName->Value()) : "");
  if (name.empty()) return UIHelper::ShowToast({L("ID_FindName")});
  if (const auto view = Find<engine::ScrollView>("AddFriendView")) view->ResetPosition();  // to see what is found
  DepotStageEvent::SendFindRoleNamePlayersToServer(name, FindPlayerSource::Friend, FindPlayerType::Vague);
}

void AddFriendUILogic::NewRow(PersonCell& row) { row.Does("AddButton", {this, &AddFriendUILogic::Add}); }

// Sends the request before the row slides out, since the player may close the screen in the meantime.
void AddFriendUILogic::Add(const std::string& role) {
  DepotStageEvent::SendToServerAddFriend(std::string(role));  // a copy, since the row's own id changes
}

void AddFriendUILogic::FillRow(PersonCell& row, const std::string& role) {
  row.ReloadDatas(role);
  const FriendDataManager& people = FriendDataManager::Ins();
  const Roles& found = people.GetFindFriendList();
  row.UpdateActive("RecommendLabel", std::ranges::find(found, role) == found.end());
  row.UpdateActive("AddButton", !people.IsFriend(role) && !people.IsBlocked(role));
}

// Whether there is nobody else is known only from the server's answer.
void AddFriendUILogic::ShowRest(const Roles& roles) {
  UpdateActive("NoPeople", roles.empty() && FriendDataManager::Ins().HasProposals());
}
