/// <summary>The overlays drawn over the scene. <see cref="Tovix3.CameraCom"/> holds their callbacks and defines their order.</summary>
public enum GLRenderLayer { SCENE_LINE, BONE, MODEL_SUBLINE, Range, SKYBOX }
