#pragma once

#include "social/people/OtherRoles.h"
#include "ui/CellList.h"
#include "ui/Screen.h"

#include <map>
#include <string>

class TeamRecord;

// Somebody who can be invited.
class InvitUserItem : public Cell<std::string> {  // his role
public:
  using Cell<std::string>::Cell;
  void LoadUI() override;
  void ReloadDatas(std::string role) override;
  void Select(bool selected);

  TFunctionCallback<const std::string&> OnClick;
  bool invited = false;     // a moment ago
  std::uint32_t least = 1;  // the rank that he needs

private:
  void UpdateUserInfo(const OtherRoleInfo& who);
};

// From which the player picks whom to invite into his team: whoever is online and not in it.
class InvitFriendsUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

  TeamRecord* Team = nullptr;  // into which he invites

private:
  void OnPerson(const std::string&) { ReloadDatas(); }
  void OnSelect(const std::string& role);
  void OnInvitClick();
  void OnCloseClick();
  bool MayCome(const std::string& role) const;  // as far as is known

  CellList<InvitUserItem> mFriendListUI;
  std::map<std::string, bool> mSelected;  // of those who are offered
};
