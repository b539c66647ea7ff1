// What players see when they look around in a screen, with its tabs, sub-pages and cells opened, and buy what it
// offers: no text or picture is missing, and each tap has an effect. Whether everything that its layout has appears
// sometimes, tools/seen_objects.py finds out from all tests.
#include "engine/platform.h"
#include "engine/ui/preview.h"
#include "net/session/NetSession.h"
#include "tests/rig/AllScreens.h"
#include "tests/rig/SeenObjects.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace {

using engine::Node;

// Each test opens a part of the screens.
constexpr std::size_t kShares = 8;

// All that can be seen, to find what a tap changes. What moves or counts by itself is left out once it is known.
class Sight {
public:
  static constexpr std::string_view kRipple = "razi_ui_razi_dianjikuosan";  // below each finger
  using Looks = std::map<std::string, std::string>;                         // by path
  static Looks Now() {
    Looks looks;
    for (const engine::ShownWidget& one : engine::ShownWidgets()) {
      const Node& node = one.widget->Node();
      if (one.alpha < 0.01f || node.name == kRipple) continue;
      const auto label = node.Get<engine::Label>();
      const auto picture = node.Get<engine::Picture>();
      const engine::Vec2 at = engine::ToScreen(node);
      const engine::Color& color = one.widget->color;
      looks[ScreenChecks::PathOf(node)] +=
          Format("{0} {1} {2},{3} {4} {5} {6} {7};", label ? label->Text() : std::string(ScreenChecks::LookOf(node)),
                 picture ? std::size_t(picture->texture.get()) : 0, int(at.x / 4), int(at.y / 4), int(color.r * 20),
                 int(color.g * 20), int(color.b * 20), int(one.alpha * 10));
    }
    return looks;
  }
  void Learn(const Looks& before, const Looks& now) { moving_.merge(Differing(before, now)); }
  bool Changes(const Looks& before, const Looks& now) const {
    return std::ranges::any_of(Differing(before, now), [&](const auto& path) { return !moving_.contains(path); });
  }

private:
  static std::set<std::string> Differing(const Looks& before, const Looks& now) {
    std::set<std::string> paths;
    for (const auto& [one, other] : {std::pair(&before, &now), std::pair(&now, &before)})
      for (const auto& [path, look] : *one)
        if (const auto same = other->find(path); same == other->end() || same->second != look) paths.insert(path);
    return paths;
  }
  std::set<std::string> moving_;
};

struct SeenScreens : testing::TestWithParam<std::size_t> {
  void Enter(AllScreens::Who who) {
    player.reset();
    const auto withSamples = [] { engine::Module<engine::Samples>().wanted = true; };
    player.emplace(0, std::function<localserver::MessageFilter()>(), withSamples, who);
    NetTap::Ins().sent += [this](SocketType, const MessageObject& message) {
      asked = Format("{0}/{1}", int(message.CmdType), int(message.Cmd));
    };
    engine::Module<engine::Desktop>().openAddress = [this](const std::string& page) {
      asked = page;
      return true;
    };
  }

  void Look(const ScreenType& type, const std::string& after) {
    Note(type);
    auto blanks = ScreenChecks::Blanks();
    if (blanks.empty()) return;
    player->Step(1.5);  // some are filled by an answer of the server, or by an animation
    Note(type);
    const auto still = ScreenChecks::Blanks();
    for (const auto& [path, how] : blanks)
      if (still.contains(path))
        blank.try_emplace(ScreenChecks::WithoutDigits(path), Format("{0} {1} after {2}", path, how, after));
  }
  void Note(const ScreenType& type) {
    for (const engine::ShownWidget& one : engine::ShownWidgets())
      if (const auto label = one.widget->Node().Get<engine::Label>(); label && !label->Text().empty())
        filled.insert(ScreenChecks::KindOf(label->Node()));
    if (AllScreens::IsOpen(type)) seen_objects::NoteScreen(*UISubsystem::GetUI(type)->GetGameObject());
  }

  void LookAround(const ScreenType& type, int most) {
    constexpr std::size_t kOfEachKind = 8;
    AllScreens::KnownButtons known;
    Look(type, "it has opened");
    std::set<std::string> first;
    for (const ScreenChecks::Tappable& one : player->Buttons(type, AllScreens::Taps::Spend))
      first.insert(ScreenChecks::KindOf(*one.node));
    for (const std::string& kind : first) spent[kind].insert("");
    Sight sight;
    for (int taps = 0; taps < most && (player->ReturnTo(type) || player->Open(type)); ++taps) {
      auto button = player->NextButton(type, known, kOfEachKind);
      if (!button) {
        player->Step(4);  // an animation may cover them
        Look(type, "an animation");
        button = player->NextButton(type, known, kOfEachKind);
      }
      if (!button && player->Open(type)) button = player->NextButton(type, known, kOfEachKind);  // or a panel
      if (!button && ClosePanel(type)) button = player->NextButton(type, known, kOfEachKind);    // such as its help
      if (!button) break;
      const std::string name = button->node->name, kind = ScreenChecks::KindOf(*button->node);
      const bool looksSo = !answered[kind] && IsButton(*button->node);
      UISubsystem::DestoryClearUp<ToastUILogic>();  // the next one may say the same
      auto before = Sight::Now();
      if (looksSo) {
        player->Step(0.5);
        auto later = Sight::Now();
        sight.Learn(before, later);
        before = std::move(later);
      }
      asked.clear();
      player->Tap(button->pixel);
      player->Step(0.5);
      if (looksSo) {
        const auto does = [&] {
          return !asked.empty() || !AllScreens::InHall() || sight.Changes(before, Sight::Now());
        };
        if (!does()) player->Step(1.5);  // some ask somebody else first, or take a picture
        answered[kind] = does();
      } else {
        answered[kind] = true;
      }
      Look(type, "a tap on " + name);
      Spend(type);
    }
    // What the first page offers comes last, since other pages would only show the result.
    std::erase_if(spent, [&first](const auto& kind) { return first.contains(kind.first); });
    if (!first.empty() && player->Open(type)) Spend(type);
  }
  // As the Back key does.
  bool ClosePanel(const ScreenType& type) {
    const Ref<UIBase> screen = UISubsystem::GetUI(type);
    if (!AllScreens::IsOpen(type) || !screen->GetSubTopUI()) return false;
    screen->PopUIBase();
    player->Step(0.5);
    return true;
  }
  // Buys, draws, raises and gives away what this page offers, and watches what comes of it.
  void Spend(const ScreenType& type) {
    constexpr int kQuestions = 3;  // "Do you really want to …?"
    while (const auto button = player->NextButton(type, spent, 1, AllScreens::Taps::Spend)) {
      const std::string name = button->node->name;
      player->Step(engine::SpendingButton::kReading + 0.1);
      player->Tap(button->pixel);
      Watch(type, 0.5);
      for (int i = 0; i < kQuestions && UISubsystem::GetTopUI() != UISubsystem::GetUI(type); ++i) {
        const auto yes = Answer();
        if (!yes) break;
        player->Step(engine::SpendingButton::kReading);
        player->Tap(yes->pixel);
        Watch(type, 0.5);
      }
      Watch(type, 3);
      Look(type, "a tap on " + name);
      if (!player->ReturnTo(type)) return;
    }
  }
  void Watch(const ScreenType& type, double seconds) {
    constexpr double kGlance = 0.25;  // s; effects last longer
    for (; seconds > 0; seconds -= kGlance) {
      player->Step(kGlance);
      Note(type);
    }
  }
  // The button that agrees to what the topmost window asks.
  static std::optional<ScreenChecks::Tappable> Answer() {
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    if (top)
      for (const ScreenChecks::Tappable& one : ScreenChecks::Tappables())
        if (one.node->IsBelow(*top->GetGameObject()) && ScreenChecks::LookOf(*one.node) == "button.main") return one;
    return {};
  }
  // Those without `onClick` show something while they are held.
  static bool IsButton(const Node& node) {
    const auto sample = node.Get<engine::Sample>();
    const auto listener = node.Get<UIEventListener>();
    return node.Get<engine::Button>() && listener && listener->onClick && !(sample && sample->optional);
  }

  std::string asked;  // the last request, or page that the browser has opened
  std::optional<AllScreens> player;
  std::map<std::string, std::string> blank;  // what was so, by kind
  std::set<std::string> filled;              // labels that had a text at some time: they may be empty at others
  std::map<std::string, bool> answered;      // by kind: the tab that is already chosen doesn't
  AllScreens::KnownButtons spent;
};

TEST_P(SeenScreens, AreComplete) {
  constexpr int kMost = 60, kMostOfNewcomers = 8;  // taps on each screen
  for (const auto who : {AllScreens::Who::Rich, AllScreens::Who::Newcomer}) {
    Enter(who);
    for (const ScreenType* type : AllScreens::Part(GetParam(), kShares)) {
      SCOPED_TRACE(type->name);
      if (who == AllScreens::Who::Newcomer && WayTo(type->name)) continue;
      spent.clear();
      if (player->Open(*type)) LookAround(*type, who == AllScreens::Who::Rich ? kMost : kMostOfNewcomers);
      int others = 0;
      for (const ScreenWay& way : ScreenWays()) {
        if (way.screen != type->name || &way == WayTo(type->name)) continue;
        player->CloseAll();
        way.open(*player);
        Watch(*type, 1);
        Look(*type, "it has opened in another way");
        player->Picture(Format("{0}{1}", type->name, ++others));
      }
    }
  }
  for (const auto& [kind, does] : answered)
    if (!does) ADD_FAILURE() << kind << " changes nothing when it is tapped";
  for (const auto& [kind, what] : blank)
    if (!filled.contains(kind)) ADD_FAILURE() << what;
}
INSTANTIATE_TEST_SUITE_P(, SeenScreens, testing::Range(std::size_t(0), kShares));

}  // namespace
