/*
 * Lists the blocked players from FriendDataManager and sends a request to the server when the
 * button of a row is tapped to unblock somebody.
 */
#pragma once

#include "state/social/people/PeopleRequests.h"
#include "widgets/people/PeoplePanel.h"

// Players whom this player has blocked.
class FriendBlackListUILogic final : public PeoplePanel {
public:
  void LoadResource() override { TakeRows("BlackListView"); }

private:
  Roles GetRoles() const override { return FriendDataManager::Ins().GetBlackList(); }
  void NewRow(PersonCell& row) override { row.Does("RemoveButton", &DepotStageEvent::SendToServerRemoveFromBlackList); }
};
