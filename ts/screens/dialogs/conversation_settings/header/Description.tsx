import { useLayoutEffect, useRef, useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { VessaButtonType } from '../../../../shared/dialogs';
import { useRoomDescription } from '../../../../store/communities/hooks';
import { useLibGroupDescription } from '../../../../store/groups/selectors';
import { VessaButton } from '../../../../ui/buttons/VessaButton';
import styles from './header.module.css';

/** The description of a group or community. A long one is cut off until the user expands it. */
export function Description({ conversationId }: { conversationId: string }) {
  const ofRoom = useRoomDescription(conversationId);
  const ofGroup = useLibGroupDescription(conversationId);
  const text = ofRoom || ofGroup;
  const box = useRef<HTMLDivElement>(null);
  const [isExpanded, setIsExpanded] = useState(false);
  const [isClamped, setIsClamped] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the height depends on the text
  useLayoutEffect(() => {
    const element = box.current;
    if (element) setIsClamped(isLongerThanItsBeginning(element));
  }, [text]);
  if (!text) return null;
  return (
    <div className={styles.texts}>
      <div
        ref={box}
        className={`${styles.subtle} ${styles.description}`}
        data-expanded={isExpanded}
        dir="auto"
        data-testid="group-description"
      >
        {text}
      </div>
      {isClamped && (
        <VessaButton
          text={tr(isExpanded ? 'viewLess' : 'viewMore')}
          buttonType={VessaButtonType.Simple}
          onClick={() => setIsExpanded(!isExpanded)}
        />
      )}
    </div>
  );
}

/**
 * Returns true if the text is too long for the collapsed element. To measure this, collapses an expanded text
 * for a moment.
 */
function isLongerThanItsBeginning(element: HTMLElement): boolean {
  const { expanded } = element.dataset;
  element.dataset.expanded = 'false';
  const isLonger = element.scrollHeight > element.clientHeight;
  element.dataset.expanded = expanded;
  return isLonger;
}
