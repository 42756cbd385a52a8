/**
 * The way up: rooms below tell what has happened and don't know who listens. The store listens, and so
 * does whatever shows notices. Many changes at once are one piece of news.
 */
import type { UserGroup } from '../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../util/logger';
import type { ConversationModelProps } from './conversation_records';
import type { DialogToOpen } from './dialogs';
import type { MessageModelProps } from './message_records';
import type { GroupPubkeyType } from './pub_key';

export enum VessaToastType {
  Info = 'info',
  Success = 'success',
  Warning = 'warning',
  Error = 'error',
}

export interface Notice {
  /** A notice takes the place of the one with its id that is still shown. */
  id: string;
  type: VessaToastType;
  /** May hold the formatting tags of our texts, so whatever users typed is escaped in it. */
  description: string;
  onToastClick?: () => void;
  /** Where it differs from the usual. */
  displayTimeMs?: number;
}

export interface MessagesGone {
  conversationId: string;
  /** Left out if all messages of the conversation are gone. */
  messageIds?: string[];
  /** The messages stay in their places, marked as deleted. */
  areMarked?: boolean;
}

export type CallChange =
  | {
      change:
        | 'incomingCall'
        | 'startingCallWith'
        | 'answerCall'
        | 'callConnected'
        | 'callReconnecting';
      pubkey: string;
    }
  | { change: 'endCall'; goodbye?: CallGoodbye };

/** Said after a call that we had, or that rang at the other side. */
export interface CallGoodbye {
  pubkey: string;
  /** Left out if the two never heard each other. */
  togetherMs?: number;
}

/** Nodes in hop order, the guard first. */
export type ShownPath = Array<{ ip: string }>;

export interface News {
  /** the only way into the list of conversations */
  conversationsAdded: ConversationModelProps[];
  /** changes what is in the list, and never adds to it */
  conversationsChanged: ConversationModelProps[];
  /** the open conversation shall not stay open */
  conversationClosed: undefined;
  conversationsRemoved: string[];
  /** a community's first messages are on their way */
  conversationLoading: { conversationId: string; isLoading: boolean };
  /** everything in it */
  conversationRead: string;
  messagesChanged: MessageModelProps[];
  /**
   * Messages were deleted, cleared or have expired. Everything that holds a copy of their words, files or
   * names removes it.
   */
  messagesGone: MessagesGone;
  quotedMessageLoaded: MessageModelProps;

  /** what is known of these groups: info, members, or that they are gone */
  groupsChanged: GroupPubkeyType[];
  /** all of our groups as the configuration has them now */
  userGroupsChanged: UserGroup[];
  /** details of these communities */
  roomsChanged: string[];
  userChanged: { ourDisplayNameInProfile?: string; ourNumber?: string };
  /** `value` is undefined after the setting was removed. */
  settingChanged: { id: string; value: boolean | number | undefined };
  /** The id of a stored text or record. Its value isn't part of the event, since it may be secret. */
  itemChanged: string;
  /** the network's clock is known now, or tells another time */
  networkTimeChanged: undefined;
  networkStatusChanged: { isOnline: boolean; onionPaths: ShownPath[] };
  callChanged: CallChange;
  /** The user has switched "Microphone" or "Calls" on or off. */
  mediaPermissionsChanged: undefined;
  /** Their ids. What goes on with them ends. */
  contactBlocked: string;
  contactDeleted: string;
  /** Both are the same person: `to` has the messages now that were in the chat with the blinded id `from`. */
  chatMerged: { from: string; to: string };
  /** The id of an account whose line was found, has changed or is gone. */
  lineChanged: string;
  /** The user has deleted a chat with its messages. What was begun in its composer is dropped. */
  chatDeleted: string;
  /** devices, sound and picture of the call */
  callMediaChanged: undefined;
  statusesChanged: undefined;
  messageRequestArrived: undefined;
  /** signed in to the account service, for the first time or anew */
  signedIn: undefined;
  /** what this computer knows of its own payments */
  paymentsChanged: undefined;
  /** balance and statement are out of date */
  paymentEnded: undefined;
  /** whether the user should be asked to update, since some messages cannot be shown */
  unsupportedBannerChanged: undefined;

  conversationToOpen: { conversationId: string; messageId?: string };
  dialogToOpen: DialogToOpen;
  notice: Notice;

  /** the account can be used: the page connects to the network */
  accountReady: undefined;
  /** whoever has just got or restored an account wants to see it */
  inboxToOpen: undefined;
  /** our profile came from another device */
  configurationReceived: { accountId: string; displayName: string };
  /** one run of the job that pushes our configuration has ended */
  configurationPushed: undefined;
  /** the type of an object in the configuration worker that may have to be saved */
  configObjectChanged: string;
}

export type NewsName = keyof News;
type Listener<Name extends NewsName> = (news: News[Name]) => void;

const listeners = new Map<NewsName, Array<Listener<never>>>();

export function tell<Name extends NewsName>(
  name: Name,
  ...[news]: News[Name] extends undefined ? [] : [news: News[Name]]
): void {
  for (const listener of listeners.get(name) ?? []) {
    try {
      (listener as Listener<Name>)(news as News[Name]);
    } catch (error) {
      // whoever has news has done its work, and the other listeners still want to hear it
      log.error(`a listener to "${name}" failed`, error);
    }
  }
}

/** Gives the function that ends it. Whoever joins or leaves during a telling does so from the next one on. */
export function listen<Name extends NewsName>(name: Name, listener: Listener<Name>): () => void {
  listeners.set(name, [...(listeners.get(name) ?? []), listener]);
  return () => {
    const others = (listeners.get(name) ?? []).filter(other => other !== listener);
    listeners.set(name, others);
  };
}
