#pragma once

#include "social/guild/screens/GuildScreen.h"

// The guild's first page: its level, name, leader and notice.
class LegionMainSubUI final : public GuildScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnLevel(std::uint32_t);
  void CelebrateLevel();
  void ShowOfficers();
  void OnPerson(const std::string&) { ShowOfficers(); }
  void OnClickExit();

  bool mRises = false;  // still shows the level before the new one
};
