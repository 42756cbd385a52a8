/**
 * When a person is renamed, updates the previews in the chat list that mention them. Previews are stored as
 * plain text, which contains the old name.
 */
import { updatePreviewsWith } from '../../messaging/conversations/last_message';
import { addEffect } from '../effects';
import { getShownName } from './hooks';
import { conversationsChanged } from './slice';

addEffect({
  actionCreator: conversationsChanged,
  effect({ payload }, { getOriginalState, getState }) {
    const [before, now] = [getOriginalState(), getState()];
    const oldNames = payload
      .filter(({ id }) => before.conversations.conversationLookup.get(id))
      .map(({ id }) => ({ oldName: getShownName(before, id), name: getShownName(now, id) }))
      .filter(({ oldName, name }) => oldName !== name)
      .map(({ oldName }) => oldName);
    if (oldNames.length > 0) updatePreviewsWith(oldNames);
  },
});
