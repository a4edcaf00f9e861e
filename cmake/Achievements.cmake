# Writes the list of the hall of fame: the cards of Art/HallOfFame.json, then one for each track of Art/Tracks/list.json
# and one for each of its co-op tracks, with their icons. It adds what it writes to track_files (Tracks.cmake).
set(written_cards ${CMAKE_SOURCE_DIR}/Art/HallOfFame.json)
set(card_icon ${CMAKE_SOURCE_DIR}/Art/achievements/track_icon.json.in)
set(achievement_table ${CMAKE_SOURCE_DIR}/Game/Managers/AchievementIds.cpp)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${written_cards} ${achievement_table})
file(READ ${achievement_table} achievement_ids)
file(READ ${written_cards} cards)
string(REGEX REPLACE "[ \n]*][ \n]*}[ \n]*$" "" cards "${cards}")

# The record is the track's name in a player's profile; the emblem is a cell of the sheet "achievements".
function(add_track_card track record text emblem)
  if(NOT achievement_ids MATCHES "{\"${record}\", \"[A-Z]+_([A-Za-z0-9]+)\"}")
    message(STATUS "${record} has no achievement, and gets no card in the hall of fame")
    return()
  endif()
  string(TOUPPER ${track} name)
  string(APPEND cards ",\n    {\"Type\": \"${CMAKE_MATCH_1}\", \"Icon\": \"\", \"CompletedIcon\": \"track_${record}\", "
         "\"Replayable\": false, \"BackupTitle\": \"${text}\", \"Subject\": \"LOC_TRACK_${name}\", "
         "\"BackupDescriptionUnAchieved\": \"${text}_GOAL\", \"BackupDescriptionAchieved\": \"${text}_DONE\"}")
  set(icon ${PWAR_CONTENT}/Assets/JSON/UILayout/Achievements/track_${record}.json)
  configure_file(${card_icon} ${icon} @ONLY)
  set(cards "${cards}" PARENT_SCOPE)
  set(track_files ${track_files} ${icon} PARENT_SCOPE)
endfunction()

string(REGEX MATCHALL "{[^}]*}" listed_tracks "${track_list}")
foreach(entry IN LISTS listed_tracks)
  string(JSON id GET "${entry}" id)
  add_track_card(${id} ${id} LOC_ACH_TRACK gold_medal)
endforeach()
list(FILTER listed_tracks INCLUDE REGEX "\"coop\" *: *true")
foreach(entry IN LISTS listed_tracks)
  string(JSON id GET "${entry}" id)
  add_track_card(${id} ${id}_coop LOC_ACH_COOP_TRACK coop_icon_shared)
endforeach()

set(made ${PWAR_CONTENT}/Assets/JSON/ScreenDefinitions/MainMenu/HallOfFame.json)
file(CONFIGURE OUTPUT ${made} CONTENT "${cards}\n]}\n" @ONLY)
list(APPEND track_files ${made})
