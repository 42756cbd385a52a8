import { Fragment, type ReactNode } from 'react';
import { getEmojiSizeClass } from '../../../ui/emoji/emoji_size';
import { AddMentions } from './AddMentions';
import { Emojify } from './Emojify';
import { renderFeelings } from './feeling_words';
import { Linkify } from './Linkify';
import styles from './message_text.module.css';

interface MessageBodyProps {
  text: string;
  /** Shows links and code blocks as plain text, and does not highlight words that express feelings. */
  disableRichContent?: boolean;
  /** Doesn't enlarge a text of only a few emoji. */
  disableJumbomoji?: boolean;
  /** In communities, mentions also show the short id, since several people may have the same name. */
  isPublic?: boolean;
}

const FENCE = '```';
const CODE_BLOCK = /```([a-zA-Z]*)\n?([\s\S]*?)```/g;

/** A word so long that its layout would take the browser minutes. `<wbr>` elements prevent that. */
const ENDLESS_WORD = /(\S{2000,})/;
const BREAKABLE = /.{1,200}/gsu;

/** The text of a message, with links, mentions and code blocks. */
export function MessageBody({ text, ...options }: MessageBodyProps) {
  // Don't split a text with code blocks at its endless words, because that could cut a code block in two.
  if (hasCode(text, options)) return <UsualText text={text} {...options} />;
  const pieces = text.split(ENDLESS_WORD);
  if (pieces.length === 1) return <UsualText text={text} {...options} />;
  // `split` returns the words that match `ENDLESS_WORD` at the odd indexes.
  return pieces.map((piece, index) => {
    const Piece = index % 2 === 1 ? EndlessWord : UsualText;
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never change places
    return piece && <Piece key={index} text={piece} {...options} />;
  });
}

function hasCode(text: string, { disableRichContent }: Omit<MessageBodyProps, 'text'>): boolean {
  return !disableRichContent && text.length > 2 * FENCE.length && text.includes(FENCE);
}

function EndlessWord({ text }: { text: string }) {
  return (
    <span className={`message-body ${styles.body}`}>
      {text.match(BREAKABLE)?.map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts never change places
        <Fragment key={index}>
          {part}
          <wbr />
        </Fragment>
      ))}
    </span>
  );
}

function UsualText({ text, disableRichContent, disableJumbomoji, isPublic }: MessageBodyProps) {
  const renderPlain = (plain: string) => (
    <AddMentions
      text={plain}
      isPublic={isPublic}
      renderOther={disableRichContent ? undefined : renderFeelings}
    />
  );
  const renderText = () => (
    <Emojify sizeClass={disableJumbomoji ? 'default' : getEmojiSizeClass(text)}>
      {disableRichContent ? renderPlain(text) : <Linkify text={text} renderPlain={renderPlain} />}
    </Emojify>
  );
  const renderAround = (around: string) => (
    <MessageBody
      text={around}
      disableRichContent
      disableJumbomoji={disableJumbomoji}
      isPublic={isPublic}
    />
  );
  return (
    <span className={`message-body ${styles.body}`}>
      {hasCode(text, { disableRichContent }) ? parsePreTags(text, renderAround) : renderText()}
    </span>
  );
}

/** Splits the text into code blocks and the text around them. */
function parsePreTags(text: string, renderAround: (around: string) => ReactNode): ReactNode[] {
  const pieces: ReactNode[] = [];
  let end = 0;
  const addAround = (around: string) => {
    if (/[^\r\n]/.test(around)) pieces.push(renderAround(around));
  };
  for (const { 0: block, 1: language, 2: code, index } of text.matchAll(CODE_BLOCK)) {
    addAround(text.slice(end, index));
    pieces.push(
      <pre className={styles.code} title={language || undefined}>
        {code}
      </pre>,
    );
    end = index + block.length;
  }
  addAround(text.slice(end));
  // The pieces of a text never change places.
  // biome-ignore lint/suspicious/noArrayIndexKey: see above
  return pieces.map((piece, index) => <Fragment key={index}>{piece}</Fragment>);
}
