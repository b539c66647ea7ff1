#include "engine/ui/preview.h"

#include "engine/engine.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/skin.h"

#include <algorithm>

namespace engine {
namespace {

constexpr int kMostCells = 12;

// What stands for the content of a widget that code fills. Names that say little take their parent's.
void FillContent(Node& node) {
  static constexpr std::string_view kPlain[] = {"Caption", "Label", "Icon", "Num", "Name", "Sprite"};
  const bool plain = std::ranges::find(kPlain, node.name) != std::end(kPlain) && node.Parent();
  const std::string& name = plain ? node.Parent()->name : node.name;
  if (const Ref<Sprite> sprite = node.Get<Sprite>(); sprite && sprite->sprite == "none")
    sprite->sprite = "preview." + name;
  if (const Ref<Picture> picture = node.Get<Picture>(); picture && !picture->texture)
    picture->standIn = "preview." + name;
  if (const Ref<Label> label = node.Get<Label>(); label && label->Text().empty()) label->SetText(name);
}

// Lists and grids get more of their first child, as many as there is room for.
void Repeat(Node& list) {
  if (const Ref<ScrollList> scrolled = list.Get<ScrollList>()) return scrolled->SetCount(kMostCells);
  if (!list.Get<Grid>() || list.Children().empty()) return;
  Node& first = *list.Children()[0];
  for (int i = int(list.Children().size()); i < kMostCells; ++i) Clone(first, &list);
  ArrangeSoon(list);
}

}  // namespace

void FillPreview(Node& root, bool hidden) {
  Module<Skin>().mark = [](std::string_view sprite) {
    return sprite.starts_with("preview.") ? std::string(sprite.substr(8, 1)) : std::string();
  };
  if (hidden) root.SetActive(true);
  const std::vector<Node*> children(root.Children().begin(), root.Children().end());
  for (Node* child : children) FillPreview(*child, hidden);
  FillContent(root);
  Repeat(root);
}

}  // namespace engine
