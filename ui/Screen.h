#pragma once

#include "engine/ui/scroll/scroll_view.h"
#include "ui/RecordDialog.h"
#include "ui/cells.h"

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

// What new screens, panels and cells derive from. They name their objects, and need a field only for what they change
// often:
//
//   class ShopUILogic : public Screen {                       // or Dialog<Record>, which is shown with one
//     void LoadResource() override {
//       ClosesWith("CloseButton");                            // a tap on it, or the Back key
//       need("GoodsGrid", mGoods);                            // CellList<GoodsCell>: ui/lists/CellList.h
//       need("BuyButton").click(this, &ShopUILogic::OnBuy);   // void OnBuy()
//       mChat = AddSubUI<ChatInputUI>("ChatInputUI");         // a panel with a class of its own
//     }
//     void ReloadDatas() override { UpdateLabel("TitleLabel", …); }
//   };
//   class GoodsCell : public Cell<Goods> {
//     using Cell<Goods>::Cell;
//     void ReloadDatas(Goods goods) override { UpdateLabel("Name", goods.name); }
//   };

// A child found by name, whose clicks can be connected to functions without a parameter.
class NamedChild : public UIChild {
public:
  using UIChild::click;
  explicit NamedChild(const Ref<engine::Node>& node) : UIChild(node) {}
  NamedChild& text(std::string_view id) { return UIChild::text(id), *this; }
  template <class T, class B> NamedChild& click(T* owner, void (B::*method)()) {
    UIChild::click({*owner, [owner, method](const Ref<engine::Node>&) { (owner->*method)(); }});
    return *this;
  }
};

namespace NamedUI {

// Each for one object; missing ones were reported already.
void SetLabel(const Ref<engine::Node>& object, std::string text);
void SetPicture(const Ref<engine::Picture>& picture, const std::string& path);
void BindPanel(const Ref<UIBase>& owner, UIBase& panel, const Ref<engine::Node>& object);
void Close(const Ref<UIBase>& screen);

}  // namespace NamedUI

template <class Base> class Named : public Base {
public:
  using Base::Base;

  // ---- values for a child by its name, which must be there
  using Base::UpdateActive;
  using Base::UpdateLabel;
  using Base::UpdateScrollViewReposition;
  using Base::UpdateSprite;
  using Base::UpdateTexture;
  // Texts go into the first label at or below it.
  void UpdateLabel(std::string_view name, std::string text) {
    NamedUI::SetLabel(Find<engine::Node>(name), std::move(text));
  }
  void UpdateSprite(std::string_view name, std::string sprite) {
    Base::UpdateSprite(Find<engine::Sprite>(name), std::move(sprite));
  }
  void UpdateTexture(std::string_view name, const std::string& path) {  // the skin draws what there is no file of
    NamedUI::SetPicture(Find<engine::Picture>(name), path);
  }
  bool UpdateActive(std::string_view name, bool active) { return Base::UpdateActive(Find<engine::Node>(name), active); }
  void UpdateScrollViewReposition(std::string_view name) {
    Base::UpdateScrollViewReposition(Find<engine::ScrollView>(name));
  }

protected:
  template <class T> NamedChild need(std::string_view name, Ref<T>& field) {
    Ref<engine::Node> object;
    Base::need(name, field);
    if constexpr (std::same_as<T, engine::Node>)
      object = field;
    else if (field)
      object = &field->Node();
    return NamedChild(object);
  }
  NamedChild need(std::string_view name) { return NamedChild(Find<engine::Node>(name)); }

  // Also a cell or control that is made for the object, with what else its constructor asks for:
  //
  //   std::shared_ptr<TwiceBuyAlert> mBuyAlert;                need("BuyAlert", mBuyAlert);
  //   std::unique_ptr<PublicItemScrollViewControl> mAwards;    need("AwardView", mAwards);
  template <class T, class... A> void need(std::string_view name, std::shared_ptr<T>& cell, A&&... arguments) {
    cell = MakeCell<T>(Find<engine::Node>(name), std::forward<A>(arguments)...);
  }
  template <class T, class... A> void need(std::string_view name, std::unique_ptr<T>& control, A&&... arguments) {
    control = std::make_unique<T>(Find<engine::Node>(name), std::forward<A>(arguments)...);
  }
  // Or any type that is constructed from the object, such as a CellList.
  template <class T, class... A>
  requires requires(T& field, Ref<engine::Node> object, A... arguments) { field.Take(object, arguments...); }
  void need(std::string_view name, T& field, A... arguments) {
    field.Take(Find<engine::Node>(name), arguments...);
  }

  template <class T> Ref<T> Find(std::string_view name) {
    Ref<T> found;
    Base::need(name, found);
    return found;
  }
};

template <class Base> class ScreenOf : public Named<Base> {
public:
  using Named<Base>::Named;

  // A panel of this screen's layout with a class of its own: bound, hidden until somebody shows it, and owned.
  template <class T> Ref<T> AddSubUI(std::string_view name) {
    const Ref<T> panel = Base::AddSubUI(std::make_unique<T>());
    NamedUI::BindPanel(this, *panel, this->template Find<engine::Node>(name));
    return panel;
  }
  using Base::AddSubUI;

protected:
  // These buttons ask the screen to close, as the Back key does. A method can replace the closing.
  //
  //   ClosesWith("CloseButton", "Mask");
  //   ClosesWith("CloseButton", &ShopUILogic::Leave);
  template <std::convertible_to<std::string_view>... More> void ClosesWith(std::string_view name, More... more) {
    if (!this->OnCloseUI) this->OnCloseUI = {*this, [this](const Ref<engine::Node>&) { NamedUI::Close(this); }};
    for (const std::string_view button : {name, std::string_view(more)...})
      this->need(button).click({*this, [this](const Ref<engine::Node>& clicked) { this->OnCloseUI(clicked); }});
  }
  template <class B> void ClosesWith(std::string_view name, void (B::*close)()) {
    this->OnCloseUI = {*this, [this, close](const Ref<engine::Node>&) { (static_cast<B*>(this)->*close)(); }};
    ClosesWith(name);
  }
};

using Screen = ScreenOf<UIBase>;
template <class Data> using Dialog = ScreenOf<RecordDialog<Data>>;
template <class Data = Param> using Cell = Named<UIItemBase<Data>>;
