import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { getShownName } from '../../../../store/conversations/hooks';
import { getState } from '../../../../store/page_store';
import { MentionedName } from '../../../common/message_text/Mention';

/** As it stands in the text field: one piece with the id, and a space to write on. */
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
