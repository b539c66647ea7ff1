#pragma once

#include "base/Files.h"
#include "base/Format.h"
#include "core/app/GameManager.h"
#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "economy/Register.h"
#include "engine/render/screen.h"
#include "engine/workers.h"
#include "lobby/Register.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "social/Register.h"
#include "tests/rig/IgnoreUnknownComponents.h"
#include "tests/rig/ScreenChecks.h"
#include "tests/rig/Tables.h"
#include "tests/rig/WidgetRig.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/Register.h"
#include "widgets/Widgets.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

// A WidgetRig inside the running game: with its screens, tables, events, timers and stages, and what a test adds.
//
//   UiRig ui;
//   UISubsystem::PushUIPlugin<EmailUILogic>();
//   ui.Click("CloseButton");
//
//   UiRig ui(StageType_Arena, {Subsystem<NetSubsystem>("NetSubsystem")});
class UiRig : public WidgetRig {
public:
  explicit UiRig(std::vector<SubsystemRow> more) : UiRig(StageType_Depot, std::move(more)) {}
  explicit UiRig(StageType stage = StageType_Depot, std::vector<SubsystemRow> more = {})
      : subsystems_(std::move(more)) {
    engine::Module<engine::Workers>().waits = true;  // loads finish in the next frame, however short frames are
    const SubsystemRow own[] = {Subsystem<EventSubsystem>("EventSubsystem"),
                                Subsystem<ResourceSubsystem>("ResourceSubsystem"),
                                Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<UISubsystem>("UISubsystem"),
                                Subsystem<StageSubsystem>("StageSubsystem")};
    subsystems_.insert(subsystems_.begin(), std::begin(own), std::end(own));
    UseTables();
    canvas->SetLayer(GameActor::LAYER_UI);
    static constexpr AppStep kBefore[] = {{"RegisterLobby", RegisterLobby},
                                          {"RegisterEconomy", RegisterEconomy},
                                          {"RegisterSocial", RegisterSocial},
                                          {"RegisterUI", RegisterUI},
                                          {"RegisterUILogic", RegisterUILogic}};
    game_ = std::make_unique<GameManager>(
        AppTable{.before = kBefore, .subsystems = subsystems_, .managers = {}, .after = {}});
    RegisterWidgets();
    Speak(SystemLanguage::English);
    if (stage == StageType_Login) StageSubsystem::EnterLoginStage(false);
    if (stage == StageType_Depot) StageSubsystem::EnterDepotStage();
    if (stage == StageType_Arena) StageSubsystem::EnterArenaStage();
    if (stage == StageType_Guide) StageSubsystem::EnterGuideStage();
  }

  // Sets the language of all texts that are shown from now on.
  void Speak(SystemLanguage language) {
    StringMessageLoc::Ins() = {};
    const auto file = GameUtil::GetByteFromFile("build/assets/Datas/Languages/Language_" +
                                                StringMessageLoc::LanguageName(language) + ".bytes");
    if (file) StringMessageLoc::ReadLanguageDatas(*file);
  }

  // Takes screenshots: calls `show` for two languages (or those that the environment's LANGUAGES names, such as
  // "Russian Thai") and three aspect ratios, and saves the results in the folder that PICTURES names. In the end, or
  // without that folder, it calls `show` once more, and the test can go on. Fails if the screens miss objects, or if
  // something doesn't fit.
  void Pictures(const std::string& name, const std::function<void()>& show) {
    if (std::getenv("PICTURES")) {
      const engine::Screen before = engine::Module<engine::Screen>();
      const char* chosen = std::getenv("LANGUAGES");
      const std::string languages = chosen ? chosen : "English ChineseSimplified";
      using enum SystemLanguage;
      for (const auto language :
           {English, ChineseSimplified, ChineseTraditional, Russian, Spanish, Vietnamese, Indonesian, Thai}) {
        if (languages.find(StringMessageLoc::LanguageName(language)) == std::string::npos) continue;
        for (const int width : {1000, 1334, 1750}) {
          Clear();
          engine::Module<engine::Screen>() = {width, 750};
          Speak(language);
          show();
          Step(0.6);
          Check();
          Picture(Format("{0}-{1}-{2}", name, StringMessageLoc::LanguageName(language), width));
        }
      }
      Clear();
      engine::Module<engine::Screen>() = before;
      Speak(English);
    }
    show();
    EXPECT_EQ(Problems(), "") << name;
    SCOPED_TRACE(name);
    Step(0.3);  // until it has slid in
    Check();
  }

private:
  void Check() {
    ScreenChecks::Sizes(*canvas, ScreenChecks::Letters::MayShrink);
    ScreenChecks::Controls();
  }
  void Clear() {  // also screens that are still loading
    Step(0.1);
    UISubsystem::ClearAllUI();
    Step();
  }

  const IgnoreUnknownComponents quiet_;
  std::vector<SubsystemRow> subsystems_;
  std::unique_ptr<GameManager> game_;
};
