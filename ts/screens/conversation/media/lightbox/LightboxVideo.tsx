import debounce from 'lodash/debounce.js';
import { useEffect } from 'react';
import { SettingsKey } from '../../../../data/settings_key';
import { Storage } from '../../../../data/storage';
import { tr } from '../../../../localization/locale_tools';
import { log } from '../../../../util/logger';
import { silenceOthers } from '../one_sound';
import styles from './lightbox.module.css';

const SAVE_DELAY_MS = 500;

/** Saves the volume for later videos. Waits until the user has stopped moving the slider. */
const saveLightboxVideoVolume = debounce((volume: number) => {
  Storage.put(SettingsKey.lightboxVideoVolume, volume).catch(error =>
    log.warn('the volume of videos was not saved', error),
  );
}, SAVE_DELAY_MS);

/** A video that starts to play automatically. */
export function LightboxVideo({ urlToLoad, onError }: { urlToLoad: string; onError: () => void }) {
  useEffect(() => () => void saveLightboxVideoVolume.flush(), []);
  return (
    // biome-ignore lint/a11y/useMediaCaption: there are no captions
    <video
      className={styles.shown}
      aria-label={tr('video')}
      src={urlToLoad}
      controls
      // Remove two buttons of the browser. Picture-in-picture would go on playing a deleted video. The
      // download button would not tell the sender that the video was saved, as our "Save" button does.
      disablePictureInPicture
      controlsList="nodownload"
      autoPlay
      onError={onError}
      onPlay={({ currentTarget }) => silenceOthers(currentTarget)}
      onLoadedMetadata={({ currentTarget }) => {
        const volume = Storage.get(SettingsKey.lightboxVideoVolume);
        if (typeof volume === 'number' && volume >= 0 && volume <= 1) currentTarget.volume = volume;
      }}
      onVolumeChange={({ currentTarget }) => saveLightboxVideoVolume(currentTarget.volume)}
    />
  );
}
