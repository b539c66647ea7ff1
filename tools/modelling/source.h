#pragma once

#include "engine/math/types.h"

#include <filesystem>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// The text format for maps and models. Each line is one object: its kind, then words, then named values:
//
//   house old_mill at=120,80 turn=30     # comments begin with a # after a space
//   river width=16 points= 0,262 40,250
//     95,258                             # lines that begin with spaces continue the previous one
namespace modelling {

// How one half of something is repeated as the other one: rotated by 180 degrees around the middle, or mirrored at the
// line that runs through it from south to north.
struct Twin {
  engine::Vec2 middle;
  bool mirrored = false;

  engine::Vec2 Place(engine::Vec2 at) const { return {2 * middle.x - at.x, mirrored ? at.y : 2 * middle.y - at.y}; }
  float Heading(float turn) const { return mirrored ? -turn : turn + 180; }
};

class SourceLine {
public:
  std::string kind;
  std::vector<std::string> words;
  std::optional<Twin> twin;  // if Repeated() made this line

  // Missing values return `fallback`. Invalid values throw.
  bool Has(std::string_view name) const;
  std::string Text(std::string_view name, std::string_view fallback = {}) const;
  float Number(std::string_view name, float fallback) const;
  engine::Vec2 Pair(std::string_view name, engine::Vec2 fallback) const;
  engine::Vec3 Vector(std::string_view name, engine::Vec3 fallback) const;
  // Groups of numbers, such as the points of a path; missing ones at a group's end are 0.
  std::vector<engine::Vec3> Points(std::string_view name) const;
  bool Word(std::string_view word) const;  // whether the line contains this word

  // The same line for the other half.
  SourceLine Repeated(const Twin& as) const;

  [[noreturn]] void Fail(const std::string& what) const;
  void CheckAllRead() const;  // throws if a value was never read, since its name must be misspelt

private:
  friend std::vector<SourceLine> ReadSource(const std::filesystem::path& file);
  const std::string* Find(std::string_view name) const;
  std::vector<float> Numbers(std::string_view text) const;
  std::vector<std::pair<std::string, std::string>> values_;
  mutable std::set<std::string, std::less<>> read_;
  std::string place_;  // file and line
};

std::vector<SourceLine> ReadSource(const std::filesystem::path& file);

// Runs `read` on each line by its kind. `Table` is a list of {kind, function}; an unknown kind throws.
template <class Table, class... Args>
void ReadLines(const std::vector<SourceLine>& lines, const Table& table, Args&&... args) {
  for (const SourceLine& line : lines) {
    bool found = false;
    for (const auto& [kind, read] : table)
      if (kind == line.kind) {
        read(args..., line);
        found = true;
      }
    if (!found) line.Fail("unknown word \"" + line.kind + "\"");
    line.CheckAllRead();
  }
}

}  // namespace modelling
