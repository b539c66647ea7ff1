#include "engine/input_script.h"

#include "engine/engine.h"
#include "engine/input.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(InputScript, PlaysEventsInTheirTime) {
  Engine engine;
  Input& input = Module<Input>();
  InputScript script("# drive\n 2 shot a b.png\n0.5 key w tap\n1 touch 2 down 10 20.5\n\n");
  std::string commands;
  const Callback<void(const std::string&)> command = [&](const std::string& text) { commands += text; };
  script.Play(0.5, command);
  engine.Step(0.1);
  EXPECT_TRUE(input.Pressed('w') && input.Released('w'));
  script.Play(1.9, command);
  engine.Step(0.1);
  EXPECT_EQ(input.Touches()[0].position, (Vec2{10, 20.5f}));
  EXPECT_FALSE(script.Done());
  script.Play(2, command);
  EXPECT_EQ(commands, "shot a b.png");
  EXPECT_TRUE(script.Done());
  EXPECT_THROW(InputScript("now key w tap"), std::runtime_error);
  EXPECT_THROW(InputScript("1 key nothing tap").Play(1, command), std::runtime_error);
}

}  // namespace
}  // namespace engine
