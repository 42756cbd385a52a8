import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { getFeatureFlag } from '../../util/feature_flags';
import { confirmFirst } from './confirm';

/** Asks the user before turning the search for GIFs on, since its provider sees who searches for what. */
export async function toggleGiphyIntegration(
  currentlyEnabled: boolean,
  onTurnOn?: () => void,
): Promise<void> {
  if (!getFeatureFlag('canToggleGiphy')) return;
  const store = (value: boolean) => Storage.put(SettingsKey.hasGiphyIntegrationEnabled, value);
  if (currentlyEnabled) {
    await store(false);
    return;
  }
  confirmFirst({
    title: { token: 'giphyWarning' },
    i18nMessage: { token: 'giphyWarningDescription' },
    okText: { token: 'theContinue' },
    onClickOk: async () => {
      await store(true);
      onTurnOn?.();
    },
  });
}
