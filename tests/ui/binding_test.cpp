/*
 * Checks two side effects of the binding helpers: a click on a bound button gives one event report
 * however many callbacks it has, and a widget lookup leaves a note of its source file, widget name
 * and outcome. Both tests compare whole strings, so a surplus report or note fails them.
 */
#include "ui/binding.h"

#include "core/Services.h"
#include "tests/rig/TempFolder.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

TEST(Clicks, AreReportedOnce) {
  UiRig ui;
  std::string reports;
  Services::Ins().PointEvent = [&](std::string_view point, const std::string& text) {
    reports.append(point).append(":").append(text).append(" ");
  };
  int clicks = 0;
  const auto button = UIBinding::GetUIGameObject(ui.Make("DialogFrame"), "OKButton");
  for (int i = 0; i < 2; ++i) UIBinding::AddWidgetClickCallback(button, [&](const Ref<engine::Node>&) { ++clicks; });
  ui.Click("OKButton");
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(std::exchange(reports, ""), "30040:DialogFrame->Window->Body->OKButton ");
  UIBinding::AddWidgetClickCallback(
      button,
      [&](const Ref<engine::Node>&) {
        clicks = 100;
        UIEventListener::SetCanTriggerEvent(false);  // as when it opens a screen
      },
      true);
  ui.Click("OKButton");
  // The value would be 102 if the two earlier callbacks ran after this one.
  EXPECT_EQ(clicks, 100);
  EXPECT_EQ(reports, "30040:DialogFrame->Window->Body->OKButton ");
}

// tools/widget_names.py reads these notes.
TEST(WidgetNames, AreNotedWithWhetherTheyWereFound) {
  const TempFolder folder("widget_names");
  const char* const before = std::getenv("WIDGET_NAMES");
  ::setenv("WIDGET_NAMES", (folder / "notes").c_str(), 1);
  WidgetRig ui;
  const auto root = ui.Make("DialogFrame");
  // The second round must add nothing, since a name and its outcome are noted once. The optional
  // Tip9 is not noted at all.
  for (int i = 0; i < 2; ++i) {
    EXPECT_TRUE(UIBinding::GetUIGameObject(root, "OKButton"));
    EXPECT_FALSE(UIBinding::GetUIComponet<engine::Slider>(root, "OKButton"));
    EXPECT_FALSE(UIBinding::GetUIGameObject(root, WidgetName::Optional("Tip9")));
  }
  before ? ::setenv("WIDGET_NAMES", before, 1) : ::unsetenv("WIDGET_NAMES");
  std::string notes = GameUtil::GetStringFromFile(folder / "notes");
  // The path of this source file depends on the build, so a fixed word takes its place.
  for (std::size_t at; (at = notes.find(__FILE__)) != std::string::npos;)
    notes.replace(at, std::strlen(__FILE__), "here");
  EXPECT_EQ(notes, "here\tOKButton\tfound\nhere\tOKButton\tmissing\n");
}

}  // namespace
