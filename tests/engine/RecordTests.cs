using System.Reflection;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class RecordTests
{
    // Its text consists of its public properties, so printing the record, or looking at it in a debugger, would overflow the stack.
    [Fact]
    public void No_record_has_a_public_property_of_its_own_type()
    {
        Assembly[] assemblies = [typeof(Transform).Assembly, typeof(Zarn.ZarnApp).Assembly, typeof(ArchiveActor).Assembly];
        Assert.Empty(
            from type in assemblies.SelectMany(static assembly => assembly.GetTypes())
            where type.GetMethod("PrintMembers", BindingFlags.NonPublic | BindingFlags.Instance) != null
            from property in type.GetProperties()
            where property.PropertyType == type && !property.GetMethod!.IsStatic
            select $"{type}.{property.Name}");
    }
}
