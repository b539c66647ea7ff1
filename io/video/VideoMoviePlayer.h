#pragma once

#include "base/Callback.h"

#include <string>

// What the player can do meanwhile. Other devices show controls; here any key, click or touch ends the video, unless it
// is `Hidden`.
enum class EFullScreenMovieControlMode : std::uint8_t { Full, Minimal, CancelOnInput, Hidden };

// Plays one video over the whole screen, and tells of its start and end.
class VideoMoviePlayer : public Tracked {
public:
  // `WaitFrameStop`: the end is told at the third frame after it, when the game's clocks go again.
  void StartPlay(const std::string& VideoName, EFullScreenMovieControlMode Mode, bool WaitFrameStop,
                 const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd);
  void Update();

private:
  void StopVideo();
  void VideoStopped();

  VoidFunctionCallback mOnActVideoPlayerEnd;
  bool bWaitFrameStop = true, bPlayerEnd = false;
  int mPlayFrame = 2;
};
