// Training files: trails that teach. While they replay the steps of a lesson, comments in them show texts
// (training_text.h), wait for the user, and check what he does (training_checks.h).
#pragma once

int train_sp_functions(int on); // switches the actions of lessons on, until the next trail has ended
void disarm_step_stop();        // until then the user is asked after each step whether to go on

// Live input for a while, out of the middle of a trail.
class live_input {
public:
    live_input();
    ~live_input();
    live_input(const live_input &) = delete;

private:
    int mode, version, brake_route;
};
