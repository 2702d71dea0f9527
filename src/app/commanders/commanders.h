#pragma once

#include "app/commanders/llm_setup.h"
#include "links/commander/connector.h"
#include "links/llm/llm_link.h"

#include <functional>

// The programs and language models that command a side, and their turns in the frame.
namespace vantrel {

struct WorldSetup;

struct OutsideCommanders {
    std::vector<std::unique_ptr<links::ConnectorLink>> modules; // for the whole run
    PerSide<std::unique_ptr<links::LlmLink>> models;            // end with their world
    LlmSetup setup;

    u64 module_tick = 0, model_tick = 0; // of their last turns
    u32 model_turns = 0;
    // A run without a player waits for every answer, so that it does not depend on who is faster.
    bool patient = false;
    std::function<void(Side, const Command&)> on_model_command;
};

// Reads QORV_CONNECT, QORV_CONNECT2 and QORV_LLMURL. A port that cannot be opened is done without.
void prepare_commanders(OutsideCommanders& commanders);

// Neither a module nor a model can declare war, so two of them would never fight.
bool starts_at_war(const OutsideCommanders& commanders, const WorldSetup& setup);

void forget_world(OutsideCommanders& commanders);

// In the menus a module is shown an empty world, and may press buttons.
void serve_modules(App& app);
// After the drawing, since a model may be sent the picture.
void serve_models(App& app);

} // namespace vantrel
