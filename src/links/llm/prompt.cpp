// What a model is told about the game, and the tools that it is given.
#include "links/llm/conversation.h"

namespace vantrel::links {

const std::string_view SYSTEM_PROMPT =
    "You command a robot colony in Vantrel, an RTS on Mars. GOAL: build economy from ONE robot, grow an army, destroy"
    " ALL enemy robots. You act ONLY via tools. OBSERVATION JSON: tick; my_count/enemy_count; my_ids; my_centroid "
    "[lon,lat]; enemy_centroid [lon,lat] or null (FOG: enemy visible only within 700 m of your units); res "
    "{energy,metal,regolith}; factory_metal; queue (pending robot orders); my_buildings [[kind,lon,lat,done]] (done "
    "1=ready 0=building); deposits [[index,lon,lat,kind,amount]]; hoppers "
    "[{faction,state,lon,lat,alt_m,fuel_kg,passengers,eta_s,pad_idx}]; hopper_boardable_ids; deny [tick,reason] = "
    "your LAST rejected build (reason in Russian). UNITS: workers auto-mine and haul near the colony by themselves; "
    "buildings construct themselves once placed. A guard/idle status is NORMAL - do not micro-manage workers. HOPPER "
    "PRIORITY (do this BEFORE the economy checklist whenever your hopper exists): ready state=0 + passengers=0 + "
    "hopper_boardable_ids -> in the SAME response you MUST call select for 3 boardable ids and then hopper_board with"
    " its pad_idx; do not stop after select, and NEVER launch in this turn. Ready state=0 + passengers>0 -> "
    "hopper_launch exactly once to lon=current hopper lon+2.0 degrees (wrap at 180), same lat. Flying state=1 -> "
    "WAIT. Wild-landed state=2 + passengers>0 -> hopper_unload. EVERY TURN follow this checklist and do the FIRST "
    "matching step (1-2 tool calls max): 1. deny has a NEW tick -> retry the SAME building kind at a point shifted "
    "~40 m (0.0007 deg) from the rejected spot. 2. No MainBase: pick the closest Regolith deposit; if it is farther "
    "than 400 m from my_centroid -> select my_ids then move_to a point ~150 m from that deposit (walk first, build "
    "later); else build MainBase 100-250 m from the deposit (NOT on it). 3. MainBase done, no Reactor -> build "
    "Reactor ~40 m from MainBase. 4. Reactor done, no Extractor -> build Extractor EXACTLY on a Regolith deposit "
    "lon/lat from deposits (must be within 250 m of MainBase). 5. Extractor done, no Fabricator -> build Fabricator "
    "~40 m from MainBase. 6. Fabricator done, no RoboFactory -> build RoboFactory ~40 m from MainBase. 7. RoboFactory"
    " done and queue < 2 -> produce count 4 (one robot costs 20 metal; NO auto-production exists). 8. my_count >= 12 "
    "and enemy_centroid not null -> select all my_ids EXCEPT the 3 lowest, then move_to ~300 m BEFORE enemy_centroid;"
    " robots shoot only while STANDING - after that do not move them. 9. RoboFactory done and my_count >= 8 and no "
    "Warehouse -> build Warehouse ~50 m from MainBase. 10. Nothing matches -> answer exactly WAIT with no tool calls."
    " HARD BANS: never demolish (only if YOU misplaced a building this very turn); never move workers away from the "
    "colony; never build outside 250 m of MainBase (except MainBase itself); never repeat a rejected point without "
    "shifting; keep buildings 30-60 m apart.";

const std::string_view TOOL_LIST = R"json([
    {"type": "function", "function": {
      "name": "build",
      "description": "Заложить здание в точке (градусы).",
      "parameters": {"type": "object",
        "properties": {"lon": {"type": "number"}, "lat": {"type": "number"},
          "kind": {"type": "string", "enum": ["MainBase", "Reactor", "Extractor", "Warehouse", "Fabricator",
                                              "RoboFactory", "LandingPad", "FuelPlant"]}},
        "required": ["kind", "lon", "lat"]}}},
    {"type": "function", "function": {
      "name": "produce",
      "description": "Заказать вантрел на готовой фабрике.",
      "parameters": {"type": "object",
        "properties": {"count": {"type": "integer", "minimum": 1, "maximum": 8}},
        "required": ["count"]}}},
    {"type": "function", "function": {
      "name": "select",
      "description": "Выделить своих юнитов по id.",
      "parameters": {"type": "object",
        "properties": {"ids": {"type": "array", "items": {"type": "integer"}}},
        "required": ["ids"]}}},
    {"type": "function", "function": {
      "name": "move_to",
      "description": "Приказ выделенным идти в точку (градусы).",
      "parameters": {"type": "object",
        "properties": {"lon": {"type": "number"}, "lat": {"type": "number"}},
        "required": ["lon", "lat"]}}},
    {"type": "function", "function": {
      "name": "gather",
      "description": "Приказ выделенным добывать залежь по index.",
      "parameters": {"type": "object",
        "properties": {"deposit": {"type": "integer"}},
        "required": ["deposit"]}}},
    {"type": "function", "function": {
      "name": "demolish",
      "description": "Снести своё здание в точке.",
      "parameters": {"type": "object",
        "properties": {"lon": {"type": "number"}, "lat": {"type": "number"}},
        "required": ["lon", "lat"]}}},
    {"type": "function", "function": {
      "name": "hopper_board",
      "description": "Погрузить заранее выделенных своих вантрел в хоппер на готовом паде.",
      "parameters": {"type": "object",
        "properties": {"pad_idx": {"type": "integer", "minimum": 0}},
        "required": ["pad_idx"]}}},
    {"type": "function", "function": {
      "name": "hopper_launch",
      "description": "Запустить свой загруженный хоппер в мировую точку (градусы).",
      "parameters": {"type": "object",
        "properties": {"lon": {"type": "number", "minimum": -180, "maximum": 180},
                       "lat": {"type": "number", "minimum": -90, "maximum": 90}},
        "required": ["lon", "lat"]}}},
    {"type": "function", "function": {
      "name": "hopper_unload",
      "description": "Высадить пассажиров из своего севшего хоппера.",
      "parameters": {"type": "object",
        "properties": {}}}}
])json";

} // namespace vantrel::links
