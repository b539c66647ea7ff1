#pragma once

#include "engine/ui/typewriter.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>
#include <string>

// Before a battle against the computer an officer tells what to do (data/ui/battle/BriefingWindow.ui). The battle waits
// until the player has read it.
class MissionBriefing : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  struct Words {
    std::string title, picture, text;
  };
  // `letters`: that they speak at once; `read`: seconds for reading the rest.
  MissionBriefing(int letters, double read) : mLetters(letters), mRead(read) {}
  virtual Words Mission() const = 0;
  virtual void Leave() {}  // the player goes, whatever is shown

  void UpdateMissionDes();
  void AutoCloseUI();
  bool Spoken() const { return mBriefed || mTold; }

private:
  const int mLetters;
  const double mRead;
  std::optional<BattleCover> mCover;
  Ref<engine::TypewriterEffect> mTypewriteEffect;
  bool mBriefed = false;  // the officer speaks, or has spoken
  bool mTold = false;     // the battle's server knows that they are ready
};
