#include "platform/base/Hash.h"

#include <openssl/evp.h>

static std::string Digest(std::string_view bytes, const EVP_MD* kind) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, kind, nullptr))
        throw std::runtime_error("this machine's OpenSSL lacks a digest");
    std::string digits;
    for (unsigned i = 0; i < length; ++i)
        for (const int half : {digest[i] >> 4, digest[i] & 15}) digits += "0123456789abcdef"[half];
    return digits;
}

std::string Md5(std::string_view bytes) { return Digest(bytes, EVP_md5()); }
std::string Sha256(std::string_view bytes) { return Digest(bytes, EVP_sha256()); }
