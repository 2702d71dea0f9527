// Puts the file ASSET_CONTAINER into the program's read-only data without passing it through the compiler.
#include "planet/asset_container.h"

#ifdef _WIN32

#include "platform/platform.h"

std::span<const vantrel::u8> vantrel::embedded_container() { return platform::program_resource("ASSETS"); }

#else

__asm__(".pushsection .rodata\n"
        "vantrel_assets_begin: .incbin \"" ASSET_CONTAINER "\"\n"
        "vantrel_assets_end:\n"
        ".popsection\n");

extern "C" const vantrel::u8 vantrel_assets_begin[], vantrel_assets_end[];

std::span<const vantrel::u8> vantrel::embedded_container() { return {+vantrel_assets_begin, +vantrel_assets_end}; }

#endif
