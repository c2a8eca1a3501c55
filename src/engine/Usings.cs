global using Method = Tovix3.Command.Types.Method;

// The protocol has a record named Frame, which hides the platform's in the namespace Tovix3:
// void IUpdate.Update(in Tick frame)
global using Tick = Tovix.Platform.Frame;
