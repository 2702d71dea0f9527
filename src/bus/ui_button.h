#pragma once

#include "base/types.h"

#include <string>
#include <string_view>

// Every element of the interface that can be pressed or dragged. The place in this list is its code.
// clang-format off
#define VANTREL_UI_BUTTONS(X) \
    X(MenuPlay) X(MenuExit) X(MenuOpen) X(GameResume) X(GameQuit) X(FilesAllowYes) \
    X(FilesAllowNo) X(GameQuitYes) X(GameQuitNo) X(FollowToggle) X(FirstPersonToggle) X(FpFire) \
    X(FpExit) X(HopperRcsUp) X(HopperRcsDown) X(HopperRollLeft) X(HopperRollRight) X(HopperHelp) \
    X(HopperCamNose) X(HopperCamRight) X(HopperCamRear) X(HopperCamLeft) X(HopperCamDown) \
    X(HudToggle) X(BuildPanelToggle) X(StatusBubblesToggle) X(SaveExportAll) X(SaveImportBrowse) \
    X(SaveImportUrl) X(BrowseItem) X(BrowseUp) X(BrowseCancel) X(UrlConfirm) X(UrlPaste) \
    X(BuildingBarsToggle) X(BuildMainBase) X(BuildReactor) X(BuildExtractor) X(BuildFabricator) \
    X(BuildRoboFactory) X(BuildWarehouse) X(BuildLandingPad) X(BuildFuelPlant) X(BuildCompressor) \
    X(BuildElectrolyzer) X(BuildSabatier) X(Demolish) X(OrderVantrel) X(OrderVantrelSub) \
    X(WorkshopToggle) X(PadBoard) X(PadFly) X(PadUnload) X(PadCockpit) X(HopperThrottle) \
    X(HopperAutoTrim) X(HopperAutoLand) X(WorkshopWorkerAdd) X(WorkshopWorkerSub) X(SaveMenuOpen) \
    X(LoadMenuOpen) X(SaveLoadBack) X(SaveLoadSlot) X(SettingsPanInertiaDown) \
    X(SettingsPanInertiaUp) X(SettingsTabControls) X(ExtractorWorkerAdd) X(ExtractorWorkerSub) \
    X(DebugSpawn) X(ClearSelect) X(FactoryRallySet) X(FactoryRallyClear) X(MenuSettings) \
    X(MenuModes) X(ModesBack) X(ModeAiVsAi) X(ModeLlmVsAi) X(ModePlayerVsLlm) X(ModeLlmVsLlm) \
    X(ViewerPrev) X(ViewerNext) X(ViewerExit) X(ViewerLayerShapes) X(ViewerLayerBbox) \
    X(ViewerLayerPorts) X(ViewerLayerNav) X(ViewerLayerFixtures) X(ViewerParams) \
    X(ViewerParamDec) X(ViewerParamInc) X(ViewerParamsReset) X(ViewerParamsTab) X(ModeViewer) \
    X(LlmBack) X(LlmPaste) X(LlmFocusKey) X(LlmFocusUrl) X(LlmFocusSearch) X(LlmFree) X(LlmRetry) \
    X(LlmPrev) X(LlmNext) X(LlmRow0) X(LlmRow1) X(LlmRow2) X(LlmRow3) X(LlmRow4) X(LlmRow5) \
    X(LlmStart) X(SettingsBack) X(SettingsQualityLegacy) X(SettingsQualityPack) X(SettingsVsync) \
    X(SettingsShadowsOff) X(SettingsShadowsBlobs) X(SettingsShadowsFull) X(SettingsGrantAccess) \
    X(SettingsPack0) X(SettingsPack1) X(SettingsPack2) X(SettingsPack3) X(SettingsPack4) \
    X(SettingsTabGeneral) X(SettingsTabFrame) X(SettingsTabEffects) X(SettingsTabAudio) \
    X(SettingsTabLanguage) X(SettingsTabInfo) X(SettingsLanguageAuto) X(SettingsLanguageRussian) \
    X(SettingsLanguageEnglish) X(SettingsTabExperimental) X(SettingsTiltBuildings) \
    X(SettingsLongpressDown) X(SettingsLongpressUp) X(SettingsVolMusicDown) X(SettingsVolMusicUp) \
    X(SettingsRenderScaleDown) X(SettingsRenderScaleUp) X(SettingsRenderScaleAuto) \
    X(SettingsRenderScaleManual) X(SettingsVolWindDown) X(SettingsVolWindUp) \
    X(SettingsVolStepsDown) X(SettingsVolStepsUp) X(SettingsVolFxDown) X(SettingsVolFxUp) \
    X(MenuNet) X(NetBack) X(NetServer0) X(NetHost) X(NetRefresh) X(NetJoin0) X(NetJoin1) \
    X(NetJoin2) X(NetJoin3) X(NetJoin4) X(ReconnectWait) X(SettingsPrivacy) X(SettingsSupport) \
    X(PrivacyOpen) X(PrivacyCopy) X(PrivacyClose) X(SettingsBumpFull) X(SettingsBumpLite) \
    X(SettingsBumpMin)
// clang-format on

namespace vantrel {

struct UiButton {
#define VANTREL_ENUMERATOR(name) name,
    enum Code : u8 { VANTREL_UI_BUTTONS(VANTREL_ENUMERATOR) None };
#undef VANTREL_ENUMERATOR

    Code code = None;
    u8 index = 0; // which row, slot or tab; has a meaning only where is_indexed()

    constexpr UiButton() = default;
    constexpr UiButton(Code which, u8 place = 0) : code(which), index(place) {}

    constexpr bool is_indexed() const {
        return code == BrowseItem || code == SaveLoadSlot || code == ViewerParamDec || code == ViewerParamInc ||
               code == ViewerParamsTab;
    }

    friend constexpr bool operator==(UiButton a, UiButton b) {
        return a.code == b.code && (!a.is_indexed() || a.index == b.index);
    }
};

// "MenuPlay", or "SaveLoadSlot(3)" for an indexed button.
std::string to_text(UiButton button);

// The button with exactly this text form, or UiButton::None.
UiButton find_button(std::string_view text);

} // namespace vantrel
