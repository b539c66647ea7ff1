/*
 * Passes videos to a single player and forwards the updates that its delayed end needs. Without a
 * player or a watched screen, Play calls only `OnPlayerEnd`, so callers can't rely on
 * `OnPlayerStart`.
 */
#include "io/video/VideoPlayerSubSystem.h"

#include "engine/video/film_screen.h"

void VideoPlayerSubSystem::Play(std::string_view VideoName, EFullScreenMovieControlMode Mode,
                                const VoidFunctionCallback& OnPlayerStart, const VoidFunctionCallback& OnPlayerEnd,
                                bool WaitFrameStop) {
  // Automatic runs skip films and don't wait for frames either.
  if (!mVideoPlayer || !engine::Module<engine::FilmScreen>().watched) return OnPlayerEnd();
  mVideoPlayer->StartPlay(std::string(VideoName), Mode, WaitFrameStop, OnPlayerStart, OnPlayerEnd);
}

void VideoPlayerSubSystem::Update() {
  if (mVideoPlayer) mVideoPlayer->Update();
}
