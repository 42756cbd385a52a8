/*
 * Shows the stored release channel as a radio group and, when another is picked, asks for a
 * restart before anything is written. The hook below reads the stored value on each render and
 * returns it with a setter and a counter of refused restarts. The counter is what ties a refusal
 * back to the radio group, which otherwise would go on showing the choice that was never stored.
 */
import { useState } from 'react';
import { Storage } from '../../../data/storage';
import { RELEASE_CHANNEL_ITEM } from '../../../network/file_server/file_server_api';
import { ToastUtils } from '../../../shared/notices';
import {
  ALPHA_CHANNEL,
  type ReleaseChannel as Channel,
  isReleaseChannel,
  STABLE_CHANNEL,
} from '../../../shared/release_channels';
import { VessaRadioGroup } from '../../../ui/buttons/VessaRadioGroup';
import { HintText } from '../../../ui/text/Text';
import { Errors } from '../../../util/describe_error';
import { log } from '../../../util/logger';
import { confirmFirst } from '../../actions/confirm';
import { DebugMenuSection } from '../DebugMenuSection';
import styles from '../debug.module.css';

const CHOICES = [
  { value: STABLE_CHANNEL, label: 'Stable' },
  { value: ALPHA_CHANNEL, label: 'Alpha' },
];

/** Lets the user choose the release channel for updates. The choice takes effect after a restart. */
export function ReleaseChannel() {
  const { releaseChannel, setReleaseChannel, refusals } = useReleaseChannel();
  const choose = (value: string) => {
    // The radio group hands over a plain string. The check narrows it to a channel, so that no
    // other value gets as far as storage.
    if (isReleaseChannel(value)) setReleaseChannel(value);
    else ToastUtils.pushToastError('ReleaseChannel', 'Invalid release channel!');
  };
  return (
    <DebugMenuSection>
      <div className={styles.row}>
        <h2 style={{ width: 'auto' }}>Release Channel</h2>
        <HintText>Experimental</HintText>
      </div>
      <VessaRadioGroup
        // If the user cancels the restart, a new React key resets the selection to the stored channel.
        key={refusals}
        group="release_channel"
        items={CHOICES}
        initialItem={releaseChannel ?? ''}
        onClick={choose}
      />
    </DebugMenuSection>
  );
}

function useReleaseChannel() {
  const [refusals, setRefusals] = useState(0);
  // This is read during render, without a subscription. A refusal changes the counter, which
  // renders the component again and so reads the stored value anew.
  const releaseChannel = Storage.get(RELEASE_CHANNEL_ITEM) as string | undefined;
  const setReleaseChannel = (channel: Channel) => {
    const name = '[debugMenu] useReleaseChannel';
    const before = releaseChannel ?? 'not set';
    log.debug(`${name} Setting release channel to ${channel}. It was ${before}`);
    const restart = async () => {
      try {
        // The write is awaited so that the restart can't overtake it.
        await Storage.put(RELEASE_CHANNEL_ITEM, channel);
      } catch (error) {
        const problem = `Something went wrong when setting the release channel to ${channel}.`;
        log.warn(`${name} ${problem} It was ${before}:`, Errors.toString(error));
      }
      // This stands after the try block, so the restart follows a failed write too; the failure is
      // only logged.
      window.restart();
    };
    confirmFirst({
      title: { token: 'warning' },
      i18nMessage: { token: 'settingsRestartDescription' },
      okText: { token: 'restart' },
      onClickOk: restart,
      // For example, with Stable stored, a click on Alpha and then a refusal raises the count from
      // 0 to 1, and the remounted group starts at Stable again.
      onClickClose: () => setRefusals(count => count + 1),
    });
  };
  return { releaseChannel, setReleaseChannel, refusals };
}
