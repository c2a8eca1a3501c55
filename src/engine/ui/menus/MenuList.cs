namespace RuruzAdi;

/// <summary>
/// All menus below the first rows of the two bars. Creating a menu registers its handlers. Each line says where its first row is found.
/// If a button of the bottom bar itself opens that row, <see cref="BottomMenuInfo"/> builds it.
/// </summary>
static class MenuList
{
    public static Menu[] Create() =>
    [
        // Top bar
        new TopMenuCopyInfo(),                   // 复制 (copy)
        new TopMenuPropAnimationInfo(),          // 道具动画 (prop animation), for a prop
        new TopMenuRestartInfo(),                // 新建重启 (new project)
        new TopReplaceInfo(),                    // 替换角色 (replace figure) and the like; its rows are in the bottom bar

        // Figures
        new BMActorActionInfo(),                 // 动作 (pose)
        new BMActorGestureInfo(),                // 手势 (gesture)
        new BMDiyInfo(),                         // 添加角色 > 自制 (add figure > self-made), and the same for props, scenes and quads
        new BottomMenuMaterialInfo(),            // 材质 (material)

        // Placement, for anything that is selected
        new BottomMenuPositionInfo(),            // 位置 (position)
        new BMPositionLockInfo(),                // 位置 > 位置 (position > transform)
        new BMPosAlignInfo(),                    // 位置 > 对齐 (position > align)
        new BottomMenuRelationInfo(),            // 关系 (relation)
        new BMRelationConstraintInfo(),          // 关系 > 约束 (relation > constraint)
        new BMRelationAdsorbInfo(),              // 关系 > 吸附 (relation > attach)

        // Cameras
        new BMCameraInfo(),                      // 摄像机 (camera)
        new BMCamFunctionInfo(),                 // 摄像机 > 功能 (camera > function)
        new BMCamFunctionBgInfo(),               // 摄像机 > 功能 > 背景 (camera > function > background)
        new BMCameraFunctionViewInfo(),          // 摄像机 > 功能 > 视图 (camera > function > view)
        new BMCameraFunctionViewSateBoxInfo(),   // 摄像机 > 功能 > 视图 > 安全框 (camera > function > view > safe frame)
        new BMCameraShotInfo(),                  // 摄像机 > 镜头 (camera > lens)
        new BMCameraAdjColorInfo(),              // 摄像机 > 调色 (camera > colour grading)
        new BMCameraEffectInfo(),                // 摄像机 > 特效 (camera > effects)
        new BMCameraFilterInfo(),                // 摄像机 > 滤镜 (camera > filter)

        // Lights
        new BMLightInfo(),                       // 灯光 (light)
        new BMAmbientLightInfo(),                // 灯光 > 环境光 (light > ambient light)
        new BMLightShadowInfo(),                 // 灯光 > 阴影 (light > shadow)
        new BMLightEffectInfo(),                 // 灯光 > 效果 (light > effect)

        // Assist tools
        new BottomMenuAssistInfo(),              // 辅助工具 (assist tools)
        new BMAssistBgInfo(),                    // 辅助工具 > 背景 (assist tools > background)

        // Settings
        new BottomMenuSettingInfo(),             // 偏好设置 (preferences)
        new BottomMenuExtraInfo(),               // 额外功能 (extra functions)
        new BottomMenuSceneInfo(),               // has no row
        new BottomMenuSceneMakerInfo(),          // 编辑工具 (editing tools)
    ];
}
