#pragma once

#include <functional>
#include <string>

// What a logout must clear besides the stores of LoginDatas, which are cleared automatically: caches that live for the
// whole run.
namespace LoginClear {

// Steps run in the order in which they were added, whatever one of them throws.
void Add(std::string name, std::function<void()> step);
void Run();

}  // namespace LoginClear
