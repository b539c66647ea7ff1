#pragma once

#include "widgets/people/PeoplePanel.h"

#include <cstdint>
#include <map>
#include <string>

// The player's friends, and the fuel that they send each other. Derived classes for other gifts define the list, and
// what can be given and taken.
class FriendUILogic : public PeoplePanel {
public:
  void LoadResource() override;

protected:
  using Gift = FriendDataManager::Gift;
  virtual Roles GetFriendDataList() const { return FriendDataManager::Ins().GetFriendList(); }
  virtual bool SendState(const std::string& role) const { return FriendDataManager::Ins().CheckFriendSendState(role); }
  virtual Gift ReceiveState(const std::string& role) const {
    return FriendDataManager::Ins().CheckFriendReceState(role);
  }
  virtual std::size_t CurrentReceiveCount() const { return FriendDataManager::Ins().GetCurrentReceiveCount(); }
  virtual std::size_t GetMaxReceiveCount() const { return FriendDataManager::Ins().GetMaxReceiveCount(); }
  virtual void Give(const Roles& roles);
  virtual void Receive(const Roles& roles);

  Roles GetRoles() const override { return GetFriendDataList(); }
  void NewRow(PersonCell& row) override;
  void FillRow(PersonCell& row, const std::string& role) override;
  void ShowRest(const Roles& roles) override;

private:
  struct Shown {  // what a row has told about a friend
    std::string role;
    bool given = false;
    Gift gift = Gift::None;
    bool asked = false;  // the player wants this friend's gift
  };

  std::map<const PersonCell*, Shown> mShown;
  Roles GetFriendNoSendList() const;
  Roles GetFriendNoReceiveList() const;
};
