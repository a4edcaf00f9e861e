# Draws the sheets of Art/<sheet>/*.svg into the build's content folder, each again only when one of its cells changed,
# and the fonts.
# Sheets are png images. A file Art/<sheet>/type.txt names another type: see Tools/AssetPacker/Picture.h.
set(PWAR_CONTENT ${CMAKE_BINARY_DIR}/content) # what the build makes of Art/, laid out like Assets/ and packed with it
set(textures ${PWAR_CONTENT}/Assets/Textures)
set(pack ${CMAKE_COMMAND} -E env ASAN_OPTIONS=detect_leaks=0 $<TARGET_FILE:AssetPacker>)

file(GLOB art CONFIGURE_DEPENDS LIST_DIRECTORIES true ${CMAKE_SOURCE_DIR}/Art/*)
set(sheets "")
set(pictures "")
foreach(folder IN LISTS art)
  file(GLOB cells CONFIGURE_DEPENDS ${folder}/*.svg)
  if(NOT cells)
    continue()
  endif()
  get_filename_component(sheet ${folder} NAME)
  list(APPEND sheets ${sheet})
  set(type png)
  file(GLOB type_file CONFIGURE_DEPENDS ${folder}/type.txt)
  if(type_file)
    file(STRINGS ${type_file} type)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${type_file})
  endif()
  set(made ${textures}/High/${sheet}.${type} ${textures}/High/${sheet}.xml ${textures}/Ultra/${sheet}.${type}
      ${textures}/Ultra/${sheet}.xml)
  add_custom_command(OUTPUT ${made} COMMAND ${pack} sheet ${folder} ${textures} ${type}
                     DEPENDS AssetPacker ${cells} COMMENT "Drawing the sheet ${sheet}")
  list(APPEND pictures ${made})
endforeach()
add_custom_command(OUTPUT ${textures}/SpriteInfo.xml COMMAND ${pack} index ${textures}/SpriteInfo.xml ${sheets}
                   DEPENDS AssetPacker ${CMAKE_BINARY_DIR}/sheets.txt COMMENT "Listing the sheets")
list(APPEND pictures ${textures}/SpriteInfo.xml)
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/sheets.txt CONTENT "${sheets}\n")

# Draws the fonts of Art/Fonts/<page>.txt, each page again only when its list changed.
find_file(PWAR_FONT_FACE Quicksand-Bold.ttf PATHS /usr/share/fonts/truetype/quicksand REQUIRED)
file(GLOB font_pages CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/Fonts/*.txt)
foreach(list IN LISTS font_pages)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
  get_filename_component(page ${list} NAME_WE)
  file(STRINGS ${list} fonts REGEX "^[a-z]")
  set(made "")
  foreach(quality High Ultra)
    list(APPEND made ${PWAR_CONTENT}/Assets/Fonts/${quality}/${page}.png)
    foreach(font IN LISTS fonts)
      string(REGEX MATCH "^[^ ]+" font ${font})
      list(APPEND made ${PWAR_CONTENT}/Assets/Fonts/${quality}/${font}.fnt)
    endforeach()
  endforeach()
  add_custom_command(OUTPUT ${made} COMMAND ${pack} fonts ${list} ${PWAR_FONT_FACE} ${PWAR_CONTENT}/Assets/Fonts
                     DEPENDS AssetPacker ${list} COMMENT "Drawing the fonts of ${page}")
  list(APPEND pictures ${made})
endforeach()

# Fails when code or data names a cell that nobody drew.
file(GLOB_RECURSE naming CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Game/*.cpp ${CMAKE_SOURCE_DIR}/Framework/*.cpp
     ${CMAKE_SOURCE_DIR}/Assets/*.json ${CMAKE_SOURCE_DIR}/Assets/*.lua)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/cells.checked
                   COMMAND ${pack} check ${CMAKE_SOURCE_DIR}/Art ${CMAKE_SOURCE_DIR}/Game ${CMAKE_SOURCE_DIR}/Framework
                           ${CMAKE_SOURCE_DIR}/Assets
                   COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/cells.checked
                   DEPENDS AssetPacker ${naming} COMMENT "Looking for cells that nobody drew")
add_custom_target(pictures ALL DEPENDS ${pictures} ${CMAKE_BINARY_DIR}/cells.checked)
