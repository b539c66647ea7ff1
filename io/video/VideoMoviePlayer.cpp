/*
 * Plays a video through the engine's film screen and reports its end at once or some frames later.
 * StopVideo, called by the film screen, either reports directly or starts a countdown that needs
 * Update in each frame.
 */
#include "io/video/VideoMoviePlayer.h"

#include "core/app/FrameClock.h"
#include "core/setting/GameSetting.h"
#include "engine/video/film_screen.h"

void VideoMoviePlayer::StartPlay(const std::string& VideoName, EFullScreenMovieControlMode Mode, bool WaitFrameStop,
                                 const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd) {
  onActVideoPlayerEnd_ = OnPlayerEnd;
  waitFrameStop_ = WaitFrameStop;
  OnPlayerStart();
  const auto endedBy = Mode == EFullScreenMovieControlMode::Hidden ? engine::FilmEnd::Alone : engine::FilmEnd::ByInput;
  // Drops the extension: "cg1_hw.mp4" becomes "Videos/cg1_hw". A name without a dot stays whole.
  engine::Module<engine::FilmScreen>().Play("Videos/" + VideoName.substr(0, VideoName.rfind('.')), endedBy,
                                            GameSetting::PlaySoundVolume(), {this, &VideoMoviePlayer::StopVideo});
}

void VideoMoviePlayer::StopVideo() {
  FrameClock::Ins().NextFrame();  // otherwise the next frame would include the duration of the video
  if (!waitFrameStop_) return VideoStopped();
  playFrame_ = 2;
  playerEnd_ = true;
}

void VideoMoviePlayer::Update() {
  // `playFrame_` goes from 2 to 1, 0 and -1, so the third Update reports the end.
  if (playerEnd_ && --playFrame_ < 0) VideoStopped();
}

void VideoMoviePlayer::VideoStopped() {
  playerEnd_ = false;
  // The member is emptied before the call, so a callback that a nested StartPlay stores isn't
  // wiped afterwards.
  std::exchange(onActVideoPlayerEnd_, {})();  // may start the next video
}
