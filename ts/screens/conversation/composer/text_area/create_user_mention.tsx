import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { getShownName } from '../../../../store/conversations/hooks';
import { getState } from '../../../../store/page_store';
import { MentionedName } from '../../../common/message_text/Mention';

/** Returns a mention for the text field: an element with the id, followed by a space. */
export function createUserMention(id: string, isPublic: boolean): DocumentFragment {
  const stage = document.createElement('div');
  const root = createRoot(stage);
  const name = getShownName(getState()!, id);
  flushSync(() =>
    root.render(<MentionedName id={id} name={name} isPublic={isPublic} isInComposer />),
  );
  const fragment = document.createDocumentFragment();
  fragment.append(stage.firstElementChild!.cloneNode(true), ' ');
  root.unmount();
  return fragment;
}
