namespace Tovix3.Native;

/// <summary>Who has sent a command, or pressed what caused it.</summary>
public enum Sender
{
    /// <summary>Another program, or a line of a script that names a command. It gets exactly what it asks for.</summary>
    Host,
    /// <summary>
    /// Somebody at the window. New objects are put where there is room, locked ones are left alone, and questions come before work is lost.
    /// </summary>
    Person,
    /// <summary>A script that presses keys and buttons. It is treated as a person who answers no questions.</summary>
    Script,
}
