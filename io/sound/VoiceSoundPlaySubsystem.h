#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"

// Speaks lines of StdVoices. This edition has no spoken lines: each ends as soon as it begins, and what callers hang on
// its start and end happens.
class VoiceSoundPlaySubsystem final : public ISubsystem {
public:
  void PlayVoiceSound(int /*stdVoiceId*/, const VoidFunctionCallback& OnPlayStart,
                      const VoidFunctionCallback& OnPlayEnd) {
    OnPlayStart();
    OnPlayEnd();
  }
  bool IsPlaying() const { return false; }
};
