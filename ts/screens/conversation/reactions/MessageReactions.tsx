import partition from 'lodash/partition.js';
import sortBy from 'lodash/sortBy.js';
import { type HTMLAttributes, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../localization/locale_tools';
import { useMessagePropsByMessageId } from '../../../store/messages/hooks';
import { type SortedReacts, useMessageSortedReacts } from '../../../store/messages/reactions';
import { SpaceButton } from '../../../ui/buttons/SpaceButton';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { REACT_LIMIT } from '../../../util/constants';
import { useIsDetailMessageView } from '../../common/contexts';
import { Reaction, type ReactionHandlers } from './Reaction';
import styles from './reactions.module.css';

interface MessageReactionsProps extends ReactionHandlers {
  messageId: string;
  /** If true and there are many emoji, some are hidden behind a button. */
  hasReactLimit?: boolean;
  /** True in the dialog that lists who reacted, where all chips are in one row. */
  inModal?: boolean;
  /** True if there is no avatar beside the message. Then the chips are not indented. */
  noAvatar?: boolean;
}

/** The reactions to a message, with one chip for each emoji. */
export function MessageReactions({
  messageId,
  hasReactLimit = true,
  inModal = false,
  noAvatar = false,
  ...handlers
}: MessageReactionsProps) {
  const message = useMessagePropsByMessageId(messageId);
  const [reactions, stillness] = useStillOrder(useMessageSortedReacts(messageId));
  const [isExpanded, setIsExpanded] = useState(false);
  const strip = useRef<HTMLDivElement>(null);
  const isDetailView = useIsDetailMessageView();
  const isUnsupported = message?.messageType === 'unsupported-message';
  if (reactions.length === 0 || isUnsupported || message?.propsForMessage.isDeleted) return null;

  const row: ReactionRowProps = {
    reactions,
    chip: { ...handlers, inModal, onEmojiClick: isDetailView ? undefined : handlers.onEmojiClick },
  };
  const toggle = () => {
    flushSync(() => setIsExpanded(!isExpanded));
    // The pressed button, "show more" or "show less", has been replaced by the other one. Focus that one.
    (strip.current?.lastElementChild as HTMLElement | null)?.focus({ preventScroll: true });
  };
  const isFoldable = hasReactLimit && reactions.length > REACT_LIMIT;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a double click on a chip must not start a reply
    <div
      {...stillness}
      ref={strip}
      className={inModal ? styles.stripInModal : styles.strip}
      data-indented={!noAvatar}
      onDoubleClick={event => event.stopPropagation()}
    >
      {!isFoldable && <Chips {...row} />}
      {isFoldable && isExpanded && <ExpandedReactions {...row} onFold={toggle} />}
      {isFoldable && !isExpanded && <CompressedReactions {...row} onExpand={toggle} />}
    </div>
  );
}

/**
 * Keeps the chips in their places while the pointer or the focus is on one of them. Otherwise the user could
 * press another emoji, because somebody else has just reacted. Unlike `useStill`, it adds no listeners to the
 * window, since there may be hundreds of messages with reactions.
 */
function useStillOrder(sorted: SortedReacts) {
  const [held = [], setHeld] = useState<string[]>();
  const hold = () => setHeld(current => current ?? sorted.map(([emoji]) => emoji));
  const isHeld = ([emoji]: SortedReacts[number]) => held.includes(emoji);
  const [known, added] = partition(sorted, isHeld);
  const shown = [...sortBy(known, ([emoji]) => held.indexOf(emoji)), ...added];
  const handlers: HTMLAttributes<HTMLElement> = {
    onPointerEnter: hold,
    onFocus: hold,
    onPointerLeave({ currentTarget }) {
      if (!currentTarget.matches(':focus-within')) setHeld(undefined);
    },
    onBlur({ currentTarget, relatedTarget }) {
      const isLeft = !currentTarget.contains(relatedTarget) && !currentTarget.matches(':hover');
      if (isLeft) setHeld(undefined);
    },
  };
  return [shown, handlers] as const;
}

interface ReactionRowProps {
  reactions: SortedReacts;
  chip: ReactionHandlers & { inModal: boolean };
}

function Chips({ reactions, chip }: ReactionRowProps) {
  return reactions.map(([emoji, details]) => (
    <Reaction key={emoji} emoji={emoji} details={details} {...chip} />
  ));
}

const SHOWN_WHEN_FOLDED = 4;
const SHOWN_IN_FOLD = 3;

function CompressedReactions({
  reactions,
  chip,
  onExpand,
}: ReactionRowProps & { onExpand: () => void }) {
  const folded = reactions.slice(SHOWN_WHEN_FOLDED, SHOWN_WHEN_FOLDED + SHOWN_IN_FOLD);
  return (
    <>
      <Chips reactions={reactions.slice(0, SHOWN_WHEN_FOLDED)} chip={chip} />
      <SpaceButton className={styles.fold} aria-expanded={false} onPress={onExpand}>
        {folded.map(([emoji]) => (
          <span key={emoji}>{emoji}</span>
        ))}
      </SpaceButton>
    </>
  );
}

function ExpandedReactions({ onFold, ...row }: ReactionRowProps & { onFold: () => void }) {
  return (
    <>
      <Chips {...row} />
      <SpaceButton className={styles.showLess} onPress={onFold}>
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.CHEVRON_UP} iconSize="medium" />
        {tr('showLess')}
      </SpaceButton>
    </>
  );
}
