#include "io/Register.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "io/video/VideoPlayerSubSystem.h"

void RegisterIo() {
  RegisterSettings({&VideoPlayerSubSystem::CanSkipCGVideo});
  Services::Ins().PlayVideo = [](std::string_view file, const VoidFunctionCallback& onEnd) {
    if (auto* videos = GameManager::GetSubsystem<VideoPlayerSubSystem>())
      videos->Play(file, {}, onEnd);
    else
      onEnd();
  };
}
