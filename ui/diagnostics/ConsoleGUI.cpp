#include "ui/diagnostics/ConsoleGUI.h"

#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/log/LogSubsystem.h"
#include "core/stage/StageSubsystem.h"
#include "engine/input.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "scene/GameActor.h"

#include <algorithm>

namespace {

void SetActiveUI(bool active) {
  if (StageSubsystem::CurStateType() != StageType_Depot) return Services::Ins().ShowBattleControls(active);
  if (const auto screens = GameActor::GetCachedUICamera()) screens->Node().SetActive(active);
}

}  // namespace

void ConsoleGUI::Register() {
  auto& console = *GameManager::GetSubsystem<ConsoleSubSystem>();
  console.RegisterCommand("ShowUI", "显示UI", [](const std::string&) { SetActiveUI(true); });
  console.RegisterCommand("HideUI", "关闭UI", [](const std::string&) { SetActiveUI(false); });
  const Ref<engine::Node> root = engine::Node::New("_ConsoleObj_");
  root->Add<engine::Canvas>()->band = engine::Band::LoadingDialog;
  engine::KeepForever(*root);
  Services::Ins().ShowException = {&*root->Add<ConsoleGUI>(), &ConsoleGUI::ShowException};
}

void ConsoleGUI::OnUpdate() {
  if (!LogSubsystem::Debug()) return;
  const auto& input = engine::Module<engine::Input>();
  mTouchTime = input.Touches().size() == 3 ? mTouchTime + engine::Time().delta : 0;
  if (mTouchTime > 2 || input.Pressed(engine::key::F12)) {
    mTouchTime = 0;
    Toggle();
  }
}

void ConsoleGUI::Toggle() {
  if (mWindow) return engine::Destroy(std::exchange(mWindow, {}));
  mWindow = engine::Module<engine::Layouts>().Make("ConsoleGUI", Ref<engine::Node>(&Node()));
  const auto command = GetUIComponet<engine::InputField>(mWindow, "Command");
  command->onSubmit = [this](const std::string&) { ConsoleOKCallback(); };
  command->SetSelected(true);
  need("OKButton").click([this](const Ref<engine::Node>&) { ConsoleOKCallback(); });
  need("CancelButton").click([this](const Ref<engine::Node>&) { Toggle(); });
  need("CmdsButton").click([this](const Ref<engine::Node>&) {
    const auto all = GetUIComponet<engine::Label>(mWindow, "Commands");
    all->SetText(GameManager::GetSubsystem<ConsoleSubSystem>()->Help());
    all->Node().SetActive(!all->Node().Active());
  });
}

void ConsoleGUI::ConsoleOKCallback() {
  const std::string command = GetUIComponet<engine::InputField>(mWindow, "Command")->Value();
  Toggle();
  GameManager::GetSubsystem<ConsoleSubSystem>()->Run(command);
}

void ConsoleGUI::ShowException(const std::string& text) {
  if (!mExceptionText) {
    mExceptionText =
        engine::Module<engine::Layouts>().Make("ErrorMessage", Ref<engine::Node>(&Node()))->Get<engine::Label>();
  }
  mExceptionText->SetText(text);
}
