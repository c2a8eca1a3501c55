/// <summary>Overlays that are drawn over the scene, each by one callback; <see cref="Tovix3.CameraCom"/> keeps them and their order.</summary>
public enum GLRenderLayer { SCENE_LINE, BONE, MODEL_SUBLINE, Range, SKYBOX }
