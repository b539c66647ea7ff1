#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"
#include "widgets/people/PlayerOperateBox.h"

#include <memory>
#include <string>

class LegionMemberItem;
class PersonCell;

// The members of the guild, online ones first. A tap opens a menu to write to them and, if the player's position allows
// it, to change their position or expel them.
class LegionMemberSubUI final : public GuildScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;

private:
  void OnPerson(const std::string& role);
  void OnTap(PersonCell& row);

  bool firstOpen_ = false;  // in this guild: all are new, so none is marked
  CellList<LegionMemberItem> rows_;
  std::shared_ptr<PlayerOperateBox> operateBox_;
};

// The choice of a post for a member: those that are free at the guild's level. It is shown with the member's role.
class LegionJobSelectUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& role) override;
  void ReloadDatas() override;

private:
  void Choose(PROTO_ARMY_FRAME::EArmyJob job);

  std::string role_;
  CellList<class LegionJobItem> posts_;
};
