#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"

// Plays spoken lines of StdVoices. This edition has no recordings: each line ends as soon as it begins, and its
// callbacks are called.
class VoiceSoundPlaySubsystem final : public ISubsystem {
public:
  void PlayVoiceSound(int /*stdVoiceId*/, const VoidFunctionCallback& OnPlayStart,
                      const VoidFunctionCallback& OnPlayEnd) {
    OnPlayStart();
    OnPlayEnd();
  }
  bool IsPlaying() const { return false; }
};
