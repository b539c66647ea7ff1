#pragma once

#include "engine/node.h"

#include <string_view>

// The sounds of screens, from the rows of StdUISound. Every button clicks by itself, and every screen can have a sound
// for opening: both are found by object names, the column `Path`. All others are played by their description, in rows
// of `Type` 3:
//
//   SoundReplace::PlayUISound("打开仓库");
//
// What the table lacks stays silent, and so does everything before the tables are loaded.
namespace UISoundPlayer {

void Play(std::string_view des);
void PlayUISound(int id);
void PlayUIShowSound(std::string_view name);        // of a screen's root object
void PlayClickSound(const Ref<engine::Node>& obj);  // the common one, unless a row has its path
void PlayCurrencyUpSound(int itemId);

void Stop(int id);  // and all others that use the same file
void StopAll();

// Looks at the table again; the first use does so by itself.
void InitSoundData();
int SpecialSoundID(std::string_view des);     // 0: none
int SoundIDByObjPath(std::string_view path);  // 1, the common click, when it has none of its own
int SoundIDByUIFrame(std::string_view name);  // 0: none

}  // namespace UISoundPlayer

namespace SoundReplace {
inline void PlayUISound(std::string_view des) { UISoundPlayer::Play(des); }
}  // namespace SoundReplace
