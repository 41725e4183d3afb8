// While one of these lives, the modes of files hold for the superuser too. Tests take the rights
// from a file or a folder to have a read or a write fail.
#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

class WithoutPrivileges {
public:
    WithoutPrivileges()
    {
        syscall(SYS_capget, &header_, before_);
        __user_cap_data_struct none[] = {before_[0], before_[1]};
        none[0].effective = none[1].effective = 0;
        syscall(SYS_capset, &header_, none);
    }
    ~WithoutPrivileges() { syscall(SYS_capset, &header_, before_); }

private:
    __user_cap_header_struct header_{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct before_[_LINUX_CAPABILITY_U32S_3]{};
};
