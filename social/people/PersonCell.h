#pragma once

#include "social/people/OtherRoles.h"
#include "social/people/SetSigns.h"
#include "ui/LooseCell.h"

#include <string>

// Somebody in a row or card, by their role. It shows at once what is known of them, and follows them: their name and
// flag, whether they are here or fights. Layouts have those of the names of data/ui/common/PersonRow.ui that they want,
// and what its user adds:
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

  using Deed = Callback<void(const std::string& role)>;
  void Does(const char* button, const Deed& deed);
  void ShowButton(const char* button, const char* text, bool enabled);
  Callback<void(PersonCell& cell)> OnTap;  // on anything but its buttons

private:
  void OnChanged(const std::string& role);

  SetSigns mSets;
};
