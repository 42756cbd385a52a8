import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { openGroupV2CompleteURLRegex } from '../../../messaging/communities/addresses';
import {
  type JoinProgress,
  joinOpenGroupV2WithUIEvents,
} from '../../../messaging/communities/join';
import { VessaButtonColor } from '../../../shared/dialogs';
import { openConversationWithMessages } from '../../../store/conversations/open_conversation';
import { markConversationInitialLoadingInProgress } from '../../../store/conversations/slice';
import { useAppDispatch } from '../../../store/hooks';
import { sectionActions } from '../../../store/section/slice';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { SimpleVessaTextarea } from '../../../ui/inputs/SimpleVessaTextarea';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { log } from '../../../util/logger';
import { ZUVODIZU_CONSTANTS } from '../../../util/zuvodizu_constants';
import styles from './start.module.css';
import { VessaJoinableRooms } from './VessaJoinableRooms';

/** Lets the user join a community by its address, or one of the official communities. */
export function OverlayCommunity({ initialInputValue }: { initialInputValue: string }) {
  const dispatch = useAppDispatch();
  const [typed, setTyped] = useState(initialInputValue);
  const [error, setError] = useState('');
  const [isLoading, setIsLoading] = useState(false);

  /**
   * Shows whether joining is under way. Then opens the community, even if the user has gone back to the
   * chats.
   */
  const showProgress = ({ loadingState, conversationKey }: JoinProgress) => {
    setIsLoading(loadingState === 'started');
    if (loadingState === 'finished') setError('');
    if (!conversationKey) return;
    dispatch(
      markConversationInitialLoadingInProgress({
        conversationKey,
        isInitialFetchingInProgress: true,
      }),
    );
    if (loadingState !== 'finished') return;
    dispatch(sectionActions.resetLeftOverlayMode());
    void openConversationWithMessages(conversationKey);
  };
  const join = async (url: string) => {
    if (isLoading) return;
    setError('');
    if (!openGroupV2CompleteURLRegex.test(url.trim())) {
      log.warn('cannot join a community: invalid address');
      setError(tr('communityEnterUrlErrorInvalid'));
      return;
    }
    await joinOpenGroupV2WithUIEvents(url.trim(), false, showProgress, setError);
    setIsLoading(false);
  };
  return (
    <div className={`${styles.content} ${styles.form}`}>
      <SimpleVessaTextarea
        placeholder={tr('communityEnterUrl')}
        ariaLabel={tr('communityEnterUrl')}
        value={typed}
        onValueChanged={setTyped}
        onEnterPressed={() => void join(typed)}
        singleLine
        autoFocus
        allowEscapeKeyPassthrough
        disabled={isLoading}
        providedError={error}
        textSize="md"
        maxLength={ZUVODIZU_CONSTANTS.COMMUNITY_FULL_URL_MAX_LENGTH - 1}
        inputDataTestId="join-community-conversation"
        errorDataTestId="error-message"
      />
      <VessaButton
        text={tr('join')}
        buttonColor={VessaButtonColor.PrimaryDark}
        disabled={!typed || isLoading}
        onClick={() => void join(typed)}
        dataTestId="join-community-button"
      />
      <VessaSpinner $loading={isLoading} />
      {!isLoading && <VessaJoinableRooms onJoinClick={url => void join(url)} />}
    </div>
  );
}
