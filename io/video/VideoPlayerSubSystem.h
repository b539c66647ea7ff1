#pragma once

#include "core/app/ISubsystem.h"
#include "core/setting/Setting.h"
#include "io/video/VideoMoviePlayer.h"

#include <optional>
#include <string_view>

// Plays the story videos before the login and around the tutorial battle. The game is paused meanwhile.
class VideoPlayerSubSystem final : public ISubsystem {
public:
  static constexpr std::string_view CG_VIDEO_NAME_1 = "cg1_hw.mp4", CG_VIDEO_NAME_2 = "cg2_hw.mp4";
  static constexpr Setting<bool> CanSkipCGVideo{"PrefsType_CanSkipVideo", false, "the tutorial battle is over"};

  void Play(std::string_view VideoName, EFullScreenMovieControlMode Mode, const VoidFunctionCallback& OnPlayerStart,
            const VoidFunctionCallback& OnPlayerEnd, bool WaitFrameStop);
  void Exit() { mVideoPlayer.reset(); }  // at the login: after this, each video ends as soon as it begins
  void Update() override;

private:
  std::optional<VideoMoviePlayer> mVideoPlayer{std::in_place};
};
