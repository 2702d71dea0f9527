#pragma once

#include "bus/query.h"

// Each query has its own kind of reply. None fails: without a world, they answer as for an empty one.
namespace vantrel {

struct App;

reply::Unit answer_query(const App& app, query::NearestFreeUnit);
reply::Pose answer_query(const App& app, query::UnitPose asked);
reply::Camera answer_query(const App& app, query::CameraPose);
reply::Placement answer_query(const App& app, query::PlacementValid);
reply::Building answer_query(const App& app, const query::BuildingNear& asked);
reply::Json answer_query(const App& app, query::State);
reply::Json answer_query(const App& app, query::UiList);
reply::Units answer_query(const App& app, query::VisibleUnits asked);
reply::MapSample answer_query(const App& app, const query::MapSample& asked);
reply::AiScreen answer_query(const App& app, query::AiScreen asked);
reply::Json answer_query(const App& app, const query::ViewerShapes& asked);

// The next frame takes it.
reply::Screenshot answer_query(App& app, const query::Screenshot& asked);

} // namespace vantrel
