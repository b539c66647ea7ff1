#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <deque>
#include <memory>
#include <set>
#include <string>
#include <vector>

class LegionApplyItem;

// For players without a guild: the list of guilds, a search by number, and the button to found one. It opens the
// guild's screen once they are in one.
class LegionCreateUILogic final : public GuildScreen {
public:
  bool EnableGameCamera() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  void AwaitFound();  // the answer to the last request is a search result, which is shown until the player cancels it

private:
  void AskForAll();
  void OnReceiveLegionId();
  void OnMail();
  void OnReceiveLegionList(const PROTO_ARMY_FRAME::TSM_ARMY_LIST& list);
  void OnReceiveLegionError(std::uint32_t error);
  void OnPerson(const std::string&) { list_.Refresh(); }
  void OnClickFindBut();
  void OnClickCancelBut();
  void OnClickOneKeyApplyLegion();
  void OnClickCreateLegion();
  void OnClickApply(const std::string& guild);

  std::vector<PROTO_ARMY_FRAME::TArmyInfo> all_, found_;
  enum Wanted { kAll, kFound };
  Wanted coming_ = kAll;           // the last one
  std::deque<Wanted> toCome_;      // lists that are still to arrive; answers come in the order of the requests
  bool came_ = false;              // the list of all guilds
  bool searchState_ = false;       // shows what was found
  std::set<std::string> applied_;  // guilds that have their application
  std::deque<std::string> asked_;  // applications that the server hasn't answered
  CellList<LegionApplyItem> list_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
};
