# Makes the towers' skins (Tools/AssetPacker/Skins.h). Drawings and folders join the lists that Tracks.cmake leaves.
set(made ${cells_folder}/tower_skins/skins.json ${cells_folder}/premium_store_building/skins.json)
file(GLOB skin_sources CONFIGURE_DEPENDS Art/Skins/[^.]* Art/InGame/[^.]*.svg Art/basic_avatars/[^.]*.svg
     Assets/JSON/TowerSprites/[^.]* Assets/JSON/TowerSpriteUpgradeDefinitions/[^.]*)
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/steps/skins.txt CONTENT "${skin_sources}\n") # changes when a hat is taken away
add_custom_command(OUTPUT ${made} COMMAND AssetPacker skins ${PWAR_CONTENT} ${cells_folder} VERBATIM
                   DEPENDS AssetPacker ${CMAKE_BINARY_DIR}/steps/skins.txt ${skin_sources}
                   WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Making the towers' skins")
list(APPEND made_cells ${made})
foreach(folder TowerSprites TowerSkinDefinitions ProjectileSkinDefinitions)
  list(APPEND filled_folders ${PWAR_CONTENT}/Assets/JSON/${folder})
endforeach()
