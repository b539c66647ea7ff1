#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/widget.h"

#include <string>
#include <string_view>

namespace engine {

class Label;

// A text field. Its label is in a child that clips it, and scrolls with the caret.
class InputField : public Sprite, public TouchHandler {
public:
  static constexpr std::string_view kName = "InputField";
  int characterLimit = 0;   // 0: none
  bool numbers = false;     // takes digits only, as a suggestion does
  bool suggestion = false;  // its text is selected at first, so that typing replaces it
  bool multiLine = false;   // Return inserts a line break
  bool secret = false;      // shows dots
  bool autofocus = false;   // selected whenever it appears
  std::string enter;        // name of the button that Return presses; it is in the same window
  Ref<Label> label;
  static void Describe(auto& v) {
    Sprite::Describe(v);
    v("characterLimit", &InputField::characterLimit);
    v("numbers", &InputField::numbers);
    v("suggestion", &InputField::suggestion);
    v("multiLine", &InputField::multiLine);
    v("secret", &InputField::secret);
    v("autofocus", &InputField::autofocus);
    v("enter", &InputField::enter);
    v("label", &InputField::label);
    v("value", &InputField::value_);
    v("defaultText", &InputField::defaultText_);
  }
  Callback<void(const std::string& value)> onChange, onSubmit;

  const std::string& Value() const { return value_; }
  void SetValue(std::string value);
  void SetDefaultText(std::string text);  // dim, while there is no value

  bool IsSelected() const { return selected_; }  // it receives the key input
  void SetSelected(bool selected);

  void OnLateUpdate() override;
  void OnEnable() override;
  void OnDisable() override;
  void Fill(Painter& painter) const override;

private:
  std::size_t First() const { return std::min(caret_, anchor_); }
  std::size_t Last() const { return std::max(caret_, anchor_); }
  bool SelectsAll() const { return numbers || suggestion; }
  void Replace(std::string_view text);  // what is selected
  void Move(std::size_t place);
  void Show();
  Rect CaretAt(std::size_t place) const;
  void SlideLabel();
  Vec2 LabelPlace() const;
  std::size_t PlaceAt(const Pointer& pointer) const;
  void RepeatKey();
  void Submit();

  void OnSelect(bool selected) override;
  void OnKey(int code) override;
  void OnText(const std::string& text) override;
  void OnPress(const Pointer& pointer, bool down) override;
  void OnDoubleClick(const Pointer&) override;
  bool TakesDrag(Vec2 way) const override;
  void OnDrag(const Pointer& pointer) override;

  std::string value_, defaultText_;
  std::size_t caret_ = 0, anchor_ = 0;  // bytes; the text between them is selected
  Vec2 slid_;                           // offset of the label from its start
  bool selected_ = false, keepsAll_ = false;
  int heldKey_ = 0;
  double repeatAt_ = 0, typedAt_ = 0;
};

}  // namespace engine
