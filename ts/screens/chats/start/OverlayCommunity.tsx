import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { openGroupV2CompleteURLRegex } from '../../../messaging/communities/addresses';
import {
  type JoinProgress,
  joinOpenGroupV2WithUIEvents,
} from '../../../messaging/communities/join';
import { VessaButtonColor } from '../../../shared/dialogs';
import { ToastUtils } from '../../../shared/notices';
import { markConversationInitialLoadingInProgress } from '../../../store/conversations/slice';
import { useAppDispatch } from '../../../store/hooks';
import { focusVisibleDisabled } from '../../../ui/buttons/focus_visible';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';
import { useIsHere } from '../../common/hooks/use_is_here';
import styles from './start.module.css';
import { useStartingChat } from './use_starting_chat';
import { VessaJoinableRooms } from './VessaJoinableRooms';

/** Lets the user join a community by its address, or one of the official communities. */
export function OverlayCommunity({ initialInputValue }: { initialInputValue: string }) {
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState(initialInputValue);
  const [error, setError] = useState('');
  const { isStarting, start, formProps } = useStartingChat();
  const isHere = useIsHere();

  const join = async (url: string) => {
    if (isStarting) return;
    setError('');
    if (!openGroupV2CompleteURLRegex.test(url.trim())) {
      log.warn('cannot join a community: invalid address');
      setError(tr('communityEnterUrlErrorInvalid'));
      return;
    }
    await start(async () => {
      let joined: string | undefined;
      const noteProgress = ({ loadingState, conversationKey }: JoinProgress) => {
        if (loadingState !== 'finished' || !conversationKey) return;
        joined = conversationKey;
        // Show the community as loading until its first messages have arrived.
        const loading = { conversationKey, isInitialFetchingInProgress: true };
        dispatch(markConversationInitialLoadingInProgress(loading));
      };
      await joinOpenGroupV2WithUIEvents(url.trim(), false, noteProgress, showError);
      return joined;
    });
  };
  const showError = (text: string) => {
    if (isHere()) setError(text);
    else ToastUtils.pushToastError('communityJoinError', text);
  };
  return (
    <div {...formProps} className={`${styles.content} ${styles.form} ${focusVisibleDisabled}`}>
      <SimpleVessaTextarea
        placeholder={tr('communityEnterUrl')}
        ariaLabel={tr('communityEnterUrl')}
        value={typed}
        onValueChanged={setTyped}
        onEnterPressed={() => void join(typed)}
        singleLine
        autoFocus
        allowEscapeKeyPassthrough
        disabled={isStarting}
        providedError={error}
        textSize="md"
        maxLength={ZUVODIZU_CONSTANTS.COMMUNITY_FULL_URL_MAX_LENGTH - 1}
        inputDataTestId="join-community-conversation"
        errorDataTestId="error-message"
      />
      {/* As high as the error, so that the button stays in place. */}
      {!error && <div className={styles.noError} />}
      <VessaButton
        text={tr('join')}
        buttonColor={VessaButtonColor.PrimaryDark}
        disabled={!typed || isStarting}
        onClick={() => void join(typed)}
        dataTestId="join-community-button"
      />
      <VessaSpinner $loading={isStarting} />
      {!isStarting && <VessaJoinableRooms onJoinClick={url => void join(url)} />}
    </div>
  );
}
