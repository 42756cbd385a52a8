/** What tests do in the window of somebody who has an account, by the window's own modules. */
import { registerSingleDevice } from '../ts/account/account_manager';
import { resetRegistration } from '../ts/account/reset_registration';
import { getCurrentRecoveryPhrase } from '../ts/data/storage';
import { vessaGenerateKeyPair } from '../ts/identity/identity_keys';
import { generateMnemonic } from '../ts/identity/mnemonic';
import { UserUtils } from '../ts/identity/user';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { VessaDisplayNameOnlyPrivate } from '../ts/messaging/profiles/profile_changes';
import type { DialogToOpen } from '../ts/shared/dialogs';
import { type CallChange, tell } from '../ts/shared/news';
import { toHex } from '../ts/util/string';

const inbox = {
  /** A new account, unless the words are those of a known one. */
  async register(name: string, knownWords?: string): Promise<void> {
    await resetRegistration();
    await registerSingleDevice(knownWords ?? (await generateMnemonic()), 'english', name);
    tell('inboxToOpen');
  },

  /**
   * Somebody whom we have accepted, and who has accepted us unless `hasAcceptedUs` is false. Returns the
   * account id; a new one by default.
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
  openDialog: (dialog: DialogToOpen) => tell('dialogToOpen', dialog),
  /** Without a call: what listens to calls hears of it. */
  tellOfCall: (change: CallChange) => tell('callChanged', change),
};

declare global {
  interface Window {
    inbox: typeof inbox;
  }
}

window.inbox = inbox;
