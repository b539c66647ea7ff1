// uishot [--size 1334x750]… [--language Russian] [--chinese] [--after SECONDS] [--out FOLDER] [--behind PICTURE]…
// LAYOUT…: draws layout files without the game, as they look when they are opened: one image for each layout and size,
// and a sheet of all of them. A layout is named by its screen's class, its own name, or the path of any file. The image
// is taken one second after opening, when all animations have ended. The background is grey, or a picture for each
// size, such as a screenshot of the garage.
#include "base/Files.h"
#include "base/Number.h"
#include "base/Split.h"
#include "engine/components.h"
#include "engine/engine.h"
#include "engine/image.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"
#include "engine/ui/font_faces.h"
#include "engine/ui/layout.h"
#include "engine/ui/play_tween.h"
#include "engine/ui/preview.h"
#include "engine/ui/problems.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/words.h"
#include "engine_gl/display.h"
#include "widgets/Widgets.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

using namespace engine;

namespace {

struct Options {
  std::vector<Vec2> sizes;
  std::vector<std::string> layouts;
  std::string folder = "build/ui";
  std::string language = "English";
  float after = 1;                  // seconds
  std::vector<std::string> behind;  // background for each size, such as the garage or a battle
};

// All texts by their IDs.
using Texts = std::map<std::string, std::string, std::less<>>;
Texts ReadTexts(const std::string& language) {
  Texts texts;
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> list(popen(("tools/texts.py list " + language).c_str(), "r"),
                                                             pclose);
  std::string content;
  for (int letter; list && (letter = std::fgetc(list.get())) != EOF;) content += char(letter);
  for (std::string_view line : SplitLines(content))
    if (const std::size_t tab = line.find('\t'); tab != line.npos) {
      std::string& text = texts[std::string(line.substr(0, tab))] = line.substr(tab + 1);
      for (std::size_t end; (end = text.find("\\n")) != text.npos;) text.replace(end, 2, "\n");
    }
  if (texts.empty()) std::fprintf(stderr, "uishot: %s", content.c_str());  // such as "Rusian is none of …"
  return texts;
}

// The layout of a screen's class; other names are returned unchanged.
std::string LayoutOf(const std::string& name) {
  const std::string table = GameUtil::GetStringFromFile("ui/screens.tsv");
  for (std::string_view line : SplitLines(table))
    if (line.starts_with(name + "\t")) {
      const std::string_view path = line.substr(name.size() + 1), layout = path.substr(path.find('/') + 1);
      return std::string(layout.substr(0, layout.find('\t')));
    }
  return name;
}

std::optional<Options> ReadArguments(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string word = arguments[i];
    const bool more = i + 1 < count;
    if (word == "--size" && more) {
      const auto size = ReadSize(arguments[++i]);
      if (!size || size->x < 1 || size->y < 1) return {};
      options.sizes.push_back(*size);
    } else if (word == "--out" && more)
      options.folder = arguments[++i];
    else if (word == "--after" && more)
      options.after = ReadNumber<float>(arguments[++i]).value_or(options.after);
    else if (word == "--behind" && more)
      options.behind.push_back(arguments[++i]);
    else if (word == "--language" && more)
      options.language = std::string(arguments[++i]);
    else if (word == "--chinese")
      options.language = "ChineseSimplified";
    else if (word.starts_with("-"))
      return {};
    else
      options.layouts.push_back(LayoutOf(word));
  }
  if (options.sizes.empty()) options.sizes = {{1000, 750}, {1334, 750}, {1750, 750}};
  return options.layouts.empty() ? std::nullopt : std::optional(options);
}

bool HidesSomething(const Node& node) {
  return !node.Get<ScrollList>() && std::ranges::any_of(node.Children(), [](const Node* child) {
    return !child->ActiveSelf() || HidesSomething(*child);
  });
}

std::string NameOf(const std::string& layout) { return std::filesystem::path(layout).stem(); }

// Draws a layout; null if there is none. With `hidden`, shows its hidden objects, and returns null if it has none.
std::shared_ptr<Texture> Shoot(const std::string& layout, Vec2 size, bool hidden, const Texts& texts,
                               const Options& options, const std::string& behindFile) {
  constexpr float kFrame = 1.0f / 30;
  Engine engine;
  RegisterEngineComponents();
  Module<Screen>() = {int(size.x), int(size.y)};
  Module<FontFaces>().traditional = options.language == "ChineseTraditional";
  const Ref<Node> canvas = Node::New("Camera");
  canvas->Add<Canvas>();
  Module<Layouts>().localise = [&texts](std::string_view id) {
    const auto text = texts.find(id);
    return text == texts.end() ? std::string(id) : text->second;
  };
  RegisterWidgets();
  Module<Samples>().wanted = true;
  if (const auto bytes = behindFile.empty() ? std::nullopt : GameUtil::GetByteFromFile(behindFile)) {
    Module<Layouts>().Put("Behind", "Behind box fill\n  Scene picture fill");
    Module<Layouts>().Make("Behind", canvas)->Children()[0]->Get<Picture>()->SetTexture(ReadImage(*bytes, behindFile));
  }
  const std::string name = NameOf(layout);
  if (name != layout) Module<Layouts>().Put(name, GameUtil::GetStringFromFile(layout));
  const Ref<Node> root = Module<Layouts>().Make(name, canvas);
  if (!root || (hidden && !HidesSomething(*root))) return nullptr;
  FillPreview(*root, hidden);
  engine.Step(0);
  if (const auto play = root->Get<UIPlayTween>()) play->Play(true);
  for (float time = 0; time < options.after; time += kFrame) engine.Step(kFrame);
  const auto display = Display::Headless(int(size.x), int(size.y));
  FrameList frame = CurrentFrame();
  View& behind = frame.views.emplace_back();  // in the game, the lobby is visible there
  behind.clear = ClearMode::Color;
  behind.clearColor = {0.32f, 0.37f, 0.40f, 1};
  display->Draw(frame);
  return display->ReadBack();
}

// Combines all images: those of one layout side by side, the layouts below each other.
std::shared_ptr<Texture> Sheet(const std::vector<std::vector<std::shared_ptr<Texture>>>& rows) {
  constexpr int kGap = 12, kSmaller = 2;
  auto sheet = std::make_shared<Texture>();
  for (const auto& row : rows) {
    int width = kGap, height = 0;
    for (const auto& picture : row) {
      width += picture->width / kSmaller + kGap;
      height = std::max(height, picture->height / kSmaller);
    }
    sheet->width = std::max(sheet->width, width);
    sheet->height += height + kGap;
  }
  sheet->height += kGap;
  sheet->pixels.assign(std::size_t(sheet->width * sheet->height * 4), 255);
  int top = sheet->height - kGap;
  for (const auto& row : rows) {
    int left = kGap, height = 0;
    for (const auto& picture : row) {
      const int wide = picture->width / kSmaller, high = picture->height / kSmaller;
      for (int y = 0; y < high; ++y)
        for (int x = 0; x < wide; ++x)
          for (int part = 0; part < 4; ++part) {
            const auto at = [&](int dx, int dy) {
              return int(picture->pixels[std::size_t(((y * 2 + dy) * picture->width + x * 2 + dx) * 4 + part)]);
            };
            sheet->pixels[std::size_t(((top - high + y) * sheet->width + left + x) * 4 + part)] =
                std::uint8_t((at(0, 0) + at(1, 0) + at(0, 1) + at(1, 1)) / 4);
          }
      left += wide + kGap;
      height = std::max(height, high);
    }
    top -= height + kGap;
  }
  return sheet;
}

void Save(const Texture& picture, const std::string& file) {
  GameUtil::CheckFolder(file);
  GameUtil::SaveByteToFile(file, EncodePng(picture));
  std::printf("%s\n", file.c_str());
}

}  // namespace

int main(int count, char** arguments) {
  const auto options = ReadArguments(count, arguments);
  if (!options) {
    std::fprintf(stderr,
                 "usage: uishot [--size 1334x750]... [--language NAME] [--after SECONDS] [--out FOLDER] [--behind "
                 "PICTURE]... SCREEN...\n");
    return 2;
  }
  const Texts texts = ReadTexts(options->language);
  if (texts.empty()) return 2;
  std::vector<std::vector<std::shared_ptr<Texture>>> rows;
  for (const std::string& layout : options->layouts) {
    auto& row = rows.emplace_back();
    for (Vec2 size : options->sizes) {
      const std::string behind = row.size() < options->behind.size() ? options->behind[row.size()] : "";
      row.push_back(Shoot(layout, size, false, texts, *options, behind));
      if (!row.back()) {
        std::fprintf(stderr, "uishot: %s is neither a screen of ui/screens.tsv nor a layout\n", layout.c_str());
        return 2;
      }
      Save(*row.back(), options->folder + "/" + NameOf(layout) + "-" + std::to_string(int(size.x)) + ".png");
    }
    if (auto all = Shoot(layout, options->sizes.front(), true, texts, *options, "")) {
      row.push_back(std::move(all));
      Save(*row.back(), options->folder + "/" + NameOf(layout) + "-hidden.png");
    }
  }
  Save(*Sheet(rows), options->folder + "/sheet.png");
  return 0;
}
