#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Text formats by which the update server and this device compare their files.

// Four numbers, as in "3.0.12.4".
struct VersionNumInfo {
  std::int32_t f = 0, s = 0, t = 0, v = 0;

  // A text with fewer points is one number, which means 1.1.9.number. Empty if the text isn't a version.
  static std::optional<VersionNumInfo> Read(std::string_view text);
  std::string ToString() const;
  std::string ToShortString() const;  // "30124": the server's folder of that version
  friend auto operator<=>(const VersionNumInfo&, const VersionNumInfo&) = default;
};

// One file of a list.
struct VerionInfo {
  VersionNumInfo mProjectVersion;
  std::string mFilePath;  // below the folder of downloads
  std::string mMd5;       // of the file, packed or unpacked; may be empty
  std::int64_t Size = 0;  // bytes to download; 0: not known
  std::string mType = {};
  std::int64_t mTimestamp = -1;    // of its publication; -1: none
  std::int64_t mOriginalSize = 0;  // bytes once unpacked; 0: not known

  std::string GetFileName() const;     // without its folder
  std::string GetZipFileName() const;  // its name on the server
  friend bool operator==(const VerionInfo&, const VerionInfo&) = default;
};

inline constexpr std::string_view ScriptType = "script", DataType = "data";  // kinds of files; others are bundles

// All files for one version of the package.
struct VersionBlock {
  VersionNumInfo mPkgVersion;
  std::map<std::string, VerionInfo, std::less<>> mVerList;  // by path
  friend bool operator==(const VersionBlock&, const VersionBlock&) = default;
};

// A block is a line with the package's version, one for each file ("3.0.0.1|GUI/star.tex.asset|MD5|120|data|1234|300",
// the last four are optional), and "@". Empty if any line has another form, names a file twice, or one outside the
// folder: such a list must not be used at all.
std::optional<std::vector<VersionBlock>> LoadVerionList(std::string_view text);
std::string WriteVersionBlock(const VersionBlock& block);

// A short text that changes whenever something is published.
struct DownloadData {
  std::string md5Hash;       // of all that is published
  std::string dataFileName;  // the list, in the same folder
  std::string resVersion;    // shown to players
};
// Lines such as "md5Hash=…". Each group of four is one record; the last one is used.
DownloadData GetConfigValue(std::string_view text);

// Lines such as "resource=…", in any order.
using ConfigMap = std::map<std::string, std::string, std::less<>>;
ConfigMap ReadConfigs(std::string_view text);
std::string WriteConfigs(const ConfigMap& configs);
