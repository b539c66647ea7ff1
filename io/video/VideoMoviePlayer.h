#pragma once

#include "base/Callback.h"

#include <string>

// How the player can control it. Other devices show controls; here any key, click or touch ends the video, unless it is
// `Hidden`.
enum class EFullScreenMovieControlMode : std::uint8_t { Full, Minimal, CancelOnInput, Hidden };

// Plays one video in full screen, and reports its start and end.
class VideoMoviePlayer : public Tracked {
public:
  // `WaitFrameStop`: the end is reported three frames later, when the game's clocks run again.
  void StartPlay(const std::string& VideoName, EFullScreenMovieControlMode Mode, bool WaitFrameStop,
                 const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd);
  void Update();

private:
  void StopVideo();
  void VideoStopped();

  VoidFunctionCallback onActVideoPlayerEnd_;
  bool waitFrameStop_ = true, playerEnd_ = false;
  int playFrame_ = 2;
};
