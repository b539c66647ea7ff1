/*
 * Turns the table rows of an endless mode buff into what the screen shows. Either row may be
 * missing: the getters then return 0 or an empty string instead of failing.
 */
#include "battle/arena/InterminableBuffs.h"

#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"

std::uint32_t InterminableBufferData::GetBufferId() const {
  return mStdScienceBuff ? std::uint32_t(mStdScienceBuff->id) : 0;
}
std::string InterminableBufferData::GetBufferName() const {
  return mStdBattleEffect ? L(mStdBattleEffect->buffer_name) : "";
}
std::string InterminableBufferData::GetBufferDesc() const {
  return mStdBattleEffect ? L(mStdBattleEffect->effect_desc) : "";
}
std::string InterminableBufferData::GetBufferIcon() const { return mStdBattleEffect ? mStdBattleEffect->icon : ""; }
std::string InterminableBufferData::QualityColorSprite() const {
  constexpr const char* kColors[] = {"bai", "lv", "lan", "zi", "cheng"};
  if (!mStdBattleEffect) return "";
  // A negative value becomes huge in this cast, so one check covers both ends: 4 gives "cheng",
  // while 5 or -1 falls back to "bai".
  const auto quality = std::size_t(mStdBattleEffect->QualityColor);
  return std::string("tp_pinjiekuang_") + kColors[quality < std::size(kColors) ? quality : 0];
}
