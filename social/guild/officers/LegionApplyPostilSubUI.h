#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"

#include <cstdint>
#include <set>
#include <string>
#include <vector>

class ApplyPostilItem;
class PersonCell;

// Applications for the guild. An officer selects some of them and accepts or refuses them, or accepts all. They can
// also post an invitation to the world chat.
class LegionApplyPostilSubUI final : public GuildWindow {
public:
  static bool MayOpen();  // to answer applications, or to invite

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnPerson(const std::string& role);
  void OnTap(PersonCell& row);
  void Answer(std::vector<std::uint32_t> applications, bool pass);
  void OnClickInvite();
  void OnClickOnePass();
  void OnClickCancel() { Answer({mSelected.begin(), mSelected.end()}, false); }
  void OnClickOk() { Answer({mSelected.begin(), mSelected.end()}, true); }

  std::set<std::uint32_t> mSelected;  // applications
  CellList<ApplyPostilItem> mRows;
  double mLastInviteTime = 0;  // s
};
