/*
 * Implements hashes and random bytes with OpenSSL, decoding of GBK and UTF-16LE with iconv, and
 * its own conversion between UTF-8 and UTF-16. isUtf8 and toUtf16 walk through their input with
 * nextCharacter, while toUtf8 builds its output with appendCharacter. A failing OpenSSL call
 * throws and a failing iconv conversion gives nullopt, but the UTF-8 and UTF-16 functions carry on
 * with U+FFFD.
 */
#include "engine/base/codecs.h"

#include <iconv.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cerrno>
#include <memory>
#include <stdexcept>

namespace engine {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

std::string digest(const EVP_MD* algorithm, std::string_view bytes) {
  unsigned char result[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (EVP_Digest(bytes.data(), bytes.size(), result, &size, algorithm, nullptr) != 1)
    throw std::runtime_error("OpenSSL does not provide this digest");
  return hex({reinterpret_cast<const char*>(result), size});
}

std::optional<std::string> convert(const char* encoding, std::string_view bytes) {
  const iconv_t converter = iconv_open("UTF-8", encoding);
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
  const std::unique_ptr<void, int (*)(iconv_t)> converterCleanup(converter, iconv_close);
  std::string result;
  char* in = const_cast<char*>(bytes.data());
  std::size_t left = bytes.size();
  while (left > 0) {
    char buffer[4096];
    char* out = buffer;
    std::size_t outLeft = sizeof buffer;
    const std::size_t done = iconv(converter, &in, &left, &out, &outLeft);
    result.append(buffer, sizeof buffer - outLeft);
    // E2BIG only means that the buffer is full: iconv has advanced `in` and `left`, so the next
    // round continues from there. Other errors, such as a character cut off at the end of the
    // input, make the whole conversion fail.
    if (done == static_cast<std::size_t>(-1) && errno != E2BIG) return std::nullopt;
  }
  return result;
}

} // namespace

std::string md5(std::string_view bytes) { return digest(EVP_md5(), bytes); }
std::string sha256(std::string_view bytes) { return digest(EVP_sha256(), bytes); }

std::string hex(std::string_view bytes) {
  std::string text;
  text.reserve(bytes.size() * 2);
  for (const char c : bytes) {
    // Without the cast, bytes from 0x80 would be negative where char is signed and would index
    // outside the digits.
    const auto byte = static_cast<unsigned char>(c);
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string randomBytes(std::size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count)) != 1)
    throw std::runtime_error("OpenSSL has no random bytes");
  return bytes;
}

std::optional<std::string> gbkToUtf8(std::string_view bytes) { return convert("GBK", bytes); }
std::optional<std::string> utf16leToUtf8(std::string_view bytes) { return convert("UTF-16LE", bytes); }

char32_t nextCharacter(std::string_view utf8, std::size_t& at) {
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(utf8[i]); };
  const unsigned char first = byte(at++);
  if (first < 0x80) return first;
  // 0xC0 and 0xC1 could only begin overlong forms, and bytes from 0xF5 only characters beyond
  // U+10FFFF. Like stray continuation bytes, they count as single invalid bytes.
  const int continuationBytes = first >= 0xC2 && first < 0xE0   ? 1
                                : first >= 0xE0 && first < 0xF0 ? 2
                                : first >= 0xF0 && first < 0xF5 ? 3
                                                                : 0;
  // The mask keeps the payload of the first byte. For E2 82 AC it is 0x0F, which gives 2; the loop
  // then makes 0x82 and finally 0x20AC.
  char32_t character = continuationBytes == 0 ? kReplacement : first & (0x3Fu >> continuationBytes);
  for (int i = 0; i < continuationBytes; ++i) {
    // The unexpected byte is not consumed, so decoding resumes with it: E2 41 gives U+FFFD and
    // then "A".
    if (at >= utf8.size() || (byte(at) & 0xC0) != 0x80) return kReplacement;
    character = character << 6 | (byte(at++) & 0x3Fu);
  }
  const bool isOverlong =
      (continuationBytes == 2 && character < 0x800) || (continuationBytes == 3 && character < 0x10000);
  const bool isInvalid = character > 0x10FFFF || (character >= 0xD800 && character < 0xE000);
  return isOverlong || isInvalid ? kReplacement : character;
}

bool isUtf8(std::string_view bytes) {
  for (std::size_t at = 0; at < bytes.size();) {
    const std::size_t begin = at;
    // A U+FFFD that is properly encoded in the input is valid, so the bytes tell it apart from a
    // decoding error.
    if (nextCharacter(bytes, at) == kReplacement && bytes.substr(begin, at - begin) != "\xEF\xBF\xBD") return false;
  }
  return true;
}

void appendCharacter(std::string& utf8, char32_t c) {
  const auto put = [&](char32_t byte) { utf8 += static_cast<char>(byte); };
  if (c < 0x80) return put(c);
  // The branches write all bytes but the last, which has the same form for each length.
  if (c < 0x800) put(0xC0 | c >> 6);
  else if (c < 0x10000) put(0xE0 | c >> 12), put(0x80 | (c >> 6 & 0x3F));
  else put(0xF0 | c >> 18), put(0x80 | (c >> 12 & 0x3F)), put(0x80 | (c >> 6 & 0x3F));
  put(0x80 | (c & 0x3F));
}

std::u16string toUtf16(std::string_view utf8) {
  std::u16string text;
  // Enough for any input, because no character needs more UTF-16 units than it has UTF-8 bytes.
  text.reserve(utf8.size());
  for (std::size_t at = 0; at < utf8.size();) {
    char32_t c = nextCharacter(utf8, at);
    if (c >= 0x10000) {
      // U+1F600 becomes 0xF600 here, which splits into D83D and DE00.
      c -= 0x10000;
      text += static_cast<char16_t>(0xD800 + (c >> 10));
      c = 0xDC00 + (c & 0x3FF);
    }
    text += static_cast<char16_t>(c);
  }
  return text;
}

std::string toUtf8(std::u16string_view utf16) {
  std::string text;
  text.reserve(utf16.size());
  for (std::size_t i = 0; i < utf16.size(); ++i) {
    char32_t c = utf16[i];
    if (c >= 0xD800 && c < 0xE000) {
      const bool isPair = c < 0xDC00 && i + 1 < utf16.size() && utf16[i + 1] >= 0xDC00 && utf16[i + 1] < 0xE000;
      // The increment skips the second half of a pair. After a lone surrogate the next unit is
      // decoded on its own.
      c = isPair ? 0x10000 + ((c - 0xD800) << 10) + (utf16[++i] - 0xDC00u) : kReplacement;
    }
    appendCharacter(text, c);
  }
  return text;
}

} // namespace engine
