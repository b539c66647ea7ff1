/*
 * Reads text files into objects with a kind, words and named values, which stay text until they
 * are asked for. ReadSource splits the text without knowing the names. The getters go through
 * Find, which notes each name asked for, so that CheckAllRead can report the leftovers once a
 * line's reader has run. Wrong values end in Fail, which throws with the file and line number.
 */
#include "tools/modelling/source.h"

#include "base/Files.h"
#include "base/Split.h"

#include <algorithm>
#include <charconv>

namespace modelling {
namespace {

// The parts between separators, without the empty ones.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
  std::vector<std::string_view> parts;
  ForEachPart(text, separators, [&parts](std::string_view part) {
    if (!part.empty()) parts.push_back(part);
  });
  return parts;
}

}  // namespace

void SourceLine::Fail(const std::string& what) const { throw std::runtime_error(place_ + ": " + what); }

const std::string* SourceLine::Find(std::string_view name) const {
  // Noted even if the line lacks it. Of several values with the same name, the first one wins.
  read_.emplace(name);
  for (const auto& [known, value] : values_)
    if (known == name) return &value;
  return nullptr;
}

std::vector<float> SourceLine::Numbers(std::string_view text) const {
  std::vector<float> numbers;
  for (const std::string_view part : Split(text, ",")) {
    const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), numbers.emplace_back());
    // The whole part has to be a number, so 1.5m fails. Empty parts were dropped before, so 1,,2
    // gives two numbers.
    if (error != std::errc() || end != part.data() + part.size()) Fail("a number expected, not " + std::string(part));
  }
  return numbers;
}

bool SourceLine::Has(std::string_view name) const { return Find(name); }

std::string SourceLine::Text(std::string_view name, std::string_view fallback) const {
  const std::string* value = Find(name);
  return value ? *value : std::string(fallback);
}

float SourceLine::Number(std::string_view name, float fallback) const { return Vector(name, {fallback, 0, 0}).x; }

engine::Vec2 SourceLine::Pair(std::string_view name, engine::Vec2 fallback) const {
  const engine::Vec3 v = Vector(name, {fallback.x, fallback.y, 0});
  return {v.x, v.y};
}

engine::Vec3 SourceLine::Vector(std::string_view name, engine::Vec3 fallback) const {
  if (!Find(name)) return fallback;
  const auto points = Points(name);
  // A name with an empty value has no points and fails here too, instead of returning the
  // fallback.
  if (points.size() != 1) Fail(std::string(name) + " takes one value");
  return points.front();
}

std::vector<engine::Vec3> SourceLine::Points(std::string_view name) const {
  std::vector<engine::Vec3> points;
  if (const std::string* value = Find(name))
    for (const std::string_view group : Split(*value, " ")) {
      std::vector<float> n = Numbers(group);
      if (n.size() > 3) Fail("at most three numbers stand together");
      n.resize(3);
      points.push_back({n[0], n[1], n[2]});
    }
  return points;
}

bool SourceLine::Word(std::string_view word) const { return std::ranges::count(words, word) > 0; }

SourceLine SourceLine::Repeated(const Twin& as) const {
  constexpr std::string_view kPlaces[] = {"at", "from", "to", "points"};
  SourceLine other = *this;
  other.twin = as;
  // Values are looked up in this line and written to the copy, so renaming in the copy can't
  // disturb the lookups.
  for (auto& [name, value] : other.values_) {
    if (name == "turn") {
      value = std::to_string(as.Heading(Number(name, 0)));
    } else if (std::ranges::count(kPlaces, name) > 0) {
      const auto points = Points(name);
      value.clear();
      for (const engine::Vec3 p : points) {
        // A third number is dropped. With the middle at 100,100, the place 120,80 becomes 80,120
        // when rotated and 80,80 when mirrored.
        const engine::Vec2 place = as.Place({p.x, p.y});
        value += std::to_string(place.x) + "," + std::to_string(place.y) + " ";
      }
      // houses of a row keep their backs on its right
      if (as.mirrored && name == "from")
        name = "to";
      else if (as.mirrored && name == "to")
        name = "from";
    }
  }
  return other;
}

void SourceLine::CheckAllRead() const {
  for (const auto& [name, value] : values_)
    if (!read_.contains(name)) Fail("a " + kind + " has no \"" + name + "\"");
}

std::vector<SourceLine> ReadSource(const std::filesystem::path& file) {
  const auto bytes = GameUtil::GetByteFromFile(file);
  if (!bytes) throw std::runtime_error("can't read " + file.string());
  std::string_view text(reinterpret_cast<const char*>(bytes->data()), bytes->size());
  std::vector<SourceLine> lines;
  for (int number = 1; !text.empty(); ++number) {
    const std::string_view whole = text.substr(0, text.find('\n'));
    // The last line may have no line break to skip, hence the limit.
    text.remove_prefix(std::min(text.size(), whole.size() + 1));
    // Unless it begins the line, a # without a space on both sides is part of the text.
    const std::size_t comment = whole.starts_with("#") ? 0 : whole.find(" # ");
    const auto parts = Split(whole.substr(0, comment), " \t\r");
    if (parts.empty()) continue;

    // An indented line before the first object starts one itself. A continued object keeps the
    // number of its first line, so errors point there.
    const bool goesOn = whole.front() == ' ' && !lines.empty();
    if (!goesOn) {
      lines.emplace_back().kind = parts.front();
      lines.back().place_ = file.string() + ":" + std::to_string(number);
    }
    SourceLine& line = lines.back();
    // For `points= 0,262 40,250`, an empty value is stored first, and the parts made of digits,
    // dots, commas and minus signs are then appended to it, also from continuing lines. Before the
    // first value such parts are words; other words may stand after a value.
    for (std::size_t i = goesOn ? 0 : 1; i < parts.size(); ++i) {
      const std::size_t equals = parts[i].find('=');
      if (equals != parts[i].npos)
        line.values_.emplace_back(parts[i].substr(0, equals), parts[i].substr(equals + 1));
      else if (!line.values_.empty() && parts[i].find_first_not_of("0123456789.,-") == parts[i].npos)
        line.values_.back().second.append(" ").append(parts[i]);
      else
        line.words.emplace_back(parts[i]);
    }
  }
  return lines;
}

}  // namespace modelling
