/*
 * Lets tests drive widgets by name. A lookup walks a path such as "A#2/B" through the widgets
 * shown at that moment, Reach turns the object found into a pixel and checks that a touch there
 * would arrive, and Hold and Drag then feed touches to the engine's Input with frames in between.
 * Time passes only in Step, which moves the clock before each frame, so waiting always means
 * running frames. Lookups and touches work on the engine's modules, so a result holds only until
 * the next Step. What can't be found or reached is reported as a test failure with its reason.
 */
#include "tests/rig/WidgetRig.h"

#include "base/Files.h"
#include "base/Format.h"
#include "base/Number.h"
#include "engine/components.h"
#include "engine/image.h"
#include "engine/input.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"
#include "engine/ui/controls/spending_button.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/problems.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/skin.h"
#include "engine/ui/touch.h"
#include "engine_gl/display.h"
#include "tests/rig/Notes.h"
#include "tests/rig/SeenObjects.h"
#include "tests/rig/Shoot.h"
#include "ui/WidgetName.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <map>

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 30, kClickInterval = 0.35;

// For tools/widget_names.py.
void WriteName(const WidgetName& name, bool found) {
  // Static, so that all rigs of the process write to the same notes.
  static Notes notes("WIDGET_NAMES");
  if (notes.Wanted()) notes.Add(Format("{0}\t{1}\t{2}", name.file, name.text, found ? "found" : "missing"));
}

// Climbs until the parent holds a Canvas, so the canvas itself isn't part of the path: a button in
// a frame on the canvas gives "DialogFrame/OKButton".
std::string PathOf(const Node& node) {
  return node.Parent() && !node.Parent()->Get<Canvas>() ? PathOf(*node.Parent()) + "/" + node.name : node.name;
}

// The cells of a list, found by the name of their template, in the order of the entries.
std::vector<Ref<Node>> CellsNamed(std::string_view name) {
  std::vector<Ref<ScrollList>> lists;
  std::vector<Ref<Node>> cells;
  for (const Canvas* canvas : Module<WidgetLayer>().canvases) canvas->Node().Collect(lists);
  for (const Ref<ScrollList>& list : lists) {
    if (!list->Template() || list->Template()->name != name) continue;
    // The map sorts by entry, since the order of the cells needn't be that of the entries. Cells
    // that show nothing are left out.
    std::map<int, Ref<Node>> entries;
    for (int i = 0; i < list->CellCount(); ++i)
      if (list->IndexOf(i) != ScrollList::kNothing) entries[list->IndexOf(i)] = list->Cell(i);
    for (const auto& [index, cell] : entries) cells.push_back(cell);
  }
  return cells;
}

// Finds one step of a path, "Name" or "Name#2", among the visible widgets below a node.
Ref<Node> FindShown(const std::vector<ShownWidget>& shown, std::string_view step, const Node* below) {
  const std::size_t hash = step.rfind('#');
  // "EmailItem#2" gives the name "EmailItem" and the number 2. Without a number, or with one that
  // can't be read, the first match is wanted.
  const int wanted = hash == std::string_view::npos ? 1 : ReadNumber<int>(step.substr(hash + 1)).value_or(1);
  const std::string_view name = step.substr(0, hash);
  // Searches the tree, since the drawing order can differ from it.
  std::vector<Ref<Node>> all;
  for (const Canvas* canvas : Module<WidgetLayer>().canvases) FindAllBelow(canvas->Node(), name, all);
  // FindAllBelow also matches parts of names
  std::erase_if(all, [name](const Ref<Node>& node) { return node->name != name; });
  // Cells of lists replace the matches from the tree, so that "#2" means the second visible entry,
  // whichever cell shows it.
  if (const auto cells = CellsNamed(name); !cells.empty()) all = cells;
  // The drawn widgets are compared by identity with the node, so a node without a shown widget of
  // its own is never found. Without `below`, the first step of a path may match anywhere.
  const auto canBeSeen = [&](const Ref<Node>& node) {
    return (!below || node->IsBelow(*below)) &&
           std::ranges::any_of(shown, [&node](const ShownWidget& one) { return &one.widget->Node() == node.get(); });
  };
  int count = 0;
  for (const Ref<Node>& node : all)
    if (canBeSeen(node) && ++count == wanted) return node;
  return {};
}

// Whether a scroll view around the node is scrolling.
bool IsCarried(const Ref<Node>& node) {
  for (Node* above = node ? node->Parent().get() : nullptr; above; above = above->Parent().get())
    if (const Ref<ScrollView> view = above->Get<ScrollView>(); view && view->Moving()) return true;
  return false;
}

// Why a player can't see the object with this name.
std::string WhyHidden(std::string_view name) {
  const std::size_t last = name.rfind('/');
  const std::string_view step = name.substr(last == std::string_view::npos ? 0 : last + 1);
  for (const Canvas* canvas : Module<WidgetLayer>().canvases) {
    // Looks only for the last step of the path and drops its number: "EmailItem#2/GetButton#3"
    // searches for "GetButton".
    const Ref<Node> node = FindBelow(canvas->Node(), step.substr(0, step.rfind('#')));
    if (!node) continue;
    // Climbs to the nearest inactive object, starting with the node itself. If all are active up
    // to the root, the cause is another one, and the answer is just "hidden".
    const Node* off = node.get();
    while (off->Parent() && off->ActiveSelf()) off = off->Parent().get();
    return off->ActiveSelf() ? "hidden" : "hidden, since " + PathOf(*off) + " is";
  }
  return "not there";
}

}  // namespace

WidgetRig::WidgetRig(int width, int height) : WidgetRig(kNoCanvas) {
  // Replaces the size that the other constructor has set, before the canvas is created.
  Module<Screen>() = {width, height};
  canvas = Node::New("Camera");
  canvas->Add<Canvas>();
}
WidgetRig::WidgetRig(NoCanvas) {
  RegisterEngineComponents();
  Module<Screen>() = {1334, 750};
  Module<FrameBuilder>().waits = true;  // for Shot
  WidgetName::noted = WriteName;
  seen_objects::Start();
}
WidgetRig::~WidgetRig() = default;

Ref<Node> WidgetRig::Make(std::string_view layout) { return Module<Layouts>().Make(layout, canvas); }

void WidgetRig::Step(double seconds) {
  // The small tolerance keeps rounding from adding a frame: 2 * kFrame runs two frames. The
  // default of 0.034 s is slightly more than one frame and therefore runs two as well.
  for (double passed = 0; passed < seconds - 1e-9; passed += kFrame) {
    clock.Advance(kFrame);
    Frame(kFrame);
    seen_objects::NoteShown();
  }
}

Ref<Node> WidgetRig::Find(std::string_view name) const {
  const auto shown = ShownWidgets();
  Ref<Node> node;
  for (std::size_t start = 0; start <= name.size();) {
    const std::size_t end = std::min(name.find('/', start), name.size());
    // Each step searches below the object of the step before and keeps its first match. If only
    // the second A contains a B, "A/B" finds nothing, but "A#2/B" does.
    node = FindShown(shown, name.substr(start, end - start), node.get());
    if (!node) return {};
    start = end + 1;
  }
  return node;
}

bool WidgetRig::Shown(std::string_view name) const {
  const Ref<Node> node = Find(name);
  // Find also accepts widgets that are fully transparent, hence the check of alpha.
  return node && std::ranges::any_of(ShownWidgets(), [&node](const ShownWidget& one) {
           return &one.widget->Node() == node.get() && one.alpha > 0;
         });
}

std::string WidgetRig::Text(std::string_view name) const {
  const Ref<Node> node = Find(name);
  const Ref<Label> label = node ? node->GetBelow<Label>() : nullptr;
  if (!label) ADD_FAILURE() << name << (node ? " has no text" : " is " + WhyHidden(name));
  return label ? label->Text() : std::string();
}

// Most tests draw nothing, so nobody else asks how the sprites look that only code names.
std::string WidgetRig::Problems() const {
  // The size itself isn't needed. The query comes before the problems are read, so that they
  // include what it brings up.
  for (const ShownWidget& one : ShownWidgets())
    if (const auto* sprite = dynamic_cast<const Sprite*>(one.widget)) Module<Skin>().NaturalSize(sprite->sprite);
  return Module<UiProblems>().Text();
}

bool WidgetRig::Reach(std::string_view name, Vec2& pixel) const {
  const Ref<Node> node = Find(name);
  if (!node) {
    ADD_FAILURE() << name << " is " << WhyHidden(name);
    return false;
  }
  // Find returns only nodes with a shown widget, so there is one here. The touch goes to the
  // middle of its area.
  const Rect area = node->Get<Widget>()->Area();
  pixel = ToScreen(*node, {area.x + area.width / 2, area.y + area.height / 2});
  const auto targets = TouchTargets();
  const auto own = std::ranges::find_if(targets, [&](const TouchTarget& target) {
    return node->IsBelow(target.area->Node()) || target.area->Node().IsBelow(*node);
  });
  const Ref<TouchArea> reached = TouchAt(pixel);
  // The touch area may also be above or below the object, so the label inside a button can be
  // clicked by its own name.
  if (reached && (reached->Node().IsBelow(*node) || node->IsBelow(reached->Node()))) return true;
  // The order matters: `own` may only be dereferenced once it is known not to be the end.
  const std::string reason = own == targets.end() ? "catches no touches"
                             : !own->Holds(pixel) ? "lies outside of what can be seen"
                             : reached            ? "is covered by " + PathOf(reached->Node())
                                                  : "can't be reached";
  ADD_FAILURE() << name << " " << reason;
  return false;
}

void WidgetRig::Hold(std::string_view name, double seconds) {
  // With the last click at 10.0 s and the clock at 10.1 s, 0.25 s are left, which takes 8 frames.
  // At least one frame runs in any case, so that changes made by the test take effect first.
  Step(std::max(lastClick_ + kClickInterval - Clock::Now(), kFrame));  // waits until the last click has taken effect
  while (IsCarried(Find(name))) Step(kFrame);                          // a touch would only stop the scrolling
  Vec2 pixel;
  // Looked up after the waiting, since the object may have moved meanwhile. If it can't be
  // reached, no touch is fed.
  if (!Reach(name, pixel)) return;
  const auto unread = [&pixel] {
    const Ref<TouchArea> reached = TouchAt(pixel);
    return reached && !SpendingButton::IsRead(reached->Node());
  };
  // Gives a spending button up to 30 frames, one second, to count as read. After that the touch
  // happens anyway.
  for (int i = 0; i < 30 && unread(); ++i) Step(kFrame);
  auto& input = Module<Input>();
  input.FeedTouch(0, TouchPhase::Began, pixel);
  Step(seconds);
  input.FeedTouch(0, TouchPhase::Ended, pixel);
  // Taken at the release, before the two frames that let the widgets react, so these count towards
  // the next wait.
  lastClick_ = Clock::Now();
  Step(2 * kFrame);
}
// Neither checks what lies at the pixel nor sets lastClick_, so a Click that follows doesn't wait
// for it.
void WidgetRig::Tap(Vec2 pixel) {
  auto& input = Module<Input>();
  input.FeedTouch(0, TouchPhase::Began, pixel);
  Step();
  input.FeedTouch(0, TouchPhase::Ended, pixel);
  Step();
}
void WidgetRig::Click(std::string_view name) { Hold(name, kFrame); }

void WidgetRig::Drag(std::string_view name, Vec2 way) {
  constexpr int kSteps = 10;
  Step(kFrame);
  Vec2 pixel;
  if (!Reach(name, pixel)) return;
  auto& input = Module<Input>();
  // `way` is in units of the canvas, touches are in pixels. With 2 pixels per unit, 100 units
  // become 200 pixels, or 20 in each of the 10 moves.
  const Vec2 pixels = way * Canvas::Of(*Find(name))->PixelsPerUnit();
  input.FeedTouch(0, TouchPhase::Began, pixel);
  Step(kFrame);
  for (int i = 1; i <= kSteps; ++i) {
    input.FeedTouch(0, TouchPhase::Moved, pixel + pixels * (float(i) / kSteps));
    Step(kFrame);
  }
  input.FeedTouch(0, TouchPhase::Ended, pixel + pixels);
  Step(2 * kFrame);
}

void WidgetRig::Type(std::string_view name, std::string_view text) {
  // The text is fed without a target, so the click has to choose the field first.
  Click(name);
  Module<Input>().FeedText(text);
  Step(2 * kFrame);
}

void Shoot(const std::string& file) {
  const Screen& screen = Module<Screen>();
  // Has the size of the current screen, so the picture shows the layout that the widgets were
  // placed for.
  const auto display = Display::Headless(screen.width, screen.height);
  display->Draw(CurrentFrame());
  GameUtil::CheckFolder(file);
  GameUtil::SaveByteToFile(file, EncodePng(*display->ReadBack()));
}
void WidgetRig::Shot(const std::string& file) { Shoot(file); }

void WidgetRig::Picture(const std::string& name) {
  if (const char* folder = std::getenv("PICTURES")) Shot(std::string(folder) + "/" + name + ".png");
}
