# Renders Art/sounds/: each effect (.sox) into a file beside the archive, all tunes (.abc) into one wave bank.
set(sound_folder ${CMAKE_BINARY_DIR}/run/Assets/Audio)
set(render bash ${CMAKE_SOURCE_DIR}/Tools/sound.sh)
set(sounds "")

file(GLOB effects CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/sounds/[^.]*.sox)
foreach(recipe IN LISTS effects)
  get_filename_component(name ${recipe} NAME_WE)
  add_custom_command(OUTPUT ${sound_folder}/${name}.wav DEPENDS ${recipe} ${CMAKE_SOURCE_DIR}/Tools/sound.sh
                     COMMAND ${render} ${recipe} ${sound_folder}/${name}.wav COMMENT "Rendering the sound ${name}"
                     VERBATIM)
  list(APPEND sounds ${sound_folder}/${name}.wav)
endforeach()

file(GLOB recipes CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Art/sounds/[^.]*.abc)
set(tunes "")
foreach(recipe IN LISTS recipes)
  get_filename_component(name ${recipe} NAME_WE)
  add_made_files(tune_${name} MAKE ${CMAKE_BINARY_DIR}/tunes/${name}.wav FROM ${recipe} ${CMAKE_SOURCE_DIR}/Tools/sound.sh
                 COMMAND ${render} ${recipe} ${CMAKE_BINARY_DIR}/tunes/${name}.wav COMMENT "Playing the tune ${name}")
  list(APPEND tunes ${CMAKE_BINARY_DIR}/tunes/${name}.wav)
endforeach()
add_custom_command(OUTPUT ${sound_folder}/WaveBank.xwb COMMAND AssetPacker bank ${sound_folder}/WaveBank.xwb ${tunes}
                   DEPENDS AssetPacker ${tunes} COMMENT "Packing the tunes" VERBATIM)
list(APPEND sounds ${sound_folder}/WaveBank.xwb)
