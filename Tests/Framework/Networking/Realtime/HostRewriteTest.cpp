/*
 * Checks which texts count as an IPv4 address and how the parts of one are set into a host name
 * pattern.
 */
#include "Framework/Networking/Realtime/HostRewrite.h"

#include <gtest/gtest.h>

TEST(HostRewrite, KnowsAnAddressInAllItsForms)
{
    for (const char* const address : {"10.0.0.7", "255.255.255.255", "10.0.0", "0x7f.0.0.01"})
        EXPECT_TRUE(IsIPv4Address(address)) << address;
    for (const char* const other : {"", "localhost", "256.1.1.1", "1.2.3.4 x", "::1"})
        EXPECT_FALSE(IsIPv4Address(other)) << other;
}

TEST(HostRewrite, FillsFourPlacesOrLeavesTheAddress)
{
    EXPECT_EQ(IPv4_to_domain_name("192.168.0.7"), "ip-192-168-0-7.plimbwars.invalid");
    EXPECT_EQ(GetHostToResolve("192.168.0.7"), "192.168.0.7");
    EXPECT_EQ(IPv4_to_domain_name("10.0.0"), "10.0.0");
    // The parts need not be numbers; a fifth place is left as it stands, while too few places
    // bring the address back unchanged.
    EXPECT_EQ(IPv4_to_domain_name("a.b.c.d", "{}-{}-{}-{}-{}"), "a-b-c-d-{}");
    EXPECT_EQ(IPv4_to_domain_name("1.2.3.4", "{}-{}-{}"), "1.2.3.4");
}
