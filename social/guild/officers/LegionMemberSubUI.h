#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "social/people/PlayerOperateBox.h"
#include "ui/lists/CellList.h"

#include <memory>
#include <string>

class LegionMemberItem;
class PersonCell;

// Who belongs to the guild, those who are here first. Tapped, they can be written to and, as far as the player's post
// allows it, be given another post or sent away.
class LegionMemberSubUI final : public GuildScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnTap(PersonCell& row);

  bool bFirstOpen = false;  // in this guild: all are new to them, so nobody is marked
  CellList<LegionMemberItem> mRows;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};

// Which post somebody gets: those that are free at the guild's level. It is shown with their role.
class LegionJobSelectUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& role) override;
  void ReloadDatas() override;

private:
  void Choose(PROTO_ARMY_FRAME::EArmyJob job);

  std::string mRole;
  CellList<class LegionJobItem> mPosts;
};
