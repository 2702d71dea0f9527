#pragma once

#include "scenarios/table.h"

#include <list>
#include <vector>

namespace vantrel {
struct App;
}

namespace vantrel::scenario {

// A scenario that is switched on.
struct Chosen {
    const Row* row;
    std::string value; // of its switch
    std::string folder;
};

std::vector<Chosen> chosen_by_env();

// Plays scenarios side by side, from the App's hooks. The first that ends the run sets the App's exit status.
class Runner {
public:
    Runner(App& app, std::span<const Chosen> chosen);
    ~Runner();
    Runner(const Runner&) = delete;

    // Of the first scenario with this trait.
    std::optional<std::string_view> tag_with(Trait trait) const;

    // By the verdicts so far: 1 if any has failed, else 2 if any saw nothing, else 0.
    int status() const;

    // For a run that is cut short: fails each scenario that still owes its verdict.
    void call_time();

private:
    struct Running;

    void seed(WorldSetup& setup, StartedWorld& world);
    void run(Hook hook);
    void step(Running& running, Hook hook);
    void pass_over_picture();
    void fail_for_lost_picture();
    void announce_endings();

    App& app_;
    std::list<Running> running_;
    bool intro_forced_;
    bool told_of_no_pictures_ = false;
};

} // namespace vantrel::scenario
