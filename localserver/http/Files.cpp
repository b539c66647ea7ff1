/*
 * Maps a requested name to a file on disk and answers with its path, not its contents, which the
 * HTTP server reads piece by piece while sending.
 */
#include "localserver/http/Files.h"

#include "base/Files.h"

#include <utility>

namespace {

constexpr std::pair<std::string_view, std::string_view> kTypes[] = {{".png", "image/png"},
                                                                    {".jpg", "image/jpeg"},
                                                                    {".txt", "text/plain;charset=utf-8"},
                                                                    {".html", "text/html;charset=utf-8"},
                                                                    {".css", "text/css"},
                                                                    {".js", "text/javascript"},
                                                                    {".json", "application/json"}};

}  // namespace

localserver::HttpAnswer localserver::FileBelow(const std::filesystem::path& folder, std::string_view name) {
  const auto path = GameUtil::SafeJoin(folder, name);
  // A name that can't be joined to the folder gets the same answer as a missing file.
  if (!path || !GameUtil::FileExsit(*path)) return {.body = "", .status = 404};
  HttpAnswer answer{.body = "", .type = "application/octet-stream", .file = *path};
  // Only the last extension counts, in exactly this case: "a.png" becomes image/png, but "a.PNG"
  // keeps the general type set above.
  for (const auto& [ending, type] : kTypes)
    if (path->extension() == ending) answer.type = type;
  return answer;
}
