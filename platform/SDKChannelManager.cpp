#include "platform/SDKChannelManager.h"

#include "core/Services.h"
#include "engine/engine.h"

void SDKChannelManager::Quit() {
  const Services& services = Services::Ins();
  services.PushDialog({.text = services.L("ID_EndGame"),
                       .ok = services.L("ID_OK"),
                       .onOk = [] { engine::Engine::Current().quit = true; },
                       .cancel = services.L("ID_Cancel")});
}
