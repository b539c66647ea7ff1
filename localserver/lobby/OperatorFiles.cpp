/*
 * Appends entries of a time, a heading and an indented text to a file for operators, and renames
 * the file first when it has grown too long.
 */
#include "localserver/lobby/OperatorFiles.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/World.h"

namespace localserver {
namespace {

// Players write these texts: indented, no line can pass for another entry. Terminals obey control characters.
std::string Indented(std::string_view text) {
  std::string lines = "    ";
  // The cast keeps the bytes of UTF-8 letters, which may be negative as char, from being taken for
  // control characters.
  for (const char c : text)
    if (c == '\n')
      lines += "\n    ";
    else
      lines += std::uint8_t(c) < 0x20 || c == 0x7F ? ' ' : c;
  return lines;
}

}  // namespace

bool TellOperators(const Lobby& lobby, const std::string& file, std::string_view heading, std::string_view text) {
  constexpr std::uintmax_t kLongest = 10 << 20;  // bytes
  const std::filesystem::path& folder = lobby.world.options.state;
  // The log counts as written, so callers get true.
  if (folder.empty()) return ReportException(heading, text), true;
  std::error_code none;
  // A file that doesn't exist yet only sets the error code and is not renamed. The size is checked
  // before writing, so the last entry may exceed the limit.
  if (const auto size = std::filesystem::file_size(folder / file, none); !none && size > kLongest)
    std::filesystem::rename(folder / file, folder / ("old-" + file), none);
  const std::string time = Clock::LocalText().substr(0, 16);  // up to the minutes
  const bool written =
      GameUtil::SaveStringToFile(folder / file, Format("{0}  {1}\n{2}\n\n", time, heading, Indented(text)), true);
  if (!written) ReportException(heading, Format("can't be written into {0}", file));
  return written;
}

}  // namespace localserver
