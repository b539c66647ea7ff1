/*
 * Types into input fields with simulated keys and text and checks the value, the selection, the
 * clipboard and the place of the caret. Make builds a form with one field and one button, with
 * extra layout words for the field, and logs its callbacks in received. Type then feeds keys to
 * whichever field is selected, so a field has to be selected by a click, by SetSelected or by
 * autofocus first.
 */
#include "engine/ui/controls/input_field.h"

#include "engine/input.h"
#include "engine/platform.h"
#include "engine/render/build_list.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

#include <set>

using namespace engine;

namespace {

struct Clicks final : Component, TouchHandler {
  static constexpr std::string_view kName = "Clicks";
  // Points to a counter in the test, which must be set before the first click and outlive the
  // component.
  int* count = nullptr;
  void OnClick(const Pointer&) override { ++*count; }
};

struct InputFieldTest : testing::Test {
  WidgetRig rig;
  std::string received;
  Ref<InputField> Make(std::string_view words) {
    Module<Layouts>().Put("Test", "Test box fill\n  Name input 200x52 " + std::string(words) +
                                      " \"=Your name\"\n  Other button 100x50 at=0,200\n");
    rig.Make("Test");
    rig.Step();
    const Ref<InputField> field = rig.canvas->GetBelow<InputField>();
    // A change is logged as "value|" and a submit as "!value", so one string shows both the order
    // and the number of calls.
    field->onChange = [this](const std::string& value) { received += value + "|"; };
    field->onSubmit = [this](const std::string& value) { received += "!" + value; };
    return field;
  }
  // Key names such as "shift+left" are pressed; other words are typed.
  void Type(std::string_view words) {
    auto& input = Module<Input>();
    std::vector<int> held;
    // Words are split at spaces, so a space itself is never typed: "Old Fox" arrives as "OldFox".
    // Running up to and including size() ends the loop after the last word, as the end is then one
    // past it.
    for (std::size_t at = 0; at <= words.size();) {
      const std::size_t end = std::min(words.find(' ', at), words.size());
      std::string_view word = words.substr(at, end - at);
      at = end + 1;
      const std::size_t plus = word.find('+');
      if (plus != std::string_view::npos) {
        held.push_back(key::FromName(word.substr(0, plus)));
        input.FeedKey(held.back(), true);
        word = word.substr(plus + 1);
      }
      // A single character is text unless a modifier is held, so "a" is typed but "control+a" is a
      // key. A longer word that is no key name gives 0 and is typed as well.
      const int code = word.size() > 1 || !held.empty() ? key::FromName(word) : 0;
      if (code) {
        input.FeedKey(code, true);
        // The step lets the field see the key before its release, and is too short for the key to
        // repeat.
        rig.Step(0.01);
        input.FeedKey(code, false);
      } else {
        input.FeedText(word);
      }
      // Modifiers are released after the key, or the key would arrive without them.
      for (int one : held) input.FeedKey(one, false);
      held.clear();
      rig.Step(0.01);
    }
  }
};

TEST_F(InputFieldTest, TabLeadsThroughAForm) {
  Module<Layouts>().Put("Form", R"(Form box fill
  Name     input 200x52 "=Name"
  Password input 200x52 at=0,100 "=Password"
)");
  rig.Make("Form");
  rig.Step();
  const auto name = rig.Find("Name")->Get<InputField>(), password = rig.Find("Password")->Get<InputField>();
  name->SetSelected(true);
  Type("tab x");
  EXPECT_EQ(password->Value(), "x");
  rig.Step(1);  // longer than a held key takes to repeat
  // From the last field, tab goes round to the first.
  Type("tab y");
  EXPECT_EQ(name->Value(), "y");
}

TEST_F(InputFieldTest, TheSelectionEndsWithTheField) {
  const Ref<InputField> field = Make("");
  field->SetValue(std::string(100, 'w'));
  rig.Step();
  // Whatever is drawn later in a colour not seen here belongs to the selection. The text is far
  // wider than the field, so a highlight that wasn't cut off would reach well past the limit
  // below.
  std::set<std::uint32_t> known;  // colours of the field and its text
  for (const UiVertex& vertex : CurrentFrame().ui.vertices) known.insert(vertex.color);
  field->SetSelected(true);
  Type("control+a");
  float farthest = 0;
  for (const UiVertex& vertex : CurrentFrame().ui.vertices)
    if (!known.contains(vertex.color)) farthest = std::max(farthest, std::abs(vertex.position.x));
  EXPECT_GT(farthest, 50);
  EXPECT_LT(farthest, 130) << "the field ends at 100";
}

TEST_F(InputFieldTest, TextsAreTypedAndCorrected) {
  // Editing goes by whole characters, not bytes. In the third case two steps left put 重 before 坦克,
  // and home puts 大 before that. Pasted tabs vanish, a line break inside becomes a space and one
  // at the end is dropped; deleting past either end does nothing.
  const struct {
    const char *typed, *value;
  } cases[] = {
      {"坦克 世界", "坦克世界"},
      {"坦克 世界 backspace", "坦克世"},
      {"坦克 left left 重 home 大", "大重坦克"},
      {"坦克 home delete", "克"},
      {"坦克世界 shift+left shift+left 大战", "坦克大战"},
      {"坦克世界 shift+home delete", ""},
      {"abc control+a 好", "好"},
      {"a\tb\nc\n", "ab c"},
      {"坦克 home backspace end delete", "坦克"},
  };
  const Ref<InputField> field = Make("");
  for (const auto& one : cases) {
    field->SetValue("");
    rig.Click("Name");
    Type(one.typed);
    EXPECT_EQ(field->Value(), one.value) << one.typed;
    // An empty field shows its hint, but its value stays empty.
    EXPECT_EQ(rig.Text("Name"), *one.value ? one.value : "Your name");
    // A click elsewhere takes the selection away, so the x mustn't arrive.
    rig.Click("Other");
    Type("x");
    EXPECT_EQ(field->Value(), one.value);
  }
}

TEST_F(InputFieldTest, TextsAreCopiedAndCut) {
  std::string clipboard;
  Module<Desktop>().copyText = [&](const std::string& text) { clipboard = text; };
  const Ref<InputField> field = Make("");
  field->SetSelected(true);
  Type("坦克世界 shift+left control+c");
  EXPECT_EQ(clipboard, "界");
  EXPECT_EQ(field->Value(), "坦克世界");
  Type("control+a control+x");
  EXPECT_EQ(clipboard, "坦克世界");
  EXPECT_EQ(field->Value(), "");
}

TEST_F(InputFieldTest, SecretsArentCopied) {
  std::string clipboard;
  Module<Desktop>().copyText = [&](const std::string& text) { clipboard = text; };
  const Ref<InputField> field = Make("secret");
  field->SetSelected(true);
  // Cutting is refused as a whole: the text isn't removed either.
  Type("坦克 control+a control+c control+x");
  EXPECT_EQ(clipboard, "");
  EXPECT_EQ(field->Value(), "坦克");
}

TEST_F(InputFieldTest, ASecretShowsDots) {
  const auto field = Make("secret");
  field->SetSelected(true);
  // Two steps left from the end stand just behind 坦, so backspace removes that. The letters and
  // their dots differ in bytes, so the caret can't be carried over by byte position.
  Type("坦 x y left left backspace");
  EXPECT_EQ(field->Value(), "xy");
  EXPECT_EQ(field->label->Text(), "••");
}

TEST_F(InputFieldTest, ALimitCountsCharacters) {
  const Ref<InputField> field = Make("limit=4");
  rig.Type("Name", "坦克世界大战");
  EXPECT_EQ(field->Value(), "坦克世界");
  // The field is full, so x is dropped without a change being reported. Then 界 is selected and
  // replaced by the first 天, and the second no longer fits.
  Type("x shift+left 天天 return");
  EXPECT_EQ(received, "坦克世界|坦克世天|!坦克世天");
  field->SetValue("longer than that");  // set from code
  EXPECT_EQ(field->Value(), "longer than that");
}

TEST_F(InputFieldTest, ANumberIsReplacedWhole) {
  const Ref<InputField> field = Make("digits");
  // Like the quantity fields: never less than 1.
  field->onChange = [&](const std::string& value) {
    // Sets the value from within the field's own callback, which the field has to bear. "1"
    // doesn't meet the condition, so this can't go on without end.
    if (value.empty() || value == "0") field->SetValue("1");
  };
  field->SetValue("15");
  // The first digit replaces the whole 15, and the letter is dropped.
  rig.Type("Name", "2a7");
  EXPECT_EQ(field->Value(), "27");
  rig.Click("Name");  // places the caret now
  // Goes from 27 to 2 and then to empty, which the callback turns into 1.
  Type("end backspace backspace");
  EXPECT_EQ(field->Value(), "1");
}

TEST_F(InputFieldTest, TypingReplacesASuggestion) {
  const Ref<InputField> field = Make("suggestion");
  field->SetSelected(true);
  field->SetValue("MuleBirch");
  // Only the first word replaces the suggestion; the second is added to it.
  Type("Old Fox");
  EXPECT_EQ(field->Value(), "OldFox");
  field->SetValue("SteelOwl");  // another one
  // The field is still selected, yet this click mustn't place a caret inside the new suggestion.
  rig.Click("Name");
  Type("Ann");
  EXPECT_EQ(field->Value(), "Ann");
}

TEST_F(InputFieldTest, EnterPressesTheWindowsButton) {
  const Ref<InputField> field = Make("autofocus enter=Other");
  EXPECT_TRUE(field->IsSelected()) << "without a touch";
  int clicks = 0;
  FindBelow(*rig.canvas, "Other")->Add<Clicks>()->count = &clicks;
  // Return presses the button named by enter= and leaves the field selected, so the b below
  // follows the a.
  Type("a return");
  EXPECT_EQ(clicks, 1);
  Type("b");  // a refused text can be corrected at once
  EXPECT_EQ(field->Value(), "ab");
}

TEST_F(InputFieldTest, TheCaretStaysInSight) {
  const Ref<InputField> field = Make("");
  rig.Type("Name", "A long name that never fits into so small a field");
  // Distance of the caret from the middle of the field, whose edges lie at -100 and 100. With the
  // caret at the end, the start of the text is pushed out on the left; after home it stands 14
  // inside the edge.
  const auto caretX = [&](std::size_t place) {
    return (ToScreen(field->label->Node(), {field->label->CaretAt(place).x, 0}) - ToScreen(field->Node())).x;
  };
  EXPECT_LT(caretX(field->Value().size()), 90);
  EXPECT_LT(caretX(0), -100);
  Type("home");
  EXPECT_NEAR(caretX(0), -86, 1);
  EXPECT_TRUE(Module<Input>().typing);
  rig.Drag("Name", {60, 0});  // selects text
  Type("x");
  // The text has 49 characters and x replaces the selection, so fewer than 48 means that at least
  // three were selected.
  EXPECT_LT(field->Value().size(), 48u);
  // A hidden field must give up the keyboard, or the game would go on believing that someone is
  // typing.
  rig.Find("Name")->SetActive(false);
  rig.Step();
  EXPECT_FALSE(field->IsSelected());
  EXPECT_FALSE(Module<Input>().typing);
}

TEST_F(InputFieldTest, AShortTextMayStandInTheMiddle) {
  const Ref<InputField> field = Make("center");
  rig.Type("Name", "12");
  const auto caretX = [&](std::size_t place) {
    return ToScreen(field->label->Node(), {field->label->CaretAt(place).x, 0}).x;
  };
  // The places before and after the two digits lie equally far from the middle.
  EXPECT_NEAR((caretX(0) + caretX(2)) / 2, ToScreen(field->Node()).x, 1);
}

TEST_F(InputFieldTest, LinesBreakWhereSeveralFit) {
  const Ref<InputField> field = Make("multiline x120");
  rig.Type("Name", "one");
  Type("return two");
  EXPECT_EQ(field->Value(), "one\ntwo");
  // Place 7 is the end of the second line and 3 the end of the first; y grows upwards.
  EXPECT_LT(field->label->CaretAt(7).y, field->label->CaretAt(3).y);
  rig.Step(0.01);
  // Seven characters, the line break included, have to go within the second, so the held key must
  // repeat.
  Module<Input>().FeedKey(key::Backspace, true);  // key held down
  rig.Step(1);
  EXPECT_EQ(field->Value(), "");
}

}  // namespace
