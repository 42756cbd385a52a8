/** All slices of the store. The folder of a slice also contains its selectors and hooks. */
import { announcementSlice } from './announcements/slice';
import { callSlice } from './calls/slice';
import { defaultRoomSlice } from './communities/default_rooms';
import { tolvanRoomInfoSlice } from './communities/room_info';
import { conversationsSlice } from './conversations/slice';
import { debugSlice } from './debug/slice';
import { modalSlice } from './dialogs/slice';
import { groupSlice } from './groups/slice';
import { userGroupSlice } from './groups/user_groups';
import { networkDataSlice } from './network/network_data';
import { networkModalSlice } from './network/network_page';
import { onionPathSlice } from './network/onion_paths';
import { releasedFeaturesSlice } from './released_features/slice';
import { searchSlice } from './search/slice';
import { sectionSlice } from './section/slice';
import { stagedAttachmentsSlice } from './staged_attachments/slice';
import { userSlice } from './user/slice';

/**
 * The keys name the parts of the state, and selectors depend on them: `state.search` works because
 * of the key `search`, although that slice calls itself "searchSlice". The slice's own name
 * appears only in its action types, such as "searchSlice/updateSearchTerm". Renaming a key
 * therefore means changing the selectors, but not the actions. One action can concern several
 * parts: `messagesGone` comes from the conversations slice and also removes search results, and
 * `chatMerged` also moves staged files.
 */
export const slices = {
  announcements: announcementSlice.reducer,
  call: callSlice.reducer,
  conversations: conversationsSlice.reducer,
  debug: debugSlice.reducer,
  defaultRooms: defaultRoomSlice.reducer,
  groups: groupSlice.reducer,
  modals: modalSlice.reducer,
  networkData: networkDataSlice.reducer,
  networkModal: networkModalSlice.reducer,
  onionPaths: onionPathSlice.reducer,
  releasedFeatures: releasedFeaturesSlice.reducer,
  search: searchSlice.reducer,
  section: sectionSlice.reducer,
  stagedAttachments: stagedAttachmentsSlice.reducer,
  tolvanRoomInfo: tolvanRoomInfoSlice.reducer,
  user: userSlice.reducer,
  userGroups: userGroupSlice.reducer,
};
