// The world's one way forward: WorldStep. It runs the simulation's passes in a fixed order, in
// sub-steps, with the players' inputs applied where they fall.
#pragma once

constexpr int kShortestStep = 4;  // ticks

void WorldStep(int target_tick);
// Sets the length of the sub-step, and the number of such steps in a second.
void SetStepTicks(int ticks);

// While an ObjectStep lives, the step is as long as its object still has to move: the world's whole
// step, or from the object's own clock to the step's end.
class ObjectStep {
public:
    explicit ObjectStep(int row);
    ~ObjectStep();
    ObjectStep(const ObjectStep&) = delete;
    ObjectStep& operator=(const ObjectStep&) = delete;

    int EndTick() const { return end_tick_; }
    bool IsDone() const { return done_; }  // the object has no time left to move

private:
    int old_ticks_, end_tick_;
    bool done_;
};
