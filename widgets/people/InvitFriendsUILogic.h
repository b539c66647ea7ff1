#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PersonCell.h"

#include <map>
#include <string>
#include <vector>

class TeamRecord;

// A player who can be invited.
class InvitUserItem : public PersonCell {
public:
  using PersonCell::PersonCell;
  void ShowPerson(const OtherRoleInfo& who) override;

  bool selected = false;
  std::uint32_t least = 1;  // the rank that they need
};

// The player selects whom to invite into their team: friends and, below them, members of their guild, who are online
// and not in the team.
class InvitFriendsUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void EverySecond() override;

  TeamRecord* Team = nullptr;  // into which they invite

protected:
  virtual std::vector<std::string> Candidates() const;  // players who aren't in the team

private:
  void OnPerson(const std::string&) { ReloadDatas(); }
  void OnSelect(PersonCell& row);
  void OnSelectAll();
  void OnInvitClick();
  bool MayCome(const std::string& role) const;  // as far as is known

  CellList<InvitUserItem> mFriendListUI;
  std::vector<std::string> mOffered;
  std::map<std::string, bool> mSelected;  // of those
  bool mWaits = false;                    // an invitation hasn't been answered yet
};
