#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"
#include "core/setting/Setting.h"

#include <string_view>

// Plays the story videos before the login. This edition comes without any: each ends as soon as it begins, and the game
// goes on.
class VideoPlayerSubSystem final : public ISubsystem {
public:
  static constexpr std::string_view CG_VIDEO_NAME_1 = "cg1_hw.mp4", CG_VIDEO_NAME_2 = "cg2_hw.mp4";
  static constexpr Setting<bool> CanSkipCGVideo{"PrefsType_CanSkipVideo", false, "the tutorial battle is over"};

  // The end may start the next one.
  void Play(std::string_view VideoName, const VoidFunctionCallback& OnPlayerStart,
            const VoidFunctionCallback& OnPlayerEnd);
  void Exit() { exited_ = true; }  // the login has come: no video plays any more, and nobody hears of one

private:
  bool exited_ = false;
};
