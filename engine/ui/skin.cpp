/*
 * Turns a sprite's name into something to draw: a loaded picture, or boxes, strokes and letters
 * put together from the rules of text tables. Reload gathers the tables and hands them to Read,
 * which fills the colours, shapes and rules and forgets the looks found so far. Draw and
 * NaturalSize go through Find, which works out a look at its first use and keeps it. Drawing only
 * reads that look, from back to front. Mistakes in the tables are reported to UiProblems, and work
 * goes on with a fallback.
 */
#include "engine/ui/skin.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Number.h"
#include "base/Utf8.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/ui/glyphs.h"
#include "engine/ui/problems.h"
#include "engine/ui/widget.h"
#include "engine/ui/words.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

namespace engine {
namespace {

constexpr const char* kTable = "data/ui/skin.txt";
constexpr const char* kSigns = "/usr/share/fonts/truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf";
constexpr const char* kLetters = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
constexpr int kDeepest = 8;  // nesting of looks

constexpr Color Times(Color c, float by) { return {Clamp01(c.r * by), Clamp01(c.g * by), Clamp01(c.b * by), c.a}; }

// A colour that is computed from the name, so it is always the same.
Color HashTint(std::string_view name) {
  // FNV-1a, written out because std::hash may differ between libraries. The multiplication is
  // meant to wrap around.
  std::uint32_t hash = 2166136261;
  for (char c : name) hash = (hash ^ std::uint8_t(c)) * 16777619;
  const float hue = float(hash % 360) / 60;
  const auto part = [hue](float offset) {
    const float k = std::fmod(offset + hue, 6.0f);
    // Each part lies between 0.32 and 0.62. Hue 0 gives k = 5, 3 and 1, so red is 0.62 and the
    // other two are 0.32. Even the tile's border, 1.45 times as light, stays below 1.
    return 0.62f - 0.30f * Clamp(std::min(k, 4 - k), 0.0f, 1.0f);
  };
  return {part(5), part(3), part(1), 1};
}

// Matches a name against a pattern; `found` becomes the colour that stands for {colour}.
template <class Colors>
bool Matches(std::string_view pattern, std::string_view name, const Colors& colors, std::string& found) {
  if (pattern.empty()) return name.empty();
  if (pattern.front() == '*') {
    // Skipping the whole name is tried too, so a star at the end matches any rest, even an empty
    // one.
    for (std::size_t skip = 0; skip <= name.size(); ++skip)
      if (Matches(pattern.substr(1), name.substr(skip), colors, found)) return true;
    return false;
  }
  constexpr std::string_view kColor = "{colour}";
  if (pattern.starts_with(kColor)) {
    // A colour counts only if the rest of the name matches as well, otherwise the next one is
    // tried. `found` is set on the way back from a full match, so a failed pattern leaves it
    // alone, and the first of several {colour} wins.
    for (const auto& color : colors)
      if (name.starts_with(color.first) &&
          Matches(pattern.substr(kColor.size()), name.substr(color.first.size()), colors, found)) {
        found = color.first;
        return true;
      }
    return false;
  }
  // The cast matters: tolower is undefined for negative values, which the bytes of UTF-8 can be. A
  // '?' stands for one byte, not for one character.
  const auto same = [](char a, char b) { return std::tolower(std::uint8_t(a)) == std::tolower(std::uint8_t(b)); };
  return !name.empty() && (pattern.front() == '?' || same(name.front(), pattern.front())) &&
         Matches(pattern.substr(1), name.substr(1), colors, found);
}

std::string_view LastNumber(std::string_view name) {
  const std::size_t last = name.find_last_of("0123456789");
  if (last == std::string_view::npos) return {};
  // If the name starts with the number, this is npos, and adding 1 wraps to 0. "gem_12_b" gives
  // "12", with its leading zeros if it had some.
  const std::size_t before = name.find_last_not_of("0123456789", last);
  return name.substr(before + 1, last - before);
}

void Replace(std::string& text, std::string_view gap, std::string_view by) {
  // Each search starts at the front again, so `by` must not contain the gap.
  for (std::size_t at; (at = text.find(gap)) != std::string::npos;) text.replace(at, gap.size(), by);
}

// Nine-slice scaling: corners keep their size, sides stretch in one direction, the middle in both.
void DrawNineParts(Painter& painter, Rect area, const std::shared_ptr<const Texture>& texture, Color color,
                   UiPaint paint) {
  const Vec4 border = texture->border;  // left, bottom, right, top
  const float width = float(texture->width), height = float(texture->height);
  // Shrinks the corners if the area is too small for both borders. Borders of 20 and 20 in a width
  // of 30 give 0.75, so the corners are 15 wide and the middle column vanishes. One factor for
  // both directions keeps the corners' proportions.
  const float fit = std::min(
      {1.0f, area.width / std::max(border.x + border.z, 1.0f), area.height / std::max(border.y + border.w, 1.0f)});
  const float xs[] = {0, border.x * fit, area.width - border.z * fit, area.width};
  const float ys[] = {0, border.y * fit, area.height - border.w * fit, area.height};
  // Without `fit`, since a shrunken corner still shows its whole part of the texture.
  const float us[] = {0, border.x / width, 1 - border.z / width, 1};
  const float vs[] = {0, border.y / height, 1 - border.w / height, 1};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column)
      if (xs[column] < xs[column + 1] && ys[row] < ys[row + 1])
        painter.Picture({area.x + xs[column], area.y + ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]},
                        texture, color, {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]},
                        paint);
}

}  // namespace

Skin::Skin()
    : load(assets::Load<Texture>), signs_(Module<Glyphs>().Open(kSigns)), letters_(Module<Glyphs>().Open(kLetters, 2)) {
  Reload();
}

// The first matching rule wins, so the tables of the folders come before the common one.
void Skin::Reload() {
  std::vector<std::filesystem::path> tables;
  std::error_code error;
  for (const auto& folder : std::filesystem::directory_iterator("data/ui", error))
    if (folder.is_directory(error)) tables.push_back(folder.path() / "skin.txt");
  // Directories are listed in no particular order, but the order decides which rule wins.
  std::ranges::sort(tables);
  tables.push_back(kTable);
  std::string text;
  for (const auto& table : tables)
    if (std::filesystem::exists(table, error)) text += GameUtil::GetStringFromFile(table) + "\n";
  // All tables are read as one text, so problems are reported under kTable's path whichever table
  // they are in.
  Read(text, kTable);
}

void Skin::Read(std::string_view text, std::string_view place) {
  place_ = place;
  colors_.clear();
  rules_.clear();
  // Looks are made from the rules and colours, so they can't outlive them. References from Find
  // end here.
  looks_.clear();
  shapes_.clear();
  for (std::string_view line : SplitLines(text)) {
    const auto words = SplitWords(line);
    if (words.size() < 2) continue;
    if (words[0] == "colour" && words.size() == 3) {
      // The tint is worked out at once, so a colour can only be based on those above it.
      colors_.emplace_back(words[1], Tint(words[2]));
      // Longer names first, so that {colour} takes "darkred" before "dark". Being stable, the sort
      // keeps the earlier of two equal names in front, and Tint finds that one.
      std::ranges::stable_sort(colors_, std::greater(), [](const auto& color) { return color.first.size(); });
    } else if (words[0] == "shape") {
      AddShape(words[1], std::span(words).subspan(2));
    } else {
      // Keeps the rest of the line from the second word on. This needs the words to be views into
      // `line`. Gaps such as {name} are filled in ApplyRule.
      rules_.push_back({std::string(words[0]), std::string(line.substr(std::size_t(words[1].data() - line.data())))});
    }
  }
}

void Skin::AddShape(std::string_view name, std::span<const std::string_view> strokes) {
  // A shape that is named again gets more strokes, it isn't replaced.
  auto& shape = shapes_[std::string(name)];
  for (std::string_view stroke : strokes) {
    const auto n = ReadNumbers(stroke);
    if (n && (n->size() == 5 || n->size() == 6))
      shape.push_back({{(*n)[0], (*n)[1]}, {(*n)[2], (*n)[3]}, (*n)[4], n->size() == 6 ? (*n)[5] : 1});
    else
      Module<UiProblems>().Add("{0}: a stroke of \"{1}\" has five or six numbers", place_, name);
  }
}

Color Skin::Tint(std::string_view text) const {
  const std::size_t change = text.find_first_of("*@");
  const std::string_view base = text.substr(0, change);
  Color color;
  if (base.starts_with('#')) {
    std::uint32_t rgb = 0;
    // Without hexadecimal digits `rgb` stays 0, which is black.
    std::from_chars(base.data() + 1, base.data() + base.size(), rgb, 16);
    color = {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
  } else if (const auto named =
                 std::ranges::find(colors_, base, [](const auto& one) { return std::string_view(one.first); });
             named != colors_.end()) {
    color = named->second;
  } else {
    Module<UiProblems>().Add("{0}: there is no colour \"{1}\"", place_, base);
  }
  if (change == std::string_view::npos) return color;
  // An unreadable number counts as 1: "*" then changes nothing and "@" makes the colour opaque.
  // "@" sets the alpha, it doesn't multiply it.
  const float by = ReadNumber<float>(text.substr(change + 1)).value_or(1);
  if (text[change] == '@')
    color.a = by;
  else
    color = Times(color, by);
  return color;
}

bool Skin::Fits(std::string_view pattern, std::string_view name, std::string& colour) const {
  return Matches(pattern, name, colors_, colour);
}

const Skin::Look& Skin::Find(std::string_view sprite) {
  // A kept look also depends on `folders`, `load` and `mark`. If these change, names that were
  // already found keep their look until the next Read. The map's references stay valid while
  // others are added.
  const auto known = looks_.find(sprite);
  if (known != looks_.end()) return known->second;
  std::string name(sprite);
  Look look = LookUp(name);
  return looks_.emplace(std::move(name), std::move(look)).first->second;
}

std::shared_ptr<const Texture> Skin::PictureOf(std::string_view sprite) const {
  for (const std::string& folder : folders)
    if (auto picture = load(folder + std::string(sprite))) return picture;
  return nullptr;
}

Skin::Look Skin::LookUp(const std::string& sprite) const {
  Look look{.picture = PictureOf(sprite)};
  if (look.picture)
    look.size = {float(look.picture->width), float(look.picture->height)};
  else
    ApplyRule(look, sprite, sprite, 0);
  // Only a look without a sign or letters of its own gets the mark.
  if (look.sign.empty() && look.letters.empty()) look.letters = mark(sprite);
  return look;
}

// Applies the rule for `name` to the look of `sprite`, which may have another name.
void Skin::ApplyRule(Look& look, std::string_view name, std::string_view sprite, int depth) const {
  std::string color;
  const auto rule =
      std::ranges::find_if(rules_, [&](const Rule& one) { return Matches(one.pattern, name, colors_, color); });
  // A rule that leads back to itself ends here, at depth 8.
  if (rule == rules_.end() || depth >= kDeepest) {
    ApplyWord(look, "tile", "hash", sprite);  // at least it can be told from others
    return Module<UiProblems>().Add("{0}: nothing says how \"{1}\" looks", place_, name);
  }
  std::string words = rule->words;
  // With the pattern "*gem_{colour}_*", the name "UI/gem_red_12" gives the colour "red", the
  // number "12" and the name "gem_red_12".
  Replace(words, "{colour}", color);
  Replace(words, "{number}", LastNumber(name));
  Replace(words, "{name}", name.substr(name.rfind('/') + 1));
  // Words are applied from left to right and later ones win, so "like" belongs before the words
  // that differ from it.
  for (std::string_view word : SplitWords(words)) {
    const auto [key, value] = SplitPair(word);
    // "like" writes into the same look, "under" into a new one below it. Both pass on `sprite`, so
    // a borrowed tile still gets the hash colour of the sprite itself.
    if (key == "like")
      ApplyRule(look, value, sprite, depth + 1);
    else if (key == "under")
      ApplyRule(look.below.emplace_back(), value, sprite, depth + 1);
    else
      ApplyWord(look, key, value, sprite);
  }
}

void Skin::ApplyWord(Look& look, std::string_view key, std::string_view value, std::string_view sprite) const {
  static constexpr struct {
    std::string_view key;
    void (*set)(Look& look, Color color);
  } kColors[] = {
      {"tile",
       [](Look& l, Color c) {  // everything from one colour
         // The shadow is carried over from the old box, but an edge or radius set before "tile" is
         // lost.
         l.box = {Times(c, 1.1f), Times(c, 0.62f), Times(c, 1.45f),  8,
                  1.5f,           l.box.shadow,    l.box.shadowDrop, l.box.shadowColor};
         l.hasBox = true;
       }},
      {"fill",
       [](Look& l, Color c) {
         l.box.top = l.box.bottom = c;
         l.hasBox = true;
       }},
      {"top",
       [](Look& l, Color c) {
         l.box.top = c;
         l.hasBox = true;
       }},
      {"bottom",
       [](Look& l, Color c) {
         l.box.bottom = c;
         l.hasBox = true;
       }},
      {"border",
       [](Look& l, Color c) {
         l.box.border = c;
         // Makes the border visible without narrowing a wider edge. An "edge" after it can still
         // make it thinner.
         l.box.borderWidth = std::max(l.box.borderWidth, 1.5f);
         l.hasBox = true;
       }},
      {"shade", [](Look& l, Color c) { l.box.shadowColor = c; }},
      {"ink", [](Look& l, Color c) { l.ink = c; }},
  };
  static constexpr struct {
    std::string_view key;
    void (*set)(Look& look, float number);
  } kNumbers[] = {
      {"edge", [](Look& l, float n) { l.box.borderWidth = n; }},
      {"radius", [](Look& l, float n) { l.box.radius = n; }},
      {"shadow",
       [](Look& l, float n) {
         l.box.shadow = n;
         l.box.shadowDrop = n / 4;
       }},
      {"part", [](Look& l, float n) { l.part = n; }},
  };
  const auto named = [key](const auto& one) { return one.key == key; };
  if (const auto* color = std::ranges::find_if(kColors, named); color != std::end(kColors))
    return color->set(look, value == "hash" ? HashTint(sprite) : Tint(value));
  // A known key with an unreadable number falls through to the problem below. "nothing" is
  // accepted without effect, because Read skips lines of a single word.
  const auto* number = std::ranges::find_if(kNumbers, named);
  const auto size = ReadSize(value);
  if (number != std::end(kNumbers) && ReadNumber<float>(value))
    number->set(look, *ReadNumber<float>(value));
  else if (key == "sign") {
    // A sign and letters exclude each other, and the later word wins.
    look.sign = value;
    look.letters.clear();
  } else if (key == "letters") {
    look.letters = value;
    look.sign.clear();
  } else if (key == "size" && size)
    look.size = *size;
  else if (key != "nothing")
    Module<UiProblems>().Add("{0}: \"{1}={2}\" isn't understood", place_, key, value);
}

Vec2 Skin::NaturalSize(std::string_view sprite) { return sprite.empty() ? Vec2{} : Find(sprite).size; }

bool Skin::Has(std::string_view sprite) const {
  // The pattern must equal the name exactly, so rules that fit through wildcards don't count.
  // LayOut relies on this to tell emoji from normal text.
  return std::ranges::find(rules_, sprite, &Rule::pattern) != rules_.end() || PictureOf(sprite);
}

void Skin::Draw(Painter& painter, std::string_view sprite, Rect area, const Use& use) {
  const Look& look = Find(sprite);
  if (look.picture) {
    const UiPaint paint = use.grey ? UiPaint::Picture | UiPaint::Grey : UiPaint::Picture;
    // A negative width reads the texture from right to left.
    const Rect part = use.mirrored ? Rect{1, 0, -1, 1} : Rect{0, 0, 1, 1};
    if (look.picture->border == Vec4{})
      painter.Picture(area, look.picture, use.color, part, paint);
    else
      DrawNineParts(painter, area, look.picture, use.color, paint);
    return;
  }
  DrawLook(painter, look, area, use);
}

void Skin::DrawLook(Painter& painter, const Look& look, Rect area, const Use& use) const {
  for (const Look& below : look.below) DrawLook(painter, below, area, use);
  const auto tinted = [&use](Color color) {
    color = color * use.color;
    if (!use.grey) return color;
    // The brightness as the eye sees it, dimmed: white becomes 0.6 and pure red 0.18.
    const float light = 0.6f * (color.r * 0.3f + color.g * 0.59f + color.b * 0.11f);
    return Color{light, light, light, color.a};
  };
  if (look.hasBox) {
    // A copy, since the kept look must stay untinted for the next use.
    BoxLook box = look.box;
    for (Color* color : {&box.top, &box.bottom, &box.border, &box.shadowColor}) *color = tinted(*color);
    painter.Box(area, box);
  }
  DrawMark(painter, look, area, tinted(look.ink));
}

void Skin::DrawMark(Painter& painter, const Look& look, Rect area, Color ink) const {
  const float size = std::min(area.width, area.height) * look.part;
  if (look.sign.empty()) return DrawLetters(painter, look.letters, area, size, ink);
  const Vec2 center{area.x + area.width / 2, area.y + area.height / 2};
  // A shape of the table goes before a glyph of the same name.
  if (const auto shape = shapes_.find(look.sign); shape != shapes_.end()) {
    for (const Stroke& stroke : shape->second) {
      // Strokes reach from -1 to 1, hence half the size: in an area of 48 by 48 with a part of
      // 0.7, the ends lie up to 16.8 from the centre.
      const Vec2 points[] = {center + stroke.from * (size / 2), center + stroke.to * (size / 2)};
      painter.Line(points, stroke.width * size / 2, Times(ink, stroke.light));
    }
    return;
  }
  auto& glyphs = Module<Glyphs>();
  const std::uint32_t glyph = glyphs.Named(signs_, look.sign);
  if (!glyph) Module<UiProblems>().Add("{0}: there is no sign \"{1}\"", place_, look.sign);
  const GlyphPicture& picture = glyphs.Get(signs_, glyph, int(size * painter.PixelsPerUnit() + 0.5f));
  // Centres the visible box of the glyph rather than its origin. The box is in pixels, so it is
  // converted to units below.
  const Vec2 middle{picture.box.x + picture.box.width / 2, picture.box.y + picture.box.height / 2};
  painter.Glyph(picture, center - middle * (1 / painter.PixelsPerUnit()), ink, painter.PixelsPerUnit());
}

// Draws the letters centred in one line, smaller if they would be wider than the area.
void Skin::DrawLetters(Painter& painter, std::string_view letters, Rect area, float size, Color ink) const {
  auto& glyphs = Module<Glyphs>();
  std::vector<std::uint32_t> line;
  float width = 0;  // relative to the font size
  // NextCharacter moves `at` forward.
  for (std::size_t at = 0; at < letters.size();) {
    line.push_back(glyphs.Of(letters_, NextCharacter(letters, at)));
    width += glyphs.Advance(letters_, line.back());
  }
  // Without letters there is no front() to take and no width to divide by.
  if (width <= 0) return;
  // Two letters with an advance of 1 each in an area 48 wide get at most 48 * 0.9 / 2 = 21.6.
  size = std::min(size, area.width * 0.9f / width);
  const float perUnit = painter.PixelsPerUnit();
  const int pixels = int(size * perUnit + 0.5f);
  const Rect first = glyphs.Get(letters_, line.front(), pixels).box;  // the other letters are equally high
  Vec2 pen{area.x + (area.width - width * size) / 2, area.y + area.height / 2 - (first.y + first.height / 2) / perUnit};
  for (const std::uint32_t glyph : line) {
    painter.Glyph(glyphs.Get(letters_, glyph, pixels), pen, ink, perUnit);
    pen.x += glyphs.Advance(letters_, glyph) * size;
  }
}

}  // namespace engine
