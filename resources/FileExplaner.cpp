#include "resources/FileExplaner.h"

#include "base/Files.h"
#include "resources/CryptoDatas.h"
#include "resources/ResourceSubsystem.h"

#include <algorithm>

namespace {

bool IsFileName(std::string_view name) {
  const auto plain = [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' || c == '_' ||
           c == '-';
  };
  return std::ranges::all_of(name, plain) && name.find("..") == name.npos && !name.empty() && name[0] != '.';
}

std::string Decode(std::string content) {
  CryptoDatas::DoEncryptoDatas({reinterpret_cast<std::uint8_t*>(content.data()), content.size()});
  return content;
}

}  // namespace

std::string FileExplaner::LoadContent(const std::filesystem::path& downloads, std::string_view resources,
                                      std::string_view name) {
  name = name.substr(0, name.find(".bytes"));
  if (!IsFileName(name)) return {};
  const auto downloaded = downloads / (std::string(name) + ".bytes");
  if (GameUtil::FileExsit(downloaded)) {
    const auto bytes = GameUtil::GetByteFromFile(downloaded);
    return bytes ? Decode(std::string(bytes->begin(), bytes->end())) : std::string();
  }
  const std::string path = std::string(resources).append(name);
  const auto text = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(path);
  ResourceSubsystem::ClearResourceFromCache(path);
  return text ? Decode(text->text) : std::string();
}
