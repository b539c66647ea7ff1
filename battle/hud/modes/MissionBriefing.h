#pragma once

#include "engine/ui/typewriter.h"
#include "io/input/BattleCover.h"
#include "ui/Screen.h"

#include <optional>
#include <string>

// The briefing before a battle against the computer, by an officer (data/ui/battle/BriefingWindow.ui). The battle waits
// until the player has read it.
class MissionBriefing : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  struct Words {
    std::string title, picture, text;  // picture: a name in GUI/Textures, empty for none
  };
  // `letters`: by which the text grows in each step; `read`: seconds to read it once it is complete.
  MissionBriefing(int letters, double read) : mLetters(letters), mRead(read) {}
  virtual Words Mission() const = 0;
  virtual void Leave() {}  // the player goes, whatever is shown

  void UpdateMissionDes();
  void AutoCloseUI();
  bool Spoken() const { return mBriefed || mReadySent; }

private:
  const int mLetters;
  const double mRead;
  std::optional<BattleCover> mCover;
  Ref<engine::TypewriterEffect> mTypewriteEffect;
  bool mBriefed = false;    // the briefing has begun
  bool mReadySent = false;  // the battle's server knows that the player is ready
};
