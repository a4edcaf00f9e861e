# Writes the numbered missions from their recipe, and lays each emblem of Art/Missions/Emblems/ over the track of the
# special mission of its name (Tools/AssetPacker/Missions.h). Both join the lists that Tracks.cmake leaves.
set(missions_recipe ${CMAKE_SOURCE_DIR}/Art/Missions/numbered.json)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${missions_recipe})
file(READ ${missions_recipe} text)
string(JSON count GET "${text}" Count)
math(EXPR last "${count} - 1")
set(made "")
foreach(number RANGE ${last})
  list(APPEND made ${PWAR_CONTENT}/Assets/JSON/GameModeDefinitions/missions/${number}.txt)
endforeach()
add_custom_command(OUTPUT ${made} COMMAND AssetPacker missions ${missions_recipe} ${PWAR_CONTENT} VERBATIM
                   DEPENDS AssetPacker ${missions_recipe} ${PWAR_CONTENT}/Assets/JSON/tracklist.json
                   COMMENT "Writing the numbered missions")
list(APPEND track_files ${made})

file(GLOB emblems CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/Missions/Emblems/[^.]*.svg)
foreach(emblem IN LISTS emblems)
  get_filename_component(name ${emblem} NAME_WE)
  set(mission ${CMAKE_SOURCE_DIR}/Assets/JSON/GameModeDefinitions/special_missions/${name}.mode)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${mission})
  file(READ ${mission} text)
  string(REGEX MATCH "\"qz_track\" *: *\"([a-z_]+)\"" track "${text}")
  set(track ${cells_folder}/random_mission_map_thumbs/random_${CMAKE_MATCH_1}_thumb.png)
  set(made ${cells_folder}/special_mission_map_thumbs/special_${name}_thumb.png)
  add_custom_command(OUTPUT ${made} COMMAND AssetPacker emblem ${track} ${emblem} ${made} VERBATIM
                     DEPENDS AssetPacker ${track} ${emblem} COMMENT "Drawing the thumbnail of ${name}")
  list(APPEND made_cells ${made})
endforeach()
