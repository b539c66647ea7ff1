#pragma once

#include "lobby/main/EntranceButton.h"

// The way into battle. It leads back to where the player still is, begins a battle like the last one, starts the only
// mode that there is for them, or opens a panel with a card for each. A small button on it always opens that panel.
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

  std::vector<std::shared_ptr<EntranceButton>> mModes;
  Ref<engine::Node> mMatchType, mMask, mPlayButton, mMoreModes, mRed;
  Ref<engine::Label> mCaption;
  Finger mFinger;
  std::int64_t mBattles = -1;  // fought so far; -1: nobody has told yet
  bool mOpen = false;
};
