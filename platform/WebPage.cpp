#include "platform/WebPage.h"

#include "engine/engine.h"
#include "engine/platform.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

bool OpenWebPage(const std::string& address) {
  if (!address.starts_with("http://") && !address.starts_with("https://")) return false;
  auto& desktop = engine::Module<engine::Desktop>();
  if (!desktop.openAddress(address)) {
    desktop.copyText(address);
    UIHelper::ShowToast({L("ID_NoBrowser")});
  }
  return true;
}
