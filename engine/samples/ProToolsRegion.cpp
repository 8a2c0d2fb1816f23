/*
 * Builds one interleaved float sample from the segments listed in a host's text. The constructor
 * parses the lines, settles on mono or stereo, moves the earliest segment to frame 0 and allocates
 * silence, onto which readRegionFile adds each segment, so overlapping ones mix. The two functions
 * at the end serve file names: one takes the region's name from the first line of the same text,
 * the other numbers a path until it is free.
 */
#include "engine/samples/ProToolsRegion.h"

#include <algorithm>
#include <cstdio>
#include <limits>

#include "engine/samples/Pcm.h"
#include "engine/samples/SampleFile.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr int32_t lowestRate = 40000;
constexpr int64_t longestSeconds = 1000;

// Finds the sound in a file and leaves it there.
class SampleFileReadDataLater final : public SampleFile {
public:
    using SampleFile::format;
    int64_t dataPosition = 0;
    int64_t dataSize = 0;

private:
    // Replaces the conversion: it only notes where the sound lies, so that readRegionFile can
    // later read just the frames of a segment. True lets the parse go on.
    bool readData(int64_t size) override {
        dataPosition = position;
        dataSize = size;
        return true;
    }
};

struct Segment {
    int64_t position = 0;  // frames on the timeline, later in the region
    int64_t start = 0;     // frames in the file
    int64_t end = 0;
    std::string path;
    int32_t channel = 0;

    bool coversSameAs(const Segment& other) const {
        return position == other.position && start == other.start && end == other.end;
    }
};

std::string_view takeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may have no '\n'; the minimum then keeps the prefix within the text.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

std::string_view untilControlCharacter(std::string_view text) {
    // The cast matters: where char is signed, bytes above 127, as in UTF-8 names, would be
    // negative and end the text.
    const auto* const end =
        std::find_if(text.begin(), text.end(), [](char c) { return (unsigned char)(c) < ' '; });
    return text.substr(0, size_t(end - text.begin()));
}

// Reads "48000 0 96000", a tab and a path.
bool readSegment(std::string_view line, Segment& segment) {
    for (int64_t* const field : {&segment.position, &segment.start, &segment.end}) {
        const size_t separator = line.find_first_of(" \t");
        const auto number = parseInteger(line.substr(0, separator));
        // Each number needs a separator behind it, so a line that ends within the numbers is
        // rejected.
        if (!number || separator == line.npos) return false;
        *field = *number;
        line.remove_prefix(separator + 1);
    }
    segment.path = untilControlCharacter(line);
    // position may be negative, since the constructor only uses its distance from the earliest
    // segment.
    return segment.start >= 0 && segment.end >= segment.start;
}

// Channels are identified by the file name, as in "Piano.L.wav", or by two segments that cover the same
// frames.
int32_t assignChannels(std::vector<Segment>& segments) {
    bool left = false, right = false;
    const Segment* previous = nullptr;
    for (Segment& segment : segments) {
        const std::string_view path = segment.path;
        const auto hasSide = [&](std::string_view side) {
            // The side has to stand right before an extension of three characters: the last six of
            // "Piano.L.wav" are ".L.wav".
            return path.size() >= side.size() + 3 &&
                   path.substr(path.size() - side.size() - 3).starts_with(side);
        };
        if (hasSide(".L.") || hasSide(".Ls.")) left = true;
        if (hasSide(".R.") || hasSide(".Rs.")) {
            right = true;
            segment.channel = 1;
        }
        // Asked only while the names haven't shown both sides. Two unmarked segments that both
        // read "0 0 96000" get channels 0 and 1 and make the region stereo.
        if (previous && !(left && right) && segment.coversSameAs(*previous)) {
            segment.channel = 1 - previous->channel;
            left = right = true;
        }
        previous = &segment;
    }
    // With one side alone the region is mono, and the constructor ignores the channel.
    return left && right ? 2 : 1;
}

// Adds the segment's frames to every stride-th value from target on.
void readRegionFile(H3PathHandler& files, const Segment& segment, float* target, int32_t stride) {
    const std::unique_ptr<H3File> file = files.openFile(segment.path);
    // A file that can't be opened leaves its stretch silent; the other segments still play.
    if (!file) return;
    Sample headers(segment.path);
    SampleFileReadDataLater source;
    source.load(headers, *file);
    // The depth follows from the size: a segment that ends at frame 96000 needs 288000 bytes at 24
    // bits, so a smaller file is taken for 16 bits.
    if (source.dataSize == 0) {  // headerless
        source.format = {1, file->size() < 3 * segment.end ? 16 : 24, std::endian::big, 0};
        source.dataSize = file->size();
    }
    const int32_t bits = source.format.bits;
    int64_t count = segment.end - segment.start;
    // The file is mono, so one value is one frame. A start beyond the end of the data gives 0, not
    // a negative count.
    const int64_t available = std::max<int64_t>(source.dataSize / (bits / 8) - segment.start, 0);
    if (count > available) {
        std::fputs(
            "The number of frames given to us by ProTools exceeds the length of the file\n"
            "Reading as much as possible\n",
            stderr);
        count = available;
    }
    if (!file->seek(int32_t(source.dataPosition + segment.start * (bits / 8)))) return;

    constexpr int32_t blockValues = 1 << 15;
    const auto bytes = std::make_unique<uint8_t[]>(blockValues * size_t(bits / 8));
    const auto values = std::make_unique<float[]>(blockValues);
    for (int64_t done = 0; done < count; done += blockValues) {
        const auto now = int32_t(std::min<int64_t>(count - done, blockValues));
        // A short read ends this segment but keeps the blocks already mixed.
        if (file->read(bytes.get(), now * (bits / 8)) != now * (bits / 8)) return;
        float* const mixed = target + done * stride;
        // These are added straight from the file's bytes, without the detour through values.
        if (bits == 24) {
            pcm24AddToFloat(mixed, bytes.get(), now, source.format.order == std::endian::big, stride);
            continue;
        }
        // For up to 16 bits convertPcm writes int16_t into this buffer, which is why it is read
        // back as such below; for the others it holds floats.
        convertPcm(values.get(), bytes.get(), now, bits, source.format.order);
        if (bits <= 16)
            pcm16AddToFloat(mixed, reinterpret_cast<const int16_t*>(values.get()), now, stride);
        else
            for (int32_t i = 0; i < now; ++i) mixed[int64_t(i) * stride] += values[size_t(i)];
    }
}

}  // namespace

ProToolsRegion::ProToolsRegion(H3PathHandler& files, std::string_view text) : Sample("") {
    if (!text.starts_with('\1')) return;
    const int32_t rate = parseInteger(text.substr(1)).value_or(0);
    // A rate that can't be read is 0 here and fails as well.
    if (rate < lowestRate) return;
    sampleRate = float(rate);

    std::vector<Segment> segments;
    // Drops the line with the rate and name, so that only segments remain.
    takeLine(text);
    while (!text.empty()) {
        Segment segment;
        // A malformed line is skipped without giving up the others.
        if (readSegment(takeLine(text), segment)) segments.push_back(std::move(segment));
    }
    if (segments.empty()) return;
    const int32_t sides = assignChannels(segments);
    int64_t first = segments.front().position, total = 0;
    for (const Segment& segment : segments) first = std::min(first, segment.position);
    // Segments of 48000 frames at 48000 and 96000 move to 0 and 48000, with a total of 96000.
    for (Segment& segment : segments) {
        segment.position -= first;
        total = std::max(total, segment.position + segment.end - segment.start);
    }
    // Counted in 64 bits, so that the limits are checked before anything is narrowed. At a rate of
    // 48000 up to 48 million frames pass, 384 million bytes in stereo.
    const int64_t bytes = total * sides * int64_t(sizeof(float));
    if (total == 0 || total > rate * longestSeconds || bytes > std::numeric_limits<int32_t>::max()) return;

    // setFrames computes the size in bytes from channels and frames, so they are set first.
    channels = sides;
    frames = int32_t(total);
    fileBits = 32;
    // make_unique zeroes the bytes: gaps between segments stay silent, and the segments can be
    // added.
    auto data = std::make_unique<uint8_t[]>(size_t(bytes));
    for (const Segment& segment : segments) {
        // In floats: frame 100 of the right channel is at 201.
        const int64_t place = segment.position * sides + (sides == 2 ? segment.channel : 0);
        readRegionFile(files, segment, reinterpret_cast<float*>(data.get()) + place, sides);
    }
    setFrames(std::move(data), 32);
}

std::string getRegionName(std::string_view text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // Starts behind the byte 1 and stops at the space after the rate. A line with nothing after
    // the digits has no name.
    const size_t rateEnd = line.find_first_not_of("0123456789", 1);
    if (rateEnd == line.npos) return {};
    std::string name(untilControlCharacter(line.substr(rateEnd + 1)));
    // Separators would turn the name into a path with folders.
    for (char& character : name)
        if (character == '/' || character == '\\') character = '_';
    return name;
}

bool makeUniqueFileName(std::string& path) {
    // A path counts as taken when a file can be opened there.
    if (!h3OpenFile(path, false)) return true;
    // Without a dot rfind gives npos, so the stem is the whole path and the extension empty.
    // "Piano.wav" is followed by "Piano.1.wav".
    const size_t dot = std::min(path.rfind('.'), path.size());
    const std::string stem = path.substr(0, dot), extension = path.substr(dot);
    for (int32_t number = 1; number < 1000; ++number) {
        path.assign(stem).append(".").append(std::to_string(number)).append(extension);
        if (!h3OpenFile(path, false)) return true;
    }
    // path is left at the last one tried.
    return false;
}

}  // namespace Zel::H3M
