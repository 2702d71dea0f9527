#include "planet/image.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <jpeglib.h>
#include <png.h>
#include <zlib.h>

// Both libraries report a failure by a long jump. So each job keeps all it owns in a struct of the caller, and the
// function that sets the jump point holds nothing that has a destructor.
namespace vantrel::image {
namespace {

constexpr u64 MAX_DECODED_BYTES = u64{512} << 20;
constexpr const char* TOO_LARGE = "the image is too large";

template <class Sample, usize CHANNELS>
bool allocate(Image<Sample, CHANNELS>& image, u32 width, u32 height) {
    if (u64{width} * height > MAX_DECODED_BYTES / (CHANNELS * sizeof(Sample))) return false;
    image = {width, height};
    return true;
}

struct PngJob {
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::span<const u8> unread;
    std::vector<u8> written;
    std::string failure = "out of memory";

    static PngJob& of(png_structp png) { return *static_cast<PngJob*>(png_get_error_ptr(png)); }

    static void fail(png_structp png, const char* message) {
        of(png).failure = message;
        png_longjmp(png, 1);
    }

    static void ignore_warning(png_structp, const char*) {}

    static void read(png_structp png, u8* bytes, usize count) {
        std::span<const u8>& rest = of(png).unread;
        if (count > rest.size()) png_error(png, "the file is cut off");
        std::memcpy(bytes, rest.data(), count);
        rest = rest.subspan(count);
    }

    static void write(png_structp png, u8* bytes, usize count) {
        of(png).written.insert(of(png).written.end(), bytes, bytes + count);
    }
};

void request_format(png_structp png, usize channels) {
    png_set_expand(png);
    if (channels == 1) {
        png_set_rgb_to_gray_fixed(png, PNG_ERROR_ACTION_NONE, -1, -1);
        png_set_expand_16(png);
        png_set_swap(png);
    } else {
        png_set_gray_to_rgb(png);
        png_set_scale_16(png);
    }
    if (channels == 4)
        png_set_add_alpha(png, 0xff, PNG_FILLER_AFTER);
    else
        png_set_strip_alpha(png);
}

template <class Sample, usize CHANNELS>
bool read_png(PngJob& job, Image<Sample, CHANNELS>& image) {
    if (setjmp(png_jmpbuf(job.png))) return false;
    png_set_read_fn(job.png, &job, PngJob::read);
    png_read_info(job.png, job.info);
    request_format(job.png, CHANNELS);
    const int passes = png_set_interlace_handling(job.png);
    png_read_update_info(job.png, job.info);
    if (!allocate(image, png_get_image_width(job.png, job.info), png_get_image_height(job.png, job.info)))
        png_error(job.png, TOO_LARGE);
    if (png_get_rowbytes(job.png, job.info) != image.width * CHANNELS * sizeof(Sample))
        png_error(job.png, "unsupported pixel format");
    for (int pass = 0; pass < passes; ++pass)
        for (usize y = 0; y < image.height; ++y)
            png_read_row(job.png, reinterpret_cast<u8*>(image.pixel(0, y)), nullptr);
    png_read_end(job.png, nullptr);
    return true;
}

template <class Sample, usize CHANNELS>
bool write_png(PngJob& job, const Image<Sample, CHANNELS>& image) {
    if (setjmp(png_jmpbuf(job.png))) return false;
    constexpr int TYPE = CHANNELS == 1 ? PNG_COLOR_TYPE_GRAY : CHANNELS == 3 ? PNG_COLOR_TYPE_RGB : PNG_COLOR_TYPE_RGBA;
    png_set_write_fn(job.png, &job, PngJob::write, [](png_structp) {});
    png_set_IHDR(job.png, job.info, static_cast<u32>(image.width), static_cast<u32>(image.height), 8 * sizeof(Sample),
                 TYPE, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // Landscapes hardly repeat: searching for matches costs ten times the time and gains next to nothing.
    png_set_filter(job.png, PNG_FILTER_TYPE_BASE, PNG_FILTER_UP);
    png_set_compression_strategy(job.png, Z_RLE);
    png_write_info(job.png, job.info);
    png_set_swap(job.png);
    for (usize y = 0; y < image.height; ++y) png_write_row(job.png, reinterpret_cast<const u8*>(image.pixel(0, y)));
    png_write_end(job.png, nullptr);
    return true;
}

template <class Decoded>
Result<Decoded> decode_png(std::span<const u8> bytes) {
    PngJob job{.unread = bytes};
    job.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &job, PngJob::fail, PngJob::ignore_warning);
    job.info = png_create_info_struct(job.png);
    Decoded image;
    const bool done = job.info && read_png(job, image);
    png_destroy_read_struct(&job.png, &job.info, nullptr);
    if (!done) return Error{"not a readable PNG image", job.failure};
    return image;
}

template <class Source>
Result<std::vector<u8>> png_of(const Source& image) {
    PngJob job;
    job.png = png_create_write_struct(PNG_LIBPNG_VER_STRING, &job, PngJob::fail, PngJob::ignore_warning);
    job.info = png_create_info_struct(job.png);
    const bool done = job.info && write_png(job, image);
    png_destroy_write_struct(&job.png, &job.info);
    if (!done) return Error{"cannot encode a PNG image", job.failure};
    return std::move(job.written);
}

template <class Codec>
struct JpegJob {
    Codec codec{};
    jpeg_error_mgr errors{};
    std::jmp_buf jump;
    char failure[JMSG_LENGTH_MAX] = {};

    JpegJob() {
        codec.err = jpeg_std_error(&errors);
        codec.client_data = this;
        errors.error_exit = fail;
        // The library calls corrupt data a warning and goes on with grey pixels.
        errors.emit_message = [](j_common_ptr common, int level) {
            if (level < 0) fail(common);
        };
    }
    JpegJob(const JpegJob&) = delete;
    ~JpegJob() { jpeg_destroy(reinterpret_cast<j_common_ptr>(&codec)); }

    static void fail(j_common_ptr common) {
        JpegJob& job = *static_cast<JpegJob*>(common->client_data);
        job.errors.format_message(common, job.failure);
        std::longjmp(job.jump, 1);
    }
};

template <usize CHANNELS>
bool read_jpeg(JpegJob<jpeg_decompress_struct>& job, const std::span<const u8>& bytes, Image<u8, CHANNELS>& image) {
    if (setjmp(job.jump)) return false;
    jpeg_create_decompress(&job.codec);
    jpeg_mem_src(&job.codec, bytes.data(), static_cast<u32>(bytes.size()));
    jpeg_read_header(&job.codec, TRUE);
    if (!allocate(image, job.codec.image_width, job.codec.image_height)) {
        std::snprintf(job.failure, sizeof job.failure, "%s", TOO_LARGE);
        return false;
    }
    job.codec.out_color_space = CHANNELS == 4 ? JCS_EXT_RGBA : JCS_RGB;
    jpeg_start_decompress(&job.codec);
    while (job.codec.output_scanline < job.codec.output_height) {
        u8* row = image.pixel(0, job.codec.output_scanline);
        jpeg_read_scanlines(&job.codec, &row, 1);
    }
    jpeg_finish_decompress(&job.codec);
    return true;
}

struct JpegOutput {
    u8* bytes = nullptr;
    unsigned long size = 0; // the library's own type
};

bool write_jpeg(JpegJob<jpeg_compress_struct>& job, const RgbImage& image, int quality, JpegOutput& output) {
    if (setjmp(job.jump)) return false;
    jpeg_create_compress(&job.codec);
    jpeg_mem_dest(&job.codec, &output.bytes, &output.size);
    job.codec.image_width = static_cast<u32>(image.width);
    job.codec.image_height = static_cast<u32>(image.height);
    job.codec.input_components = 3;
    job.codec.in_color_space = JCS_RGB;
    jpeg_set_defaults(&job.codec);
    jpeg_set_quality(&job.codec, quality, TRUE);
    // Colour at full resolution: a map is seen much enlarged.
    job.codec.comp_info[0].h_samp_factor = job.codec.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&job.codec, TRUE);
    while (job.codec.next_scanline < job.codec.image_height) {
        u8* row = const_cast<u8*>(image.pixel(0, job.codec.next_scanline));
        jpeg_write_scanlines(&job.codec, &row, 1);
    }
    jpeg_finish_compress(&job.codec);
    return true;
}

template <class Decoded>
Result<Decoded> decode_colour(std::span<const u8> bytes) {
    const bool is_jpeg = bytes.size() >= 2 && bytes[0] == 0xff && bytes[1] == 0xd8;
    if (!is_jpeg) return decode_png<Decoded>(bytes);
    JpegJob<jpeg_decompress_struct> job;
    Decoded image;
    if (!read_jpeg(job, bytes, image)) return Error{"not a readable JPEG image", job.failure};
    return image;
}

} // namespace

Result<RgbImage> decode_rgb(std::span<const u8> bytes) { return decode_colour<RgbImage>(bytes); }
Result<RgbaImage> decode_rgba(std::span<const u8> bytes) { return decode_colour<RgbaImage>(bytes); }
Result<Grey16Image> decode_grey16(std::span<const u8> bytes) { return decode_png<Grey16Image>(bytes); }

Result<std::vector<u8>> encode_png(const RgbImage& image) { return png_of(image); }
Result<std::vector<u8>> encode_png(const RgbaImage& image) { return png_of(image); }
Result<std::vector<u8>> encode_png(const Grey16Image& image) { return png_of(image); }

Result<std::vector<u8>> encode_jpeg(const RgbImage& image, int quality) {
    JpegJob<jpeg_compress_struct> job;
    JpegOutput output;
    const bool done = write_jpeg(job, image, quality, output);
    std::vector<u8> bytes(output.bytes, output.bytes + (done ? output.size : 0));
    std::free(output.bytes);
    if (!done) return Error{"cannot encode a JPEG image", job.failure};
    return bytes;
}

} // namespace vantrel::image
