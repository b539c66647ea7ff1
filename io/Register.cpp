#include "io/Register.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "io/video/MediaPlayerController.h"
#include "io/video/VideoPlayerSubSystem.h"
#include "io/voice/LobbyVoice.h"

void RegisterIo() {
  LobbyVoice::Register();
  engine::RegisterComponent<MediaPlayerController>();
  RegisterSettings({&VideoPlayerSubSystem::CanSkipCGVideo});
  Services::Ins().PlayVideo = [](std::string_view file, const VoidFunctionCallback& onEnd) {
    if (auto* videos = GameManager::GetSubsystem<VideoPlayerSubSystem>())
      // In the tutorial, onEnd is called without the usual delay of some frames, in which the battle would be heard
      // again.
      videos->Play(file, EFullScreenMovieControlMode::CancelOnInput, {}, onEnd, !StageSubsystem::IsGuideStage());
    else
      onEnd();
  };
}
