#pragma once

#include <memory>

// A long-lived service that exists while it is in use: created by the first Acquire, and destroyed by the
// matching last Release.
template <typename T> class UseCounted
{
public:
    void Acquire()
    {
        if (count_++ == 0)
        {
            // Parts of the service may ask for it while it is still being constructed.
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

// A member that uses a service for as long as it exists:
// Uses<AcquireFonts, ReleaseFonts> fonts_;
template <auto Acquire, auto ReleaseIt> class Uses
{
public:
    Uses() { Acquire(); }
    ~Uses() { ReleaseIt(); }
    Uses(const Uses&) = delete;
    Uses& operator=(const Uses&) = delete;
};
