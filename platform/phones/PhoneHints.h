#pragma once

#include "core/app/ISubsystem.h"
#include "core/event/MessageObject.h"
#include "core/state/RunDatas.h"

// Some phones adapt to the game: they save power, glow or shake. The hints for them are written into the journal
// (platform/journal/Journal.h), because their services aren't available; on all other devices nothing happens.
class PhoneHints final : public ISubsystem {
public:
  enum class Moment {
    Loading,
    LoginReady,
    LobbyReady,
    FieldReady,  // scenes; a field is where one drives
    ToHall,
    ToField,
    ToBattle,    // the loading screen of a battle against other players
    FromBattle,  // it has ended
    Victory,
    Defeat,
    Streak,
  };
  static void WriteHints(Moment moment);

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

  double next_ = 0;  // when the frame rate is reported again
  int highFps_ = 0;  // the last reported value
};
