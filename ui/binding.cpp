#include "ui/binding.h"

#include "core/Services.h"
#include "engine/engine.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/problems.h"
#include "ui/ScreenType.h"

using engine::Node;

std::vector<UIBinding::Found> UIBinding::Named(const Ref<Node>& root, std::string_view name) {
  std::vector<Found> found;
  if (!root) return found;
  for (Node* child : root->Children())
    if (child->name == name) found.push_back({child, true});
  std::vector<Ref<Node>> all;
  FindAllBelow(*root, name, all);
  for (const Ref<Node>& node : all)
    if (node->name == name && node->Parent() != root) found.push_back({node, false});
  return found;
}

Ref<Node> UIBinding::GetUIGameObject(const Ref<Node>& root, std::string_view Name) {
  const auto found = Named(root, Name);
  return found.empty() ? nullptr : found[0].node;
}

void UIBinding::Report(std::string_view name, std::string_view problem) const {
  const Ref<Node> root = BindingRoot();
  const std::string file = root ? engine::Module<engine::Layouts>().PlaceOf(root->name) : std::string();
  engine::Module<engine::UiProblems>().Add("{0}, {1}: \"{2}\" {3}", ClassName(typeid(*this)),
                                           file.empty() && root ? root->name : file, name, problem);
}

// ---- a child

UIChild& UIChild::text(std::string_view id) {
  if (const Ref<engine::Label> label = node_ ? node_->GetBelow<engine::Label>(engine::Include::All) : nullptr)
    label->SetText(Services::Ins().L(id));
  return *this;
}
