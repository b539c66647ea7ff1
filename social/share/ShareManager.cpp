#include "social/share/ShareManager.h"

#include "base/Format.h"
#include "engine/qr_code.h"
#include "platform/SDKInfoManager.h"
#include "platform/updates/LauncherManager.h"
#include "state/lobby/CustomParams.h"

namespace {

bool IsOn(std::uint32_t param) {
  const auto* texts = CustomParams::Ins().Find(param);
  return !texts || texts->empty() || texts->front() == "1";
}

}  // namespace

bool ShareManager::GetMomentOnOff() { return IsOn(8); }
bool ShareManager::GetSinaOnOff() { return IsOn(9); }
bool ShareManager::GetTotalOnOff() { return GetMomentOnOff() || GetSinaOnOff(); }

std::shared_ptr<engine::Texture> ShareManager::GetQRCode() {
  const std::string& link = LauncherManager::DownloadLink();
  if (link.empty()) return nullptr;
  const char* between = link.find('?') == link.npos ? "?" : link.ends_with('&') ? "" : "&";
  return engine::MakeQrCode(Format("{0}{1}pkname={2}", link, between, SDKInfoManager::GetPackageName()));
}
