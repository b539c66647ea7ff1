#pragma once

#include "state/lobby/help/HelpDataManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

struct StdContentInfo;
struct StdHelpClientMap;

// A page of the help screen. Entries of its kind share it.
class HelpIntroduceUIBase : public Screen {
public:
  virtual void RefreshIntroduceInfo(const HelpContent& introduceInfos) = 0;
};

// A title, and in lists a picture and an explanation.
class TitleInfoBase : public Cell<const StdContentInfo*> {
public:
  using Cell<const StdContentInfo*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const StdContentInfo* titleInfo) override;  // none: hidden

private:
  Ref<engine::Sprite> mFrame;  // the cell itself, if it has a background
  std::string mOwnFrame;       // for rows that name none
};

// Texts at fixed places: around a picture of the battle's display, at keys, in steps. Each group of ids fills one list
// of places.
class HelpFixedPage : public HelpIntroduceUIBase {
public:
  using Places = std::vector<std::vector<std::string_view>>;
  explicit HelpFixedPage(Places places) : mPlaces(std::move(places)) {}
  void LoadResource() override;
  void RefreshIntroduceInfo(const HelpContent& introduceInfos) override;

private:
  const Places mPlaces;
  std::vector<std::vector<std::shared_ptr<TitleInfoBase>>> mCells;
};
// The display with touch controls, and the one for players with keys.
struct HelpFirstIntroduceUILogic : HelpFixedPage {
  HelpFirstIntroduceUILogic();
  void LoadResource() override;
};
struct HelpFirstKeysIntroduceUILogic : HelpFirstIntroduceUILogic {
  void LoadResource() override;
  void RefreshIntroduceInfo(const HelpContent& introduceInfos) override;
};
struct HelpSecondIntroduceUILogic : HelpFixedPage {
  HelpSecondIntroduceUILogic();
};
struct HelpThirdIntroduceUILogic : HelpFixedPage {
  HelpThirdIntroduceUILogic();
};

// A list of explanations.
class HelpFifthIntroduceUILogic : public HelpIntroduceUIBase {
public:
  void LoadResource() override { need("IntroduceScrollView", mItems); }
  void RefreshIntroduceInfo(const HelpContent& introduceInfos) override;

private:
  CellList<TitleInfoBase> mItems;
};

// The same below a title, which is the first of its ids.
class HelpFourthIntroduceUILogic : public HelpFifthIntroduceUILogic {
public:
  void LoadResource() override;
  void RefreshIntroduceInfo(const HelpContent& introduceInfos) override;

private:
  std::shared_ptr<TitleInfoBase> mPageTitleInfo;
};

// What one can practise: a click on a map starts a drive there, one on the first card (null) the tutorial.
class MapItemProfile : public Cell<const StdHelpClientMap*> {
public:
  explicit MapItemProfile(Ref<engine::Node> object) : Cell<const StdHelpClientMap*>(std::move(object), true) {}
  void ReloadDatas(const StdHelpClientMap* map) override;
  void OnClickItem(Ref<engine::Node>) override;
};
class HelpSixTemplateUILogic : public HelpIntroduceUIBase {
public:
  void LoadResource() override { need("MapGrid", mMaps); }
  void RefreshIntroduceInfo(const HelpContent& introduceInfos) override;

private:
  CellList<MapItemProfile> mMaps;
};
