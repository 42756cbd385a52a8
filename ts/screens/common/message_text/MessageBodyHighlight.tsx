import { Emojify } from './Emojify';
import { MessageBody } from './MessageBody';
import styles from './message_text.module.css';

const HIT = /<<left>>(.+?)<<right>>/;

/** What the search has found of a message, with the words that were searched for. */
export function MessageBodyHighlight({ text, isPublic }: { text: string; isPublic: boolean }) {
  // the hits are every other piece
  const pieces = text.split(HIT);
  if (pieces.length === 1) {
    return <MessageBody text={text} disableRichContent disableJumbomoji isPublic={isPublic} />;
  }
  return (
    <Emojify sizeClass="default">
      {pieces.map((piece, index) =>
        index % 2 === 1 ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never change places
          <span key={index} className={styles.hit}>
            {piece}
          </span>
        ) : (
          piece
        ),
      )}
    </Emojify>
  );
}
