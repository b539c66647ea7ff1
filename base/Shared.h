#pragma once

// Base of data that travels as `std::shared_ptr` and is asked for by a base or derived class.
struct Shared {
  Shared() = default;
  Shared(const Shared&) = default;
  Shared& operator=(const Shared&) = default;
  virtual ~Shared() = default;
};
