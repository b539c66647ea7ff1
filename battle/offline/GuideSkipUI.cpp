#include "battle/offline/GuideSkipUI.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "core/event/MsgCommand.h"
#include "core/stage/StageSubsystem.h"
#include "engine/ui/layout.h"
#include "io/input/InputSubsystem.h"

GuideSkipUI::GuideSkipUI() : mRoot(engine::Node::New("_GuideSkip_", GameArenaManager::ArenaGlobalGameObject())) {
  mRoot->Add<engine::Canvas>()->band = engine::Band::Guide;
  engine::Module<engine::Layouts>().Make("GuideSkip", mRoot);
  need("SkipButton").click([](Ref<engine::Node>) { Skip(); });
}
GuideSkipUI::~GuideSkipUI() { engine::DestroyNow(mRoot); }

void GuideSkipUI::Update() {
  UpdateActive(GetUIGameObject(mRoot, "Key"), !PlayedByFingers::Now());
  if (InputSubsystem::GetKeyDown(engine::key::Backspace)) Skip();
}

void GuideSkipUI::Skip() { StageSubsystem::ProcessGuideMessage(std::uint32_t(MsgCmd_Aeran_Guide_End), true); }
