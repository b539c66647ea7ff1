#include "social/share/ShareScreen.h"

#include "base/Format.h"
#include "lobby/helper/HelperSDKManager.h"
#include "social/share/ShareManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/share/ShareRequests.h"
#include "ui/ScreenShot.h"
#include "ui/ScreenType.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TouchParticle.h"
#include "widgets/UIHelper.h"

#include <utility>

class RollingNotice;
class RollingSystemNotice;
class ToastUILogic;

namespace {

void Toast(std::string text) { UIHelper::ShowToast({.mDesc = std::move(text), .mTime = 2.5f}); }

// Messages over all screens don't belong in a picture. One of them tells where the last picture was saved.
void ShowMessages(bool shown) {
  for (const ScreenType* type :
       {&kScreenType<ToastUILogic>, &kScreenType<RollingNotice>, &kScreenType<RollingSystemNotice>})
    if (const Ref<UIBase> messages = UISubsystem::GetUI(*type))
      UISetters::UpdateActive(messages->GetGameObject(), shown);
}

}  // namespace

void ShareScreen::LoadResource() {
  ClosesWith("CloseButton");
  need("SavePhoneButton").click(this, &ShareScreen::OnClickSavePhoneButton);
  need("MomentsButton").click(this, &ShareScreen::OnClickMomentsButton);
}

void ShareScreen::ShowUI(const Param& param) {
  if (auto data = param.As<PROTO_SHARE::TSM_VEHICLE_MOMENT>()) mData = std::move(data);  // none on the way back
  Screen::ShowUI(param);
  UpdateActive("MomentsButton", ShareManager::GetMomentOnOff());
  const auto code = ShareManager::GetQRCode();
  UpdateActive("Download", code != nullptr);
  if (code) Screen::UpdateTexture(Find<engine::Picture>("QrCode"), code);
  const SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  // The server accepts the code only once the player's rank is high enough.
  const std::string invites = comrades.CanInviteNewPlayer() ? comrades.GetSolderCode() : "";
  UpdateActive("InviteCode", !invites.empty());
  UpdateLabel("InviteCodeNum", invites);
}

void ShareScreen::HideUI() {
  mPreview.ClearPreview();
  Screen::HideUI();
}

void ShareScreen::ShowVehicle(std::uint32_t id) {
  constexpr PreviewController::Size kView{1200, 800};
  mPreview.CreateVehiclePreview(VehicleDatas::Ins().Of(id), kView);
  if (const auto picture = Find<engine::Picture>("VehicleTexture")) picture->SetTexture(mPreview.GetTexture());
}

// Takes a screenshot without the buttons, the ripple of the tap on one of them, and messages.
void ShareScreen::Capture(std::function<void(const Picture&)> done) {
  constexpr double kDrawn = 0.1;  // s until frames without them have been drawn
  UpdateActive("Buttons", false);
  TouchParticle::Clear();
  ShowMessages(false);
  After(kDrawn, [this, done = std::move(done)] {
    const bool shown = IsVisible();  // else the player has gone back meanwhile
    const Picture picture = shown ? ScreenShot::Take() : Picture();
    UpdateActive("Buttons", true);
    ShowMessages(true);
    if (shown) done(picture);
  });
}

void ShareScreen::OnClickSavePhoneButton() {
  Capture([](const Picture& picture) {
    const std::string file = picture ? ScreenShot::SaveImageToPhoto(*picture) : "";
    Toast(file.empty() ? L("ID_Share_SaveFailed") : Format(L("ID_Share_SaveFinished"), file));
  });
}

void ShareScreen::OnClickMomentsButton() {
  Capture([this](const Picture& picture) {
    if (!picture) return Toast(L("ID_Share_SaveFailed"));
    const auto allow = [screen = Ref<ShareScreen>(this)](bool again) {
      if (screen) screen->UpdateEnabled(screen->Find<engine::Button>("MomentsButton"), again);
    };
    allow(false);  // a second tap would publish it twice
    HelperSDKManager::HelperShare(ScreenShot::ForClub(*picture), [allow](const std::string& refused) {
      allow(true);
      Toast(refused.empty() ? L("ID_Share_HangsInClub") : L(refused));
      if (refused.empty()) DepotStageEvent::SendToServerVehicleMomentReward();
    });
  });
}
