/*
 * Plays the events of a download by hand and compares the title label after a frame. The screen
 * must be shown before the events are fired. While no total size is known, progress leaves a title
 * set by text alone.
 */
#include "platform/updates/HotUpdateUILogic.h"

#include "resources/cdn/CDNHelper.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

TEST(HotUpdateScreen, TellsHowMuchHasArrived) {
  UiRig ui;
  HotUpdateUILogic screen;
  screen.Init({}, ui.canvas, {});
  screen.ShowUI({});
  const auto& events = CDNHelper::UpdateEvents::Ins();
  events.OnUpdateTitleLabel("Looking…");
  events.OnUpdateProgress(0.5f);
  ui.Step();
  EXPECT_EQ(ui.Text("TitleLabel"), "Looking…") << "nothing is downloaded yet";
  events.OnUpdateDownTotalSize(10 << 20);
  events.OnStartNewDown(4 << 20);
  events.OnUpdateProgress(0.5f);
  ui.Step();
  EXPECT_EQ(ui.Text("TitleLabel"), "Downloading  2MB/10MB");
  events.OnEndDownload();
  events.OnStartNewDown(6 << 20);
  // The finished 4 MB plus half of 6 MB make 7 MB.
  events.OnUpdateProgress(0.5f);
  ui.Step();
  EXPECT_EQ(ui.Text("TitleLabel"), "Downloading  7MB/10MB");
  events.OnEndDownload();
  events.OnUpdateProgress(1);  // the whole update ends
  ui.Step();
  EXPECT_EQ(ui.Text("TitleLabel"), "Downloading  10MB/10MB");
  EXPECT_FALSE(ui.Text("TipMsg").starts_with("ID_"));
  screen.Destory();
}

}  // namespace
