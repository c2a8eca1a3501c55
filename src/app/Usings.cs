global using Method = Tovix3.Command.Types.Method;
