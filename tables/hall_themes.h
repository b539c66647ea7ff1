#pragma once

// A player's hall has one of several looks: titles of a type of their own (StdTitle). This one is free.
inline constexpr int kFirstHallTheme = 40000;
