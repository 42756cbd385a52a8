import { Fragment, type ReactNode } from 'react';
import { PubKey } from '../../../shared/pub_key';
import { Mention } from './Mention';

interface AddMentionsProps {
  text: string;
  isPublic?: boolean;
  /** Draws the text between the mentions. */
  renderOther?: (text: string) => ReactNode;
}

/** Draws a text with names in place of the ids of mentioned people. */
export function AddMentions({ text, isPublic, renderOther = other => other }: AddMentionsProps) {
  // `split` returns the text between the mentions at even indexes, and the mentioned ids at odd ones.
  return text.split(new RegExp(`@${PubKey.regexForPubkeys}`)).map((piece, index) => {
    const isMention = index % 2 === 1;
    if (!piece && text) return null;
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never change places
      <Fragment key={index}>
        {isMention ? <Mention id={piece} isPublic={isPublic} /> : renderOther(piece)}
      </Fragment>
    );
  });
}
