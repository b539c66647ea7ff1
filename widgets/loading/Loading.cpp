#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "engine/ui/widget.h"
#include "io/input/JoystickSubsystem.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "state/lobby/LobbyNews.h"
#include "widgets/UIHelper.h"
#include "widgets/dialogs/DialogUILogic.h"
#include "widgets/loading/LoadingUILogic.h"
#include "widgets/toast/AfterLoading.h"

#include <optional>

namespace {

// Screens on the loading scene's canvas, which UISubsystem doesn't own. Their objects are destroyed with that scene.
struct OnLoadingCanvas : RunDatas<OnLoadingCanvas> {
  std::shared_ptr<LoadingUILogic> loading;
  std::shared_ptr<DialogUILogic> dialog;
  std::optional<DialogData> asked;  // data for the dialog that is being created
  VoidFunctionCallback closed;

  void Forget() {
    if (loading && !loading->GetGameObject()) loading = nullptr;
    if (dialog && !dialog->GetGameObject()) dialog = nullptr;
  }
};

// Frees the memory in the next frame, since the screen's own code may have called this.
template <class T> void End(std::shared_ptr<T>& ui) {
  const std::shared_ptr<T> gone = std::exchange(ui, nullptr);
  if (!gone) return;
  gone->Destory();
  engine::MainThread::Post([gone] {});
}

// The canvas of the loading scene. Before the first scene there is none, but there may already be a message to show.
Ref<engine::Canvas> CanvasForDialog() {
  if (const Ref<engine::Canvas> canvas = GameActor::GetCachedLoadingUICamera()) return canvas;
  const Ref<engine::Node> node = engine::Node::New("LoadingCamera");
  node->SetLayer(GameActor::LAYER_LOADING_CAMERA);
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
  // Also without a loading screen: the login waits for a slow server below the update screen.
  if (auto* timers = GameManager::GetSubsystem<TimerSubsystem>())
    timers->UnregisteTime(LoadingUILogic::MAX_TIME_OUT_ID);
  if (all.loading) {
    GameSetting::EnableGlobalAudioListener(true);
    if (DialogUILogic::IsDialogVisible() != DialogUILogic::kHidden)
      return DialogUILogic::SetDialogVisible(DialogUILogic::kLoadingWaits);
    all.loading->HideUI();
    End(all.loading);
    std::exchange(all.closed, {})();
    ShowToastsAfterLoading();
    LobbyNews::Ins().ShowWaiting();
  }
  if (auto* pad = GameManager::GetSubsystem<JoystickSubsystem>()) pad->SwitchStage(StageSubsystem::CurStateType());
}

// ---- the dialog above the loading screen

namespace {

bool IsTitled(const DialogData& data) { return !data.Title.empty(); }
bool IsTitled(const DialogUILogic& dialog) { return dynamic_cast<const CDNDialogUILogic*>(&dialog); }

void MakeDialog();

// Shows the latest question in the dialog's new object, or begins again if it needs the other kind of dialog.
void OpenDialog(const Ref<engine::Node>& root, bool titled) {
  auto& all = OnLoadingCanvas::Ins();
  if (all.asked && titled != IsTitled(*all.asked)) {
    engine::DestroyNow(root);
    return MakeDialog();
  }
  const auto asked = std::exchange(all.asked, {});
  if (!root || !asked) return engine::DestroyNow(root);
  root->SetParent(&CanvasForDialog()->Node(), engine::Keep::Local);
  root->GetOrAdd<engine::Panel>()->band = engine::Band::LoadingDialog;
  all.dialog = titled ? std::make_shared<CDNDialogUILogic>() : std::make_shared<DialogUILogic>();
  all.dialog->Init({}, root, {});
  all.dialog->ShowUI(*asked);
}

// While the dialog is being created, a later request replaces its question.
void MakeDialog() {
  const bool titled = IsTitled(*OnLoadingCanvas::Ins().asked);
  const char* const prefab = titled ? "GUI/GuiPrefab/CDNDialogFrame" : "GUI/GuiPrefab/DialogFrame";
  ResourceSubsystem::LoadResourceInstanceAsyn(0, prefab,
                                              [titled](const Ref<engine::Node>& root) { OpenDialog(root, titled); });
}

}  // namespace

void UIHelper::LoadingShowDialog(DialogData Data) {
  auto& all = OnLoadingCanvas::Ins();
  all.Forget();
  if (all.dialog && IsTitled(*all.dialog) != IsTitled(Data)) End(all.dialog);
  if (all.dialog) return all.dialog->ShowUI(Data);
  const bool making = all.asked.has_value();
  all.asked = std::move(Data);
  if (!making) MakeDialog();
}

void UIHelper::LoadingClearDialog() {
  auto& all = OnLoadingCanvas::Ins();
  all.asked.reset();
  const bool loadingWaits = all.dialog && DialogUILogic::IsDialogVisible() == DialogUILogic::kLoadingWaits;
  End(all.dialog);
  if (loadingWaits) CloseLoadingUI();
}
