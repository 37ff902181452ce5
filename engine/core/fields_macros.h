// The inside of the macros of fields.h.
#pragma once

// Applies `Macro(Type, argument)` to up to 256 arguments, with commas between: sixteen in each scan, since
// every scan of every record is paid for by all who include it.
#define ENGINE_EACH(Macro, Type, ...) __VA_OPT__(ENGINE_SCAN(ENGINE_EACH1(Macro, Type, __VA_ARGS__)))
// Each step handles one argument and passes on the rest, with a comma only if there is a rest. The
// steps have numbers because a macro isn't expanded again inside its own expansion.
#define ENGINE_EACH1(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH2(M, T, __VA_ARGS__))
#define ENGINE_EACH2(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH3(M, T, __VA_ARGS__))
#define ENGINE_EACH3(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH4(M, T, __VA_ARGS__))
#define ENGINE_EACH4(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH5(M, T, __VA_ARGS__))
#define ENGINE_EACH5(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH6(M, T, __VA_ARGS__))
#define ENGINE_EACH6(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH7(M, T, __VA_ARGS__))
#define ENGINE_EACH7(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH8(M, T, __VA_ARGS__))
#define ENGINE_EACH8(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH9(M, T, __VA_ARGS__))
#define ENGINE_EACH9(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH10(M, T, __VA_ARGS__))
#define ENGINE_EACH10(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH11(M, T, __VA_ARGS__))
#define ENGINE_EACH11(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH12(M, T, __VA_ARGS__))
#define ENGINE_EACH12(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH13(M, T, __VA_ARGS__))
#define ENGINE_EACH13(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH14(M, T, __VA_ARGS__))
#define ENGINE_EACH14(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH15(M, T, __VA_ARGS__))
#define ENGINE_EACH15(M, T, A, ...) M(T, A) __VA_OPT__(, ENGINE_EACH16(M, T, __VA_ARGS__))
// The seventeenth argument needs ENGINE_EACH1 again, which is still being expanded here.
// ENGINE_PARENTHESES turns into () only after ENGINE_EACH_AGAIN has been passed over, so the call
// is left standing for the next scan. Twenty arguments thus take sixteen in one scan and four in
// the next.
#define ENGINE_EACH16(M, T, A, ...)                                                                          \
    M(T, A) __VA_OPT__(, ENGINE_EACH_AGAIN ENGINE_PARENTHESES(M, T, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH1
#define ENGINE_PARENTHESES ()
// Four times four innermost scans, with sixteen arguments each, make the 256. With too few scans
// an ENGINE_EACH_AGAIN would be left in the code and fail to compile.
#define ENGINE_SCAN(...) ENGINE_SCAN1(ENGINE_SCAN1(ENGINE_SCAN1(ENGINE_SCAN1(__VA_ARGS__))))
#define ENGINE_SCAN1(...) ENGINE_SCAN0(ENGINE_SCAN0(ENGINE_SCAN0(ENGINE_SCAN0(__VA_ARGS__))))
#define ENGINE_SCAN0(...) __VA_ARGS__

// An argument is a plain name, or a list in parentheses that begins with the macro to use for it.
#define ENGINE_FIELD(Type, Argument)                                                                         \
    ENGINE_JOIN(ENGINE_FIELD_, ENGINE_SECOND(ENGINE_PROBE Argument, PLAIN, ~))(Type, Argument)
// Before a list in parentheses this is a call and yields `~, LISTED`, which pushes LISTED into
// second place. Before a plain name such as Id it isn't called, and PLAIN stays second.
#define ENGINE_PROBE(...) ~, LISTED
// The extra step lets the probe expand first, so that its comma separates arguments by the time
// the second one is picked.
#define ENGINE_SECOND(...) ENGINE_SECOND_OF(__VA_ARGS__)
#define ENGINE_SECOND_OF(First, Second, ...) Second
// Arguments next to ## aren't expanded, so this step expands them before ENGINE_JOIN_NOW pastes;
// otherwise the text of the ENGINE_SECOND call itself would be pasted.
#define ENGINE_JOIN(A, B) ENGINE_JOIN_NOW(A, B)
#define ENGINE_JOIN_NOW(A, B) A##B
// No key is given, so Record makes one from the name in the key style of its family.
#define ENGINE_FIELD_PLAIN(Type, Member) ENGINE_MEMBER(Type, Member, #Member)
#define ENGINE_FIELD_LISTED(Type, List) ENGINE_CALL(Type, ENGINE_UNPACK List)
#define ENGINE_UNPACK(...) __VA_ARGS__
// Takes the unpacked list as one argument and passes it on, where its commas count: the first
// entry becomes the macro to call, the others its arguments after Type.
#define ENGINE_CALL(Type, ...) ENGINE_CALL_NOW(Type, __VA_ARGS__)
#define ENGINE_CALL_NOW(Type, Macro, ...) Macro(Type, __VA_ARGS__)

// What follows the name fills Key and then OldKey. FIELD_AS gives just the key; FIELD_WAS gives {}
// and the old key, so its present key still follows from the name. Since Member may be a path such
// as Info.Type, the type is taken from the whole expression.
#define ENGINE_MEMBER(Type, Member, Name, ...)                                                               \
    ::Engine::Field {                                                                                        \
        Name, offsetof(Type, Member),                                                                        \
            &::Engine::TypeOf<decltype(std::declval<Type&>().Member)> __VA_OPT__(, ) __VA_ARGS__             \
    }
// The result of the function lives only until `visit` returns, so a visitor must not keep the
// pointer. The two {} leave the keys empty, and the key follows from the function's name.
#define ENGINE_COMPUTED(Type, Function, Name)                                                                \
    ::Engine::Field {                                                                                        \
        Name, 0, &::Engine::TypeOf<std::decay_t<decltype(std::declval<const Type&>().Function())>>, {}, {},  \
            [](const void* record, ::Engine::Field::Visitor visit) {                                         \
                const auto& value = static_cast<const Type*>(record)->Function();                            \
                visit(&value);                                                                               \
            }                                                                                                \
    }

// A template, so that the table is compiled only where it is used, and when all its types are complete. The
// array begins with an unused field, since a record may have none.
#define ENGINE_NO_BASE                                                                                       \
    {}
// The Record is built on the first call and kept in a static, so its address can be held. The
// public: also applies to whatever follows in a class. RecordType names the very type that has the
// table, which IsRecord compares, and takes the semicolon written after the macro.
#define ENGINE_FIELDS(Type, Base, ...)                                                                       \
public:                                                                                                      \
    template<class Described = Type>                                                                         \
    static const ::Engine::Record& DescribeRecord() {                                                        \
        static constexpr ::Engine::Field fields[] = {{} __VA_OPT__(, )                                       \
                                                         ENGINE_EACH(ENGINE_FIELD, Described, __VA_ARGS__)}; \
        static const ::Engine::Record record(#Type, ::Engine::KeysFor<Described>(),                          \
                                             std::span(fields).subspan(1), Base);                            \
        return record;                                                                                       \
    }                                                                                                        \
    using RecordType = Type

// The parameter has no name because only its type matters: it lets a call with a value of the enum
// find this function in the enum's own namespace or class. The assertion at the end takes the
// semicolon.
#define ENGINE_ENUM(Type, Written, ...)                                                                      \
    inline const ::Engine::EnumTable& DescribeEnum(Type) {                                                   \
        static constexpr ::Engine::EnumName names[] = {ENGINE_EACH(ENGINE_ENUM_NAME, Type, __VA_ARGS__)};    \
        static constexpr ::Engine::EnumTable table{names, Written};                                          \
        return table;                                                                                        \
    }                                                                                                        \
    static_assert(std::is_enum_v<Type>)
#define ENGINE_ENUM_NAME(Type, Value)                                                                        \
    { static_cast<std::int64_t>(Type::Value), #Value }
