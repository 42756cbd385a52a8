import { PubKey } from '../../../shared/pub_key';
import { AddMentions } from './AddMentions';
import { Emojify } from './Emojify';
import { MessageBody } from './MessageBody';
import styles from './message_text.module.css';

const HIT = /<<left>>(.+?)<<right>>/;
const MARKED_MENTION = new RegExp(`@<<left>>${PubKey.regexForPubkeys}<<right>>`, 'g');
/** Matches a mention at the start of an excerpt, where its "@" was cut off. */
const CUT_MENTION = /^\.{3}(?=(?:<<left>>)?[012]5[0-9a-f]{64})/;

/** The excerpt of a message in search results, with the found words highlighted. */
export function MessageBodyHighlight({ text, isPublic }: { text: string; isPublic: boolean }) {
  // `split` returns the found words at the odd indexes.
  const pieces = text.replace(CUT_MENTION, '...@').replace(MARKED_MENTION, '@$1').split(HIT);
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
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          <AddMentions key={index} text={piece} isPublic={isPublic} />
        ),
      )}
    </Emojify>
  );
}
