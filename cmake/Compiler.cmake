# Language, warnings, linker and compiler cache: the same for every target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

set(CMAKE_CXX_FLAGS_DEVELOPMENT "-O1 -g1")  # not CACHE: project() has put an empty one there
set(CMAKE_C_FLAGS_DEVELOPMENT "-O1 -g1")
set(GAME_SANITIZE "" CACHE STRING "Sanitizers to build with, separated by commas")
option(GAME_WARNINGS_AS_ERRORS "Fail on compiler warnings, as CI does" $ENV{GAME_WARNINGS_AS_ERRORS})
option(GAME_FUZZ "Build the fuzz targets" OFF)

# Single precision must give the same bits in every build: no fused multiply-add, no fast-math.
add_compile_options(-ffp-contract=off -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -Werror=return-type
                    -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
# The libraries are shared, so a changed source relinks one library and no program, and a class that registers itself is
# never dropped by the linker. Calls and thread-local variables inside a library cost what they would in a program.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
add_compile_options(-fno-semantic-interposition -ftls-model=initial-exec)
string(APPEND CMAKE_SHARED_LINKER_FLAGS " -Wl,-Bsymbolic-functions")
if(NOT GAME_SANITIZE)  # the sanitizers' runtime is linked into the program only
    string(APPEND CMAKE_SHARED_LINKER_FLAGS " -Wl,--no-undefined")
endif()

# The game reads what other players have saved, so a memory error there must end the game rather than run foreign code.
if(NOT GAME_SANITIZE)
    add_compile_options(-fstack-protector-strong)
    add_compile_definitions(_FORTIFY_SOURCE=2)
    add_link_options(-Wl,-z,relro,-z,now)
endif()

if(GAME_WARNINGS_AS_ERRORS)
    add_compile_options(-Werror)
endif()
if(GAME_SANITIZE)
    add_compile_options(-fsanitize=${GAME_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=undefined)
    file(RELATIVE_PATH ignorelist ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/cmake/sanitizers-ignore.txt)
    add_compile_options(-fsanitize-ignorelist=${ignorelist})  # relative: the compiler cache serves every checkout
    add_link_options(-fsanitize=${GAME_SANITIZE})
endif()
if(GAME_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# One cache serves every checkout on the machine: paths are taken relative to each checkout's root.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()
