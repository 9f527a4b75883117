# The enumeration of tags and the list of their names come from data/tags.txt and data/tags/.
function(add_tags target)
    set(folder ${CMAKE_BINARY_DIR}/generated/config)
    set(outputs ${folder}/TagEnumerators.inc ${folder}/TagNames.inc)
    file(GLOB content CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/tags/*.txt)
    add_custom_command(
        OUTPUT ${outputs}
        COMMAND python3 ${CMAKE_SOURCE_DIR}/tools/tags/generate.py ${folder} ${CMAKE_SOURCE_DIR}/data/tags.txt ${content}
        DEPENDS ${CMAKE_SOURCE_DIR}/tools/tags/generate.py ${CMAKE_SOURCE_DIR}/data/tags.txt ${content}
        COMMENT "Generating the tags from data/tags.txt"
        VERBATIM)
    target_sources(${target} PRIVATE ${outputs})
endfunction()
