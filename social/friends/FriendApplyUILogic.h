#pragma once

#include "widgets/people/PeoplePanel.h"

// Friend requests to the player. A row stays until the server has answered.
class FriendApplyUILogic final : public PeoplePanel {
public:
  void LoadResource() override;

private:
  void OnClickAgree();
  Roles GetRoles() const override { return FriendDataManager::Ins().GetFriendApplyList(); }
  void NewRow(PersonCell& row) override;
  void ShowRest(const Roles& roles) override { UpdateActive("Foot", !roles.empty()); }
};
