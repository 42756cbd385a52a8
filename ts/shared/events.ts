/**
 * The events of a page. Modules such as `messaging/` cannot import the store or the screens, so they report
 * changes with `tell`. The store and the screens add listeners with `listen`. Send one event for many changes
 * at once.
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
  /** A new notice replaces a visible one with the same id. */
  id: string;
  type: VessaToastType;
  /** May contain the formatting tags of our texts. So text that users have typed must be escaped. */
  description: string;
  onToastClick?: () => void;
  /** By default 3 seconds, or 10 if a click does something, so that the keyboard can get there, too. */
  displayTimeMs?: number;
}

export interface MessagesGone {
  conversationId: string;
  /** Left out if all messages of the conversation are gone. */
  messageIds?: string[];
  /** True if the messages were not removed, but marked as deleted. */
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

/** The farewell that is shown after a call, if the call was connected or rang on the other side. */
export interface CallGoodbye {
  pubkey: string;
  /** How long the call was connected. Left out if it never was. */
  togetherMs?: number;
}

/** The nodes of an onion path. The first one is the node to which we connect. */
export type ShownPath = Array<{ ip: string }>;

export interface PageEvents {
  /** Adds conversations to the list. No other event adds any. */
  conversationsAdded: ConversationModelProps[];
  /** Updates conversations in the list. Ignores those that are not in it. */
  conversationsChanged: ConversationModelProps[];
  conversationsRemoved: string[];
  /**
   * The id of a community whose first messages have been loaded. Also sent if there are none, or if loading
   * takes too long.
   */
  firstMessagesLoaded: string;
  /** The id of a conversation whose messages are now all read. */
  conversationRead: string;
  messagesChanged: MessageModelProps[];
  /** The id of a message that could not be sent without a network. It is sent when the network is back. */
  messageWaits: string;
  /**
   * The id of a sent message to which our reactions must now be sent. They were only stored before, or belong
   * to a second copy of a post, which will be deleted.
   */
  sentWithReactions: string;
  /**
   * Messages were deleted, cleared or have expired. Listeners remove their copies of the words, files and
   * names in these messages.
   */
  messagesGone: MessagesGone;
  quotedMessageLoaded: MessageModelProps;

  /** The ids of groups whose name, other details or members have changed, or that no longer exist. */
  groupsChanged: GroupPubkeyType[];
  /** All our groups, as they are now in the configuration. */
  userGroupsChanged: UserGroup[];
  /** The ids of communities whose details have changed. */
  roomsChanged: string[];
  userChanged: { ourDisplayNameInProfile?: string; ourNumber?: string };
  /** `value` is undefined after the setting was removed. */
  settingChanged: { id: string; value: boolean | number | undefined };
  /**
   * Like `settingChanged`, for values that are texts or records. Only contains the id, since the value may be
   * secret.
   */
  itemChanged: string;
  /** The network's time has become known or unknown, or was corrected. */
  networkTimeChanged: undefined;
  networkStatusChanged: { isOnline: boolean; onionPaths: ShownPath[] };
  callChanged: CallChange;
  /** The user has switched "Microphone" or "Calls" on or off. */
  mediaPermissionsChanged: undefined;
  /**
   * The user has hidden the window in the tray, or quits the application. Listeners turn off the microphone
   * and the camera, except for calls.
   */
  windowHidden: undefined;
  /** The user has started the application again while it is closing, and waits for the new window. */
  startedAgain: undefined;
  /**
   * The id of a contact whom the user has blocked. Listeners end a call with the contact and remove their
   * notifications.
   */
  contactBlocked: string;
  contactDeleted: string;
  /** The id of a person or group whose request or invitation was accepted, here or on another device. */
  requestAccepted: string;
  /**
   * The blinded id `from` belongs to the contact `to`, so the messages of both chats are now in the chat with
   * `to`.
   */
  chatMerged: { from: string; to: string };
  /** The id of an account whose Zeltoline was found, has changed or was removed. */
  lineChanged: string;
  /**
   * The user has deleted a chat with its messages on this device. Listeners close it, and delete the text, files
   * and voice messages that were prepared for it but not sent.
   */
  chatDeleted: string;
  /** The user has deleted all messages of a chat on this device, but not the chat. */
  chatCleared: string;
  /** The devices, the sound or the video of the call have changed. */
  callMediaChanged: undefined;
  statusesChanged: undefined;
  /** A stranger has written to us for the first time, or has invited us to a group. */
  messageRequestArrived: undefined;
  /** The user has signed in to the account service, for the first time or again. */
  signedIn: undefined;
  /** The list of payments that were made on this device has changed. */
  paymentsChanged: undefined;
  /** A payment has ended, so the balance and the statement must be loaded again. */
  paymentEnded: undefined;
  /** The banner about messages that this version cannot show has to appear or close. */
  unsupportedBannerChanged: undefined;

  conversationToOpen: { conversationId: string; messageId?: string };
  /** The user has chosen the conversation that is already open. Its composer takes the focus. */
  openChatChosen: undefined;
  dialogToOpen: DialogToOpen;
  notice: Notice;
  /** A text that screen readers read aloud, but that is not shown. */
  announcement: string;

  /** The account is ready, so the page connects to the network. */
  accountReady: undefined;
  /** Opens the chats after an account was created or restored. */
  inboxToOpen: undefined;
  /** Our profile with its name was received from the swarm. */
  configurationReceived: { accountId: string; displayName: string };
  /** Our configuration was uploaded, or there was nothing to upload. */
  configurationPushed: undefined;
  /** The type of a configuration object that may have changed and has to be saved. */
  configObjectChanged: string;
}

export type EventName = keyof PageEvents;
type Listener<Name extends EventName> = (event: PageEvents[Name]) => void;

const listeners = new Map<EventName, Array<Listener<never>>>();

export function tell<Name extends EventName>(
  name: Name,
  ...[event]: PageEvents[Name] extends undefined ? [] : [event: PageEvents[Name]]
): void {
  for (const listener of listeners.get(name) ?? []) {
    try {
      (listener as Listener<Name>)(event as PageEvents[Name]);
    } catch (error) {
      // Only log the listener's error, so that the other listeners and the sender of the event continue.
      log.error(`a listener to "${name}" failed`, error);
    }
  }
}

/**
 * Adds a listener. Returns a function that removes it. Adding or removing one during an event only takes
 * effect at the next event.
 */
export function listen<Name extends EventName>(name: Name, listener: Listener<Name>): () => void {
  listeners.set(name, [...(listeners.get(name) ?? []), listener]);
  return () => {
    const others = (listeners.get(name) ?? []).filter(other => other !== listener);
    listeners.set(name, others);
  };
}
