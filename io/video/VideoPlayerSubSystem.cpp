#include "io/video/VideoPlayerSubSystem.h"

void VideoPlayerSubSystem::Play(std::string_view, const VoidFunctionCallback& OnPlayerStart,
                                const VoidFunctionCallback& OnPlayerEnd) {
  if (exited_) return;
  OnPlayerStart();
  OnPlayerEnd();
}
