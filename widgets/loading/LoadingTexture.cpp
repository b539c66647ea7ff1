/*
 * Chooses a loading picture by name and shows it cropped to the shape of its widget. At the
 * program's start, LoadingTextureSetter takes a name from a text list and stores it in the
 * preferences. LoadingTextureManager uses that stored name for one picture, clears it, and chooses
 * through the weighted tables from then on. All ways end in Show, which falls back to the default
 * picture and attaches the component that does the cropping.
 */
#include "widgets/loading/LoadingTexture.h"

#include "base/Format.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "core/util/AssetLoads.h"
#include "engine/ui/widget.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/setters.h"

#include <algorithm>
#include <random>
#include <vector>

namespace {

constexpr std::string_view kFolder = "GUI/Loading/", kDefault = "loading2";

// On a screen with another aspect ratio the picture is cropped instead of stretched.
struct CoverScreen : engine::Component {
  // Relies on the picture having a texture: Show sets it before adding this component.
  void OnUpdate() override {
    const Ref<engine::Picture> picture = Node().Get<engine::Picture>();
    const engine::Texture& texture = *picture->texture;
    // The widget's height in relation to its width, divided by the same ratio of the texture. A
    // 2000x1000 texture in a 1000x1000 widget gives 2, so half the width is kept and `part`
    // becomes {0.25, 0, 0.5, 1}. In a 2000x500 widget it gives 0.5, and the middle half of the
    // height is kept.
    const float taller = picture->size.y * float(texture.width) / (picture->size.x * float(texture.height));
    const engine::Vec2 kept{std::min(1 / taller, 1.0f), std::min(taller, 1.0f)};
    picture->part = {(1 - kept.x) / 2, (1 - kept.y) / 2, kept.x, kept.y};
  }
};

// Picks a random row by weight. The first row if none has a weight, null if there are no rows.
template <class Row> const Row* PickByWeight(const std::vector<const Row*>& rows) {
  std::vector<int> weights;
  // Negative weights count as 0, because discrete_distribution allows none below 0 and needs a
  // positive sum. With weights 1 and 3 the second row is picked three times out of four.
  for (const Row* row : rows) weights.push_back(std::max(row->weight, 0));
  if (std::ranges::none_of(weights, [](int weight) { return weight > 0; })) return rows.empty() ? nullptr : rows[0];
  std::random_device random;
  return rows[std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(random)];
}

bool AppliesToPlayer(const StdLoading& rule) {
  enum { kRank = 1, kVip = 2, kUnknown = 3 };  // StdLoading::type
  const VipDatas& vip = VipDatas::Ins();
  // Until the VIP level is known only rows of type 3 apply, not even those by rank; afterwards
  // type 3 no longer does.
  if (!vip.mIsInitVipLevle()) return rule.type == kUnknown;
  // Both ends are included: parameters 3 and 5 admit the levels 3, 4 and 5.
  const auto within = [&rule](std::int64_t level) { return rule.parameter1 <= level && level <= rule.parameter2; };
  return (rule.type == kRank && within(GlobalDatas::Datas().Militaryrank())) ||
         (rule.type == kVip && within(vip.GetVipLv()));
}

const std::string& NameOf(const StdLoading2& picture) {
  switch (StringMessageLoc::GameLanguage()) {
    case SystemLanguage::ChineseSimplified: return picture.name;
    case SystemLanguage::ChineseTraditional: return picture.name_Ft;
    case SystemLanguage::English: return picture.name_En;
    default: return picture.name_Hw;
  }
}

std::string ChosenByTables() {
  std::vector<const StdLoading*> rules;
  for (const StdLoading& rule : GetMetaDataMap<StdLoading>())
    if (AppliesToPlayer(rule)) rules.push_back(&rule);
  // Draws twice: first a rule, then a picture of that rule's classification. Without a rule the
  // list of pictures stays empty, and so does the name, for which the caller takes the default.
  const StdLoading* rule = PickByWeight(rules);
  std::vector<const StdLoading2*> pictures;
  for (const StdLoading2& picture : GetMetaDataMap<StdLoading2>())
    if (rule && picture.classification == rule->classification) pictures.push_back(&picture);
  const StdLoading2* picture = PickByWeight(pictures);
  return picture ? NameOf(*picture) : std::string();
}

// The last one stays if an update hasn't removed it.
std::string ChosenFromList(const std::string& last) {
  const auto list = ResourceSubsystem::LoadResourceSync<engine::TextAsset>(Format("{0}loading_config", kFolder));
  std::vector<std::string> names;
  if (list)
    ForEachPart(list->text, "\r\n", [&names](std::string_view line) {
      // An empty name in the list would match an empty `last` and be returned without a draw.
      if (!line.empty()) names.emplace_back(line);
    });
  if (names.empty()) return {};
  if (std::ranges::count(names, last)) return last;
  std::random_device random;
  // The distribution includes both ends, hence the - 1, which can't wrap because the list isn't
  // empty here.
  return names[std::uniform_int_distribution<std::size_t>(0, names.size() - 1)(random)];
}

void Show(const Ref<engine::Picture>& picture, const std::string& path) {
  auto texture = ResourceSubsystem::LoadResourceSync<engine::Texture>(path);
  // Tables of another server may name pictures that this game doesn't have.
  if (!texture) texture = ResourceSubsystem::LoadResourceSync<engine::Texture>(Format("{0}{1}", kFolder, kDefault));
  if (!picture || !texture) return;
  picture->SetTexture(texture);
  picture->Node().GetOrAdd<CoverScreen>();
}

}  // namespace

void LoadingTextureManager::ShowPicture(const Ref<engine::Picture>& picture) {
  std::string name = GamePrefs::GetStringValue(PrefType_Start_Hidden_Texture_Name);
  if (name.empty())
    name = ChosenByTables();
  else
    GamePrefs::SetStringValue(PrefType_Start_Hidden_Texture_Name, {});
  Show(picture, Format("{0}{1}", kFolder, name.empty() ? kDefault : name));
}

void LoadingTextureManager::ShowMap(const Ref<engine::Picture>& picture, const std::string& scene) {
  const std::string path = GamePathHelper::GetLoadingSceneMinMap(scene);
  // Checked beforehand, since Show would put the default picture in place of a missing map.
  const bool has = AssetLoads::Exists<engine::Texture>(path);
  UISetters::UpdateActive(picture, has);
  if (has) Show(picture, path);
}

void LoadingTextureSetter::ShowPicture(const Ref<engine::Picture>& picture) {
  const std::string name = ChosenFromList(GamePrefs::GetStringValue(PrefType_Start_Hidden_Texture_Name));
  GamePrefs::SetStringValue(PrefType_Start_Hidden_Texture_Name, name);
  Show(picture, Format("{0}{1}", kFolder, name.empty() ? kDefault : name));
}
