#pragma once

#include "net/wait/AnswerWait.h"
#include "social/guild/screens/GuildScreen.h"
#include "ui/motion/TurntableAnimation.h"
#include "widgets/people/WinLog.h"

#include <array>
#include <memory>
#include <vector>

class LegionWelfareItem;

// The guild's wheel. Its pointer starts with the player's tap, and stops at the prizes that the server names, one after
// the other.
class LegionWelfareSubUI final : public GuildScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  using Places = std::vector<PROTO_ARMY_FRAME::TWelfare>;
  void OnClickDraw();
  void UpdateDrawState();
  void ResetWheel();
  void UpdateWelfareItem(const Places& places);
  void ShowLog();
  void OnReceiveLegionWelfareResult(const PROTO_ARMY_FRAME::TSM_WELFARE_RESULT& result, bool& shown);
  void OnAnswer();
  void OnStopHandler();
  void OnShootHandler(const TurntablTargetParameter& target);
  void OnRotateHandler(float angle);

  std::array<std::shared_ptr<LegionWelfareItem>, 12> mWelfareItems;
  Places mPlaces;                 // as the wheel shows them
  std::vector<Places> mTwelfare;  // after each of the draws under way
  Places mWon;                    // by these draws
  std::size_t mReached = 0;       // of these
  AnswerWait mDrawing;
  bool mAsked = false;  // the pointer turns, and the answer hasn't arrived yet
  int mSpins = 0;
  Ref<TurntableAnimation> mTurntableAnimation;
  WinLog mLog;
};
