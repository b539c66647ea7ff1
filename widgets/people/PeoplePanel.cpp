/*
 * Keeps a list of players in step with GetRoles: ReloadDatas shows it from the start, while
 * Follow, run when the friend data changes, renews the rows in place. TakeRows has to come first,
 * since both need the view that it stores.
 */
#include "widgets/people/PeoplePanel.h"

void PeoplePanel::TakeRows(std::string_view view) {
  mView = view;
  need(mView, mRows);
  mRows.OnNew([this](PersonCell& row) {
    // Reads the panel's OnTap at the moment of the tap, so it can still be set after the rows
    // exist.
    row.OnTap = {*this, [this](PersonCell& tapped) { OnTap(tapped); }};
    NewRow(row);
  });
}

void PeoplePanel::ShowUI(const Param& param) {
  Listen(FriendDataManager::Ins().changed, &PeoplePanel::Follow);
  Screen::ShowUI(param);
}

void PeoplePanel::ReloadDatas() {
  const Roles roles = GetRoles();
  ShowList(roles);
  mRows.Show(roles, [this](PersonCell& row, const std::string& role) { FillRow(row, role); });
}
void PeoplePanel::Follow() {
  const Roles roles = GetRoles();
  ShowList(roles);
  mRows.Renew(roles, [this](PersonCell& row, const std::string& role) { FillRow(row, role); });
}

void PeoplePanel::ShowList(const Roles& roles) {
  UpdateActive("NoPeople", roles.empty());
  UpdateActive(mView, !roles.empty());
  ShowRest(roles);
}
