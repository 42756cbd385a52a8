import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { NetworkTime } from '../../../network/storage/network_time';
import { VessaButtonColor } from '../../../shared/dialogs';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import { useAppDispatch } from '../../../store/hooks';
import { sectionActions } from '../../../store/section/slice';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { HelpDeskButton } from '../../common/HelpDeskButton';
import { useIsHere } from '../../common/hooks/use_is_here';
import { findAccount } from './find_account';
import styles from './start.module.css';

/** Starts a chat by account id, Zeltoline (an 11-digit number) or registered name. */
export function OverlayMessage({ initialInputValue }: { initialInputValue: string }) {
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState(initialInputValue);
  const [error, setError] = useState('');
  const [isLoading, setIsLoading] = useState(false);
  const isHere = useIsHere();
  const start = async () => {
    if (isLoading) return;
    setError('');
    setIsLoading(true);
    try {
      const found = await findAccount(typed);
      // The user has left the overlay, so do not open another chat.
      if (!isHere()) return;
      if ('error' in found) setError(found.error);
      else {
        await openConvoOnceResolved(found.id);
        if (isHere()) dispatch(sectionActions.resetLeftOverlayMode());
      }
    } catch (failure) {
      log.error('could not open the chat:', failure);
      setError(tr('errorUnknown'));
    }
    setIsLoading(false);
  };
  return (
    <div className={`${styles.content} ${styles.form}`}>
      <SimpleVessaTextarea
        ariaLabel={tr('accountIdOrTnsEnter')}
        placeholder={tr('accountIdOrTnsEnter')}
        value={typed}
        onValueChanged={setTyped}
        onEnterPressed={start}
        singleLine
        autoFocus
        allowEscapeKeyPassthrough
        disabled={isLoading}
        providedError={error}
        inputDataTestId="new-vessa-conversation"
        errorDataTestId="error-message"
      />
      {/* As high as the hint that it replaces, so that the button stays in place. */}
      <VessaSpinner $loading={isLoading} $height="36px" />
      {!error && !isLoading && (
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
          disabled={isLoading}
          onClick={start}
          dataTestId="next-new-conversation-button"
        />
      )}
    </div>
  );
}

/** Opens the chat, and adds it to the list if it is new or hidden. */
async function openConvoOnceResolved(id: string): Promise<void> {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  if (!convo.isActive() || convo.isHidden()) {
    if (!convo.isActive()) convo.setActiveAt(NetworkTime.now());
    await convo.unhideIfNeeded(false);
    await convo.commit();
  }
  await openConversationWithMessages(id);
}
