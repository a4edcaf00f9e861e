# Makes each track of Art/Tracks/<id>.json in a step of its own, and the track lists of Art/Tracks/list.json
# (Tools/AssetPacker/Tracks/TrackCommands.h). It leaves three lists to Pictures.cmake: track_files to be packed,
# track_sheets for the list of sheets, and made_cells, the thumbnails that go into sheets as <sheet>/<cell>.png. A
# fourth goes to Assets.cmake: filled_folders, into which a step puts files that only the packer can name.
set(tracks_folder ${CMAKE_SOURCE_DIR}/Art/Tracks)
set(cells_folder ${CMAKE_BINARY_DIR}/cells)
set(track_files "")
set(track_sheets "")
set(track_masks "")
set(made_cells "")
set(filled_folders "")

file(GLOB track_sources CONFIGURE_DEPENDS ${tracks_folder}/[^.]*.json)
# The build must know beforehand which files a step makes, and that depends on what the sources say.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${track_sources})
list(REMOVE_ITEM track_sources ${tracks_folder}/list.json)
file(READ ${tracks_folder}/list.json track_list)

foreach(source IN LISTS track_sources)
  get_filename_component(id ${source} NAME_WE)
  file(READ ${source} text)
  string(REGEX MATCH "\"Land\" *: *\"([a-z_]+)\"" land "${text}")
  set(land ${tracks_folder}/Lands/${CMAKE_MATCH_1}.svg)
  string(REGEX MATCHALL " (spin|bob|sway|glow) +[0-9.]+[ \"]" loops "${text}")
  set(type jpg)
  if(loops OR text MATCHES " (tunnel|roof|bridge|sky|jump|route) |\"Sweep\"|\"Snowfall\"")
    set(type png)
  endif()

  set(class -1)
  set(cells ${cells_folder}/map_preview_thumbs/preview_${id}_thumb.png
            ${cells_folder}/random_mission_map_thumbs/random_${id}_thumb.png)
  if(track_list MATCHES "{[^}]*\"${id}\"[^}]*}")
    set(entry "${CMAKE_MATCH_0}")
    string(JSON class GET "${entry}" class)
    if(entry MATCHES "\"gift\" *: *true")
      list(APPEND cells ${cells_folder}/upgrades_popup/upgrades_${id}_thumb.png)
    endif()
  endif()

  set(folder ${PWAR_CONTENT}/Assets/JSON/LevelDefinitions/${id})
  set(made ${folder}/${id}.map ${folder}/${id}.path ${folder}/${id}.mask ${folder}/${id}.props
           ${PWAR_CONTENT}/Assets/JSON/GameModeDefinitions/Maps/${id}.mode)
  foreach(quality High Ultra)
    set(pictures_folder ${PWAR_CONTENT}/Assets/Textures/${quality})
    list(APPEND made ${pictures_folder}/${id}.${type} ${pictures_folder}/${id}.xml
                     ${pictures_folder}/track_thumbs/${id}_thumb.jpg)
  endforeach()
  set(count 0)
  foreach(loop IN LISTS loops)
    math(EXPR count "${count} + 1")
    list(APPEND made ${folder}/prop_${count}.json)
  endforeach()

  add_made_files(track_${id} MAKE ${made} ${cells} FROM ${source} ${land} WITH "class ${class}"
                 COMMAND AssetPacker track ${tracks_folder} ${id} ${class} ${type} ${PWAR_CONTENT} ${cells_folder}
                 COMMENT "Making the track ${id}")
  list(APPEND track_files ${made})
  list(APPEND track_sheets ${id})
  list(APPEND track_masks ${folder}/${id}.mask)
  list(APPEND made_cells ${cells})
endforeach()

# What was made of a track that is gone must go: the tests read all that lies there.
file(GLOB folders ${PWAR_CONTENT}/Assets/JSON/LevelDefinitions/*)
foreach(folder IN LISTS folders)
  get_filename_component(id ${folder} NAME)
  if(NOT id IN_LIST track_sheets)
    file(REMOVE_RECURSE ${folder} ${PWAR_CONTENT}/Assets/JSON/GameModeDefinitions/Maps/${id}.mode)
  endif()
endforeach()

set(made ${PWAR_CONTENT}/Assets/JSON/tracklist.json ${PWAR_CONTENT}/Assets/JSON/coop_tracklist.json)
add_custom_command(OUTPUT ${made} COMMAND AssetPacker tracklists ${tracks_folder}/list.json ${PWAR_CONTENT}
                   DEPENDS AssetPacker ${tracks_folder}/list.json ${track_masks} COMMENT "Listing the tracks" VERBATIM)
list(APPEND track_files ${made})

# The hall of fame has a card and an icon for each track.
set(made ${PWAR_CONTENT}/Assets/JSON/ScreenDefinitions/MainMenu/HallOfFame.json)
add_custom_command(OUTPUT ${made} COMMAND AssetPacker halloffame ${PWAR_CONTENT} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                   DEPENDS AssetPacker ${tracks_folder}/list.json ${CMAKE_SOURCE_DIR}/Art/HallOfFame.json
                           ${CMAKE_SOURCE_DIR}/Art/achievements/track_icon.json
                   COMMENT "Listing the hall of fame" VERBATIM)
list(APPEND track_files ${made})
list(APPEND filled_folders ${PWAR_CONTENT}/Assets/JSON/UILayout/Achievements)
