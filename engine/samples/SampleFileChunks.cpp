/*
 * Decodes the chunks of WAV, AIFF and CAF files into the sample's rate, root key, tempo,
 * transients and loop, and into the format of its stored values. A handler for each kind of file
 * picks a reader by chunk id. Once the sample has its data, later format and sound chunks are
 * passed over. Loops are left in loopEnd and loopLength; for AIFF that takes findAiffLoop, after
 * both the markers and the instrument have been read.
 */
#include <cmath>

#include "engine/core/Codes.h"
#include "engine/samples/SampleFile.h"

namespace Zel::H3M {

namespace {

// Only the low byte counts, so the result lies between 0 and 256 whatever the file holds: 12 bits
// give 19 / 8 * 8 = 16, and 20 give 24.
constexpr int32_t roundUpToBytes(int32_t bits) {
    return ((bits & 0xFF) + 7) / 8 * 8;
}

std::string quote(uint32_t id) {
    std::string text;
    for (int shift = 24; shift >= 0 && (id >> shift & 0xFF) != 0; shift -= 8) text += char(id >> shift);
    return text;
}

// Of a frame position in a file, which may hold anything.
int64_t toFrame(double position) {
    // NaN fails the comparison and becomes 0 as well. The limit keeps the conversion defined and
    // differences of two positions far from overflow.
    return std::abs(position) < 0x1p40 ? int64_t(position) : 0;
}

}  // namespace

bool SampleFile::handleWavChunk(uint32_t id, int32_t size) {
    switch (id) {
        case code("fmt "):
            return sample->getData() || readFormat(readFields(size));
        case code("data"):
            return sample->getData() || readData(size);
        case code("acid"):
            readWavTempo(readFields(size));
            break;
        case code("smpl"):
            readWavLoop(readFields(size));
            break;
    }
    return true;
}

bool SampleFile::readFormat(ByteReader fields) {
    enum : int16_t { Integer = 1, Float = 3, Extensible = -2 };
    auto tag = fields.read<int16_t>();
    const auto channels = fields.read<int16_t>();
    const auto rate = fields.read<int32_t>();
    const auto frameBytes = fields.readAt<int16_t>(12);
    int32_t bits = roundUpToBytes(fields.read<int16_t>());
    if (fields.failed()) return false;
    // The GUID of an extensible file's sub-format starts with the plain tag. Without one, it holds integers.
    const bool isExtensible = tag == Extensible;
    if (isExtensible) {
        tag = fields.readAt<int16_t>(24);
        if (fields.failed()) tag = Integer;
    }
    if (tag != Integer && tag != Float) return refuse("Unsupported format (" + std::to_string(tag) + ")");
    // A stereo file with 24 bits normally has 6 bytes per frame; with 8, each value takes four
    // bytes.
    if (bits == 24 && frameBytes == 4 * channels) {
        bits = 32;
        if (!isExtensible) tag = Float;  // how some editors mark floats
    }
    sample->sampleRate = float(rate);
    format.order = std::endian::little;
    // Format takes 32 bits to be floating point, so that width is not in the list for integers.
    if (tag == Integer) return setFormat(channels, bits, {8, 16, 24});
    return setFormat(channels, bits, {8, 16, 24, 32, 64});
}

void SampleFile::readWavTempo(ByteReader fields) {
    constexpr int32_t hasRootKey = 2, hasTempo = 4;
    const auto flags = fields.read<int32_t>();
    const auto key = fields.read<int32_t>();
    const auto tune = fields.read<float>();
    const auto tempo = fields.readAt<float>(20);
    if (fields.failed()) return;
    if (flags & hasTempo && tempo > 20.0f && tempo < 1000.0f) sample->tempo = tempo;
    if (flags & hasRootKey) setRootKey(key & 0x7F, tune);
}

void SampleFile::readWavLoop(ByteReader fields) {
    const auto key = fields.readAt<uint32_t>(12);
    const float tune = float(fields.read<int32_t>()) * 0x1p-32f;  // 0 to 1 as an unsigned fraction
    const auto loops = fields.readAt<int32_t>(28);
    if (fields.failed()) return;
    // A fraction from one half up reads as negative, so the key goes up by one to make up for it:
    // key 60 with 0xC0000000 becomes 61 and -0.25, which is still 60.75.
    setRootKey(int32_t(std::min(key, 127u)) + (tune < 0.0f), tune);
    if (loops == 0) return;
    const int64_t first = fields.readAt<int32_t>(44);
    const int64_t last = fields.read<int32_t>();
    const auto fraction = fields.read<uint32_t>();
    if (fields.failed()) return;
    // The file names the last frame of the loop, while loopEnd is the frame after it: 100 to 199
    // gives an end of 200 and a length of 100.
    loopEnd = last + 1;
    loopLength = last - first + 1;
    sample->loopFraction = float(fraction) * 0x1p-32f;
}

bool SampleFile::handleAiffChunk(uint32_t id, int32_t size, bool compressed) {
    switch (id) {
        case code("COMM"):
            return sample->getData() || readCommon(readFields(size), compressed);
        case code("SSND"): {
            if (sample->getData()) return true;
            const auto offset = readFields(8).read<uint32_t>();  // of the first frame; a block size follows
            if (offset > length - position) return false;
            position += offset;
            // The chunk's size includes the 8 bytes just read and the skipped ones: 1000 with an
            // offset of 16 leaves 976.
            return readData(int64_t(size) - offset - 8);
        }
        case code("MARK"):
            if (aiffMarkers.empty()) {
                const std::span<const uint8_t> bytes = readBlock(size);
                aiffMarkers.assign(bytes.begin(), bytes.end());
            }
            break;
        case code("INST"):
            readAiffInstrument(readFields(size));
            break;
        case code("basc"):
            readAiffBeats(readFields(size));
            break;
        case code("trns"):
            readAiffTransients(readFields(size));
            break;
    }
    return true;
}

bool SampleFile::readCommon(ByteReader fields, bool compressed) {
    const auto channels = fields.read<int16_t>();
    format.frames = fields.read<uint32_t>();
    const int32_t bits = roundUpToBytes(fields.read<int16_t>());
    // An 80-bit float: sign and exponent, then 64 bits of which the top 24 will do.
    const auto exponent = fields.read<uint16_t>();
    const uint32_t mantissa = fields.read<uint32_t>() >> 8;
    // The exponent's bias of 16383 and the 63 bits after the point, less the 40 bits dropped, make
    // 16406. For 44100 Hz the exponent is 16398 and the mantissa 0xAC4400, or 11289600, and
    // 11289600 / 256 = 44100.
    sample->sampleRate = std::ldexp(float(mantissa), exponent - 16406);
    fields.seek(18);
    const uint32_t type = compressed ? fields.readCode() : code("NONE");
    if (fields.failed()) return false;
    format.order = type == code("sowt") ? std::endian::little : std::endian::big;
    switch (type) {
        case code("FL32"):
        case code("fl32"):
            return setFormat(channels, 32, {32});
        case code("FL64"):
        case code("fl64"):
            return setFormat(channels, 64, {64});
        case code("sowt"):
        case code("NONE"):
        case code("in24"):
        case code("raw "):
        case code("twos"):
            return setFormat(channels, bits, {16, 24});
        default:
            return refuse("Unsupported data format (" + quote(type) + ")");
    }
}

void SampleFile::readAiffInstrument(ByteReader fields) {
    const auto key = fields.read<int8_t>();
    const auto cents = fields.read<int8_t>();
    const auto playMode = fields.readAt<int16_t>(8);
    const auto begin = fields.read<int16_t>();
    const auto end = fields.read<int16_t>();
    if (fields.failed()) return;
    setRootKey(key, float(cents) * 0.01f);
    // 1 loops forwards. Otherwise the markers stay as they are, and while they are equal
    // findAiffLoop finds no loop.
    if (playMode != 1) return;
    beginMarker = begin;
    endMarker = end;
}

void SampleFile::readAiffBeats(ByteReader fields) {
    const auto count = fields.readAt<int16_t>(6);
    const auto key = fields.read<int16_t>();
    const auto denominator = fields.readAt<int16_t>(14);
    if (fields.failed()) return;
    // Only fills in for a missing root key, and passes the tuning on unchanged: 48 becomes 60.
    if (key != 0 && sample->rootKey == 0) setRootKey(key + 12, sample->tune);
    // Counted in quarter notes: 8 beats of 1/8 are 8 * 4 / 8 = 4.
    if (denominator != 0) beats = float(count) * 4.0f / float(denominator);
}

void SampleFile::readAiffTransients(ByteReader fields) {
    const auto count = fields.readAt<int16_t>(74);
    if (!sample->transients.empty()) return;
    std::vector<Sample::Transient> transients;
    // Gathered apart, so that a chunk too short for its count leaves the sample's transients
    // alone; the test in the loop also stops a false count early.
    for (int32_t i = 0; i < count && !fields.failed(); ++i)
        transients.push_back({fields.readAt<int32_t>(80 + 24 * size_t(i)), 0.0f});
    if (!fields.failed()) sample->transients = std::move(transients);
}

// Looks up the places of the two markers that the instrument named. Both start as 0, hence the
// test for equal ones. If a damaged list breaks off, the markers found so far still count.
void SampleFile::findAiffLoop() {
    if (aiffMarkers.empty() || beginMarker == endMarker) return;
    ByteReader fields(aiffMarkers, std::endian::big);
    int64_t begin = 0;
    for (int32_t left = fields.read<uint16_t>(); left > 0; --left) {
        const auto id = fields.read<int16_t>();
        const auto place = fields.read<uint32_t>();
        if (fields.failed()) break;
        if (id == endMarker) loopEnd = place;
        if (id == beginMarker) begin = place;
        const auto nameLength = fields.read<uint8_t>();
        // A name of 4 letters has a byte of padding, 4 | 1 = 5, while one of 5 needs none; with
        // the length byte both take 6.
        fields.seek(fields.getPosition() + (nameLength | 1));  // with its length an even number of bytes
    }
    if (begin < loopEnd) loopLength = loopEnd - begin;
}

bool SampleFile::handleCafChunk(uint32_t id, int32_t size) {
    switch (id) {
        case code("desc"):
            return sample->getData() || readCafFormat(readFields(size));
        case code("data"):
            if (sample->getData()) return true;
            position += 4;  // a count of edits
            return readData(int64_t(size) - 4);
        case code("inst"):
            readCafInstrument(readFields(size));
            break;
        case code("mark"):
            readCafLoop(readFields(size));
            break;
    }
    return true;
}

bool SampleFile::readCafFormat(ByteReader fields) {
    constexpr uint32_t littleEndian = 2;
    const auto rate = fields.read<double>();
    const uint32_t type = fields.readCode();
    const auto flags = fields.read<uint32_t>();
    const auto channels = fields.readAt<uint32_t>(24);
    const auto bits = int32_t(fields.read<uint32_t>() & 0xFF);
    if (fields.failed()) return false;
    if (type != code("lpcm")) return refuse("Unsupported data format (" + quote(type) + ")");
    sample->sampleRate = float(rate);
    format.order = flags & littleEndian ? std::endian::little : std::endian::big;
    return setFormat(int32_t(channels), bits, {16, 24});
}

void SampleFile::readCafInstrument(ByteReader fields) {
    const auto pitch = fields.read<float>();
    // Written so that NaN is turned away too; the limit keeps the conversion to an integer
    // defined.
    if (fields.failed() || !(std::abs(pitch) < 1000.0f)) return;
    const auto key = int32_t(pitch);
    const float tune = pitch - float(key);
    // Rounds up past the half: 60.75 gives key 60 and 0.75, and so 61 with -0.25.
    setRootKey(key + (tune > 0.5f), tune > 0.5f ? tune - 1.0f : tune);
}

void SampleFile::readCafLoop(ByteReader fields) {
    const auto count = fields.readAt<uint32_t>(4);
    int64_t begin = 0;
    // Records of 28 bytes follow an 8-byte head, so the third starts at 64. A count beyond the
    // chunk's end stops at the first failed read.
    for (uint32_t i = 0; i < count; ++i) {
        fields.seek(8 + 28 * size_t(i));
        const uint32_t type = fields.readCode();
        const auto place = fields.read<double>();
        if (fields.failed()) break;
        if (type == code("slbg")) begin = toFrame(place);
        if (type == code("slen")) loopEnd = toFrame(place);
    }
    if (loopEnd > begin) loopLength = loopEnd - begin;
}

}  // namespace Zel::H3M
