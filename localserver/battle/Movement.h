#pragma once

#include "localserver/battle/BattlePlan.h"
#include "rules/battle/MapSpot.h"

#include <cstdint>
#include <optional>

struct StdVehicle;

namespace localserver {

class Seat;

// How a vehicle gets from one place to the next. Its game reports where it is; the server drives a vehicle of its own
// there, as fast as the real one can, and all see, hit, ram and touch this one (`Seat::place`). Honest games report
// places that it reaches at once, so nothing changes for them. The jump of a modified game becomes a drive:
//
// - No vehicle is faster than its values say, gathers speed sooner, drives aside, or spins.
// - Nobody drives a wreck, before the start, or for a player who has left. Others can push such vehicles ahead of them.
// - After a pause of its connection, a vehicle may be as far as it can have driven in that time. But one that stood
//   when a shell was fired at it hasn't set off before the server hears of it, until the shell has passed.
class Movement {
public:
  explicit Movement(Seat& vehicle) : vehicle_(vehicle) {}

  // How the others see it drive on from its place, until they hear more.
  struct Course {
    int frame = 0;  // in which it was at its place
    int orders = 0, directions = 0, states = 0;
    float speed = 0, turnSpeed = 0, slideSpeed = 0;  // thousandths of metres and degrees a second
    bool drives = false;                             // it was ordered to, or reports it
  };
  const Course& Now() const { return course_; }
  float SeenAhead(int frame) const;  // metres from its place to where they see it in this frame
  float SeenAhead() const;           // the same now

  // ---- what its game says. They throw TooLate if it couldn't know what has happened meanwhile

  void Order(int& frame);  // to drive. Changes the frame to when the others see it set off
  // Changes both to where the vehicle is and how it drives on. False: that isn't what its game has reported.
  bool Report(Place& at, Course& course);
  struct Impulse {
    int power = 0, angle = 0, turn = 0;  // mass × speed; degrees; at top speed up to 600
  };
  void Push(Seat& other, Impulse& impulse, int frame);  // changes it to what this vehicle can do

  // ---- what happens to it

  void Put();               // the server has put it where it is, or stopped it there
  void Join();              // the same, and its player begins to drive
  void Wreck(float falls);  // `falls`: metres from there to where its wreck may fall
  void ShotAt(int until);   // a shell may be on its way to it until this frame
  // Each frame; `heard`: the messages of its game arrive without a pause. True: all need to hear where it is now.
  bool Step(bool heard);
  bool IsStuck() const;  // its player has tried for 3 s in vain to get away from something that can hold it

private:
  float Ability(std::uint32_t prop, float StdVehicle::* column, float usual) const;
  float Fastest() const;
  float Gathers() const;
  float TopSpeed(MapSpot direction, float heading) const;
  bool IsDriven(int frame) const;
  bool IsFixed() const;
  bool Touches(const Seat& other) const;
  float Pushed(MapSpot direction) const;
  bool IsHeld() const;  // a house, steep ground or another vehicle is so near that it can stop it
  bool MayNotKnow(int frame) const;
  int OldestFrame() const;
  void SetOff();
  bool DriveTo(const Place& to, int frame, float speed);
  void LimitHeight(Place& at) const;
  bool TurnTo(float heading, float seconds);
  void CountTries();

  Seat& vehicle_;
  Course course_;
  struct Drive {                  // what `DriveTo` changes, beside the vehicle's place
    int driven = 0, moved = 0;    // until when it has driven: frames of its game, and of the server
    MapSpot velocity{}, drift{};  // metres a second: now, and on average of about a second
    float pressed = 0;            // metres a second that it has gathered while something stopped it
    float ahead = 0, turned = 0;  // metres and degrees that it has got on sooner than it can
  } drive_;
  std::optional<Place> goal_;                  // where its game has stopped, while it is still on the way there
  int wasPushedAt_ = -1000, hasPushedAt_ = 0;  // frames in which others have last pushed it, and it others
  int put_ = -1000, shotAt_ = 0;               // frames of the last `Put`, and until which a shell may hit it
  int waited_ = 0;                             // frames that it has driven since its game last said where
  int setOff_ = 0;                             // frame of the last order for the others, who ignore stops before it
  Place stood_;                                // where it was when it last got on
  int vain_ = 0;                               // frames that it has tried in vain to drive on from there
  int tried_ = 0;                              // when it last tried to drive
};

}  // namespace localserver
