# The names of the product and the keys of its save files. Players lose their saves if the product name, the salt or a key piece changes.
# To build another product, set other values in the CMake cache.
set(KELMAR_PRODUCT_NAME "Kelmar" CACHE STRING "Name of the product and of its folder for saves")
set(KELMAR_COMPANY_NAME "Orvik" CACHE STRING "Name of the company")
set(KELMAR_IDENTIFIER "com.orvik.kelmar" CACHE STRING "The application's identifier")
set(KELMAR_SAVE_SALT "0x06, 0x5c, 0x58, 0x6a, 0x4a, 0x1e, 0x6f, 0xd6, 0x79, 0x76, 0x41, 0x93, 0x22, 0x98, 0x59, 0xad"
    CACHE STRING "The 16 bytes of salt for the keys of all save files")
foreach(piece "APP_DATA cwgjgyjyh" "WORLD_PROGRESS lwwmw" "ITEMS zpcxsc" "TIMERS eustz" "QUESTS sboxh" "CURRENCY ucrz" "TUTORIALS kqplv")
    string(REPLACE " " ";" piece ${piece})
    list(GET piece 0 file)
    list(GET piece 1 value)
    set(KELMAR_${file}_KEY_PIECE ${value} CACHE STRING "The part of the encryption key that belongs to this save file")
endforeach()
set(KELMAR_BUG_REPORT_HOST "reports.kelmar.invalid" CACHE STRING "Server that receives bug reports")

configure_file(${CMAKE_CURRENT_LIST_DIR}/BuildSettings.h.in ${CMAKE_BINARY_DIR}/generated/BuildSettings.h)
target_include_directories(common INTERFACE ${CMAKE_BINARY_DIR}/generated)
