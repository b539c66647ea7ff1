/*
 * Splits a recording into lines of kind and text, and turns the logic's states into short lines
 * and back. StateWriter and StateReader each remember the last state, so a line holds only what
 * changed. The reader must therefore get all lines in their order: skipping one would leave old
 * values in the states that follow.
 */
#include "battle/replay/Recording.h"

#include "base/Files.h"
#include "base/Number.h"
#include "base/Split.h"

#include <algorithm>
#include <stdexcept>

Recording Recording::Read(const std::string& file) {
  const auto bytes = GameUtil::GetByteFromFile(file);
  if (!bytes) throw std::runtime_error("can't read the recording " + file);
  Recording recording;
  ForEachPart(AsText(*bytes), "\n", [&](std::string_view line) {
    if (line.empty() || line.starts_with('#')) return;
    // "key w down" becomes kind "key" and text "w down". The limits give a line without a space an
    // empty text instead of an exception.
    const std::size_t space = std::min(line.find(' '), line.size());
    recording.lines.push_back(
        {std::string(line.substr(0, space)), std::string(line.substr(std::min(space + 1, line.size())))});
  });
  return recording;
}

const std::string& Recording::Text(std::string_view kind) const {
  // Lets the function return a reference even when there is no such line.
  static const std::string none;
  const auto line = std::ranges::find(lines, kind, &Line::kind);
  return line == lines.end() ? none : line->text;
}

// ---- states

namespace {

bool SameNames(const std::vector<LogicState::Value>& a, const std::vector<LogicState::Value>& b) {
  return std::ranges::equal(a, b, {}, &LogicState::Value::name, &LogicState::Value::name);
}

std::string Hex(std::uint64_t number) {
  // A 64-bit number has at most 16 hexadecimal digits.
  char text[16];
  return {text, std::to_chars(text, text + sizeof text, number, 16).ptr};
}

}  // namespace

std::string StateWriter::Next(const std::vector<LogicState::Value>& values) {
  std::string text;
  // New names start from zero on both sides, so the next game line lists each value that isn't
  // zero. Names a and b, b with a fraction, give "values a|~b"; if only a is set, to 42, "game
  // 0=2a" follows.
  if (!SameNames(values, last_)) {
    text = "values ";
    for (const auto& value : values) text += (value.isFloat ? "~" : "") + value.name + "|";
    text.back() = '\n';
    last_ = values;
    for (auto& value : last_) value.bits = 0;
  }
  text += "game";
  for (std::size_t i = 0; i < values.size(); ++i)
    if (values[i].bits != last_[i].bits) text += " " + std::to_string(i) + "=" + Hex(values[i].bits);
  last_ = values;
  return text + "\n";
}

void StateReader::Names(std::string_view text) {
  last_.clear();
  ForEachPart(text, "|", [this](std::string_view name) {
    const bool isFloat = name.starts_with('~');
    last_.push_back({std::string(name.substr(isFloat)), 0, isFloat});
  });
}

const std::vector<LogicState::Value>& StateReader::Next(std::string_view text) {
  ForEachPart(text, " ", [this](std::string_view change) {
    // A game line without changes has an empty text.
    if (change.empty()) return;
    const std::size_t equal = std::min(change.find('='), change.size() - 1);
    const auto index = ReadNumber<std::size_t>(change.substr(0, equal));
    std::uint64_t bits = 0;
    std::from_chars(change.data() + equal + 1, change.data() + change.size(), bits, 16);
    // An index beyond the names means that the line doesn't belong to them. "3=2a" needs at least
    // four names and sets value 3 to 42.
    if (!index || *index >= last_.size())
      throw std::runtime_error("a recorded state has no such value: " + std::string(change));
    last_[*index].bits = bits;
  });
  return last_;
}
