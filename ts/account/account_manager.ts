/** Makes an account on this computer, a new one or one that its recovery words bring back. */
import { SettingsKey } from '../data/settings_key';
import { Storage, saveRecoveryPhrase, setLocalPubKey, setSignInByLinking } from '../data/storage';
import { generateKeyPairFromHalfSeed, type IdentityKeyPair } from '../identity/identity_keys';
import { mnDecode } from '../identity/mnemonic';
import { NAME_OF_THE_NAMELESS } from '../identity/user';
import { getMainProcess } from '../shared/main_process';
import { tell } from '../shared/news';
import { log } from '../util/logger';
import { fromHexToArray, toHex } from '../util/string';
import { UserConfigWrapperActions } from '../webworker/wrappers/user_config';
import { Registration } from './registration';

const PRIMARY_DEVICE_ITEM = 'primaryDevicePubKey';

/** What belongs to one account only. */
const ITEMS_OF_FORMER_ACCOUNT = [
  SettingsKey.identityKey,
  SettingsKey.numberId,
  SettingsKey.localAttachmentEncryptionKey,
  SettingsKey.settingsReadReceipt,
  SettingsKey.settingsTypingIndicator,
  SettingsKey.hideRecoveryPassword,
];

/** Our conversation with ourselves. With `shouldCommit` false a change is not saved yet. */
interface NoteToSelf {
  setIsApproved(isApproved: boolean, shouldCommit: boolean): Promise<unknown>;
  setDidApproveMe(didApproveMe: boolean, shouldCommit: boolean): Promise<unknown>;
  setHidden(shouldCommit: boolean): Promise<unknown>;
  commit(): Promise<unknown>;
}

/** What stands above and takes part when an account is made. */
export interface RegistrationLayers<Conversation extends NoteToSelf = NoteToSelf> {
  /** asks our swarm for the name that the account has already */
  pollOnceForOurDisplayName(signal?: AbortSignal): Promise<string>;
  /** builds the configuration objects from their dumps */
  initializeConfigWrappers(): Promise<void>;
  getOrCreateNoteToSelf(accountId: string): Promise<Conversation>;
  applyDisplayName(
    conversation: Conversation,
    displayName: string,
    updatedAtSeconds: number,
  ): Promise<unknown>;
}

let layers: RegistrationLayers | undefined;

export function connectRegistration<Conversation extends NoteToSelf>(
  newLayers: RegistrationLayers<Conversation> | undefined,
): void {
  layers = newLayers as RegistrationLayers | undefined;
}

/** With a callback, the caller ends the registration itself. */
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
  await saveRecoveryPhrase(words);
  const accountId = toHex(identity.pubKey);
  await (registerCallback ? registerCallback(accountId) : registrationDone(accountId, displayName));
}

/** The caller ends the registration, and takes back the mark of a sign-in that is under way. */
export async function signInByLinkingDevice(
  words: string,
  wordSet: string,
  signal?: AbortSignal,
): Promise<{ displayName: string; pubKeyString: string }> {
  assertWords(words, wordSet);
  const identity = await generateKeypair(words, wordSet);
  await setSignInByLinking(true);
  await createAccount(identity);
  await saveRecoveryPhrase(words);
  const pubKeyString = toHex(identity.pubKey);
  const displayName = await getLayers().pollOnceForOurDisplayName(signal);
  tell('configurationReceived', { accountId: pubKeyString, displayName });
  return { displayName, pubKeyString };
}

export async function registrationDone(accountId: string, displayName?: string): Promise<void> {
  const name = displayName || NAME_OF_THE_NAMELESS;
  await Storage.put(PRIMARY_DEVICE_ITEM, accountId);
  // the configuration objects are only built for an account that is registered
  await Registration.markDone();
  try {
    await getLayers().initializeConfigWrappers();
  } catch (error) {
    log.warn('the configuration objects could not be built', error);
    throw error;
  }
  const noteToSelf = await getLayers().getOrCreateNoteToSelf(accountId);
  await UserConfigWrapperActions.setNameTruncated(name);
  // so old that any profile from another device is newer
  await getLayers().applyDisplayName(noteToSelf, name, 1);
  await noteToSelf.setIsApproved(true, false);
  await noteToSelf.setDidApproveMe(true, false);
  await noteToSelf.setHidden(false);
  await noteToSelf.commit();
  tell('userChanged', { ourDisplayNameInProfile: name, ourNumber: accountId });
  tell('accountReady');
}

function assertWords(words: string, wordSet: string): void {
  if (!words) {
    throw new Error('Vessa always needs a mnemonic. Either generated or given by the user');
  }
  if (!wordSet) throw new Error('We always need a mnemonicLanguage');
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

function getLayers(): RegistrationLayers {
  if (!layers) throw new Error('An account cannot be made before the page has started');
  return layers;
}
