import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { NetworkTime } from '../../../network/storage/network_time';
import { VessaButtonColor } from '../../../shared/dialogs';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { HelpDeskButton } from '../../common/HelpDeskButton';
import { useIsHere } from '../../common/hooks/use_is_here';
import { findAccount } from './find_account';
import styles from './start.module.css';
import { useStartingChat } from './use_starting_chat';

/** Starts a chat by account id, Zeltoline (an 11-digit number) or registered name. */
export function OverlayMessage({ initialInputValue }: { initialInputValue: string }) {
  const [typed, setTyped] = useState(initialInputValue);
  const [error, setError] = useState('');
  const { isStarting, start, formProps } = useStartingChat();
  const isHere = useIsHere();
  const findAndOpen = async () => {
    if (isStarting) return;
    setError('');
    try {
      await start(async () => {
        const found = await findAccount(typed);
        // If the user has left the overlay, they don't want the chat any more.
        if (!isHere()) return undefined;
        if (!('error' in found)) return prepareChat(found.id);
        setError(found.error);
        return undefined;
      });
    } catch (failure) {
      log.error('could not open the chat:', failure);
      setError(tr('errorUnknown'));
    }
  };
  return (
    <div {...formProps} className={`${styles.content} ${styles.form} ${focusVisibleDisabled}`}>
      <SimpleVessaTextarea
        ariaLabel={tr('accountIdOrTnsEnter')}
        placeholder={tr('accountIdOrTnsEnter')}
        value={typed}
        onValueChanged={setTyped}
        onEnterPressed={findAndOpen}
        singleLine
        autoFocus
        allowEscapeKeyPassthrough
        disabled={isStarting}
        providedError={error}
        inputDataTestId="new-vessa-conversation"
        errorDataTestId="error-message"
      />
      {/* As high as the hint that it replaces, so that the button stays in place. */}
      <VessaSpinner $loading={isStarting} $height="36px" />
      {!error && !isStarting && (
        <p className={styles.hint}>
          {tr('messageNewDescriptionDesktop')}{' '}
          <HelpDeskButton
            iconSize="small"
            style={{ display: 'inline-flex', verticalAlign: 'middle' }}
          />
        </p>
      )}
      {typed && (
        <VessaButton
          text={tr('next')}
          ariaLabel={tr('next')}
          buttonColor={VessaButtonColor.PrimaryDark}
          disabled={isStarting}
          onClick={findAndOpen}
          dataTestId="next-new-conversation-button"
        />
      )}
    </div>
  );
}

/** Adds the chat to the list if it is new or hidden. Returns its id. */
async function prepareChat(id: string): Promise<string> {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  if (!convo.isActive() || convo.isHidden()) {
    if (!convo.isActive()) convo.setActiveAt(NetworkTime.now());
    await convo.unhideIfNeeded(false);
    await convo.commit();
  }
  return id;
}
