/*
 * Shows a dialog with a row of emoji chips above the people who chose the selected one. The chips
 * are the same MessageReactions as under a message, but here a click changes the local selection
 * instead of sending a reaction. The emoji, count and senders are read from the store in each
 * render, so the list follows changes while the dialog is open. Moderators also get a button that
 * opens the dialog for clearing the shown emoji.
 */
import { useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { REACTORS_FETCH_COUNT } from '../../../messaging/reactions/community_reactions';
import { type DialogOptions, VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { useWeAreCommunityAdminOrModerator } from '../../../store/conversations/group_hooks';
import { useIsPublic } from '../../../store/conversations/hooks';
import { updateReactClearAllModal, updateReactListModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { useMessageReactsPropsById } from '../../../store/messages/reactions';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { nativeEmojiData } from '../../../ui/emoji/emoji_data';
import { Localizer } from '../../../ui/text/Localizer';
import { useCloseWhenLost } from '../../common/hooks/use_close_when_lost';
import { MessageReactions } from './MessageReactions';
import { ReactionSenders } from './ReactionSenders';
import styles from './react_list.module.css';

/** Lists who reacted to a message with the selected emoji. */
export default function ReactListModal({ reaction, messageId }: DialogOptions['reactListModal']) {
  const dispatch = useAppDispatch();
  // The prop gives just the starting value. Later choices come from the chips through setChosen,
  // and a changed prop would not replace them.
  const [chosen, setChosen] = useState(reaction);
  const message = useMessageReactsPropsById(messageId);
  const isInCommunity = useIsPublic(message?.convoId);
  const mayClear = useWeAreCommunityAdminOrModerator(message?.convoId);
  const close = () => dispatch(updateReactListModal(null));

  // A missing message gives an empty list, so it is handled like a message without reactions:
  // nothing can be shown and the dialog closes.
  const reactions = message?.sortedReacts ?? [];
  // If all reactions with the selected emoji were removed meanwhile, show those with the first emoji.
  const shown = reactions.find(([emoji]) => emoji === chosen) ?? reactions[0];
  // The test is on the entry after the fallback. Losing the chosen emoji does not close the dialog
  // as long as another one remains. The choice itself is kept, so if that emoji comes back, its
  // senders are shown again.
  useCloseWhenLost('reactListModal', !shown);
  if (!shown) return null;
  const [emoji, { count, senders }] = shown;
  return (
    <VessaWrapperModal
      modalId="reactListModal"
      ariaLabel={tr('viewReactions')}
      onClose={close}
      removeScrollbarGutter
    >
      <div className={styles.strip}>
        <MessageReactions
          messageId={messageId}
          hasReactLimit={false}
          inModal
          noAvatar
          onSelected={one => one === emoji}
          onEmojiClick={setChosen}
        />
      </div>
      <div className={styles.list}>
        <div className={styles.bar}>
          <span>
            <span role="img" aria-label={nativeEmojiData?.ariaLabels[emoji]}>
              {emoji}
            </span>
            {count > 0 && ` • ${count}`}
          </span>
          {mayClear && (
            <VessaButton
              text={tr('clearAll')}
              buttonType={VessaButtonType.Simple}
              buttonColor={VessaButtonColor.Danger}
              onClick={() => dispatch(updateReactClearAllModal({ reaction: emoji, messageId }))}
            />
          )}
        </div>
        <ReactionSenders
          messageId={messageId}
          currentReact={emoji}
          senders={senders}
          onLastTakenBack={close}
        />
        {isInCommunity && count > REACTORS_FETCH_COUNT && <CountText count={count} emoji={emoji} />}
      </div>
    </VessaWrapperModal>
  );
}

/** Shows how many more people reacted, since the server names only the first few. */
function CountText({ count, emoji }: { count: number; emoji: string }) {
  // The caller draws this when the count exceeds REACTORS_FETCH_COUNT, so the difference is at
  // least 1. With a count three above that constant, the text speaks of 3 others.
  return (
    <p className={styles.others}>
      <Localizer
        token="emojiReactsCountOthers"
        count={count - REACTORS_FETCH_COUNT}
        emoji={emoji}
      />
    </p>
  );
}
