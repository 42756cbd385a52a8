import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { CONVERSATION } from '../../../../util/constants';
import styles from './content.module.css';

const LINES = CONVERSATION.MAX_MESSAGE_MAX_LINES_BEFORE_READ_MORE;
/**
 * Even in the narrowest window, a line has room for this many characters. So short texts need no measuring.
 */
const SHORT_LINE = 15;

interface MessageBubbleProps {
  text: string;
  /** True if a search or a quote has led to this message. Then the whole text is shown. */
  isTarget: boolean;
  children: ReactNode;
}

/** Shows only the first lines of a long text, and a button for the rest. */
export function MessageBubble({ text, isTarget, children }: MessageBubbleProps) {
  const [isExpanded, setIsExpanded] = useState(isTarget);
  if (isTarget && !isExpanded) setIsExpanded(true);
  const isShort = text.length < LINES * SHORT_LINE && text.split('\n').length <= LINES;
  if (isExpanded || isShort) return children;
  return <CutText onReadMore={() => setIsExpanded(true)}>{children}</CutText>;
}

function CutText({ onReadMore, children }: { onReadMore: () => void; children: ReactNode }) {
  const block = useRef<HTMLDivElement>(null);
  const [isCut, setIsCut] = useState(false);
  useLayoutEffect(() => {
    const element = block.current!;
    const measure = () => setIsCut(element.scrollHeight > element.clientHeight + 1);
    measure();
    // Measure again when the width changes: a narrow bubble has more lines.
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    <>
      <div ref={block} className={styles.cutText} style={{ maxHeight: `${LINES}lh` }}>
        {children}
      </div>
      {isCut && (
        <button type="button" className={styles.readMore} onClick={onReadMore}>
          {tr('messageBubbleReadMore')}
        </button>
      )}
    </>
  );
}
