#pragma once

#include "core/app/ISubsystem.h"
#include "core/event/MessageObject.h"
#include "core/state/RunDatas.h"

// Three makers of phones want to know what the game does, so that their devices spend their power where it counts, glow
// and shake. What they are told goes into the journal (platform/journal/Journal.h), for their services aren't there; on
// all other devices this is silent.
class PhoneHints final : public ISubsystem {
public:
  enum class Moment {
    Loading,
    LoginReady,
    LobbyReady,
    FieldReady,  // scenes; a field is where one drives
    ToHall,
    ToField,
    ToBattle,
    FromBattle,
    Victory,
    Defeat,
    Streak,
  };
  static void Tell(Moment moment);

  // The makers whose device or edition this is.
  struct Makers : RunDatas<Makers> {
    Makers();
    bool Samsung, RedMagic, Vivo;
  };

  void Init() override;
  void Update() override;

private:
  void OnSceneLoad(const MessageObject&);
  void OnSceneFinished(const MessageObject&);

  double next_ = 0;  // when the frame rates are told again
  int highFps_ = 0;  // that was told last
};
