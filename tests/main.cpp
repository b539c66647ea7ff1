// The game, with the tests of one folder: `test_net` is a link to this program, which then loads test_net.so beside it.
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <iostream>
#include <string>

int main(int count, char** words) {
  if (!dlopen((std::string(words[0]) + ".so").c_str(), RTLD_LAZY)) {
    std::cerr << dlerror() << "\n";
    return 1;
  }
  testing::InitGoogleMock(&count, words);
  return RUN_ALL_TESTS();
}
