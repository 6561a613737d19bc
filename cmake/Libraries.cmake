# The libraries that the engine uses; scripts/install installs them.
find_package(PkgConfig REQUIRED)
pkg_check_modules(SDL REQUIRED IMPORTED_TARGET sdl2)
pkg_check_modules(GLES REQUIRED IMPORTED_TARGET glesv2)
pkg_check_modules(EGL REQUIRED IMPORTED_TARGET egl)
pkg_check_modules(FREETYPE REQUIRED IMPORTED_TARGET freetype2)
pkg_check_modules(HARFBUZZ REQUIRED IMPORTED_TARGET harfbuzz)
pkg_check_modules(FRIBIDI REQUIRED IMPORTED_TARGET fribidi)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(OPENAL REQUIRED IMPORTED_TARGET openal)
pkg_check_modules(BULLET REQUIRED IMPORTED_TARGET bullet)
pkg_check_modules(CURL REQUIRED IMPORTED_TARGET libcurl)
pkg_check_modules(CRYPTO REQUIRED IMPORTED_TARGET libcrypto)
find_package(Threads REQUIRED)

set(ENGINE_LIBRARIES PkgConfig::SDL PkgConfig::GLES PkgConfig::EGL PkgConfig::FREETYPE PkgConfig::HARFBUZZ PkgConfig::FRIBIDI PkgConfig::PNG
    PkgConfig::OPENAL PkgConfig::BULLET PkgConfig::CURL PkgConfig::CRYPTO Threads::Threads ${CMAKE_DL_LIBS})
