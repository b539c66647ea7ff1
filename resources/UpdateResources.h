#pragma once

#include "base/Callback.h"
#include "core/setting/Setting.h"
#include "engine/component.h"
#include "engine/http.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The simple way to update downloaded resources, from any web server with plain files: a list of archives, each
// unpacked into the folder of downloads, and a list of all files that should then be there. The login screen's download
// panel adds it to its object, asks the player between the two steps, and shows how far it is.
class UpdateResources : public engine::Component {
public:
  using Finish = Callback<void(const std::string& error)>;  // empty: it went well

  static constexpr Setting<std::string_view> Server{"PrefsType_UpdateResourcesURL", "",
                                                    "web folder with more files for the game, with \"/\" at its end"};

  std::string URLPre;  // the web folder; by default that of the setting

  void CheckCDN(Finish done);  // finds out which archives are new
  void DownLoad(Finish done);  // fetches and unpacks these, and deletes what isn't listed any more

  std::int64_t GetTotalSize() const;     // bytes to download
  std::int64_t GetFinishedSize() const;  // of them

  struct Archive {
    std::string name;
    std::int32_t size = 0;
    std::uint32_t checksum = 0;  // 0: not known, so it is downloaded each time
    friend bool operator==(const Archive&, const Archive&) = default;
  };
  // "a.zip-l:100,crc:123#b.zip-l:50,crc:7": size in bytes and checksum. Nothing when an entry has another form, or a
  // name that leads out of the folder.
  static std::optional<std::vector<Archive>> ParseFileList(std::string_view text);

  void OnAwake() override;

private:
  void Compare(const engine::HttpAnswer& answer);
  void FetchNext();
  void Unpack(const engine::HttpAnswer& answer);
  void DeleteUnlisted(const engine::HttpAnswer& answer);
  std::filesystem::path Draft() const { return folder_ / "archive.part"; }

  std::filesystem::path folder_;
  std::vector<Archive> changed_;
  std::size_t next_ = 0;  // of them
  std::shared_ptr<const engine::HttpTask> task_;
  Finish done_;
};
