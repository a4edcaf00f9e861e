# Draws the sheets of Art/<sheet>/*.svg, the single images of Art/Images/ and the fonts into the build's content folder.
# Sheets are png images. A file Art/<sheet>/type.txt names another type (see Tools/AssetPacker/Picture.h); the word
# "High" behind the type leaves out the quality Ultra, for a sheet that would be too large there.
set(textures ${PWAR_CONTENT}/Assets/Textures)

file(GLOB art CONFIGURE_DEPENDS LIST_DIRECTORIES true ${CMAKE_SOURCE_DIR}/Art/*)
foreach(cell IN LISTS made_cells) # a sheet may have no drawings of its own
  string(REGEX MATCH "([^/]+)/[^/]+$" cell ${cell})
  list(APPEND art ${CMAKE_SOURCE_DIR}/Art/${CMAKE_MATCH_1})
endforeach()
list(REMOVE_DUPLICATES art)
list(REMOVE_ITEM art ${CMAKE_SOURCE_DIR}/Art/Images ${CMAKE_SOURCE_DIR}/Art/Skins) # hats are drawn on heads
set(sheets ${track_sheets})
set(pictures ${track_files})
foreach(folder IN LISTS art)
  get_filename_component(sheet ${folder} NAME)
  file(GLOB cells CONFIGURE_DEPENDS ${folder}/[^.]*.svg)
  set(thumbnails ${made_cells}) # of Tracks.cmake and Skins.cmake
  list(FILTER thumbnails INCLUDE REGEX "/${sheet}/[^/]*$")
  if(NOT cells AND NOT thumbnails)
    continue()
  endif()
  list(APPEND sheets ${sheet})
  set(settings png)
  file(GLOB type_file CONFIGURE_DEPENDS ${folder}/type.txt)
  if(type_file)
    file(STRINGS ${type_file} settings)
    separate_arguments(settings)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${type_file})
  endif()
  list(GET settings 0 type)
  set(made ${textures}/High/${sheet}.${type} ${textures}/High/${sheet}.xml)
  if(NOT High IN_LIST settings)
    list(APPEND made ${textures}/Ultra/${sheet}.${type} ${textures}/Ultra/${sheet}.xml)
  endif()
  add_made_files(sheet_${sheet} MAKE ${made} FROM ${cells} ${thumbnails}
                 COMMAND AssetPacker sheet ${folder} ${textures} ${settings} ${thumbnails} COMMENT "Drawing the sheet ${sheet}")
  list(APPEND pictures ${made})
endforeach()
add_custom_command(OUTPUT ${textures}/SpriteInfo.xml COMMAND AssetPacker index ${textures}/SpriteInfo.xml ${sheets}
                   DEPENDS AssetPacker ${CMAKE_BINARY_DIR}/sheets.txt COMMENT "Listing the sheets" VERBATIM)
list(APPEND pictures ${textures}/SpriteInfo.xml)
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/sheets.txt CONTENT "${sheets}\n")

file(GLOB images CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/Images/[^.]*.svg)
foreach(drawing IN LISTS images)
  get_filename_component(name ${drawing} NAME_WE)
  set(made ${textures}/High/${name}.png ${textures}/Ultra/${name}.png)
  add_made_files(image_${name} MAKE ${made} FROM ${drawing} COMMAND AssetPacker image ${drawing} ${textures} ${name}.png
                 COMMENT "Drawing the image ${name}")
  list(APPEND pictures ${made})
endforeach()

# Draws the fonts of Art/Fonts/<page>.txt, each page again only when its list changed.
find_file(PWAR_FONT_FACE Quicksand-Bold.ttf PATHS /usr/share/fonts/truetype/quicksand REQUIRED)
file(GLOB font_pages CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/Fonts/[^.]*.txt)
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
  add_made_files(fonts_${page} MAKE ${made} FROM ${list} ${PWAR_FONT_FACE} COMMENT "Drawing the fonts of ${page}"
                 COMMAND AssetPacker fonts ${list} ${PWAR_FONT_FACE} ${PWAR_CONTENT}/Assets/Fonts)
  list(APPEND pictures ${made})
endforeach()

add_custom_target(pictures ALL DEPENDS ${pictures})

# Fails when code or data names a cell that nobody drew. It is quick, so it looks with every build of all.
add_custom_target(cells ALL COMMENT "Looking for cells that nobody drew" VERBATIM
                  COMMAND AssetPacker check ${textures} ${CMAKE_SOURCE_DIR}/Game ${CMAKE_SOURCE_DIR}/Framework
                          ${CMAKE_SOURCE_DIR}/Assets ${PWAR_CONTENT})
add_dependencies(cells assets)
