/*
 * Translates between text and the records of an update: version numbers, lists of files in blocks,
 * and files of "key=value" lines. A list is read strictly, and one bad line in a finished block
 * makes the whole list invalid, whereas lines without "=" in the other files are passed over.
 * WriteVersionBlock writes the fields in the order in which ReadEntry expects them, so a change to
 * one needs the same change to the other.
 */
#include "resources/cdn/VersionList.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"

#include <algorithm>

namespace {

// The parts are views into the text, which must outlive them.
std::vector<std::string_view> Parts(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  ForEachPart(text, separator, [&](std::string_view part) { parts.push_back(part); });
  return parts;
}

template <class T> std::optional<T> ReadTrimmed(std::string_view text) {
  text = Trimmed(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  return ReadNumber<T>(text);
}

std::optional<VerionInfo> ReadEntry(std::string_view line) {
  const auto fields = Parts(line, "|");
  const auto version = VersionNumInfo::Read(fields[0]);
  if (fields.size() < 3 || !version) return {};
  std::string_view path = fields[1];
  if (path.starts_with('/')) path.remove_prefix(1);  // the bundles of assets that are in no folder
  // A path that leads out of the folder makes the entry invalid, and with it the list, since these
  // paths are later joined to the installation folder.
  if (!GameUtil::SafeJoin("", path)) return {};
  // An unreadable number becomes 0. Negative sizes are raised to 0 below, which elsewhere means
  // that the size isn't known.
  const auto number = [&](std::size_t field) { return ReadTrimmed<std::int64_t>(fields[field]).value_or(0); };
  VerionInfo entry{*version, std::string(path), std::string(fields[2])};
  if (fields.size() > 3) entry.Size = std::max<std::int64_t>(number(3), 0);
  if (fields.size() > 4) entry.mType = fields[4];
  if (fields.size() > 5) entry.mTimestamp = number(5);
  if (fields.size() > 6) entry.mOriginalSize = std::max<std::int64_t>(number(6), 0);
  return entry;
}

}  // namespace

std::optional<VersionNumInfo> VersionNumInfo::Read(std::string_view text) {
  const auto parts = Parts(text, ".");
  if (parts.size() <= 3) {
    // A plain number is short for the last part: "57" is read as 1.1.9.57. From four parts on the
    // first four count, and further ones are ignored.
    const auto number = ReadTrimmed<std::int32_t>(text);
    return number ? std::optional(VersionNumInfo{1, 1, 9, *number}) : std::nullopt;
  }
  VersionNumInfo version;
  std::int32_t* const numbers[] = {&version.f, &version.s, &version.t, &version.v};
  for (std::size_t i = 0; i < std::size(numbers); ++i) {
    const auto number = ReadTrimmed<std::int32_t>(parts[i]);
    if (!number) return {};
    *numbers[i] = *number;
  }
  return version;
}

std::string VersionNumInfo::ToString() const { return Format("{0}.{1}.{2}.{3}", f, s, t, v); }
std::string VersionNumInfo::ToShortString() const { return Format("{0}{1}{2}{3}", f, s, t, v); }

// Without a slash rfind gives npos, and adding 1 makes that 0, so the whole path is the name.
std::string VerionInfo::GetFileName() const { return mFilePath.substr(mFilePath.rfind('/') + 1); }

std::string VerionInfo::GetZipFileName() const {
  // A timestamp of 7 gives ".zip.7" and 0 gives ".zip.0"; a negative one leaves the number out.
  return GetFileName() + (mTimestamp < 0 ? ".zip" : ".zip." + std::to_string(mTimestamp));
}

std::optional<std::vector<VersionBlock>> LoadVerionList(std::string_view text) {
  std::vector<VersionBlock> blocks;
  std::optional<VersionBlock> block;  // incomplete until its "@"
  bool blockGood = true, good = true;
  ForEachPart(text, "\n", [&](std::string_view line) {
    line = Trimmed(line);
    if (line.empty()) return;
    if (line == "@") {
      // Once false, good stays false, so a single bad block spoils the result. An "@" without a
      // block before it is an error too. A block that lacks its "@" at the end of the text is
      // dropped without one.
      good = good && block && blockGood;
      if (good) blocks.push_back(*std::exchange(block, {}));
    } else if (!block) {
      const auto version = VersionNumInfo::Read(line);
      blockGood = version.has_value();
      block = VersionBlock{version.value_or(VersionNumInfo()), {}};
    } else {
      const auto entry = ReadEntry(line);
      // A path listed twice makes the block invalid, as emplace then inserts nothing.
      blockGood = blockGood && entry && block->mVerList.emplace(entry->mFilePath, *entry).second;
    }
  });
  return good ? std::optional(std::move(blocks)) : std::nullopt;
}

std::string WriteVersionBlock(const VersionBlock& block) {
  std::string text = block.mPkgVersion.ToString() + "\n";
  for (const auto& [path, file] : block.mVerList)
    text += Format("{0}|{1}|{2}|{3}|{4}|{5}|{6}\n", file.mProjectVersion.ToString(), path, file.mMd5, file.Size,
                   file.mType, file.mTimestamp, file.mOriginalSize);
  return text + "@\n";
}

DownloadData GetConfigValue(std::string_view text) {
  constexpr std::size_t kLines = 4;  // lines of a record
  std::string plain(text);
  // Must happen before the split, because the lines are views into plain and erasing would shift
  // the text below them.
  std::erase(plain, '\r');
  auto lines = Parts(plain, "\n");
  std::erase(lines, "");
  if (lines.size() > kLines) {
    // Keeps the last complete record. Of 9 lines, 9 / 4 * 4 = 8 remain, and the first 4 of those
    // are erased. Up to 4 lines are all used.
    lines.resize(lines.size() / kLines * kLines);
    lines.erase(lines.begin(), lines.end() - kLines);
  }
  DownloadData data;
  for (const std::string_view line : lines) {
    const std::size_t end = line.find('=');
    if (end == line.npos) continue;
    const std::string_view key = Trimmed(line.substr(0, end)), value = line.substr(end + 1);
    if (key == "md5Hash") data.md5Hash = value;
    if (key == "dataFileName") data.dataFileName = value;
    if (key == "resVersion") data.resVersion = value;
  }
  return data;
}

ConfigMap ReadConfigs(std::string_view text) {
  ConfigMap configs;
  ForEachPart(text, "\n", [&](std::string_view line) {
    const std::size_t end = line.find('=');
    if (end == line.npos) return;
    const std::string_view key = Trimmed(line.substr(0, end));
    // Only the first "=" separates, so "a=b=c" gives "b=c" for "a". A repeated key keeps its last
    // value.
    if (!key.empty()) configs.insert_or_assign(std::string(key), std::string(Trimmed(line.substr(end + 1))));
  });
  return configs;
}

std::string WriteConfigs(const ConfigMap& configs) {
  std::string text;
  // Nothing is escaped: a line break in a key or value, or "=" in a key, would be read back
  // differently.
  for (const auto& [key, value] : configs) text += key + "=" + value + "\n";
  return text;
}
