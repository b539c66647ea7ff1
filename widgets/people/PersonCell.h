#pragma once

#include "state/social/people/OtherRoles.h"
#include "ui/LooseCell.h"
#include "widgets/people/SetSigns.h"

#include <string>

// A player in a row or card, by their role. It shows the known data at once, and updates itself: name, flag, whether
// they are online or fighting. Layouts contain any of the widgets of data/ui/common/PersonRow.ui, and their own:
//
//   mRows.OnNew([this](PersonCell& row) {
//     row.OnTap = {this, &Mine::OpenOperateBox};
//     row.Does("AgreeButton", &DepotStageEvent::SendToServerAgreeAddFriend);  // gets their role
//   });
//   mRows.Show(roles, &PersonCell::ReloadDatas);
class PersonCell : public LooseCell<std::string> {
public:
  using LooseCell<std::string>::LooseCell;
  void LoadUI() override;
  void ReloadDatas(std::string role) override;
  virtual void ShowPerson(const OtherRoleInfo& who);  // heirs add theirs; also runs when they change

  using Action = Callback<void(const std::string& role)>;
  void Does(const char* button, const Action& action);
  void ShowButton(const char* button, const char* text, bool enabled);
  Callback<void(PersonCell& cell)> OnTap;  // on anything but its buttons

private:
  void OnChanged(const std::string& role);

  SetSigns mSets;
};
