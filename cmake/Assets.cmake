# Lays out build/<preset>/run/, where the program starts: everything packed in one archive, the sounds loose beside it
# (Sounds.cmake).
# What a file is made from decides whether it is made again.
set(run_folder ${CMAKE_BINARY_DIR}/run)
set(packed_files "") # "<name in the archive>|<path>"

file(GLOB_RECURSE assets CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} Assets/[^.]*)
foreach(asset IN LISTS assets)
  string(REGEX REPLACE "^Assets/AssetBundles/" "AssetBundles/" name ${asset}) # the program looks for it there
  list(APPEND packed_files "${name}|${CMAKE_SOURCE_DIR}/${asset}")
endforeach()

# What the build makes of Art/ is packed too. A filled folder is packed whole, and is no dependency: the archive already
# waits for other results of the step that fills it.
foreach(made IN LISTS pictures filled_folders)
  file(RELATIVE_PATH name ${PWAR_CONTENT} ${made})
  list(APPEND packed_files "${name}|${made}")
endforeach()

# The list is written only when it changes; then the archive is packed again, after a deletion too. So it is for another
# password, which the program would not open the old one with.
list(JOIN packed_files "\n" packing_list)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/packed_files.txt CONTENT "${packing_list}\n" @ONLY)
list(TRANSFORM packed_files REPLACE "^[^|]*[|]" "" OUTPUT_VARIABLE packed_paths)
list(REMOVE_ITEM packed_paths ${filled_folders})
add_custom_command(OUTPUT ${run_folder}/Assets/PWAR.jet VERBATIM
  DEPENDS ${CMAKE_BINARY_DIR}/generated/packed_files.txt ${CMAKE_BINARY_DIR}/generated/ArchivePassword.cpp ${packed_paths}
  COMMAND ${CMAKE_COMMAND} -E make_directory ${run_folder}/Assets
  COMMAND AssetPacker archive ${run_folder}/Assets/PWAR.jet ${CMAKE_BINARY_DIR}/generated/packed_files.txt)

add_custom_target(assets ALL DEPENDS ${run_folder}/Assets/PWAR.jet ${sounds})
add_dependencies(assets pictures)
