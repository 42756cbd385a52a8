/** The requests that can be combined in a batch, and their form in the request's body. */
import { assertUnreachable } from '../../../shared/config_records';
import { Reactions } from '../../reactions/reactions';

/**
 * `type` picks the case in makeBatchRequestPayload, so a new member of this union needs a case
 * there too.
 */
export type TolvanBatchRequestOption =
  | { type: 'capabilities' }
  | { type: 'messages'; messages: { roomId: string; sinceSeqNo?: number } }
  | { type: 'pollInfo'; pollInfo: { roomId: string; infoUpdated: number } }
  | { type: 'inbox'; inbox?: { type: 'delete' }; inboxSince?: { id?: number } }
  | { type: 'outbox'; outboxSince?: { id?: number } }
  | { type: 'deleteMessage'; deleteMessage: { roomId: string; messageId: number } }
  | {
      type: 'addRemoveModerators';
      addRemoveModerators: {
        type: 'add_mods' | 'remove_mods';
        vessaIds: string[];
        roomId: string;
      };
    }
  | {
      type: 'banUnbanUser';
      banUnbanUser: { type: 'ban' | 'unban'; vessaId: string; roomId: string };
    }
  | { type: 'deleteAllPosts'; deleteAllPosts: { vessaId: string; roomId: string } }
  | {
      type: 'updateRoom';
      updateRoom: {
        roomId: string;
        imageId?: number;
        roomName?: string;
        roomDescription?: string;
      };
    }
  | {
      type: 'deleteReaction';
      deleteReaction: { roomId: string; messageId: number; reaction: string };
    };

/**
 * `json` is set for the POST and PUT requests below, and left out for GET and DELETE.
 */
interface SubRequest {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  path: string;
  json?: object;
}

/**
 * Both forms of the messages request use this, so the first fetch and the later ones ask for the
 * same number of reactors.
 */
const REACTORS = `reactors=${Reactions.TOLVANReactorsFetchCount}`;

/**
 * Returns a list because one option can become several sub-requests: `addRemoveModerators` gives
 * one for each id, thus two ids give two POSTs and an empty list gives none. The other types give
 * exactly one. Code that counts the replies has to count these sub-requests, not the options.
 */
export function makeBatchRequestPayload(option: TolvanBatchRequestOption): SubRequest[] {
  switch (option.type) {
    case 'capabilities':
      return [{ method: 'GET', path: '/capabilities' }];
    case 'messages': {
      const { roomId, sinceSeqNo } = option.messages;
      // Compared with undefined because 0 is a valid position here: it gives `since/0`, whereas a
      // missing number asks for the recent messages.
      const which =
        sinceSeqNo === undefined ? `recent?${REACTORS}` : `since/${sinceSeqNo}?t=r&${REACTORS}`;
      return [{ method: 'GET', path: `/room/${roomId}/messages/${which}` }];
    }
    case 'pollInfo': {
      const { roomId, infoUpdated } = option.pollInfo;
      return [{ method: 'GET', path: `/room/${roomId}/pollInfo/${infoUpdated}` }];
    }
    case 'inbox':
      // A deletion covers the whole inbox, so `inboxSince` is ignored in this case.
      if (option.inbox?.type === 'delete') return [{ method: 'DELETE', path: '/inbox' }];
      return [{ method: 'GET', path: addSince('/inbox', option.inboxSince?.id) }];
    case 'outbox':
      return [{ method: 'GET', path: addSince('/outbox', option.outboxSince?.id) }];
    case 'deleteMessage': {
      const { roomId, messageId } = option.deleteMessage;
      return [{ method: 'DELETE', path: `/room/${roomId}/message/${messageId}` }];
    }
    case 'addRemoveModerators': {
      const { type, vessaIds, roomId } = option.addRemoveModerators;
      const isAdded = type === 'add_mods';
      // Adding and removing use the same endpoint and differ just in `admin` and `moderator`. For
      // 'remove_mods' both are false, while `visible` stays true. The rights apply to the one room
      // in `rooms`, since `global` is false.
      const rights = { global: false, visible: true, admin: isAdded, moderator: isAdded };
      return vessaIds.map(id => ({
        method: 'POST',
        path: `/user/${id}/moderator`,
        json: { rooms: [roomId], ...rights },
      }));
    }
    case 'banUnbanUser': {
      const { type, vessaId, roomId } = option.banUnbanUser;
      // The type is also the last part of the path: 'unban' gives `/user/<id>/unban`. Renaming the
      // values would change the URL.
      return [{ method: 'POST', path: `/user/${vessaId}/${type}`, json: { rooms: [roomId] } }];
    }
    case 'deleteAllPosts': {
      const { vessaId, roomId } = option.deleteAllPosts;
      return [{ method: 'DELETE', path: `/room/${roomId}/all/${vessaId}` }];
    }
    case 'updateRoom': {
      const { roomId, imageId, roomName, roomDescription } = option.updateRoom;
      // An empty string or an image id of 0 doesn't count as a change here.
      if (!imageId && !roomName && !roomDescription) {
        throw new Error('updateRoom requires at least one of imageId, roomName or roomDescription');
      }
      // Undefined values are left out of the JSON text, so the server keeps its current values.
      const json = { image: imageId, name: roomName, description: roomDescription };
      return [{ method: 'PUT', path: `/room/${roomId}`, json }];
    }
    case 'deleteReaction': {
      const { roomId, messageId, reaction } = option.deleteReaction;
      return [{ method: 'DELETE', path: `/room/${roomId}/reactions/${messageId}/${reaction}` }];
    }
    default:
      // TypeScript narrows `option` to never here as long as each type has its case above.
      return assertUnreachable(option, 'Invalid batch request row');
  }
}

/**
 * Here 0 means the same as undefined: id 7 gives `/inbox/since/7`, but 0 gives the plain `/inbox`.
 */
function addSince(path: string, id: number | undefined): string {
  return id ? `${path}/since/${id}` : path;
}
