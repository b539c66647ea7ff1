#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// How different two texts are: the fewest characters to insert, delete or replace that make one the other.
// Nothing in the game uses this.
class StringCompute {
public:
  struct Result {
    float Rate = 0;  // 1: equal
    std::int32_t Difference = 0;
  };

  StringCompute() = default;
  StringCompute(std::string_view str1, std::string_view str2) { StringComputeInit(str1, str2); }

  void StringComputeInit(std::string_view str1, std::string_view str2);
  void Compute();
  void Compute(std::string_view str1, std::string_view str2) {
    StringComputeInit(str1, str2);
    Compute();
  }

  const Result& ComputeResult() const { return result_; }

private:
  std::int32_t& At(std::size_t row, std::size_t column) { return matrix_[row * (second_.size() + 1) + column]; }

  std::u16string first_, second_;
  std::vector<std::int32_t> matrix_;  // a row for each beginning of the first text, a column for each of the second
  Result result_;
};
