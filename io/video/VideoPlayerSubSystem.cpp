#include "io/video/VideoPlayerSubSystem.h"

void VideoPlayerSubSystem::Play(std::string_view VideoName, EFullScreenMovieControlMode Mode,
                                const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd,
                                bool WaitFrameStop) {
  if (!mVideoPlayer) return OnPlayerEnd();
  mVideoPlayer->StartPlay(std::string(VideoName), Mode, WaitFrameStop, OnPlayerStart, OnPlayerEnd);
}

void VideoPlayerSubSystem::Update() {
  if (mVideoPlayer) mVideoPlayer->Update();
}
