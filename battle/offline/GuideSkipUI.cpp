/*
 * Shows the skip button and ends the tutorial when it, or the Backspace key, is pressed twice in
 * time. Click and key both go to Ask, which keeps the deadline in mAskedUntil; Update picks the
 * label by that same deadline.
 */
#include "battle/offline/GuideSkipUI.h"

#include "base/Clock.h"
#include "battle/hud/PlayedByFingers.h"
#include "core/Services.h"
#include "core/event/MsgCommand.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/layout.h"
#include "io/input/InputSubsystem.h"
#include "scene/BattleRoot.h"
#include "ui/language/StringMessageLoc.h"

GuideSkipUI::GuideSkipUI() : mRoot(engine::Node::New("_GuideSkip_", BattleRoot())) {
  mRoot->Add<engine::Canvas>()->band = engine::Band::Guide;
  engine::Module<engine::Layouts>().Make("GuideSkip", mRoot);
  need("SkipButton").click({*this, [this](const Ref<engine::Node>&) { Ask(); }});
}
GuideSkipUI::~GuideSkipUI() { engine::DestroyNow(mRoot); }

void GuideSkipUI::Update() {
  UpdateActive(GetUIGameObject(mRoot, "Key"), !PlayedByFingers::Now());
  if (InputSubsystem::GetKeyDown(engine::key::Backspace)) Ask();
  const bool asks = Clock::Now() < mAskedUntil;
  UpdateLabel(GetUIComponet<engine::Label>(mRoot, "SkipLabel"),
              L(asks ? "ID_ArenaGuide_SkipAgain" : "ID_ArenaGuide_Skip"));
}

// Button and key must be pressed twice, so that players don't skip the tutorial by accident: a thumb that aims may end
// on the button.
void GuideSkipUI::Ask() {
  constexpr double kAsks = 3;  // s
  if (Clock::Now() < mAskedUntil) return Skip();
  // With a first press at 10 s, one at 12.9 s skips, while one at 13 s only asks again, until 16
  // s.
  mAskedUntil = Clock::Now() + kAsks;
}

void GuideSkipUI::Skip() {
  Services::Ins().MarketEvent("跳过开场教学");
  // true makes OnAeranGuideEnd leave out the closing video.
  StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End), true);
}
