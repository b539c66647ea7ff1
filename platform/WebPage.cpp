/*
 * Hands a web address to the desktop to open, after adding the game's language to pages of the
 * game's own server.
 */
#include "platform/WebPage.h"

#include "engine/engine.h"
#include "engine/platform.h"
#include "net/http/ResolveHost.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

namespace {

// The pages of our server show the game's language (data/server/web/page.js).
std::string InGameLanguage(const std::string& address) {
  const std::string own = ResolveHost::LauncherUrl("/");
  // Every address starts with an empty text, so that case must be excluded first. One like
  // "page.html?id=1" doesn't end with ".html" and stays as it is.
  if (own.empty() || !address.starts_with(own) || !address.ends_with(".html")) return address;
  return address + "?language=" + StringMessageLoc::LanguageName(StringMessageLoc::GameLanguage());
}

}  // namespace

bool OpenWebPage(const std::string& named) {
  if (!named.starts_with("http://") && !named.starts_with("https://")) return false;
  const std::string address = InGameLanguage(named);
  auto& desktop = engine::Module<engine::Desktop>();
  if (!desktop.openAddress(address)) {
    desktop.copyText(address);
    UIHelper::ShowToast({L("ID_NoBrowser")});
  }
  // True even when no browser opened, since the address was accepted as a web page.
  return true;
}
