// A token bucket: it fills at a steady rate up to a brim, and what it permits is taken out of it.
#pragma once

#include <algorithm>
#include <cstdint>

class Allowance {
public:
    Allowance(std::uint32_t per_second, std::uint32_t brim, std::uint32_t now)
        : per_second_(per_second), brim_(brim * kParts), left_(brim_), filled_at_(now)
    {
    }
    bool IsLeft(std::uint32_t now)
    {
        left_ = std::min(brim_, left_ + (now - filled_at_) * per_second_);
        filled_at_ = now;
        return left_ > 0;
    }
    // May spend more than is left. Then nothing is left until the debt is filled up.
    void Spend(std::size_t amount) { left_ -= static_cast<std::int64_t>(amount) * kParts; }
    // Spends the amount if all of it is left.
    bool TrySpend(std::uint32_t amount, std::uint32_t now)
    {
        if (!IsLeft(now) || left_ < amount * kParts) return false;
        Spend(amount);
        return true;
    }

private:
    static constexpr std::int64_t kParts = 1000;  // of a unit, so that each millisecond counts

    std::int64_t per_second_, brim_, left_;
    std::uint32_t filled_at_;
};
