/*
 * Translates ranks, scores, countries and levels of players into table rows, localised texts and
 * names of pictures. Names and insignia of military ranks come from GetRoleInfo, while ladder
 * scores and legion rankings are matched against the ranges in their tables by FirstWhere. The
 * functions whose names end in "Picture" pass a name from a table on to GamePathHelper for its
 * path. The badges at the end are put together from the level alone, without a table.
 */
#include "resources/looks/Players.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_guide.h"
#include "tables/rows_guild.h"
#include "tables/rows_ranking.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace UICommonUtil {
namespace {

// Ranges may overlap: the lowest id counts.
template <class T> const T* FirstWhere(auto&& fits) {
  // The search can't stop at the first match, because a later row may fit too and have a lower id.
  // Stays null if no row fits.
  const T* first = nullptr;
  for (const T& row : GetMetaDataMap<T>())
    if (fits(row) && (!first || row.id < first->id)) first = &row;
  return first;
}

// Both limits belong to the grade: a row from 100 to 199 fits the scores 100 and 199.
// std::cmp_less_equal compares the true values even if one side is signed, so a negative limit
// wouldn't turn into a huge number.
template <class T> const T* GradeOf(std::uint32_t score) {
  return FirstWhere<T>([score](const T& grade) {
    return std::cmp_less_equal(grade.min, score) && std::cmp_less_equal(score, grade.max);
  });
}

// The grade itself must exist, or an unknown grade 0 would get grade 1 as its successor.
template <class T> const T* Beside(int grade, int steps) {
  return GetMetaData<T>(grade) ? GetMetaData<T>(grade + steps) : nullptr;
}

}  // namespace

const StdRoleInfo* GetRoleInfo(std::int64_t rank) { return GetMetaData<StdRoleInfo>(std::max<std::int64_t>(rank, 1)); }

const StdRoleInfo* GetNextRoleInfo(std::int64_t rank) {
  const StdRoleInfo* row = GetRoleInfo(rank);
  // Counts on from the row's rank, not from the argument: rank 0 is read as 1, so the next one is
  // 2.
  return row ? GetMetaData<StdRoleInfo>(row->rank + 1) : nullptr;
}

std::string GetMilitaryRankName(std::int64_t rank) {
  const StdRoleInfo* row = GetRoleInfo(rank);
  return row ? L(row->rankname) : "";
}

std::string MilitaryRankText(std::int64_t rank) {
  return Format("{0} {1}", Format(L("ID_Lv"), rank), GetMilitaryRankName(rank));
}

std::string MilitaryRankPicture(std::int64_t rank) {
  const StdRoleInfo* row = GetRoleInfo(rank);
  return GamePathHelper::GetMilitaryIcon(row ? row->iconname : "");
}

// The translated texts depend on the order of these arguments: the rank's name comes before its
// number, and in the second form `what` stands before both.
std::string UnlocksAtRank(std::int64_t rank) {
  return Format(L("ID_TianTiJieSuoTip"), GetMilitaryRankName(rank), rank);
}
std::string UnlocksAtRank(const std::string& what, std::int64_t rank) {
  return Format(L("ID_FunctionLockTip"), what, GetMilitaryRankName(rank), rank);
}

bool GetFuntionOpenData(int function) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(function);
  // A function without a row counts as closed; a rank equal to the level is enough to open it.
  return row && std::int64_t(GlobalDatas::Datas().Militaryrank()) >= row->level;
}

const StdSports* GetRank(std::uint32_t score) { return GradeOf<StdSports>(score); }
const StdTeamSports* GetTeamRank(std::uint32_t score) { return GradeOf<StdTeamSports>(score); }
const StdSports* GetNextRank(int grade) { return Beside<StdSports>(grade, 1); }
const StdTeamSports* GetNextTeamRank(int grade) { return Beside<StdTeamSports>(grade, 1); }
const StdSports* GetLastRank(int grade) { return Beside<StdSports>(grade, -1); }

std::string GetCountryFlagIcon(int country, int size) {
  const StdCountryFlag* row = GetMetaData<StdCountryFlag>(country);
  if (!row || size < 1 || size > 3) return {};
  // The columns are numbered against the sizes: size 1 takes flag3, size 3 takes flag1.
  return size == 1 ? row->flag3 : size == 2 ? row->flag2 : row->flag1;
}

std::string CountryFlagPicture(int country, int size) {
  return GamePathHelper::GetCountryFlagIcon(GetCountryFlagIcon(country, size));
}

std::string GetLegionRankFlagTexture(std::uint32_t ranking, bool big) {
  const StdLegionFlag* row = FirstWhere<StdLegionFlag>([ranking](const StdLegionFlag& flag) {
    // First place is the best, so rank_max holds the smaller number: a row with rank_max 1 and
    // rank_min 3 covers the rankings 1 to 3.
    return std::cmp_less_equal(flag.rank_max, ranking) && std::cmp_less_equal(ranking, flag.rank_min);
  });
  return !row ? "" : big ? row->flag_big : row->flag_small;
}

std::string LegionRankFlagPicture(std::uint32_t ranking, bool big) {
  return GamePathHelper::GetVehicleTexturePath(GetLegionRankFlagTexture(ranking, big));
}

// All languages except simplified Chinese use the sprites whose names end with "_hw".
static bool IsSimplified() { return StringMessageLoc::GameLanguage() == SystemLanguage::ChineseSimplified; }

std::string GetGuildExpBar(std::uint32_t level) {
  constexpr std::uint32_t kLooks = 5;
  // Rounds up to pairs: levels 1 and 2 give 1, levels 9 and 10 give 5. Level 11 would give 6,
  // which is beyond the last look and falls back to 1.
  const std::uint32_t band = (level + 1) / 2;
  return Format("guild.exp{0}", band <= kLooks ? band : 1);
}
std::string GetVipSprite(std::uint32_t level) {
  return Format(IsSimplified() ? "Icon_Vip_{0}" : "Icon_Vip_{0}_hw", level);
}
std::string GetNewVipSprite(std::uint32_t level) {
  // Level 7 is "Icon_Vip_07" in simplified Chinese and "Icon_Vip_7_hw" elsewhere.
  return IsSimplified() ? Format("Icon_Vip_{0:00}", level) : GetVipSprite(level);
}

std::string GetBlueDiamondIconByLevel(std::uint32_t level, bool Super, bool Year, bool Small) {
  if (!level) return {};
  // A small luxury badge for a year at level 3 is "bd_s_luxury_year_level_3".
  return Format("bd{0}{1}{2}_level_{3}", Small ? "_s" : "", Super ? "_luxury" : "_normal", Year ? "_year" : "", level);
}

}  // namespace UICommonUtil
