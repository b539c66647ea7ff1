/*
 * Turns each line of people.txt into the lines of a small model source and has ReadModel build a
 * bust from them. The first three words select colours from the tables below, and the remaining
 * ones name parts to use. Those parts come from the folder's own parts directory, and only the
 * colors entry is taken over from the vehicles.
 */
#include "tools/vehiclegen/crew.h"

#include <algorithm>
#include <initializer_list>

namespace vehiclegen {

namespace {

using modelling::SourceLine;

// A word of people.txt, and the colours that it selects.
struct Colours {
  std::string_view word;
  std::initializer_list<std::pair<const char*, const char*>> colours;
};
constexpr Colours kCoats[] = {{"tank", {{"coat", "5C6B4A"}, {"cuff", "3C4632"}, {"gold", "F0C050"}}},
                              {"air", {{"coat", "4A6A92"}, {"cuff", "D8CDB0"}, {"gold", "D0D4D8"}}},
                              {"car", {{"coat", "B07A3C"}, {"cuff", "5A4632"}, {"gold", "C8C8C0"}}},
                              {"gun", {{"coat", "8A3E34"}, {"cuff", "3A2C2A"}, {"gold", "F0C050"}}}};
constexpr Colours kSkins[] = {{"light", {{"skin", "E9BC98"}, {"shade", "C89A78"}}},
                              {"warm", {{"skin", "D8A07A"}, {"shade", "B47C58"}}},
                              {"brown", {{"skin", "A9744E"}, {"shade", "875838"}}},
                              {"dark", {{"skin", "7A5038"}, {"shade", "5C3A28"}}}};
constexpr Colours kHairs[] = {{"black", {{"hair", "2A2622"}}},
                              {"brown", {{"hair", "6A4A34"}}},
                              {"red", {{"hair", "A8542C"}}},
                              {"grey", {{"hair", "B8B0A4"}}},
                              {"blond", {{"hair", "D8B468"}}}};
// These go to each person directly, without a lookup by word.
constexpr Colours kEverybodys{"", {{"eye", "22262E"}, {"lips", "B05848"}, {"glass", "8FD0E8"}}};

}  // namespace

std::map<std::string, Model> ReadCrew(const std::filesystem::path& folder, const PartsLibrary& vehicles) {
  PartsLibrary library{{"colors", vehicles.at("colors")}};
  for (const auto& part : std::filesystem::directory_iterator(folder / "parts"))
    library[part.path().stem()] = modelling::ReadSource(part.path());
  std::map<std::string, Model> crew;
  for (const SourceLine& person : modelling::ReadSource(folder / "people.txt")) {
    // The fourth word is read unconditionally below, so this check has to come first, and the code
    // relies on Fail not returning.
    if (person.words.size() < 4) person.Fail("coat, skin, hair and clothes are missing");
    std::vector<SourceLine> lines;
    const auto add = [&](const char* kind, std::vector<std::string> words) {
      SourceLine& line = lines.emplace_back(person);  // errors report the person's line
      line.kind = kind;
      line.words = std::move(words);
    };
    const auto colour = [&](const Colours& chosen) {
      for (const auto& [name, value] : chosen.colours) add("color", {name, value});
    };
    const auto choose = [&](const auto& all, const std::string& word) {
      const auto* found = std::ranges::find(all, word, &Colours::word);
      if (found == std::end(all)) person.Fail("unknown word \"" + word + "\"");
      colour(*found);
    };
    // For the words tank, light, red and a piece of clothing this gives nine color lines (3 + 3 +
    // 2 + 1), then the node, the clothing and the face. Further words are used after the face.
    colour(kEverybodys);
    choose(kCoats, person.words[0]);
    choose(kSkins, person.words[1]);
    choose(kHairs, person.words[2]);
    add("node", {"bust"});
    add("use", {person.words[3]});
    add("use", {"face"});
    for (std::size_t i = 4; i < person.words.size(); ++i) add("use", {person.words[i]});
    // Two lines with the same name leave one entry, that of the later line.
    crew[person.kind] = ReadModel(lines, library, 0);
  }
  return crew;
}

}  // namespace vehiclegen
