namespace RuruzAdi;

/// <summary>The main window with its menus.</summary>
public sealed class RuruzAdiManager : BaseManager;
