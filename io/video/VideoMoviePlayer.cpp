#include "io/video/VideoMoviePlayer.h"

#include "core/app/FrameClock.h"
#include "core/setting/GameSetting.h"
#include "engine/video/film_screen.h"

void VideoMoviePlayer::StartPlay(const std::string& VideoName, EFullScreenMovieControlMode Mode, bool WaitFrameStop,
                                 const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd) {
  mOnActVideoPlayerEnd = OnPlayerEnd;
  bWaitFrameStop = WaitFrameStop;
  OnPlayerStart();
  const auto endedBy = Mode == EFullScreenMovieControlMode::Hidden ? engine::FilmEnd::Alone : engine::FilmEnd::ByInput;
  engine::Module<engine::FilmScreen>().Play("Videos/" + VideoName.substr(0, VideoName.rfind('.')), endedBy,
                                            GameSetting::PlaySoundVolume(), {this, &VideoMoviePlayer::StopVideo});
}

void VideoMoviePlayer::StopVideo() {
  FrameClock::Ins().NextFrame();  // otherwise the next frame would include the duration of the video
  if (!bWaitFrameStop) return VideoStopped();
  mPlayFrame = 2;
  bPlayerEnd = true;
}

void VideoMoviePlayer::Update() {
  if (bPlayerEnd && --mPlayFrame < 0) VideoStopped();
}

void VideoMoviePlayer::VideoStopped() {
  bPlayerEnd = false;
  std::exchange(mOnActVideoPlayerEnd, {})();  // may start the next video
}
