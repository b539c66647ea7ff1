#pragma once

#include "battle/results/ReportPanel.h"
#include "battle/results/pvp/PlayersTable.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"
#include "widgets/people/PlayerOperateBox.h"

#include <optional>
#include <string_view>
#include <vector>

// Base of the screens with a battle's result: who won, tabs with panels, and the button to the lobby.
class ResultFrame : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool IsOutdated() const override { return !HasReport(); }
  bool CanReflesh() const override { return false; }  // would end the animations

protected:
  void EverySecond() override;

  // In their order; the first opens by itself. A tab without a panel only looks chosen.
  void AddTab(std::string_view button);
  template <class Panel> Ref<Panel> AddPanel(std::string_view name) {
    const Ref<Panel> panel = AddSubUI<Panel>(name);
    panel->Report = [this] { return Report(); };
    return panel;
  }
  // A panel with players: a tap on another one opens a menu.
  template <class Panel> Ref<UIBase> AddPlayers(std::string_view name) {
    const Ref<Panel> panel = AddPanel<Panel>(name);
    panel->OnClickEventChat += {this, &ResultFrame::OnClickEventChat};
    return panel;
  }
  virtual Ref<UIBase> PanelOf(std::size_t tab) const = 0;
  virtual std::size_t FirstTab() const { return 0; }

  virtual ReportPanel::Shown Report() const { return {}; }  // for its panels
  virtual bool HasReport() const = 0;
  virtual bool Won() const { return false; }
  virtual bool IsMelee() const { return false; }  // a melee has no losers: only its end is celebrated…
  virtual bool IsGood() const { return Won(); }   // …by those with a good place
  // The report over the battle has already said how it ended: here, only an effect marks the end of the mission.
  virtual bool IsMission() const { return false; }
  virtual bool LocksTabs() const { return false; }  // for a moment after each tap on one
  virtual void Forget() = 0;                        // the report: the player has seen it

private:
  void Quit();
  void Open(std::size_t tab);
  void ShowOutcome();
  void OnClickEventChat(const PlayerFacts& who, const Ref<engine::Node>& row);
  void ReportPlayer(const std::string& role);

  std::optional<BattleCover> mCover;
  std::vector<Ref<engine::Button>> mTabs;
  std::shared_ptr<PlayerOperateBox> mPlayerOperateBox;
  Ref<engine::Node> mVictory, mVictoryEffect, mOverEffect, mFail, mFailEffect;
  std::size_t mTab = 0;       // the last one that was opened
  bool mChosen = false;       // a tab is open
  bool mLocked = false;       // the last one has just come
  bool mSoundPlayed = false;  // the sound of this outcome
};
