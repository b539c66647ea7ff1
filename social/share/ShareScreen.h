#pragma once

#include "lobby/showroom/PreviewController.h"
#include "protocol/PROTO_SHARE.h"
#include "ui/Screen.h"

#include <functional>

// A picture for the player's friends: a card with a link to the game, and buttons (data/ui/social/ShareButtons.ui) that
// save it to a file or publish it on the club's page. Derived classes fill the card in ReloadDatas, with the server's
// data about a vehicle.
class ShareScreen : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  std::shared_ptr<const PROTO_SHARE::TSM_VEHICLE_MOMENT> mData;  // none for a battle
  void ShowVehicle(std::uint32_t id);                            // with the paints that the player has given it

private:
  using Picture = std::shared_ptr<engine::Texture>;
  void Capture(std::function<void(const Picture& picture)> done);
  void OnClickSavePhoneButton();
  void OnClickMomentsButton();

  PreviewController mPreview;
};
