#pragma once

#include "battle/hud/parts/MapMarker.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "ui/uibase.h"

#include <map>
#include <vector>

struct StdQuickTalk;
class VehicleBase;

// The player has chosen a phrase; the speech bubble handles it.
struct BattleVoice : RunDatas<BattleVoice> {
  Callback<void(const StdQuickTalk*)> OnClickBattleVoice;
};
void ShowPhraseIcon(const Ref<engine::Sprite>& sprite, const StdQuickTalk& phrase);

// Communication on the map: signs that teammates see for two seconds, and the phrases beside the large map.
class MapTalk : public Tracked {
public:
  explicit MapTalk(const Ref<engine::Node>& root);
  void Update();
  void ShowPhrases(bool shown);
  // Follows a speaking player with the icon of what they say, while their position is known.
  void ShowSpeaker(const Ref<VehicleBase>& vehicle, const StdQuickTalk& phrase);
  void SendBroadcast(engine::Vec2 place);  // on the map, -0.5 to 0.5

private:
  struct Sign {
    Ref<engine::Node> object;
    double ends = 0;  // s, as all times here by GameManager::RealtimeSinceStartup
    Ref<VehicleBase> speaker = {};
  };
  using Signs = std::map<std::uint32_t, Sign>;  // by sender
  Sign& ShowSign(Signs& signs, const Ref<engine::Node>& from, int sender, engine::Vec3 place, float seconds);
  void FitSigns();
  void UpdateSpeakers();
  void OnReceiveBroadcastSign(const PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST& sign);
  void CreateVoiceUI();

  Ref<engine::Node> mSignTemplate, mSpeakerTemplate, mVoice;
  Signs mMapSigns, mSpeakers;
  std::vector<Ref<engine::Sprite>> mCovers;  // of the phrases, while they cool down
  double mNextPhrase = 0;                    // when the player may speak again
};
