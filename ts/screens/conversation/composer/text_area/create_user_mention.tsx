import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Mention } from '../../../common/message_text/Mention';

/** As it stands in the text field: one piece with the id, and a space to write on. */
export function createUserMention(id: string, isPublic: boolean): DocumentFragment {
  const stage = document.createElement('div');
  const root = createRoot(stage);
  const mention = (
    <Mention text={`@${id}`} dataUserId={id} isPublic={isPublic} inComposableElement />
  );
  flushSync(() => root.render(mention));
  const fragment = document.createDocumentFragment();
  fragment.append(stage.firstElementChild!.cloneNode(true), ' ');
  root.unmount();
  return fragment;
}
