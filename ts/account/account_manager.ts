/** Sets up an account on this computer from its recovery words, for new and for restored accounts. */
import { SettingsKey } from '../data/settings_key';
import { Storage, saveRecoveryPhrase, setLocalPubKey, setSignInByLinking } from '../data/storage';
import { PRIMARY_DEVICE_ITEM } from '../data/storage_schema';
import { generateKeyPairFromHalfSeed, type IdentityKeyPair } from '../identity/identity_keys';
import { mnDecode, mnEncode } from '../identity/mnemonic';
import { DEFAULT_DISPLAY_NAME } from '../identity/user';
import { isFirstMergeMissing } from '../messaging/config_sync/first_merge';
import { saveDumpsToDb } from '../messaging/config_sync/save_dumps';
import { ConvoHub } from '../messaging/conversations/registry';
import { loadMessaging } from '../messaging/load_messaging';
import { VessaDisplayNameOnlyPrivate } from '../messaging/profiles/profile_changes';
import { pollOnceForOurDisplayName } from '../messaging/receiving/polling/fetch_display_name';
import { CONVERSATION_PRIORITIES } from '../shared/conversation_records';
import { tell } from '../shared/events';
import { getMainProcess } from '../shared/main_process';
import { fromHexToArray, toHex } from '../util/string';
import { UserConfigWrapperActions } from '../webworker/wrappers/user_config';
import { Registration } from './registration';

/** Stored items of the previous account. They are removed before another account is set up. */
const ITEMS_OF_FORMER_ACCOUNT = [
  SettingsKey.identityKey,
  SettingsKey.numberId,
  SettingsKey.localAttachmentEncryptionKey,
  SettingsKey.settingsReadReceipt,
  SettingsKey.settingsTypingIndicator,
  SettingsKey.hideRecoveryPassword,
];

/**
 * Creates the account and completes it with `registrationDone`. If `registerCallback` is given, calls that
 * instead, and the caller has to call `registrationDone` later.
 */
export async function registerSingleDevice(
  words: string,
  wordSet: string,
  displayName: string,
  registerCallback?: (accountId: string) => Promise<unknown>,
): Promise<void> {
  assertWords(words, wordSet);
  if (!displayName) throw new Error('We always need a displayName');
  const identity = await generateKeypair(words, wordSet);
  await createAccount(identity);
  await saveWords(words, wordSet);
  const accountId = toHex(identity.pubKey);
  await (registerCallback ? registerCallback(accountId) : registrationDone(accountId, displayName));
}

/**
 * Restores the account. Resolves to its id and name once the network has sent the name. The caller then has
 * to call `setSignInByLinking(false)` and `registrationDone`.
 */
export async function signInByLinkingDevice(
  words: string,
  wordSet: string,
  signal?: AbortSignal,
): Promise<{ displayName: string; pubKeyString: string }> {
  assertWords(words, wordSet);
  const identity = await generateKeypair(words, wordSet);
  await setSignInByLinking(true);
  await createAccount(identity);
  await saveWords(words, wordSet);
  const pubKeyString = toHex(identity.pubKey);
  const displayName = await pollOnceForOurDisplayName(signal);
  tell('configurationReceived', { accountId: pubKeyString, displayName });
  return { displayName, pubKeyString };
}

/**
 * Completes the registration. Marks it as done in the last step, so that the next start never takes an
 * incomplete account for a complete one.
 */
export async function registrationDone(accountId: string, displayName?: string): Promise<void> {
  const name = displayName || DEFAULT_DISPLAY_NAME;
  await Storage.put(PRIMARY_DEVICE_ITEM, accountId);
  await loadMessaging();
  await makeNoteToSelf(accountId, name);
  await saveDumpsToDb(accountId);
  await Registration.markDone();
  tell('userChanged', { ourDisplayNameInProfile: name, ourNumber: accountId });
  tell('accountReady');
}

async function makeNoteToSelf(accountId: string, displayName: string): Promise<void> {
  const convo = await ConvoHub.use().getOrCreateAndWait(accountId, 'private');
  if (isFirstMergeMissing()) {
    const priority = CONVERSATION_PRIORITIES.hidden;
    await UserConfigWrapperActions.restore({ name: displayName, priority });
  } else {
    await UserConfigWrapperActions.setNameTruncated(displayName);
  }
  // Store the name as if it were very old, so that a profile from any other device replaces it.
  const age = { profileUpdatedAtSeconds: 1 };
  await new VessaDisplayNameOnlyPrivate({ convo, displayName, ...age }).applyChangesIfNeeded();
  await convo.setIsApproved(true, false);
  await convo.setDidApproveMe(true, false);
  await convo.setHidden(false);
  await convo.commit();
}

function assertWords(words: string, wordSet: string): void {
  if (!words) {
    throw new Error('Vessa always needs a mnemonic. Either generated or given by the user');
  }
  if (!wordSet) throw new Error('We always need a mnemonicLanguage');
}

/**
 * Stores the recovery words. Takes their spelling from the word list, since the user has to type only the
 * first three letters correctly.
 */
function saveWords(typedWords: string, wordSet: string): Promise<void> {
  return saveRecoveryPhrase(mnEncode(mnDecode(typedWords, wordSet), wordSet));
}

function generateKeypair(words: string, wordSet: string): Promise<IdentityKeyPair> {
  return generateKeyPairFromHalfSeed(fromHexToArray(mnDecode(words, wordSet)));
}

async function createAccount(identity: IdentityKeyPair): Promise<void> {
  await Promise.all(ITEMS_OF_FORMER_ACCOUNT.map(item => Storage.remove(item)));
  await Storage.put(SettingsKey.identityKey, identity);
  await Storage.put(SettingsKey.settingsReadReceipt, false);
  await Storage.put(SettingsKey.settingsTypingIndicator, false);
  await Storage.put(SettingsKey.settingsOpengroupPruning, true);
  await getMainProcess().call('set-opengroup-pruning', true);
  await Storage.put(SettingsKey.hideRecoveryPassword, false);
  await setLocalPubKey(toHex(identity.pubKey));
}
