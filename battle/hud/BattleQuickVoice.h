#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

struct MessageObject;
struct StdQuickTalk;

namespace engine {
class Label;
class Sprite;
}  // namespace engine

// The speech bubble over a battle. The player selects a phrase, the server forwards it, and the bubble shows the
// speaker for a moment; several are shown one after the other. A phrase is sent as the id of its row × 100 + the number
// of the spoken line.
class BattleQuickVoice : public Tracked {
public:
  explicit BattleQuickVoice(Ref<engine::Node> Root);

  void OnClickPlay(const StdQuickTalk* QuickTalk);
  TFunctionCallback<Ref<VehicleBase>> OnSpeak;  // for the minimap

private:
  void OnReceiveServerVoice(const MessageObject& Msg);
  void PlayNext();
  bool Play(const PROTO_ARENA_LOGIC::TSM_VOICE& voice);
  void ShowSpeaker(const Ref<VehicleBase>& speaker);
  void OnPlayEnd();

  Ref<engine::Node> mRoot;
  Ref<engine::Sprite> mImageBg;
  Ref<engine::Label> mTextName;
  bool bPlayVoiceIng = false;
};
