import { SettingsKey } from '../../data/settings_key';
import { VessaButtonColor } from '../../shared/dialogs';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';
import { getFeatureFlag } from '../../util/feature_flags';

/** Turning it on needs the user's word: the provider sees who searches. */
export async function toggleGiphyIntegration(
  currentlyEnabled: boolean,
  onTurnOn?: () => void,
): Promise<void> {
  if (!getFeatureFlag('canToggleGiphy')) return;
  const store = (value: boolean) =>
    window.setSettingValue(SettingsKey.hasGiphyIntegrationEnabled, value);
  if (currentlyEnabled) {
    await store(false);
    return;
  }
  dispatch(
    updateConfirmModal({
      title: { token: 'giphyWarning' },
      i18nMessage: { token: 'giphyWarningDescription' },
      okText: { token: 'theContinue' },
      okTheme: VessaButtonColor.Danger,
      async onClickOk() {
        await store(true);
        onTurnOn?.();
      },
      onClickClose: () => dispatch(updateConfirmModal(null)),
    }),
  );
}
