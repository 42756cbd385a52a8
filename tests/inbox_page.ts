/** Functions in the main window that many tests use. */
import { registerSingleDevice } from '../ts/account/account_manager';
import { resetRegistration } from '../ts/account/reset_registration';
import { channels } from '../ts/data/channels';
import { getCurrentRecoveryPhrase } from '../ts/data/storage';
import { vessaGenerateKeyPair } from '../ts/identity/identity_keys';
import { generateMnemonic } from '../ts/identity/mnemonic';
import { UserUtils } from '../ts/identity/user';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { VessaDisplayNameOnlyPrivate } from '../ts/messaging/profiles/profile_changes';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import type { DialogToOpen } from '../ts/shared/dialogs';
import { type CallChange, tell } from '../ts/shared/events';
import { toHex } from '../ts/util/string';
import { finishBeforeClosing } from '../ts/util/unfinished_work';

const inbox = {
  /** Creates an account, or restores the one with these recovery words. */
  async register(name: string, knownWords?: string): Promise<void> {
    await resetRegistration();
    await registerSingleDevice(knownWords ?? (await generateMnemonic()), 'english', name);
    tell('inboxToOpen');
  },

  /**
   * Adds an accepted contact who has also accepted us, unless `hasAcceptedUs` is false. Returns the account
   * id, which is new unless `knownId` is set.
   */
  async addFriend(name: string, knownId?: string, hasAcceptedUs = true): Promise<string> {
    const { pubKey } = await vessaGenerateKeyPair(crypto.getRandomValues(new Uint8Array(32)));
    const id = knownId ?? toHex(pubKey);
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    convo.setActiveAt(Date.now());
    await convo.setIsApproved(true, false);
    await convo.setDidApproveMe(hasAcceptedUs, false);
    await new VessaDisplayNameOnlyPrivate({
      convo,
      displayName: name,
      profileUpdatedAtSeconds: 1,
    }).applyChangesIfNeeded();
    return id;
  },
  getWords: () => getCurrentRecoveryPhrase(),
  ourId: () => UserUtils.getOurPubKeyStrFromCache(),
  /** Loads the list of nodes again. After an outage, some may be missing. */
  refreshNodes: async () => void (await SnodePool.forceRefreshRandomSnodePool()),
  openDialog: (dialog: DialogToOpen) => tell('dialogToOpen', dialog),
  /** Opens the chat like a click on its notification. */
  openFromNotification: (conversationId: string) => tell('conversationToOpen', { conversationId }),
  /** Tells the window that a call has changed, without a real call. */
  tellOfCall: (change: CallChange) => tell('callChanged', change),
  /** Simulates an action that never ends, such as an upload to a server that hangs. */
  hang: () => void finishBeforeClosing(new Promise(() => {})),
  /**
   * Simulates a full disk until `freeDisk` is called. Messages, conversations and settings can't be saved,
   * and settings can't be deleted.
   */
  fillDisk(): void {
    const { saveMessages, updateMessages, saveConversation } = channels;
    const { createOrUpdateItem, removeItemById } = channels;
    const refuse = () => Promise.reject(new Error('the disk is full'));
    Object.assign(channels, {
      saveMessages: refuse,
      updateMessages: refuse,
      saveConversation: refuse,
      createOrUpdateItem: refuse,
      removeItemById: refuse,
    });
    inbox.freeDisk = () =>
      void Object.assign(channels, {
        saveMessages,
        updateMessages,
        saveConversation,
        createOrUpdateItem,
        removeItemById,
      });
  },
  freeDisk(): void {},
  /** From now on, messages and conversations are saved a second late, as on a busy disk. */
  slowDiskDown(): void {
    const { saveMessages, saveConversation } = channels;
    const wait = () => new Promise(resolve => setTimeout(resolve, 1000));
    Object.assign(channels, {
      saveMessages: (...args: Parameters<typeof saveMessages>) =>
        wait().then(() => saveMessages(...args)),
      saveConversation: (...args: Parameters<typeof saveConversation>) =>
        wait().then(() => saveConversation(...args)),
    });
  },
};

declare global {
  interface Window {
    inbox: typeof inbox;
  }
}

window.inbox = inbox;
