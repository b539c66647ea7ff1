/*
 * Fills a layout with sample content, so that it can be looked at without the code that normally
 * fills it. FillPreview first teaches the skin a mark for made-up sprite names, then Fill walks
 * the tree from the leaves up: FillContent sets the texts, pictures and bars of a node, and Repeat
 * multiplies the entries of lists and grids.
 */
#include "engine/ui/preview.h"

#include "base/Number.h"
#include "engine/assets/store.h"
#include "engine/engine.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/skin.h"

#include <algorithm>

namespace engine {
namespace {

constexpr int kMostCells = 12;

// Shows sample content in a widget that code would fill. Widgets with a general name use the name of their parent.
void FillContent(Node& node, const std::string& sample) {
  if (!sample.empty()) {
    const Ref<Button> button = node.Get<Button>();
    // For a button with a caption the sample is its text, and nothing else on the node changes.
    // "none" skips this.
    const Ref<Label> caption = button && sample != "none" ? button->Caption() : nullptr;
    if (caption) return caption->SetText(Module<Layouts>().localise(sample));
    const bool number = ReadNumber<float>(sample).has_value();  // of cells, or the share of a bar
    if (const Ref<Sprite> sprite = node.Get<Sprite>(); sprite && !number && sample != "on") sprite->sprite = sample;
    if (const Ref<Picture> picture = node.Get<Picture>()) {
      if (assets::Exists<Texture>(sample))
        picture->texture = assets::Load<Texture>(sample);
      else
        picture->standIn = sample;
    }
    if (const Ref<Label> label = node.Get<Label>()) label->SetText(Module<Layouts>().localise(sample));
    // A sample that isn't a number leaves the bar half full.
    if (const Ref<Slider> slider = node.Get<Slider>()) slider->SetValue(ReadNumber<float>(sample).value_or(0.5f));
    return;
  }
  static constexpr std::string_view kPlain[] = {"Caption", "Label", "Icon", "Num", "Name", "Sprite"};
  // An "Icon" below "Hero" is shown as "preview.Hero", which says more than its own name.
  const bool plain = std::ranges::find(kPlain, node.name) != std::end(kPlain) && node.Parent();
  const std::string& name = plain ? node.Parent()->name : node.name;
  if (const Ref<Sprite> sprite = node.Get<Sprite>(); sprite && sprite->sprite == "none")
    sprite->sprite = "preview." + name;
  if (const Ref<Picture> picture = node.Get<Picture>(); picture && !picture->texture)
    picture->standIn = "preview." + name;
  if (const Ref<Label> label = node.Get<Label>(); label && label->Text().empty()) label->SetText(name);
}

// Repeats the first child of lists and grids, as often as the sample says, or up to kMostCells.
void Repeat(Node& list, const std::string& sample) {
  const auto wanted = ReadNumber<int>(sample);
  if (const Ref<ScrollList> scrolled = list.Get<ScrollList>()) return scrolled->SetCount(wanted.value_or(kMostCells));
  // A Flow is repeated only if the sample is a number, a Grid in any case.
  if (!(list.Get<Grid>() || (list.Get<Flow>() && wanted)) || list.Children().empty()) return;
  Node& first = *list.Children()[0];
  // Counts from the children that are there: two children without a sample get ten clones, twelve
  // in all. A smaller number removes none.
  for (int i = int(list.Children().size()); i < wanted.value_or(kMostCells); ++i) Clone(first, &list);
  ArrangeSoon(list);
}

void Fill(Node& root, bool hidden) {
  const Ref<Sample> given = root.Get<Sample>();
  const std::string sample = given ? given->value : std::string();
  if (sample == "off") return root.SetActive(false);
  if (hidden) root.SetActive(true);
  const std::vector<Node*> children(root.Children().begin(), root.Children().end());
  // Children come before Repeat, so that the clones are copies of an entry that is already filled.
  for (Node* child : children) Fill(*child, hidden);
  FillContent(root, sample);
  Repeat(root, sample);
}

}  // namespace

void FillPreview(Node& root, bool hidden) {
  // Names with the prefix, which has eight characters, are marked with the letter after it:
  // "preview.Hero" gives "H". Others go to the previous function, which is kept in the capture.
  Module<Skin>().mark = [others = Module<Skin>().mark](std::string_view sprite) {
    return sprite.starts_with("preview.") ? std::string(sprite.substr(8, 1)) : others(sprite);
  };
  Fill(root, hidden);
}

}  // namespace engine
