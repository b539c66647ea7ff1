/*
 * Makes a QR code of the download link with the package name added as a query parameter.
 */
#include "social/share/ShareManager.h"

#include "base/Format.h"
#include "engine/qr_code.h"
#include "platform/SDKInfoManager.h"
#include "platform/updates/LauncherManager.h"

std::shared_ptr<engine::Texture> ShareManager::GetQRCode() {
  const std::string& link = LauncherManager::DownloadLink();
  if (link.empty()) return nullptr;
  // A link that has a query already is continued, without doubling an & at its end.
  const char* between = link.find('?') == link.npos ? "?" : link.ends_with('&') ? "" : "&";
  return engine::MakeQrCode(Format("{0}{1}pkname={2}", link, between, SDKInfoManager::GetPackageName()));
}
