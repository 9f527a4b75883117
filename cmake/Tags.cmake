# The enumeration of tags and the list of their names come from data/tags.txt.
function(add_tags target)
    set(folder ${CMAKE_BINARY_DIR}/generated/config)
    set(outputs ${folder}/TagEnumerators.inc ${folder}/TagNames.inc)
    add_custom_command(
        OUTPUT ${outputs}
        COMMAND python3 ${CMAKE_SOURCE_DIR}/tools/tags/generate.py ${CMAKE_SOURCE_DIR}/data/tags.txt ${folder}
        DEPENDS ${CMAKE_SOURCE_DIR}/tools/tags/generate.py ${CMAKE_SOURCE_DIR}/data/tags.txt
        COMMENT "Generating the tags from data/tags.txt"
        VERBATIM)
    target_sources(${target} PRIVATE ${outputs})
endfunction()
