#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "engine/ui/widget.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "ui/UIHelper.h"
#include "ui/dialogs/DialogUILogic.h"
#include "ui/loading/LoadingUILogic.h"

namespace {

// Screens that nobody else owns. What hung in the loading scene is gone with it.
struct OnLoadingCanvas : RunDatas<OnLoadingCanvas> {
  std::shared_ptr<LoadingUILogic> loading;
  std::shared_ptr<DialogUILogic> dialog;
  VoidFunctionCallback closed;

  void Forget() {
    if (loading && !loading->GetGameObject()) loading = nullptr;
    if (dialog && !dialog->GetGameObject()) dialog = nullptr;
  }
};

// Its memory goes in the next frame: one of its own steps may be what ends it.
template <class T> void End(std::shared_ptr<T>& ui) {
  const std::shared_ptr<T> gone = std::exchange(ui, nullptr);
  if (!gone) return;
  gone->Destory();
  engine::MainThread::Post([gone] {});
}

// The loading scene has a canvas for it. Before the first scene there is none, but there may be something to tell.
Ref<engine::Canvas> CanvasForDialog() {
  if (const Ref<engine::Canvas> canvas = GameActor::GetCachedLoadingUICamera()) return canvas;
  const Ref<engine::Node> node = engine::Node::New("LoadingCamera");
  node->layer = GameActor::LAYER_LOADING_CAMERA;
  return node->Add<engine::Canvas>();
}

void MakeLoadingUI() {
  auto& all = OnLoadingCanvas::Ins();
  End(all.loading);
  all.loading = std::make_shared<LoadingUILogic>();
  if (const Ref<engine::Canvas> canvas = GameActor::GetCachedLoadingUICamera())
    all.loading->Init({}, &canvas->Node(), {});
}

}  // namespace

bool UIHelper::IsLoading() {
  auto& all = OnLoadingCanvas::Ins();
  all.Forget();
  return all.loading != nullptr;
}

Ref<LoadingUILogic> UIHelper::ShowLoadingUI() {
  MakeLoadingUI();
  auto& all = OnLoadingCanvas::Ins();
  if (all.loading->GetGameObject()) all.loading->ShowUI({});
  GameSetting::EnableGlobalAudioListener(false);
  return all.loading.get();
}
void UIHelper::NewLoadingUI() { MakeLoadingUI(); }

void UIHelper::UpdateLoadingMsg() {
  if (const auto& loading = OnLoadingCanvas::Ins().loading) loading->UpdateTipMsg();
}
void UIHelper::OnLoadingClosed(VoidFunctionCallback callback) { OnLoadingCanvas::Ins().closed = std::move(callback); }
void UIHelper::UpdateUIHelper() {
  if (const auto loading = OnLoadingCanvas::Ins().loading) loading->Update(engine::Time().smoothDelta);
}

void UIHelper::CloseLoadingUI() {
  auto& all = OnLoadingCanvas::Ins();
  if (!all.loading) return;
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>())
    timers->UnregisteTime(LoadingUILogic::MAX_TIME_OUT_ID);
  GameSetting::EnableGlobalAudioListener(true);
  if (DialogUILogic::IsDialogVisible() != DialogUILogic::kHidden)
    return DialogUILogic::SetDialogVisible(DialogUILogic::kLoadingWaits);
  all.loading->HideUI();
  End(all.loading);
  std::exchange(all.closed, {})();
}

// ---- the dialog over it

void UIHelper::LoadingShowDialog(DialogData Data) {
  auto& all = OnLoadingCanvas::Ins();
  all.Forget();
  if (all.dialog) return all.dialog->ShowUI(Data);
  const bool titled = !Data.Title.empty();
  ResourceSubsystem::LoadResourceInstanceAsyn(
      0, titled ? "GUI/GuiPrefab/CDNDialogFrame" : "GUI/GuiPrefab/DialogFrame", [=](const Ref<engine::Node>& root) {
        if (!root) return;
        const Ref<engine::Canvas> canvas = CanvasForDialog();
        root->SetParent(&canvas->Node(), engine::Keep::Local);
        root->GetOrAdd<engine::Panel>()->band = engine::Band::LoadingDialog;
        auto& dialog = OnLoadingCanvas::Ins().dialog;
        if (titled)
          dialog = std::make_shared<CDNDialogUILogic>();
        else
          dialog = std::make_shared<DialogUILogic>();
        dialog->Init({}, root, {});
        dialog->ShowUI(Data);
        // Closed without an answer, it would leave the player before a game that waits for one.
        if (const Ref<engine::Node> close = engine::FindBelow(*root, "CloseButton")) close->SetActive(false);
      });
}
void UIHelper::LoadingClearDialog() { OnLoadingCanvas::Ins().dialog = nullptr; }
