#pragma once

#include "state/social/people/FriendDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PersonCell.h"

#include <string>

// A tab of the friends' screen: a list of players, which follows FriendDataManager while it is shown. Derived classes
// define its entries, and the rows' buttons.
class PeoplePanel : public Screen {
public:
  using Roles = FriendDataManager::Roles;

  bool IsHidePreUI() const override { return false; }
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;  // from the start of the list

  Callback<void(PersonCell& row)> OnTap;

protected:
  virtual Roles GetRoles() const = 0;
  virtual void NewRow(PersonCell& row) = 0;  // binds its buttons
  virtual void FillRow(PersonCell& row, const std::string& role) { row.ReloadDatas(role); }
  virtual void ShowRest(const Roles&) {}  // widgets around the list
  void TakeRows(std::string_view view);   // the `scroll` that has them
  void Follow();                          // shows the same people again, where they are

private:
  void ShowList(const Roles& roles);
  std::string mView;
  CellList<PersonCell> mRows;
};
