#include "localserver/lobby/Updates.h"

#include "base/Archive.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/Split.h"
#include "localserver/World.h"
#include "localserver/http/Files.h"
#include "rules/lobby/GameVersion.h"
#include "tables/install.h"

namespace localserver {
namespace {

constexpr std::string_view kCheckFile = "check.txt";
constexpr std::string_view kList = "ResMainfest.txt";  // games know a list by this word in its name

// Data files of the game, and what the build calls their content: the package and the text with its version. Games that
// are running read their tables again when they have downloaded a file with the third name.
constexpr std::pair<std::string_view, std::string_view> kTables[] = {
    {"metadata", "metadata"}, {"metadata_version", "metadata_version"}, {"TarskWar", "metadata_version"}};

// The value of a line such as "resVersion=…".
std::string ValueIn(std::string_view text, std::string_view key) {
  std::string value;
  ForEachPart(text, "\n", [&](std::string_view line) {
    if (line.starts_with(key)) value = Trimmed(line.substr(key.size()));
  });
  return value;
}

}  // namespace

Updates::Updates(Lobby& lobby)
    : published_(lobby.world.options.state.empty() ? "" : lobby.world.options.state / "updates"),
      tables_(BuiltTables()) {
  const auto serve = [&](std::string path, HttpAnswer (Updates::*file)(std::string_view) const) {
    lobby.OnHttp(path, [this, file, length = path.size()](const HttpRequest& request) {
      if (request.method != "GET") return HttpAnswer{.body = "", .status = 404};
      return (this->*file)(std::string_view(request.path).substr(length));
    });
  };
  serve("/updates/", &Updates::Published);
  serve("/tables/", &Updates::WithTables);
}

std::string Updates::For(std::string_view gamesTables) const {
  // If the tables were built again, the server doesn't know them until it is restarted.
  if (gamesTables != tables_ && tables_ == BuiltTables()) return "tables/check.txt";
  return Published(kCheckFile).status == 200 ? "updates/check.txt" : "";
}

HttpAnswer Updates::Published(std::string_view name) const {
  if (published_.empty()) return {.body = "", .status = 404};
  return FileBelow(published_, name);
}

std::string Updates::PublishedText(std::string_view name) const {
  const HttpAnswer found = Published(name);
  return found.status == 200 ? GameUtil::GetStringFromFile(found.file) : "";
}

// ---- the same with the tables (resources/cdn/VersionList.h describes the formats)

std::string Updates::CheckFileWithTables() const {
  const std::string check = PublishedText(kCheckFile);
  return Format("md5Hash={0}\ndataFileName={1}\nresVersion={2}\n",
                GameUtil::GetStringMd5Hash(ValueIn(check, "md5Hash=") + tables_), kList, ValueIn(check, "resVersion="));
}

std::string Updates::ListWithTables() const {
  const std::string version = Format("{0}.0", GameVersion());
  std::string list;
  for (const auto& [name, content] : kTables) {
    const Bytes file = BuiltPackage(content).value_or(Bytes());
    list += Format("{0}|Datas/{1}.bytes|{2}|{3}|data|-1|{3}\n", version, name, GameUtil::GetMd5Hash(file), file.size());
  }
  const std::string published = PublishedText(ValueIn(PublishedText(kCheckFile), "dataFileName="));
  if (published.starts_with(version + "\n"))
    ForEachPart(published, "\n", [&](std::string_view line) {
      if (line.find('|') != line.npos && line.find("|Datas/metadata") == line.npos) list += std::string(line) + "\n";
    });
  // Games of others may not know the version of their package, which then is the second one.
  return Format("{0}\n{1}@\n0.0.0.0\n{1}@\n", version, list);
}

HttpAnswer Updates::WithTables(std::string_view name) const {
  if (name == kCheckFile) return {.body = CheckFileWithTables(), .type = "text/plain"};
  if (name == kList) return {.body = ListWithTables(), .type = "text/plain"};
  for (const auto& [table, content] : kTables)
    if (name.ends_with(Format("/{0}.bytes.zip", table)))
      return {.body = "", .type = "application/octet-stream", .file = BuiltPackageFile(content)};
  return Published(name);
}

}  // namespace localserver
