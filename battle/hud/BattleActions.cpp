/*
 * Connects each battle action to its keys and its button through one table, which is checked while
 * compiling. Bind passes the handlers to BindKeys, which registers them for the keys, and to
 * BindButton, which attaches them to the object that fingers touch. Cap derives a key's label from
 * the same table, and ShowCap displays it on the button for players who don't play by touch.
 */
#include "battle/hud/BattleActions.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/PlayedByFingers.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "io/input/InputSubsystem.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <cctype>
#include <utility>

namespace {

using enum BattleAction;
namespace key = engine::key;

// The order of rows is the order in the list of keys, not that of the enum: Cancel stands before
// Reload here but after it there. Rows must therefore be looked up by action, not by index. Where
// a row has two keys, the first is the one that labels show. Buttons may repeat, as FireButton
// does for Fire and Weapon1, but keys may not.
constexpr BattleActionRow kActions[] = {
    // clang-format off
    // action        keys                               button                place              in the list of keys
    {Aim,            {},                                "Swipe",              nullptr,           "ID_Keys_Aim"},
    {Fire,           {key::Mouse0, key::Space},         "FireButton",         nullptr,           "ID_Keys_Fire"},
    {Scope,          {key::Mouse1, key::LeftShift},     "KickoffButton",      "C_KickOff",       "ID_Keys_Scope"},
    {Drive,          {},                                "JoystickPad",        nullptr,           nullptr},
    {Forward,        {'w'},                             "PadUp",              nullptr,           "ID_Keys_Drive"},
    {Back,           {'s'},                             "PadDown",            nullptr,           "ID_Keys_Drive"},
    {Left,           {'a'},                             "PadLeft",            nullptr,           "ID_Keys_Turn"},
    {Right,          {'d'},                             "PadRight",           nullptr,           "ID_Keys_Turn"},
    {SlideLeft,      {'q'},                             "ShiftLeftButton",    nullptr,           "ID_Keys_Slide"},
    {SlideRight,     {'e'},                             "ShiftRightButton",   nullptr,           "ID_Keys_Slide"},
    {Weapon1,        {'1'},                             "FireButton",         "C_Fire",          "ID_Keys_Weapons"},
    {Weapon2,        {'2'},                             "SkillButton1",       "C_Skill1",        "ID_Keys_Weapons"},
    {Weapon3,        {'3'},                             "SkillButton2",       "C_Skill2",        "ID_Keys_Weapons"},
    {Ability1,       {'f'},                             "SkillButton3",       "C_Skill3",        "ID_Keys_Abilities"},
    {Ability2,       {'g'},                             "SkillButton4",       "C_Skill4",        "ID_Keys_Abilities"},
    {Ability3,       {'h'},                             "SkillButton5",       "C_Skill5",        "ID_Keys_Abilities"},
    {Ability4,       {'t'},                             "SkillButton6",       "C_Skill6",        "ID_Keys_Abilities"},
    {Command,        {'4'},                             "SkillButton7",       "C_Skill7",        "ID_Keys_Abilities"},
    {Cancel,         {'x'},                             "CancelButton",       "C_CacncelSkill",  nullptr},
    {Reload,         {'r'},                             "ReGainBulletButton", "C_ReGainBullet",  "ID_Keys_Reload"},
    {NightVision,    {'n'},                             "NightVisionButton",  "C_NightfVision",  "ID_Keys_Night"},
    {LargeMap,       {'m'},                             "MapOutline",         nullptr,           "ID_Keys_Map"},
    {Players,        {key::Tab},                        "PlayersButton",      nullptr,           "ID_Keys_Players"},
    {Chat,           {key::Return, key::KeypadEnter},   "ChatButton",         nullptr,           "ID_Keys_Chat"},
    {Cursor,         {key::LeftAlt},                    "",                   nullptr,           "ID_Keys_Cursor"},
    {Options,        {key::Escape},                     "Op4",                nullptr,           "ID_Keys_Options"},
    {CameraDistance, {'c'},                             "CameraButton",       nullptr,           "ID_Keys_Camera"},
    {FreeVehicle,    {'p'},                             "FreeButton",         nullptr,           "ID_Keys_Free"},
    {WatchPrevious,  {key::Left},                       "PreVehicleButton",   nullptr,           nullptr},
    {WatchNext,      {key::Right},                      "NextVehicleButton",  nullptr,           nullptr},
    {TopView,        {'v'},                             "TopviewButton",      nullptr,           nullptr},
    {Talk,           {'b'},                             "VoiceButton",        nullptr,           nullptr},
    {Listen,         {'l'},                             "MicButton",          nullptr,           nullptr},
    // clang-format on
};

// Counts the rows of each action. A forgotten action leaves a 0 and a repeated one a 2, so the
// number of ones then falls short of the number of actions.
consteval bool EachActionHasOneRow() {
  std::array<int, std::size_t(NumberOfActions)> rows{};
  for (const BattleActionRow& row : kActions) ++rows[std::size_t(row.action)];
  return std::ranges::count(rows, 1) == std::ssize(rows);
}
// Compares each row with all the others. Zeros are skipped, since they mean "no key" and occur in
// many rows.
consteval bool KeysDiffer() {
  for (const BattleActionRow& row : kActions)
    for (const BattleActionRow& other : kActions)
      if (&row != &other)
        for (const int key : row.keys)
          if (key && std::ranges::count(other.keys, key)) return false;
  return true;
}
static_assert(EachActionHasOneRow());
static_assert(KeysDiffer(), "two actions have the same key");

constexpr std::pair<int, const char*> kWords[] = {{key::Mouse0, "ID_ArenaGuide_LeftButton"},
                                                  {key::Mouse1, "ID_ArenaGuide_RightButton"}};

}  // namespace

std::span<const BattleActionRow> BattleActions::All() { return kActions; }
const BattleActionRow& BattleActions::Of(BattleAction action) {
  // The search can't fail for a real action, because the check above guarantees a row for it.
  // NumberOfActions has no row and must not be passed.
  return *std::ranges::find(kActions, action, &BattleActionRow::action);
}
int BattleActions::Key(BattleAction action) { return Of(action).keys[0]; }

std::string BattleActions::Cap(BattleAction action) {
  // Only the first key counts, so Fire is labelled with the mouse button and not with Space. An
  // action without keys, such as Aim, gets the word for the mouse.
  const int code = Key(action);
  if (!code) return L("ID_Keys_Mouse");
  for (const auto& [known, text] : kWords)
    if (known == code) return L(text);
  if (code == key::Return) return "Enter";
  if (code == key::Escape) return "Esc";
  // The desktop's own name for the key comes first. The engine's name, with a capital first
  // letter, is used only when the desktop returns an empty one.
  if (std::string name = engine::Module<engine::Desktop>().keyName(code); !name.empty()) return name;
  std::string name = key::Name(code);
  name[0] = char(std::toupper(name[0]));
  return name;
}

void BattleActions::BindKeys(const Tracked& owner, BattleAction action, Handler down, Handler up) {
  // Behind the loading screen nobody sees what these open or change: the battle would begin with it. Keys for driving
  // and fighting that are held there count. After the end none do: the player sees the result.
  const bool opens = action >= LargeMap && action <= NightVision;
  // An empty handler must stay empty, or the wrapper would look callable and fail when it runs.
  // The conditions are tested at each press, not when binding. `up` isn't wrapped, so letting go
  // of a key gets through even after the battle's end, and something begun by holding it can stop.
  if (down)
    down = [opens, down = std::move(down)] {
      const GameArenaManager* arena = GameArenaManager::Manager();
      if (!(opens && UIHelper::IsLoading()) && !(arena && arena->IsGameEnd())) down();
    };
  const auto call = [&owner](const Handler& handler) {
    // Calling an empty std::function throws, so a missing handler becomes an empty callback
    // instead of a lambda around it.
    return handler ? GameObjectFunctionCallback(owner, [handler](Ref<engine::Node>) { handler(); })
                   : GameObjectFunctionCallback();
  };
  // Both keys of a row get the same handlers: for Fire, Mouse0 and Space do the same.
  for (const int code : Of(action).keys)
    if (code) InputSubsystem::RegisteKeycodeFunc(code, call(down), call(up));
}

Ref<engine::Node> BattleActions::Bind(const Tracked& owner, BattleAction action, Handler down, Handler up,
                                      Ref<engine::Node> root) {
  // The keys get copies and the button gets the originals. In the opposite order BindKeys would
  // receive handlers that have already been moved from.
  BindKeys(owner, action, down, up);
  return BindButton(owner, action, std::move(down), std::move(up), std::move(root));
}

Ref<engine::Node> BattleActions::BindButton(const Tracked& owner, BattleAction action, Handler down, Handler up,
                                            Ref<engine::Node> root) {
  const Ref<engine::Node> button =
      UIBinding::GetUIGameObject(root ? root : GameArenaManager::CanvasRootGameObject(), Of(action).button);
  if (!button) return {};
  const auto call = [&owner](const Handler& handler) {
    return UIBinding::IntDelegate(owner, [handler](Ref<engine::Node>, int, engine::Vec2) { handler(); });
  };
  // The button calls the handlers as they were given; the conditions in BindKeys apply to keys
  // only. `down` is attached without a test and so must not be empty here, while `up` may be.
  UIBinding::AddCanvasPressDownCallback(button, call(down));
  if (up) UIBinding::AddCanvasPressUpCallback(button, call(up));
  ShowCap(UIBinding::GetUIGameObject(button, "Key"), action);
  return button;
}

void BattleActions::ShowCap(const Ref<engine::Node>& key, BattleAction action) {
  if (!key) return;
  UISetters::UpdateLabel(key, "Cap", Cap(action));
  // Runs once for the present state and again whenever the player changes between touch and
  // keyboard. The label's object owns the subscription, as it is the one that the lambda switches.
  const auto show = [at = key.get()] { at->SetActive(!PlayedByFingers::Now()); };
  show();
  PlayedByFingers::Ins().changed += {*key, show};
}
