/*
 * Turns the text of a layout file into positions for a board's places, and chooses which layout a
 * board gets. For derives a layout's name from the board's content, Load fetches the text of that
 * name, and Read parses it. Nothing is kept between calls.
 */
#include "state/activities/board_game/BoardLayout.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "resources/FileExplaner.h"
#include "resources/ResourcesPathHelper.h"

#include <functional>

namespace {

std::vector<std::string_view> Parts(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> parts;
  ForEachPart(text, separator, [&parts](std::string_view part) { parts.push_back(part); });
  return parts;
}
// Text that isn't a number counts as 0, so one bad number doesn't reject the whole layout.
float Number(std::string_view text) { return float(ReadNumber<double>(Trimmed(text)).value_or(0)); }

}  // namespace

std::optional<BoardLayout> BoardLayout::Read(std::string_view text) {
  const auto fields = Parts(text, "|");
  // The scrolling mode and the size come before the places, so 52 fields are needed. Further ones
  // are ignored.
  if (fields.size() < kPlaces + 2) return {};
  BoardLayout layout{.scrolling = int(Number(fields[0]))};
  // Without exactly two numbers the size stays nullopt, and the places are still read.
  if (const auto size = Parts(fields[1], ","); size.size() == 2)
    layout.size = engine::Vec2{Number(size[0]), Number(size[1])};
  for (std::size_t i = 0; i < kPlaces; ++i) {
    // A place needs three parts, of which the third isn't used. The sign of y is flipped, so
    // "12,30,0" becomes (12, -30). Any other number of parts still adds a nullopt, which keeps
    // entry i in line with place i.
    const auto place = Parts(fields[i + 2], ",");
    layout.places.push_back(place.size() == 3 ? std::optional(engine::Vec2{Number(place[0]), -Number(place[1])})
                                              : std::nullopt);
  }
  return layout;
}

std::optional<BoardLayout> BoardLayout::Load(const std::string& name) {
  return Read(FileExplaner::LoadContent(ResourcesPathHelper::GetAIPath().parent_path() / "RichMan",
                                        ResourcesPathHelper::RichManFilePath, name));
}

std::string BoardLayout::For(std::string_view board) {
  constexpr std::size_t kUsed = 4;  // of five maps: the last one is for special occasions
  // The remainder is 0 to 3, which gives the numbers 1 to 4.
  return Format("Mapdata{0}", 1 + std::hash<std::string_view>()(board) % kUsed);
}
