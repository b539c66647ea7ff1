#include "ui/Screen.h"

#include "ui/WidgetHelper.h"

using engine::Node;

void NamedUI::SetLabel(const Ref<Node>& object, std::string text) {
  if (object) UISetters::UpdateLabel(object->GetBelow<engine::Label>(engine::Include::All), std::move(text));
}
void NamedUI::SetPicture(const Ref<engine::Picture>& picture, const std::string& path) {
  UIHelper::UpdateTexture(picture, path);
}

// Binds the panel's widgets while it is active, as whole screens do.
void NamedUI::BindPanel(const Ref<UIBase>& owner, UIBase& panel, const Ref<Node>& object) {
  if (object) object->SetActive(true);
  panel.Init(owner, object, {});
  panel.InitUI();
  if (object) object->SetActive(false);
}

void NamedUI::Close(const Ref<UIBase>& screen) {
  const Ref<UIBase> owner = screen->GetOwner();
  if (owner && owner->GetSubTopUI() == screen) return owner->PopUIBase();  // a panel on another screen's stack
  UISubsystem::CloseUI(screen);
}
