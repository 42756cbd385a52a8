import { Fragment, type ReactNode, type SyntheticEvent } from 'react';
import { type LinkMatch, LinkPreviews } from '../../../messaging/link_previews/link_previews';
import { useAppDispatch } from '../../../store/hooks';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { showLinkVisitWarningDialog } from '../link_warning';
import styles from './message_text.module.css';

const SUPPORTED_PROTOCOLS = /^https?:/i;

interface LinkifyProps {
  text: string;
  /** Draws the text between the links. */
  renderPlain: (text: string) => ReactNode;
}

export function Linkify({ text, renderPlain }: LinkifyProps) {
  const links = findHonestLinks(text);
  let end = 0;
  const pieces = links.map(({ index, lastIndex, text: written, url }) => {
    const before = text.slice(end, index);
    end = lastIndex;
    return (
      <Fragment key={index}>
        {before && renderPlain(before)}
        <Link url={url}>{written}</Link>
      </Fragment>
    );
  });
  const after = text.slice(end);
  return (
    <>
      {pieces}
      {after && renderPlain(after)}
    </>
  );
}

/** Returns the links in a text, without those whose address is deceptive. */
export function findHonestLinks(text: string): LinkMatch[] {
  return LinkPreviews.matchLinks(text).filter(
    ({ url }) => SUPPORTED_PROTOCOLS.test(url) && !LinkPreviews.isLinkSneaky(url),
  );
}

/** A link. A click shows its whole address and asks before opening it. */
function Link({ url, children }: { url: string; children: string }) {
  const dispatch = useAppDispatch();
  const askFirst = (event: SyntheticEvent) => {
    event.preventDefault();
    event.stopPropagation();
    showLinkVisitWarningDialog(url, dispatch);
  };
  return (
    <a
      href={url}
      // Keeps invisible characters earlier in the message from reversing the address, which could then look like
      // another one.
      dir="ltr"
      draggable={false}
      className={styles.link}
      onClick={askFirst}
      // Also ask after a click with the middle button. Otherwise the browser would open the link.
      onAuxClick={event => event.button === 1 && askFirst(event)}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(askFirst)}
    >
      {children}
    </a>
  );
}
