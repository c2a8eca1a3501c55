namespace Tovix.Benchmarks;

/// <summary>One row of a table.</summary>
/// <param name="Run">The timed work. It must not return before the graphics device has finished.</param>
/// <param name="Prepare">Called before each round, and not timed.</param>
/// <param name="Goal">The highest acceptable ratio to the table's baseline.</param>
sealed record Case(string Name, Action Run, Action? Prepare = null, double? Goal = null);
