#pragma once

#include <memory>

// A long-lived service that exists while somebody uses it: made at the first
// Acquire, destroyed when as many Releases have followed.
template <typename T> class UseCounted
{
public:
    void Acquire()
    {
        if (count_++ == 0)
        {
            // The constructor's own helpers may already ask for the service.
            object_ = static_cast<T*>(::operator new(sizeof(T), std::align_val_t(alignof(T))));
            new (object_) T();
        }
    }

    void Release()
    {
        if (count_ == 0 || --count_ != 0)
            return;
        object_->~T();
        ::operator delete(object_, std::align_val_t(alignof(T)));
        object_ = nullptr;
    }

    T* Get() const { return object_; }

private:
    T* object_ = nullptr;
    unsigned count_ = 0;
};

// A member that uses a service as long as it lives:
// Uses<AcquireFonts, ReleaseFonts> fonts_;
template <auto Acquire, auto ReleaseIt> class Uses
{
public:
    Uses() { Acquire(); }
    ~Uses() { ReleaseIt(); }
    Uses(const Uses&) = delete;
    Uses& operator=(const Uses&) = delete;
};
