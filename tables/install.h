#pragma once

#include "base/Bytes.h"
#include "tables/store.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// Where the tables come from and where they are kept.
struct TablePlaces {
  std::filesystem::path installed;   // <persistent>/<first two parts of the game's version>/data
  std::filesystem::path downloaded;  // <persistent>/Resources/<package version>/Datas

  // The package that came with the game: "metadata" and its version text "metadata_version". Nothing when it lacks one.
  std::function<std::optional<Bytes>(std::string_view name)> builtIn;
  // Free bytes on the storage that holds a folder; nothing when that isn't known. May be empty.
  std::function<std::optional<std::uint64_t>(const std::filesystem::path& folder)> freeSpace;
};

struct TableLoad {
  std::unique_ptr<TableSet> tables;  // null when they are not ready
  std::uint64_t neededSpace = 0;     // not 0: the disk is too full, and this many bytes must be freed
};

// Installs the package when it isn't the one that is installed, and opens the tables. Whatever fails, or when the power
// goes: the tables that were installed before stay, or are complete again after the next load. Failures are reported.
TableLoad LoadTables(const TablePlaces& places);

// The version of the tables that LoadTables opens: those that were downloaded, or else those that came with the game.
std::string TablesVersion(const TablePlaces& places);

// The package as the build made it, for `builtIn`, when the program runs in the project's folder.
std::optional<Bytes> BuiltPackage(std::string_view name);
std::filesystem::path BuiltPackageFile(std::string_view name);

std::string BuiltTables();  // the version of these tables; empty without any

// Free bytes that an install needs; the version text ends in the package's unpacked size.
std::uint64_t NeededSpace(std::string_view version);
