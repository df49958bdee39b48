/*
 * Checks the handles that own references to Python objects. Reference counts are read straight
 * from the objects, to show that copies, containers and failed calls give back what they took.
 * Typed handles build on more general ones, and a table of Python expressions tells which class
 * refuses an object. The rest covers calls by method name, the lookup of dotted names, and
 * destruction.
 */
#include "osadapter/zol-pythonobj.h"

#include <set>

#include "tests/osadapter/described-host.h"

namespace {

using PythonObj = DescribedHost;

long references(const ZOL_PythonObj& object) {
    return static_cast<_object*>(object)->ob_refcnt;
}

// Which class of handles refuses the object; empty when it is accepted.
template <class Handle>
std::string refusal(const ZOL_PythonObj& object) {
    // The class is cut out of the message, from ZOL_Python up to the next blank. It may be a more
    // general class than Handle, when that one's check fails first.
    try {
        Handle handle(object);
        return "";
    } catch (const ZOL_IllegalPythonParameterException& e) {
        const std::string message = e.getMessage().toAscii().data();
        const auto start = message.find("ZOL_Python");
        return message.substr(start, message.find(' ', start) - start);
    }
}

}  // namespace

TEST_F(PythonObj, ownsOneReference) {
    const ZOL_PythonObj object = value("[5]");
    const ZOL_PythonObj item = value("object()");
    ASSERT_EQ(references(object), 1);
    {
        ZOL_PythonObj copy(object);
        EXPECT_EQ(references(object), 2);
        // Assigning a handle to itself must not lose the reference it holds.
        copy = *&copy;
        EXPECT_EQ(references(object), 2);
        copy = item;
        EXPECT_EQ(references(object), 1);
        EXPECT_EQ(references(item), 2);

        const ZOL_PythonTuple tuple = ZOL_PythonTuple::Create(object, item);
        // The four references to item belong to item, copy, the tuple and the handle that GetItem
        // returns.
        EXPECT_EQ(references(tuple.GetItem(1)), 4);
        ZOL_PythonDict dict;
        dict.setItem(ZOL_PythonString("key"), object);
        EXPECT_TRUE(dict.getItem(ZOL_PythonString("key")) == object);
        EXPECT_THROW(dict.getItem(ZOL_PythonString("other")), ZOL_PythonException);
        EXPECT_THROW(tuple.GetItem(2), ZOL_PythonException);
        EXPECT_EQ(refusal<ZOL_PythonString>(object), "ZOL_PythonString");
    }
    // Calls in the block have thrown as well; the counts return to 1 only if those kept nothing.
    EXPECT_EQ(references(object), 1);
    EXPECT_EQ(references(item), 1);
}

TEST_F(PythonObj, comparesByValueAndSortsByIdentity) {
    // The strings are joined at run time to get two equal but distinct objects; equal literals
    // could be one shared object. The set goes by identity and so keeps two of its three entries.
    const ZOL_PythonObj first = value("'-'.join('ab')");
    const ZOL_PythonObj second = value("'-'.join('ab')");
    EXPECT_TRUE(first == second);
    EXPECT_FALSE(first == value("'b'"));
    EXPECT_EQ((std::set<ZOL_PythonObj, ZOL_PythonObj::PtrLess>{first, second, first}.size()), 2u);

    const ZOL_PythonObj none;
    EXPECT_TRUE(none.IsNull());
    EXPECT_FALSE(none.IsTrue());
    EXPECT_EQ(none.asCString(), "None");
    EXPECT_FALSE(value("0").IsNull());
}

TEST_F(PythonObj, typedHandlesRefuseOtherTypes) {
    // The number 5 already fails the sequence check, while text passes it and fails as a byte
    // string. A Python bool is an int, so True passes as an integer, but 0 is no boolean. A
    // mapping proxy passes as a mapping and still is no dict.
    const std::tuple<std::string (*)(const ZOL_PythonObj&), const char*, const char*> cases[] = {
        {refusal<ZOL_PythonString>, "b'text'", ""},
        {refusal<ZOL_PythonString>, "'text'", "ZOL_PythonString"},
        {refusal<ZOL_PythonString>, "5", "ZOL_PythonSequence"},
        {refusal<ZOL_PythonTuple>, "()", ""},
        {refusal<ZOL_PythonTuple>, "[]", "ZOL_PythonTuple"},
        {refusal<ZOL_PythonListBase>, "()", "ZOL_PythonListBase"},
        {refusal<ZOL_PythonDict>, "{}", ""},
        {refusal<ZOL_PythonDict>, "[]", "ZOL_PythonMapping"},
        {refusal<ZOL_PythonDict>, "type(len.__class__.__dict__)({})", "ZOL_PythonDict"},
        {refusal<ZOL_PythonBoolean>, "False", ""},
        {refusal<ZOL_PythonBoolean>, "0", "ZOL_PythonBoolean"},
        {refusal<ZOL_PythonInteger>, "True", ""},
        {refusal<ZOL_PythonInteger>, "1.0", "ZOL_PythonInteger"},
        {refusal<ZOL_PythonCallable>, "len", ""},
        {refusal<ZOL_PythonCallable>, "5", "ZOL_PythonCallable"},
    };
    for (const auto& [handle, expression, className] : cases)
        EXPECT_EQ(handle(value(expression)), className) << expression;

    ZOL_PythonString text("old");
    EXPECT_THROW(text = value("5"), ZOL_IllegalPythonParameterException);
    EXPECT_EQ(text.asCString(), "old");
}

TEST_F(PythonObj, callsMethodsByName) {
    run("class Store:\n"
        "    kind = b'disk'\n"
        "    def find(self, name=b'any', size=0): return name + b'/%d' % size");
    ZOL_PythonObj store = value("Store()");
    // A dictionary is passed on as keyword arguments, a tuple as positional ones.
    ZOL_PythonDict size;
    size.setItem(ZOL_PythonString("size"), ZOL_PythonInteger(7));
    const ZOL_PythonTuple name = ZOL_PythonTuple::Create(ZOL_PythonString("data"));
    EXPECT_EQ(store.call("find").asCString(), "any/0");
    EXPECT_EQ(store.call("find", name).asCString(), "data/0");
    EXPECT_EQ(store.call("find", size).asCString(), "any/7");
    EXPECT_EQ(store.call("find", name, size).asCString(), "data/7");
    EXPECT_THROW(store.call("lose"), ZOL_PythonException);
    // The attribute kind exists but is a byte string, which cannot be called; the missing name
    // lose gives a Python error instead.
    EXPECT_THROW(store.call("kind"), ZOL_IllegalPythonParameterException);
}

TEST_F(PythonObj, findsWhatADottedNameMeans) {
    const ZOL_PythonTuple path = ZOL_PythonTuple::Create(ZOL_PythonString("/db/data"));
    EXPECT_EQ(ZOL_PythonObj::Create("nqf.host.storage.volume_manager.FileSystem.init_by_path", path)
                  .getAttr("mount_point")
                  .asCString(),
              "/db/data");
    EXPECT_THROW(ZOL_PythonObj::Create("nowhere.to.be.found"), ZOL_PythonException);
    EXPECT_THROW(ZOL_PythonObj::Create("nqf.host.storage.lost"), ZOL_PythonException);
    // The name is found, but it means a module, which cannot be called.
    EXPECT_THROW(ZOL_PythonObj::Create("nqf.host"), ZOL_IllegalPythonParameterException);
    EXPECT_THROW(ZOL_PythonObj::Create(nullptr), ZOL_IllegalAccessException);
}

TEST_F(PythonObj, destructorsDoNotThrow) {
    _typeobject type = {};
    // Destroying the temporary handle gives back the last reference and so runs tp_dealloc. An
    // exception that left the destructor would end the program.
    type.tp_dealloc = [](_object*) { throw ZOL_IllegalAccessException("test", 1); };
    _object object = {1, &type};
    EXPECT_NO_THROW(ZOL_PythonObj{&object});
}
