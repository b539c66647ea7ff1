#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PersonCell.h"

#include <array>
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

// The player selects whom to invite into their team: friends, and on another tab members of their guild. All of them
// are online and not in the team.
class InvitFriendsUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void EverySecond() override;

  TeamRecord* Team = nullptr;  // into which they invite

protected:
  using Roles = std::vector<std::string>;
  virtual Roles Friends() const;
  virtual Roles GuildMembers() const;  // who aren't friends

private:
  enum Group { kFriends, kGuild, kGroups };
  void Choose(Group group);
  void OnPerson(const std::string&) { ReloadDatas(); }
  void OnSelect(PersonCell& row);
  void OnSelectAll();
  void OnInvitClick();
  bool MayCome(const std::string& role) const;  // as far as is known

  CellList<InvitUserItem> mFriendListUI;
  std::array<Roles, kGroups> mOffered;
  Group mGroup = kFriends;                // that is shown
  std::map<std::string, bool> mSelected;  // of both
  bool mWaits = false;                    // an invitation hasn't been answered yet
};
