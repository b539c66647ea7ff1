/*
 * Notes the sample objects that screens contain and those that really get drawn. `NoteScreen`
 * walks a node tree, `NoteShown` looks at the drawn widgets now and then, and both write to one
 * list, which stays untouched unless it is wanted.
 */
#include "tests/rig/SeenObjects.h"

#include "engine/engine.h"
#include "engine/ui/part.h"
#include "engine/ui/preview.h"
#include "engine/ui/scroll/scroll_bar.h"
#include "engine/ui/shown.h"
#include "tests/rig/Notes.h"

#include <algorithm>
#include <string>

namespace {

Notes& All() {
  static Notes notes("SEEN_OBJECTS");
  return notes;
}

void Add(const char* what, const engine::Sample& object) {
  std::string line = what + object.origin;
  // Origins ending in Item7 and Item12 both become Item.
  std::erase_if(line, [](char c) { return c >= '0' && c <= '9'; });  // the same for all rows of a list
  All().Add(line);
}

}  // namespace

void seen_objects::Start() {
  if (All().Wanted()) engine::Module<engine::Samples>().wanted = true;
}

void seen_objects::NoteShown() {
  // Counts on across screens, and only while notes are wanted: calls 4, 8, 12 and so on look, the
  // others return.
  static int frames = 0;
  constexpr int kGlance = 4;  // frames; no effect is shorter
  if (!All().Wanted() || ++frames % kGlance != 0) return;
  for (const engine::ShownWidget& one : engine::ShownWidgets())
    if (const auto sample = one.widget->Node().Get<engine::Sample>(); sample && one.alpha >= 0.01f)
      Add("shown\t", *sample);
}

void seen_objects::NoteScreen(const engine::Node& node) {
  const auto sample = node.Get<engine::Sample>();
  // A sample that is off hides its whole branch.
  if (!All().Wanted() || (sample && sample->value == "off")) return;
  if (node.Get<engine::ScrollBar>()) return;  // only a long list shows it
  if (sample) Add(sample->unseen ? "unseen\t" : "has\t", *sample);
  if (node.Get<engine::Part>()) return;  // what it shows depends on its user
  for (const engine::Node* child : node.Children()) NoteScreen(*child);
}
