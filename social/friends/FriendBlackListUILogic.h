#pragma once

#include "social/friends/PeoplePanel.h"
#include "social/people/PeopleRequests.h"

// Of whom the player wants to hear nothing.
class FriendBlackListUILogic final : public PeoplePanel {
public:
  void LoadResource() override { TakeRows("BlackListView"); }

private:
  Roles GetRoles() const override { return FriendDataManager::Ins().GetBlackList(); }
  void NewRow(PersonCell& row) override { row.Does("RemoveButton", &DepotStageEvent::SendToServerRemoveFromBlackList); }
};
