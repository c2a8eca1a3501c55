namespace RuruzAdi;

/// <summary>The channels of a capture, which can be switched on and off one by one.</summary>
public enum MoCapType { Body, Hand, Face }
