#pragma once

#include "base/Bytes.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// Small file operations. A failure never throws: it gives nothing, empty text or false, and is reported with the path
// (texts are written silently: the log itself is one).
namespace GameUtil {

bool FileExsit(const std::filesystem::path& path);
bool DirectoryExsit(const std::filesystem::path& path);

void CreateFolder(const std::filesystem::path& folder);  // with those above it
void CheckFolder(const std::filesystem::path& file);     // the same for the folder that holds the file
void DeleteFile(const std::filesystem::path& path);
void DeleteDirectory(const std::filesystem::path& path);

std::optional<Bytes> GetByteFromFile(const std::filesystem::path& path);  // nothing when there is none
// UTF-8, unless a byte-order mark says otherwise.
std::string GetStringFromFile(const std::filesystem::path& path);

// Replaces a file completely or not at all: if the disk is full or the program is killed meanwhile, the old one stays.
bool SaveByteToFile(const std::filesystem::path& path, ByteView bytes);
bool SaveStringToFile(const std::filesystem::path& path, std::string_view text, bool append = false);
// For what can't be restored, such as secrets: only the user may read the file, and it survives a crash of the machine.
bool SavePrivateFile(const std::filesystem::path& path, std::string_view text);

// Where a file of that name belongs below `root`. Nothing when the name is empty, absolute or leads out of it. Every
// name that comes from an archive or a server goes through here.
std::optional<std::filesystem::path> SafeJoin(const std::filesystem::path& root, std::string_view name);

}  // namespace GameUtil
