/*
 * Runs four changes against a new store and expects one general error notice from each, no more
 * and no fewer. Collecting the ids in a list is what lets the last line catch a notice that is
 * shown twice.
 */
import { expect, test } from 'vitest';
import { listen } from '../shared/events';
import { roomAvatarChange, roomDetailsChange } from './communities/changes';
import { currentDeviceGroupNameChange } from './groups/changes';
import { createStore } from './store';
import { clearOurAvatar } from './user/change_avatar';

const conversationId = 'https://rooms.example/lounge';
const names = { newName: 'Lounge', newDescription: '' };

// All of these changes fail here, because there is neither an account nor a conversation.
test.each([
  ['the details of a community', roomDetailsChange({ conversationId, ...names })],
  ['the picture of a community', roomAvatarChange({ conversationId, avatarObjectUrl: '' })],
  ['the name of a group', currentDeviceGroupNameChange({ groupPk: '03', ...names })],
  ['our profile picture', clearOurAvatar()],
])('shows an error notice if changing %s fails', async (_, change) => {
  const notices: string[] = [];
  const stop = listen('notice', ({ id }) => void notices.push(id));
  const { dispatch } = createStore();
  // A thunk from `createAsyncThunk` resolves with a rejected action when its work throws, so no
  // `try` is needed before `stop`.
  await dispatch(change as never);
  stop();
  expect(notices).toEqual(['errorGeneric']);
});
