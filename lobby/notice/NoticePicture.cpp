/*
 * Shows a picture from the copy kept on the device, or else downloads it, shows it and keeps it
 * for the next time.
 */
#include "lobby/notice/NoticePicture.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/platform.h"
#include "resources/ResourceSubsystem.h"

#include <filesystem>

void ShowNoticePicture(const Ref<engine::Picture>& picture, const std::string& address, bool keeps) {
  if (!picture) return;
  if (!keeps) picture->SetTexture(nullptr);
  const std::filesystem::path folder = engine::Module<engine::Folders>().Persistent() / "LoginAdTexture";
  // The hash turns an address into a valid file name. The address alone identifies the copy, so a
  // new picture needs a new address to be noticed.
  const std::filesystem::path file = folder / (GameUtil::GetStringMd5Hash(address) + ".jpg");
  const auto show = picture->Await();
  if (const auto kept = GameUtil::FileExsit(file) ? GameUtil::GetByteFromFile(file) : std::nullopt)
    if (auto texture = engine::ReadImage(*kept, file.string())) return show(std::move(texture));
  ResourceSubsystem::DownloadHttpImage(address, {*picture, [show, folder, file](const auto& texture) {
                                                   if (!texture) return;
                                                   show(texture);
                                                   // With an error code a failure here doesn't throw.
                                                   // The picture is shown already, and without a kept
                                                   // file the next call downloads it again.
                                                   std::error_code error;
                                                   std::filesystem::create_directories(folder, error);
                                                   constexpr int kQuality = 90;
                                                   const auto bytes = engine::EncodeJpeg(*texture, kQuality);
                                                   GameUtil::SaveStringToFile(file,
                                                                              std::string(bytes.begin(), bytes.end()));
                                                 }});
}
