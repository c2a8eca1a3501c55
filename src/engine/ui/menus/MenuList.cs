namespace RuruzAdi;

/// <summary>All menus below the first rows of the two bars. Creating a menu registers its handlers.</summary>
static class MenuList
{
    public static Menu[] Create() =>
    [
        // Top bar
        new TopMenuCopyInfo(),
        new TopMenuPropAnimationInfo(),
        new TopMenuRestartInfo(),
        new TopReplaceInfo(),

        // Figures
        new BMActorActionInfo(),
        new BMActorGestureInfo(),
        new BMDiyInfo(),
        new BottomMenuMaterialInfo(),

        // Placement
        new BottomMenuPositionInfo(),
        new BMPositionLockInfo(),
        new BMPosAlignInfo(),
        new BottomMenuRelationInfo(),
        new BMRelationConstraintInfo(),
        new BMRelationAdsorbInfo(),

        // Cameras
        new BMCameraInfo(),
        new BMCamFunctionInfo(),
        new BMCamFunctionBgInfo(),
        new BMCameraFunctionViewInfo(),
        new BMCameraFunctionViewSateBoxInfo(),
        new BMCameraShotInfo(),
        new BMCameraAdjColorInfo(),
        new BMCameraEffectInfo(),
        new BMCameraFilterInfo(),

        // Lights
        new BMLightInfo(),
        new BMAmbientLightInfo(),
        new BMLightShadowInfo(),
        new BMLightEffectInfo(),

        // Assist tools
        new BottomMenuAssistInfo(),
        new BMAssistBgInfo(),

        // Settings
        new BottomMenuSettingInfo(),
        new BottomMenuExtraInfo(),
        new BottomMenuSceneInfo(),
        new BottomMenuSceneMakerInfo(),
    ];
}
