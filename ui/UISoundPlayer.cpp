/*
 * Turns a description, an object path or an id into a row of StdUISound, loads its clip and plays
 * it. Lookups go through Known, which fills the two indexes on first use. Playing goes through
 * PlayUISound, whose load callback hands the clip to Start. Start notes each voice in `playing`,
 * where Stop and StopAll find it by its sound.
 */
#include "ui/UISoundPlayer.h"

#include "core/setting/GameSetting.h"
#include "core/state/RunDatas.h"
#include "engine/audio/mixer.h"
#include "engine/engine.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/controls/UIEventListener.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

constexpr int kClick = 1, kSpecial = 3;  // the row of all buttons; the type of those with a description

struct UISounds : RunDatas<UISounds> {
  struct Playing {
    engine::Mixer::Voice voice;
    std::string sound;
    std::uint64_t frame = 0;  // in which it began
  };
  // std::less<> lets a string_view be looked up without making a string of it.
  std::map<std::string, int, std::less<>> byDescription, byPath;
  std::vector<Playing> playing;
};

const UISounds& Known() {
  // An empty index counts as not built, so a lookup that comes before the tables are loaded isn't
  // final: the next one tries again.
  if (UISounds::Ins().byDescription.empty()) UISoundPlayer::InitSoundData();
  return UISounds::Ins();
}
int Find(const std::map<std::string, int, std::less<>>& ids, std::string_view key, int fallback) {
  const auto found = ids.find(key);
  return found == ids.end() ? fallback : found->second;
}

void Start(const StdUISound& row, const std::shared_ptr<engine::SoundClip>& clip) {
  if (!clip) return;
  auto& mixer = engine::Module<engine::Mixer>();
  auto& playing = UISounds::Ins().playing;
  // Voices that ended by themselves are dropped here, or the list would grow with each sound.
  std::erase_if(playing, [&](const auto& one) { return !mixer.Playing(one.voice); });
  // Four rewards for one click sound once, or they would be four times as loud.
  const std::uint64_t frame = engine::Time().frame;
  // Compares the sound and not the row, so two rows with the same sound count as one. The frame is
  // that in which the clip arrived.
  if (std::ranges::any_of(playing, [&](const auto& one) { return one.sound == row.sound && one.frame == frame; }))
    return;
  const float volume = GameSetting::PlaySoundVolume() * row.soundpower;
  playing.push_back({mixer.Play(clip, false, {volume, volume}), row.sound, frame});
}

// Stops and forgets the matching voices in one pass. A sound whose clip is still loading isn't in
// the list yet, so this doesn't reach it.
template <class F> void StopIf(F&& which) {
  std::erase_if(UISounds::Ins().playing, [&](const UISounds::Playing& one) {
    if (!which(one)) return false;
    engine::Module<engine::Mixer>().Stop(one.voice);
    return true;
  });
}

}  // namespace

// ---- finding sounds

void UISoundPlayer::InitSoundData() {
  auto& sounds = UISounds::Ins();
  // The first row with a key wins. Running this again adds new keys but neither changes nor
  // removes those that are there.
  for (const StdUISound& row : GetMetaDataMap<StdUISound>()) {
    if (row.Type == kSpecial) sounds.byDescription.try_emplace(row.des, row.id);
    if (!row.Path.empty()) sounds.byPath.try_emplace(row.Path, row.id);
  }
}

int UISoundPlayer::SpecialSoundID(std::string_view des) { return Find(Known().byDescription, des, 0); }
int UISoundPlayer::SoundIDByObjPath(std::string_view path) { return Find(Known().byPath, path, kClick); }
int UISoundPlayer::SoundIDByUIFrame(std::string_view name) { return Find(Known().byPath, name, 0); }

// ---- playing

void UISoundPlayer::PlayUISound(int id) {
  // The lookups give 0 for "none", which ends here without a search in the table.
  const StdUISound* row = id > 0 ? GetMetaData<StdUISound>(id) : nullptr;
  if (!row) return;
  ResourceSubsystem::LoadResourceAsyn<engine::SoundClip>(
      GamePathHelper::GetSoundPath(row->sound),
      {UISounds::Ins(), [row](const std::shared_ptr<engine::SoundClip>& clip) { Start(*row, clip); }});
}

void UISoundPlayer::Play(std::string_view des) { PlayUISound(SpecialSoundID(des)); }
void UISoundPlayer::PlayUIShowSound(std::string_view name) { PlayUISound(SoundIDByUIFrame(name)); }
void UISoundPlayer::PlayClickSound(const Ref<engine::Node>& obj) {
  PlayUISound(SoundIDByObjPath(UIEventListener::GetHierarchyAllPath(obj)));
}

void UISoundPlayer::PlayCurrencyUpSound(int itemId) {
  constexpr std::string_view kGains[] = {"金条增加", "钞票增加", "军功章增加"};
  constexpr int kFirst = 2001;
  // Item 2001 gives 0, the first name, and 2003 gives 2, the last; 2000 and 2004 fall outside and
  // stay silent.
  const int gain = itemId - kFirst;
  if (gain >= 0 && gain < int(std::size(kGains))) Play(kGains[gain]);
}

void UISoundPlayer::Stop(int id) {
  const StdUISound* row = GetMetaData<StdUISound>(id);
  if (row) StopIf([row](const auto& one) { return one.sound == row->sound; });
}
void UISoundPlayer::StopAll() {
  StopIf([](const auto&) { return true; });
}
