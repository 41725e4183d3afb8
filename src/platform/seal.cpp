/*
 * Wraps libsodium for key agreement, sealed records and keyed hashes. AgreeOnKeys turns one side's
 * key pair and the other's public key into two session keys, one per direction, with which Seal
 * and Unseal work on records laid out as head, body and tag.
 */
#include "platform/seal.h"

#include <cstring>
#include <sodium.h>
#include <stdexcept>

namespace platform {
namespace {

// The library gets bare pointers to these arrays, so a size that differed would make it read or
// write past their ends.
static_assert(sizeof(Key) == crypto_kx_PUBLICKEYBYTES && sizeof(Key) == crypto_kx_SECRETKEYBYTES &&
              sizeof(Key) == crypto_kx_SESSIONKEYBYTES &&
              sizeof(Key) == crypto_aead_chacha20poly1305_ietf_KEYBYTES);
static_assert(kSealTagSize == crypto_aead_chacha20poly1305_ietf_ABYTES);

// Every key comes from a function that calls this one, so sealing finds the library ready.
void StartLibrary()
{
    // Runs once, even when several threads arrive together. A library that was already started
    // returns 1, which also passes.
    static const bool started = sodium_init() >= 0;
    if (!started) throw std::runtime_error("cannot start libsodium");
}

auto WidenNonce(std::uint64_t nonce)
{
    std::array<std::uint8_t, crypto_aead_chacha20poly1305_ietf_NPUBBYTES> bytes{};
    // Fills the first 8 of 12 bytes in the machine's own byte order, which both sides must
    // therefore share. The rest stay 0.
    std::memcpy(bytes.data(), &nonce, sizeof nonce);
    return bytes;
}

}  // namespace

Key MakeRandomKey()
{
    StartLibrary();
    Key key;
    randombytes_buf(key.data(), key.size());
    return key;
}

std::uint32_t MakeRandomNumber()
{
    StartLibrary();
    // The random part ends at UINT32_MAX - 1, so adding 1 cannot wrap round to 0.
    return 1 + randombytes_uniform(UINT32_MAX);
}

KeyPair MakeKeyPair()
{
    StartLibrary();
    KeyPair pair;
    crypto_kx_keypair(pair.public_key.data(), pair.secret_key.data());
    return pair;
}

std::optional<SealKeys> AgreeOnKeys(const KeyPair& own, const Key& other, KeySide side)
{
    // The sides must pass opposite values, or neither's sending key matches the other's receiving
    // key.
    const auto agree =
        side == KeySide::Caller ? crypto_kx_client_session_keys : crypto_kx_server_session_keys;
    SealKeys keys;
    if (agree(keys.receiving.data(), keys.sending.data(), own.public_key.data(),
              own.secret_key.data(), other.data()) != 0)
        return std::nullopt;
    return keys;
}

void Seal(const Key& key, std::uint64_t nonce, std::span<std::uint8_t> record,
          std::size_t head_size)
{
    // The record must have room for head and tag. Of 100 bytes with a head of 8, 76 are encrypted
    // and the last 16 take the tag.
    std::uint8_t* const body = record.data() + head_size;
    crypto_aead_chacha20poly1305_ietf_encrypt(
        body, nullptr, body, record.size() - head_size - kSealTagSize, record.data(), head_size,
        nullptr, WidenNonce(nonce).data(), key.data());
}

bool Unseal(const Key& key, std::uint64_t nonce, std::span<const std::uint8_t> record,
            std::span<std::uint8_t> body)
{
    // What stands before body and tag is the head, so its size follows from the body's.
    const auto sealed = record.last(body.size() + kSealTagSize);
    return crypto_aead_chacha20poly1305_ietf_decrypt(
               body.data(), nullptr, nullptr, sealed.data(), sealed.size(), record.data(),
               record.size() - sealed.size(), WidenNonce(nonce).data(), key.data()) == 0;
}

Cookie MakeCookie(const Key& key, std::span<const std::uint8_t> bytes)
{
    Cookie cookie;
    crypto_generichash(cookie.data(), cookie.size(), bytes.data(), bytes.size(), key.data(),
                       key.size());
    return cookie;
}

bool AreCookiesEqual(const Cookie& a, const Cookie& b)
{
    return sodium_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace platform
