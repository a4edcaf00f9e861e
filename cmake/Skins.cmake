# Makes the towers' skins of Art/Skins/list.json from the towers' own drawings. "Towers" says in which tones a tower's
# vest and tool are drawn, and each entry of "Skins" which tones take their place, and if need be that of the fur.
# Where there is a hat, Art/Skins/<Look>.svg, whatever has a monkey's head wears it. A skin, named <Look><Tower>, gets
#
#   - a copy of every stage file of the tower and its aircraft, "<skin>_<file>.json";
#   - their cells in the sheet tower_skins: "<skin>_<cell>" where a tone changed, and the others too, under their own
#     names, so that a tower is still drawn from one texture;
#   - two icons from the tower's portrait, in the sheet premium_store_building;
#   - its definition, in the folder that the game reads and in the shop's.
#
# It leaves to Pictures.cmake: skin_files to be packed, the folder skin_sheet, and more made_cells.
set(skins_folder ${CMAKE_BINARY_DIR}/skins)
set(skin_sheet ${skins_folder}/tower_skins)
set(made_json ${PWAR_CONTENT}/Assets/JSON)

function(read_skin_source out path)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${path})
  file(READ ${CMAKE_SOURCE_DIR}/${path} text)
  set(${out} "${text}" PARENT_SCOPE)
endfunction()

# Only a change touches the file.
function(write_skin_file path text)
  file(CONFIGURE OUTPUT ${path} CONTENT "@text@" @ONLY)
  set_property(GLOBAL APPEND PROPERTY written_skin_files ${path})
endfunction()

# Adds to `old_tones` and `new_tones` what becomes of one part, "Vest", "Tool" or "Fur", in `skin`.
macro(list_tone_changes part drawn)
  string(JSON wanted GET "${skin}" ${part})
  string(REGEX MATCHALL "[a-z]+" colours "${drawn}")
  foreach(colour IN LISTS colours)
    foreach(tone RANGE 2)
      string(JSON old GET "${skin_list}" Tones ${colour} ${tone})
      string(JSON new GET "${skin_list}" Tones ${wanted} ${tone})
      list(APPEND old_tones ${old})
      list(APPEND new_tones ${new})
    endforeach()
  endforeach()
endmacro()

# A tone that was put in is marked until the end: it may be one of those that are still to be replaced.
function(recolour out drawing)
  foreach(old new IN ZIP_LISTS old_tones new_tones)
    string(REPLACE "#${old}" "#!${new}" drawing "${drawing}")
  endforeach()
  string(REPLACE "#!" "#" drawing "${drawing}")
  set(${out} "${drawing}" PARENT_SCOPE)
endfunction()

# The hat lies between head and face.
function(put_on_hat out drawing)
  string(REPLACE "<g id=\"face\">" "${hat}<g id=\"face\">" dressed "${drawing}")
  set(${out} "${dressed}" PARENT_SCOPE)
endfunction()

function(make_skinned_stage file)
  read_skin_source(stage Assets/JSON/TowerSprites/${file})
  string(REGEX MATCHALL "\"sprite\": *\"[^\"]+" parts "${stage}")
  list(TRANSFORM parts REPLACE ".*\"" "")
  list(REMOVE_DUPLICATES parts)
  foreach(part IN LISTS parts)
    set(name ${id}_${part})
    if(part MATCHES "[.]json$")
      make_skinned_stage(${part})
    else()
      read_skin_source(plain Art/InGame/${part}.svg)
      recolour(recoloured "${plain}")
      put_on_hat(drawing "${recoloured}")
      if(NOT drawing STREQUAL recoloured) # the cell grows round its centre, the pivot, until the hat fits
        string(REGEX REPLACE "width=.* viewBox=\"[^\"]+\"" "width=\"120\" height=\"140\" viewBox=\"-60 -70 120 140\""
               drawing "${drawing}")
      endif()
      if(drawing STREQUAL plain OR part MATCHES "^blossom_") # the blossoms are everybody's
        set(name ${part})
        set(drawing "${plain}")
      endif()
      write_skin_file(${skin_sheet}/${name}.svg "${drawing}")
    endif()
    string(REPLACE "\"${part}\"" "\"${name}\"" stage "${stage}")
  endforeach()
  string(REPLACE "\"InGame\"" "\"tower_skins\"" stage "${stage}")
  write_skin_file(${made_json}/TowerSprites/${id}_${file} "${stage}")
endfunction()

# As many pixels as `margin` says stay free at the left.
function(make_skin_icon name pixels margin)
  read_skin_source(portrait Art/basic_avatars/${tower}_avatar.svg)
  recolour(icon "${portrait}")
  put_on_hat(icon "${icon}")
  # A margin, for the hat sticks out of the portrait.
  string(REGEX REPLACE "(<svg[^>]*) width=\"[0-9]+\" height=\"[0-9]+\""
         "\\1 x=\"9\" y=\"9\" width=\"82\" height=\"82\" overflow=\"visible\"" icon "${icon}")
  math(EXPR width "${pixels} + ${margin}")
  math(EXPR left "-100 * ${margin} / ${pixels}")
  math(EXPR view "100 - ${left}")
  set(icon "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"${width}\" height=\"${pixels}\" viewBox=\"${left} 0 ${view} 100\">
${icon}</svg>\n")
  write_skin_file(${skins_folder}/${name}.svg "${icon}")
  set(cell premium_store_building/${name}.png)
  add_custom_command(OUTPUT ${skins_folder}/Ultra/${cell} DEPENDS AssetPacker ${skins_folder}/${name}.svg VERBATIM
                     COMMAND AssetPacker image ${skins_folder}/${name}.svg ${skins_folder} ${cell}
                     COMMENT "Drawing the icon ${name}")
  set(made_cells ${made_cells} ${skins_folder}/Ultra/${cell} PARENT_SCOPE)
endfunction()

function(make_skin skin)
  string(JSON tower GET "${skin}" Tower)
  string(JSON look GET "${skin}" Look)
  set(id ${look}${tower})
  foreach(part Vest Tool)
    string(JSON drawn GET "${skin_list}" Towers ${tower} ${part})
    list_tone_changes(${part} "${drawn}")
  endforeach()
  string(JSON fur ERROR_VARIABLE no_fur GET "${skin}" Fur)
  if(NOT no_fur)
    list_tone_changes(Fur fur)
  endif()
  set(hat "")
  if(EXISTS ${CMAKE_SOURCE_DIR}/Art/Skins/${look}.svg)
    read_skin_source(hat Art/Skins/${look}.svg)
    string(REGEX REPLACE "</?svg[^>]*>" "" hat "${hat}")
  endif()

  string(JSON aircraft ERROR_VARIABLE none GET "${skin_list}" Towers ${tower} Aircraft)
  if(none)
    set(aircraft "")
  endif()
  set(entries "")
  foreach(type ${tower} ${aircraft})
    read_skin_source(looks Assets/JSON/TowerSpriteUpgradeDefinitions/${type}.json)
    string(REGEX MATCHALL "\"[0-9]+\": *\"[^\"]+" stages "${looks}")
    list(TRANSFORM stages REPLACE ".*\"(.*)" "\\1.json")
    foreach(file IN LISTS stages)
      make_skinned_stage(${file})
      list(APPEND entries
           "\"${file}\": {\"Prefix\": \"${id}_\", \"Name\": \"${file}\", \"Location\": \"Assets/JSON/TowerSprites/\"}")
    endforeach()
  endforeach()
  list(JOIN entries ",\n  " entries)

  make_skin_icon(${id}_icon 160 0)
  make_skin_icon(${id}_small_icon 44 20) # beside the frame of the tower's card, on which its place lies
  string(JSON cost GET "${skin_list}" Cost)
  foreach(folder ProjectileSkinDefinitions TowerSkinDefinitions)
    write_skin_file(${made_json}/${folder}/${id}.json
                    "{\"ID\": \"${id}\", \"RequiresTower\": \"${tower}\", \"Cost\": ${cost},
 \"DisplayIcon\": \"${id}_icon\", \"SmallIcon\": \"${id}_small_icon\", \"TowerMap\": {\n  ${entries}}}\n")
  endforeach()
  set(skin_definitions ${skin_definitions} "\"${id}.json\"" PARENT_SCOPE)
  set(made_cells ${made_cells} PARENT_SCOPE)
endfunction()

read_skin_source(skin_list Art/Skins/list.json)
string(JSON skin_count LENGTH "${skin_list}" Skins)
math(EXPR last_skin "${skin_count} - 1")
set(skin_definitions "")
foreach(index RANGE ${last_skin})
  string(JSON skin GET "${skin_list}" Skins ${index})
  make_skin("${skin}")
endforeach()
list(JOIN skin_definitions ", " skin_definitions)
foreach(folder ProjectileSkinDefinitions TowerSkinDefinitions)
  write_skin_file(${made_json}/${folder}/CacheList.json "{\"Files\": [${skin_definitions}]}\n")
endforeach()

# What an earlier run has written, and this one has not, must go: the packer takes a sheet's whole folder.
get_property(skin_files GLOBAL PROPERTY written_skin_files)
list(REMOVE_DUPLICATES skin_files)
file(GLOB stale ${skin_sheet}/* ${made_json}/TowerSprites/* ${made_json}/*SkinDefinitions/*)
list(REMOVE_ITEM stale ${skin_files})
if(stale)
  file(REMOVE ${stale})
endif()
list(FILTER skin_files INCLUDE REGEX "[.]json$")
