#pragma once

#include "widgets/people/PeoplePanel.h"

// The results of the player's search, then the server's suggestions.
class AddFriendUILogic final : public PeoplePanel {
public:
  void LoadResource() override;
  void ClearFindData();  // their search is over

private:
  Roles GetRoles() const override;
  void NewRow(PersonCell& row) override;
  void FillRow(PersonCell& row, const std::string& role) override;
  void ShowRest(const Roles& roles) override;
  void Search();
  void Add(const std::string& role);
  Ref<engine::InputField> mName;
};
