#include "engine/core/container.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct ILog {
    virtual ~ILog() = default;
    std::string Text;
};
struct IPart {
    virtual ~IPart() = default;
    virtual int Number() const = 0;
};
struct IUser {
    virtual ~IUser() = default;
    virtual int Sum() const = 0;
};
struct IMissing {
    virtual ~IMissing() = default;
};
struct IStart {
    virtual ~IStart() = default;
};

struct TextLog final : ILog {};
struct FirstPart final : IPart {
    explicit FirstPart(ILog& log) { log.Text += "1"; }
    int Number() const override { return 1; }
};
// Needs the service whose collection holds it: a ring.
struct SecondPart final : IPart, IStart {
    SecondPart(ILog& log, Lazy<IUser> user) : User(user) { log.Text += "2"; }
    int Number() const override { return 20; }
    Lazy<IUser> User;
};
struct PartUser final : IUser {
    PartUser(ILog& log, Many<IPart> parts, IMissing* missing) : Log(log), Parts(parts), Missing(missing) {
        log.Text += "u";
    }
    ~PartUser() override { Log.Text += "~"; }
    int Sum() const override {
        int sum = 0;
        for (const IPart& part : Parts)
            sum += part.Number();
        return sum;
    }
    ILog& Log;
    Many<IPart> Parts;
    IMissing* Missing;
};

struct IA {
    virtual ~IA() = default;
};
struct IB {
    virtual ~IB() = default;
};
struct A final : IA {
    explicit A(IB&) {}
};
struct B final : IB {
    explicit B(IA&) {}
};
struct NeedsMissing final : IB {
    explicit NeedsMissing(IMissing&) {}
};

TEST(Container, BuildsEachImplementationOnceBehindAllItsNames) {
    Container container;
    container.Single<IUser, PartUser>();
    container.Single<ILog, TextLog>();
    container.Collection<IPart, FirstPart, SecondPart>();
    container.Collection<IStart, SecondPart>();
    container.Verify();
    EXPECT_EQ(container.Get<ILog>().Text, "u12");
    EXPECT_EQ(container.Get<IUser>().Sum(), 21);
    EXPECT_EQ(dynamic_cast<SecondPart*>(container.GetAll<IStart>().at(0).get()),
              dynamic_cast<SecondPart*>(container.GetAll<IPart>().at(1).get()));
    EXPECT_EQ(dynamic_cast<PartUser&>(container.Get<IUser>()).Missing, nullptr);
}

TEST(Container, FreshCollectionsAreBuiltAnewAndFactoriesAskOnce) {
    Container container;
    TextLog log;
    int asked = 0;
    container.Factory<ILog>([&] { return ++asked, &log; });
    container.FreshCollection<IPart, FirstPart>();
    EXPECT_NE(container.GetAll<IPart>()[0], container.GetAll<IPart>()[0]);
    EXPECT_EQ(&container.Get<ILog>(), &log);
    EXPECT_EQ(log.Text, "11");
    EXPECT_EQ(asked, 1);
}

TEST(Container, SaysWhatIsWrong) {
    const auto message = [](auto act) -> std::string {
        try {
            act();
        } catch (const Error& error) {
            return error.Message();
        }
        return "nothing";
    };
    Container ring;
    ring.Single<IA, A>();
    ring.Single<IB, B>();
    EXPECT_NE(message([&] { ring.Verify(); }).find("A -> B -> A"), std::string::npos);
    Container missing;
    missing.Single<IB, NeedsMissing>();
    EXPECT_EQ(message([&] { missing.Verify(); }), "Nothing is registered for IMissing, which NeedsMissing needs.");
    EXPECT_NE(message([&] { missing.Single<IB, NeedsMissing>(); }), "nothing");
}

}
