#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

struct MessageObject;
struct StdQuickTalk;

// The speech bubble over a battle. The player selects a phrase, the server forwards it, and the bubble shows for a
// moment who says what; several are shown one after the other. A phrase is sent as the id of its row × 100 + the number
// of the spoken line.
class BattleQuickVoice : public Tracked {
public:
  explicit BattleQuickVoice(Ref<engine::Node> Root);

  void OnClickPlay(const StdQuickTalk* QuickTalk);
  Callback<void(const Ref<VehicleBase>&, const StdQuickTalk&)> OnSpeak;  // for the minimap

private:
  void OnReceiveServerVoice(const MessageObject& Msg);
  void PlayNext();
  bool Play(const PROTO_ARENA_LOGIC::TSM_VOICE& voice);
  void ShowSpeaker(const VehicleBase& speaker, const StdQuickTalk& phrase);
  void OnPlayEnd();

  Ref<engine::Node> root_;
  bool isPlaying_ = false;
};
