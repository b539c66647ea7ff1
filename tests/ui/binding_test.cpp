#include "ui/binding.h"

#include "core/Services.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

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
  EXPECT_EQ(reports, "30040:DialogFrame->Window->Body->OKButton ");
  UIBinding::AddWidgetClickCallback(
      button, [&](const Ref<engine::Node>&) { clicks = 100; }, true);
  ui.Click("OKButton");
  EXPECT_EQ(clicks, 100);
}

}  // namespace
