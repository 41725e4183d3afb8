// Keys, seals and unguessable numbers, all from libsodium: X25519 agrees on the keys,
// ChaCha20-Poly1305 seals, and keyed BLAKE2b makes cookies.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace platform {

using Key = std::array<std::uint8_t, 32>;

Key MakeRandomKey();
std::uint32_t MakeRandomNumber();  // never 0

struct KeyPair {
    Key public_key, secret_key;
};
KeyPair MakeKeyPair();

struct SealKeys {  // one side's sending key is the other side's receiving key
    Key sending, receiving;
};
enum class KeySide : std::uint8_t { Caller, Called };
// Returns nothing when the other side's public key is unusable.
std::optional<SealKeys> AgreeOnKeys(const KeyPair& own, const Key& other, KeySide side);

// A sealed record is a readable head, an encrypted body and a tag that vouches for both. A key must
// never seal two different records with one nonce.
inline constexpr std::size_t kSealTagSize = 16;
// Encrypts the body in place and fills the room that the record has left for the tag.
void Seal(const Key& key, std::uint64_t nonce, std::span<std::uint8_t> record,
          std::size_t head_size);
// Decrypts the body into a buffer of exactly its size. Returns false for a forged or damaged
// record.
bool Unseal(const Key& key, std::uint64_t nonce, std::span<const std::uint8_t> record,
            std::span<std::uint8_t> body);

// Only the key's owner can make the cookie for these bytes.
using Cookie = std::array<std::uint8_t, 16>;
Cookie MakeCookie(const Key& key, std::span<const std::uint8_t> bytes);
bool AreCookiesEqual(const Cookie& a, const Cookie& b);  // in constant time

}  // namespace platform
