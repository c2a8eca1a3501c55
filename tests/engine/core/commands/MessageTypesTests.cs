/*
 * Collects the message types in the assembly of Command by reflection and checks that
 * MessageTypes.Registry finds the very descriptor of each.
 */
using Google.Protobuf;
using Tovix3;
using Tovix3.Tools;
using Xunit;

namespace Tovix.Tests;

public sealed class MessageTypesTests
{
    [Fact]
    public void The_registry_has_every_message_of_the_protocol()
    {
        var messages = typeof(Command).Assembly.GetTypes().Where(static type => type.IsAssignableTo(typeof(IMessage)));
        Assert.All(messages, static type =>
        {
            // Descriptor is read from an instance, hence the throwaway object.
            var message = (IMessage)Activator.CreateInstance(type)!;
            Assert.Same(message.Descriptor, MessageTypes.Registry.Find(message.Descriptor.FullName));
        });
    }
}
