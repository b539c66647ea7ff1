#pragma once

#include "engine/engine.h"
#include "engine/platform.h"

#include <string>

// Opens a page that a server names. Anything but a web page could start a program.
inline bool OpenWebPage(const std::string& address) {
  if (!address.starts_with("http://") && !address.starts_with("https://")) return false;
  engine::Module<engine::Desktop>().openAddress(address);
  return true;
}
