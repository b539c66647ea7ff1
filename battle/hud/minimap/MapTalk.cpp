/*
 * Shows short-lived signs on the map, both for places that players mark and for vehicles that
 * speak a phrase, and builds the buttons for those phrases. Both kinds of sign go through
 * ShowSign, which keeps one node per sender and sets when it ends; Update hides it after that.
 * SendBroadcast sends a marked place to the server, and OnReceiveBroadcastSign shows the signs
 * that arrive. Sign ends and the pause between phrases are all measured on the same real-time
 * clock.
 */
#include "battle/hud/minimap/MapTalk.h"

#include "base/Number.h"
#include "base/Split.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/minimap/MipMapItem.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/SideColors.h"
#include "core/app/GameManager.h"
#include "net/session/NetSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "tables/constants.h"
#include "tables/rows_battle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

// The one command that is sent and accepted here; broadcasts with another are ignored.
constexpr std::uint32_t kMapSign = 1;

// In seconds. The same value sets the pause after a phrase and scales the covers that show it.
float Cooldown() { return float(Constant(OtherRow::PhrasePause, 5)); }

// Parses a colour such as "255,210,74", optionally with alpha.
engine::Color PhraseColor(std::string_view text) {
  // Alpha stays at 255 if the text leaves it out: "255,210,74" gives about 1, 0.82, 0.29 and 1.
  float values[] = {255, 255, 255, 255};
  std::size_t count = 0;
  ForEachPart(text, ",", [&](std::string_view part) {
    // A part that isn't a number is skipped without leaving a gap, so "255,x,74" yields two values
    // and ends up white. Values after the fourth are dropped.
    if (const auto value = ReadNumber<float>(Trimmed(part)); value && count < std::size(values))
      values[count++] = *value;
  });
  if (count < 3) return {1, 1, 1, 1};
  return {values[0] / 255, values[1] / 255, values[2] / 255, values[3] / 255};
}

// Teammates also call for help in missions, whose map doesn't show them otherwise.
bool IsPlaceKnown(const VehicleBase& speaker) { return speaker.IsTeam() || MipMapItem::IsShown(speaker); }

}  // namespace

void ShowPhraseIcon(const Ref<engine::Sprite>& sprite, const StdQuickTalk& phrase) {
  UISetters::UpdateSprite(sprite, phrase.icon);
  if (sprite) sprite->color = PhraseColor(phrase.icon_color);
}

MapTalk::MapTalk(const Ref<engine::Node>& root)
    : mSignTemplate(UIBinding::GetUIGameObject(root, "Sign")),
      mSpeakerTemplate(UIBinding::GetUIGameObject(root, "Speaker")),
      mVoice(UIBinding::GetUIGameObject(root, "Voice")) {
  CreateVoiceUI();
  BattleEvents::Ins().sign += {this, &MapTalk::OnReceiveBroadcastSign};
}

// Also behind a screen that covers the battle, signs get old, and the pause between two phrases ends.
void MapTalk::Update() {
  const double now = GameManager::RealtimeSinceStartup();
  for (const Signs* signs : {&mMapSigns, &mSpeakers})
    for (const auto& [sender, sign] : *signs)
      if (sign.ends <= now) UISetters::UpdateActive(sign.object, false);
  // Repeated on each update, so that signs already on the map change size when it is enlarged or
  // reduced.
  FitSigns();
  UpdateSpeakers();
  // With 2 s left of a pause of 5, the covers are filled to 0.4. The lower bound of 0.1 keeps a
  // pause of zero from dividing by zero.
  const float pause = float(std::max(0.0, mNextPhrase - now));
  for (const auto& cover : mCovers)
    if (cover) cover->fillAmount = pause / std::max(Cooldown(), 0.1f);
}

// ---- signs

void MapTalk::SendBroadcast(engine::Vec2 place) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  // Both coordinates must lie between -0.5 and 0.5; a place such as (0.6, 0) is ignored.
  if (!own || std::max(std::abs(place.x), std::abs(place.y)) > 0.5f) return;
  const PROTO_ARENA_LOGIC::TCampBoardcast data{.cmd = kMapSign, .data = {place.x, place.y}};
  if (GameArenaManager::IsRunMapMode()) {  // no other players
    // Builds the message that would otherwise arrive from the server, under the player's own
    // vehicle id, so that the same handler shows it.
    PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST sign{.remoteID = std::uint32_t(own->GetVehicleID())};
    sign.data.Make() = data;
    return OnReceiveBroadcastSign(sign);
  }
  PROTO_ARENA_LOGIC::TCM_CAMP_BOARDCAST sign;
  sign.data.Make() = data;
  NetSubsystem::Send(std::move(sign));
}

void MapTalk::OnReceiveBroadcastSign(const PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST& sign) {
  constexpr float kShown = 2;  // s
  // The size is checked before the two coordinates are read.
  if (sign.data->cmd != kMapSign || sign.data->data.size() < 2) return;
  ShowSign(mMapSigns, mSignTemplate, int(sign.remoteID),
           EnvorimentSetter::GetNormlizedWorldPos({sign.data->data[0], sign.data->data[1], 0}), kShown);
}

// They are larger on the large map. Their lower end stays at the marked place.
void MapTalk::FitSigns() {
  constexpr float kLarger = 1.6f, kMiddle = 12;  // units above the place
  const float size = MapView::Ins().Enlarged() ? kLarger : 1;
  for (const auto& [sender, sign] : mMapSigns)
    if (const Ref<engine::Node> mark = UIBinding::GetUIGameObject(sign.object, "Mark")) {
      mark->SetLocalScale(engine::kOne * size);
      // The middle rises with the scale, from 12 to 19.2 units at 1.6, which keeps the lower end
      // in place.
      mark->SetLocalPosition({0, kMiddle * size, 0});
    }
}

void MapTalk::ShowSpeaker(const Ref<VehicleBase>& vehicle, const StdQuickTalk& phrase) {
  constexpr float kShown = 3;  // s
  if (!vehicle || !IsPlaceKnown(*vehicle)) return;
  Sign& sign = ShowSign(mSpeakers, mSpeakerTemplate, vehicle->GetVehicleID(), vehicle->GetPosition(), kShown);
  // Kept so that UpdateSpeakers can move the sign along with the vehicle.
  sign.speaker = vehicle;
  ShowPhraseIcon(UIBinding::GetUIComponet<engine::Sprite>(sign.object, "Says"), phrase);
  if (const auto rim = UIBinding::GetUIComponet<engine::Sprite>(sign.object, "Ground"))
    rim->color = SideColorOf(*vehicle);
}

void MapTalk::UpdateSpeakers() {
  for (auto& [id, sign] : mSpeakers) {
    // Without this, a sign that Update has just hidden would be switched on again below.
    if (sign.ends <= GameManager::RealtimeSinceStartup()) continue;
    // Checked anew each time: a sign disappears while its speaker's place is unknown, and returns
    // if the place becomes known before the sign ends.
    const bool known = sign.speaker && IsPlaceKnown(*sign.speaker);
    UISetters::UpdateActive(sign.object, known);
    if (known) sign.object->Get<MapMarker>()->point = sign.speaker->GetPosition();
  }
}

// Another sign of the same player moves their first one.
MapTalk::Sign& MapTalk::ShowSign(Signs& signs, const Ref<engine::Node>& from, int sender, engine::Vec3 place,
                                 float seconds) {
  // Creates an empty entry for a new sender; its node is made below and then reused for later
  // signs.
  Sign& shown = signs[std::uint32_t(sender)];
  if (!shown.object) {
    shown.object = UIBinding::NewUIObjectInstance(from);
    shown.object->Add<MapMarker>();
  }
  shown.ends = GameManager::RealtimeSinceStartup() + seconds;
  const Ref<MapMarker> marker = shown.object->Get<MapMarker>();
  marker->point = place;
  shown.object->SetActive(true);
  marker->Place();
  UICommonUtil::PlayAnimation(shown.object);
  return shown;
}

// ---- phrases

void MapTalk::ShowPhrases(bool shown) { UISetters::UpdateActive(mVoice, shown); }

void MapTalk::CreateVoiceUI() {
  const Ref<engine::Node> item = UIBinding::GetUIGameObject(mVoice, "QuickTalkItem");
  if (!item) return;
  for (const StdQuickTalk& row : GetMetaDataMap<StdQuickTalk>()) {
    // Phrases without a voice get no button.
    if (row.voices_id.empty()) continue;
    const Ref<engine::Node> button = UIBinding::NewUIObjectInstance(item);
    button->SetActive(true);
    UISetters::UpdateLabel(button, "Name", L(row.name));
    ShowPhraseIcon(UIBinding::GetUIComponet<engine::Sprite>(button, "Icon"), row);
    mCovers.push_back(UIBinding::GetUIComponet<engine::Sprite>(button, "CD"));
    // The callback keeps a pointer to the table row, which must therefore outlive the button.
    UIBinding::AddWidgetClickCallback(button, {*this, [this, phrase = &row](Ref<engine::Node>) {
                                                 const double now = GameManager::RealtimeSinceStartup();
                                                 if (now < mNextPhrase) return;
                                                 // All buttons share this time. After a press at 10 s
                                                 // with a pause of 5, presses on any of them do
                                                 // nothing until 15 s.
                                                 mNextPhrase = now + Cooldown();
                                                 BattleVoice::Ins().OnClickBattleVoice(phrase);
                                               }});
  }
}
