import { forward } from './forward';
import { createUserBaseActionsFor } from './user_generic';

/** The read state of each conversation. */
export const ConvoInfoVolatileWrapperActions = {
  ...createUserBaseActionsFor('ConvoInfoVolatileConfig'),
  ...forward(
    'ConvoInfoVolatileConfig',
    'get1o1',
    'getAll1o1',
    'set1o1',
    'erase1o1',
    'getLegacyGroup',
    'getAllLegacyGroups',
    'setLegacyGroup',
    'eraseLegacyGroup',
    'getGroup',
    'getAllGroups',
    'setGroup',
    'eraseGroup',
    'getCommunity',
    'getAllCommunities',
    'setCommunityByFullUrl',
    'eraseCommunityByFullUrl',
  ),
};
