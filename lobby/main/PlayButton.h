#pragma once

#include "lobby/main/EntranceButton.h"

// The BATTLE button. It returns to the player's team or battle, starts a battle like the last one, starts the only
// available mode, or opens a panel with a card for each mode. A small button on it always opens that panel.
class PlayButton : public Named<CellBase> {
public:
  using Named<CellBase>::Named;

  void LoadUI() override;
  void Refresh();
  void Show();  // with the main screen
  bool IsOpen() const { return mOpen; }
  void CloseModes() { SetOpen(false); }
  const std::vector<std::shared_ptr<EntranceButton>>& Modes() const { return mModes; }
  Ref<engine::Node> Button() const { return mPlayButton; }

private:
  void OnClickPlayGame(Ref<engine::Node>);
  void SetOpen(bool open);
  std::vector<const MainEntrance*> Choice() const;
  void PointFinger();
  int RedModes() const;  // a bit for each

  std::vector<std::shared_ptr<EntranceButton>> mModes;
  Ref<engine::Node> mMatchType, mMask, mPlayButton, mMoreModes, mRed;
  Ref<engine::Label> mCaption;
  Finger mFinger;
  std::int64_t mBattles = -1;  // battles fought so far; -1: unknown
  bool mOpen = false;
};
