#pragma once

#include "app/app.h"
#include "scenarios/harness/runner.h"

namespace vantrel {

// One run of the game under the switches of the environment, from its start to its orderly end. The game and
// `playtest` differ only in the loop that they put between the two.
class Session {
public:
    enum Form { InWindow, OnePicture, WithoutDisplay };

    Session();
    // Returns when every worker has ended and every save is on the disk.
    ~Session();

    // When the run cannot begin, says why and gives the exit status.
    std::optional<int> start(Form form);

    // For a run that is cut short: a scenario that still owes its verdict has failed.
    void call_time();

    int exit_status() const;

    App app;

private:
    Status bring_up(Form form);

    std::optional<scenario::Runner> scenarios_;
};

// Gives the exit status.
int print_failure(std::string_view what, const Error& error);

} // namespace vantrel
