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

// Communication on the map: signs that teammates see for two seconds, and the phrases beside the large map.
class MapTalk : public Tracked {
public:
  explicit MapTalk(const Ref<engine::Node>& root);
  void Update(float seconds);
  void ShowPhrases(bool shown);
  void ShowSpeaker(const Ref<VehicleBase>& vehicle);  // marks a speaking player, if their position is known
  void SendBroadcast(engine::Vec2 place);             // on the map, -0.5 to 0.5

private:
  struct Sign {
    Ref<engine::Node> object;
    float time = 0;  // s left
  };
  void ShowSign(int sender, engine::Vec3 place, engine::Color tint = {1, 1, 1, 1});
  void OnReceiveBroadcastSign(const PROTO_ARENA_LOGIC::TSM_CAMP_BOARDCAST& sign);
  void CreateVoiceUI();

  Ref<engine::Node> mSignTemplate, mVoice;
  std::map<std::uint32_t, Sign> mMapSigns;   // by sender
  std::vector<Ref<engine::Sprite>> mCovers;  // of the phrases, while they cool down
  float mQuickTalkCD = 0;                    // s left
};
