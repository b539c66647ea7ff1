/*
 * Brings the folder of downloads up to date with a web server in two steps. CheckCDN fetches the
 * list of archives, and Compare collects in changed_ those that are missing or differ. DownLoad
 * then works through changed_, with FetchNext and Unpack calling each other for one archive at a
 * time, until DeleteUnlisted removes leftover files. Both steps share done_ and next_, so only one
 * may run at a time, and OnAwake must have set the folder before.
 */
#include "resources/UpdateResources.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Number.h"
#include "base/Split.h"
#include "engine/assets/files.h"
#include "resources/ResourcesPathHelper.h"

#include <algorithm>
#include <numeric>
#include <set>

namespace fs = std::filesystem;

namespace {

bool ReadAttribute(std::string_view text, UpdateResources::Archive& archive) {
  const std::size_t colon = text.find(':');
  if (colon == text.npos) return Trimmed(text).empty();  // after the last comma, or an archive without attributes
  const std::string_view key = Trimmed(text.substr(0, colon));
  // The type of the field chooses how the text is read: signed for the size, unsigned for the
  // checksum. An unreadable number makes the whole list invalid.
  const auto read = [value = Trimmed(text.substr(colon + 1))](auto& number) {
    const auto found = ReadNumber<std::decay_t<decltype(number)>>(value);
    number = found.value_or(0);
    return found.has_value();
  };
  if (key == "l") return read(archive.size) && archive.size >= 0;
  if (key == "crc") return read(archive.checksum);
  return true;  // newer lists may have more attributes
}

std::uint32_t ChecksumOf(const fs::path& file) {
  // A file that can't be read counts as one without bytes.
  return GameUtil::Checksum::GetChecksum(GameUtil::GetByteFromFile(file).value_or(Bytes()));
}

void DeleteFiles(const std::vector<fs::path>& files) { std::ranges::for_each(files, GameUtil::DeleteFile); }

}  // namespace

void UpdateResources::OnAwake() {
  folder_ = ResourcesPathHelper::GetCDNBundleCachePath();
  if (URLPre.empty()) URLPre = Server();
}

std::optional<std::vector<UpdateResources::Archive>> UpdateResources::ParseFileList(std::string_view text) {
  std::vector<Archive> archives;
  bool good = true;
  ForEachPart(text, "#", [&](std::string_view entry) {
    entry = Trimmed(entry);
    if (entry.empty()) return;
    // The first dash ends the name, so an archive's name can't contain one: "my-a.zip-l:5" is read
    // as "my" with the attribute "a.zip", which has no colon, and the list is refused.
    const std::size_t dash = entry.find('-');
    Archive& archive = archives.emplace_back(Archive{.name = std::string(entry.substr(0, dash))});
    // Once false, `good` stays false, so a single bad entry rejects the list rather than letting
    // part of it through.
    good = good && dash != entry.npos && GameUtil::SafeJoin("", archive.name);
    if (!good) return;
    std::string_view attributes = entry.substr(dash + 1);
    // What follows a second dash is ignored: "a.zip-l:100-x" reads only "l:100".
    ForEachPart(attributes.substr(0, attributes.find('-')), ",",
                [&](std::string_view one) { good = good && ReadAttribute(one, archive); });
  });
  return good ? std::optional(std::move(archives)) : std::nullopt;
}

std::int64_t UpdateResources::GetTotalSize() const {
  // The start value makes the sum 64 bits wide, as several 32-bit sizes together may exceed 32
  // bits.
  return std::accumulate(changed_.begin(), changed_.end(), std::int64_t(0),
                         [](std::int64_t sum, const Archive& archive) { return sum + archive.size; });
}

std::int64_t UpdateResources::GetFinishedSize() const {
  std::int64_t size = 0;
  for (std::size_t i = 0; i < next_; ++i) size += changed_[i].size;
  // Adds the share of the archive being fetched: with sizes 100 and 50, the first one done and the
  // second half loaded, the result is 125.
  return task_ && next_ < changed_.size() ? size + std::int64_t(double(task_->progress) * changed_[next_].size) : size;
}

// ---- UpdateResources: finding changes

void UpdateResources::CheckCDN(Finish done) {
  done_ = std::move(done);
  changed_.clear();
  next_ = 0;
  engine::SendHttp({.url = URLPre + "fileList.txt"}, {this, &UpdateResources::Compare});
}

void UpdateResources::Compare(const engine::HttpAnswer& answer) {
  // done_ is emptied before the call, so that the callback can start DownLoad, which sets it anew.
  const Finish done = std::exchange(done_, {});
  if (!answer.error.empty()) return done(answer.error);
  const auto archives = ParseFileList(answer.body);
  if (!archives) return done("fileList.txt is damaged");
  std::set<std::string> names;
  for (const Archive& archive : *archives) {
    names.insert(engine::LowerCase(archive.name));
    const fs::path file = folder_ / archive.name;
    if (!GameUtil::FileExsit(file) || ChecksumOf(file) != archive.checksum) changed_.push_back(archive);
  }
  GameUtil::CreateFolder(folder_);
  // Files are collected first and deleted after the loop, because it is unspecified whether an
  // iterator notices changes to its folder.
  std::vector<fs::path> old;
  std::error_code ignored;
  for (const auto& file : fs::directory_iterator(folder_, ignored))
    if (file.path().extension() == ".zip" && !names.contains(engine::LowerCase(file.path().filename().string())))
      old.push_back(file.path());
  DeleteFiles(old);
  done("");
}

// ---- UpdateResources: downloading

void UpdateResources::DownLoad(Finish done) {
  done_ = std::move(done);
  // changed_ stays as CheckCDN left it, so a new call after an error begins with the first archive
  // again.
  next_ = 0;
  FetchNext();
}

void UpdateResources::FetchNext() {
  // With nothing to fetch, this goes straight on to the list of files, so leftovers are deleted
  // even then.
  if (next_ < changed_.size())
    task_ = engine::SendHttp({.url = URLPre + changed_[next_].name, .file = Draft(), .limit = GameUtil::kMostUnpacked},
                             {this, &UpdateResources::Unpack});
  else
    engine::SendHttp({.url = URLPre + "subfileList.txt"}, {this, &UpdateResources::DeleteUnlisted});
}

// The archive is kept after a success, since the next check compares its checksum.
void UpdateResources::Unpack(const engine::HttpAnswer& answer) {
  // From here on GetFinishedSize must not add the progress of this task, since the archive is soon
  // counted through next_.
  task_ = nullptr;
  const Archive& archive = changed_[next_];
  std::string error = answer.error;
  // A checksum of 0 accepts whatever content arrived.
  const bool whole = archive.checksum == 0 || ChecksumOf(Draft()) == archive.checksum;
  if (error.empty() && !whole) error = archive.name + " is damaged";
  if (error.empty() && !GameUtil::UnZipFolder(Draft(), folder_)) error = archive.name + " can't be unpacked";
  std::error_code failure;
  if (error.empty()) {
    // The archive gets its final name only after it was unpacked. If the program stops before
    // that, the next check doesn't find it and fetches it again.
    GameUtil::CheckFolder(folder_ / archive.name);
    fs::rename(Draft(), folder_ / archive.name, failure);
  }
  if (error.empty() && failure) error = failure.message();
  if (!error.empty()) {
    GameUtil::DeleteFile(Draft());
    // Archives finished earlier stay in place, so a new check can skip those whose checksums
    // match.
    return std::exchange(done_, {})(error);
  }
  ++next_;
  FetchNext();
}

void UpdateResources::DeleteUnlisted(const engine::HttpAnswer& answer) {
  const Finish done = std::exchange(done_, {});
  if (!answer.error.empty()) return done(answer.error);
  std::set<std::string, std::less<>> listed;
  ForEachPart(answer.body, ",", [&](std::string_view path) {
    if (path = Trimmed(path); !path.empty()) listed.emplace(path);
  });
  if (listed.empty()) return done("subfileList.txt is empty");  // otherwise everything would be deleted
  std::vector<fs::path> old;
  std::error_code ignored;
  // Searches only "assets", so the archives kept directly in the folder aren't touched. Paths are
  // compared in small letters, relative to the folder and with "/", so the list has to name them
  // like "assets/gui/star.tex".
  for (const auto& file : fs::recursive_directory_iterator(folder_ / "assets", ignored))
    if (file.is_regular_file() &&
        !listed.contains(engine::LowerCase(file.path().lexically_relative(folder_).generic_string())))
      old.push_back(file.path());
  DeleteFiles(old);
  done("");
}
