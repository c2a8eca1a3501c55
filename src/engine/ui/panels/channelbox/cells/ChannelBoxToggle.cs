namespace RuruzAdi;

/// <summary>A caption that is highlighted while it is selected.</summary>
public sealed class ChannelBoxToggle : ChannelBoxButtonBase;
