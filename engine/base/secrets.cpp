/*
 * Derives password hashes with OpenSSL's scrypt and compares secrets with its constant-time
 * comparison.
 */
#include "engine/base/secrets.h"

#include "engine/base/codecs.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <stdexcept>

std::string engine::hashPassword(std::string_view password, std::string_view salt) {
  // scrypt needs about 128 * kBlock * kRounds bytes, here 128 * 8 * 32768 = 32 MB; the call fails
  // if kMemory is below that.
  constexpr uint64_t kRounds = 1 << 15, kBlock = 8, kLanes = 1, kMemory = 64 << 20;
  std::string result(32, '\0');
  if (EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const unsigned char*>(salt.data()), salt.size(),
                     kRounds, kBlock, kLanes, kMemory, reinterpret_cast<unsigned char*>(result.data()),
                     result.size()) != 1)
    throw std::runtime_error("scrypt failed");
  return hex(result);
}

bool engine::isSameSecret(std::string_view one, std::string_view other) {
  return one.size() == other.size() && CRYPTO_memcmp(one.data(), other.data(), one.size()) == 0;
}
