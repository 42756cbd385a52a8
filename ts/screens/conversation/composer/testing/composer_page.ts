/** Functions that the composer's tests call in the page. */
import '../../../../../tests/inbox_page';
import { SettingsKey } from '../../../../data/settings_key';
import { getCurrentRecoveryPhrase, Storage } from '../../../../data/storage';
import { getFileAndStoreLocally } from '../../../../messaging/attachments/new_attachment';
import { addSingleIncomingMessage } from '../../../../messaging/conversations/add_message';
import { BlockedNumberController } from '../../../../messaging/conversations/blocked_contacts';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { delete1o1 } from '../../../../messaging/conversations/remove/private_chat';
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import { openHttp } from '../../../../network/page_http';
import { tell } from '../../../../shared/events';
import { quoteMessage } from '../../../../store/conversations/slice';
import { dispatch, getState } from '../../../../store/page_store';
import { getWaitingAttachments } from '../../../../store/staged_attachments/slice';
import { CARET_PLACE } from '../../../common/message_text/selected_text';
import { getDraftForConversation, getSendableTextFromDraft } from '../drafts';
import { savingQueues } from '../sending/send_composed';
import { stageFiles } from '../staged/stage_files';

const { arrayBuffer } = Blob.prototype;
const REFUSER = `15${'ab'.repeat(32)}`;

const nameMentions = (text: string) =>
  text.replace(/@(05\w{64})/g, (_, id) => {
    return `@${ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id)}`;
  });

const composer = {
  getCurrentRecoveryPhrase,
  getOpenChat: () => getState()!.conversations.selectedConversation!,
  /** Returns the text and file types of each message in the open chat, the newest last. */
  getOpenMessages: () =>
    getState()!
      .conversations.messages.map(({ propsForMessage }) => propsForMessage)
      .sort((one, other) => one.timestamp - other.timestamp)
      .map(({ text, attachments = [] }) =>
        [text, ...attachments.map(({ contentType }) => contentType)].join(' '),
      ),

  /** Does the same as "Reply" in the message's menu. */
  replyToNewest(): void {
    const newest = getState()!.conversations.messages.at(-1)!.propsForMessage;
    const { id, convoId, sender: author, text, timestamp: referencedMessageSentAt } = newest;
    const quote = { id, convoId, author, text, referencedMessageSentAt };
    dispatch(quoteMessage({ ...quote, attachments: [], quotedAt: Date.now() }));
  },

  /** Like `getOpenMessages`, but mentions have names in place of ids. */
  getNamedMessages: (): string[] => composer.getOpenMessages().map(nameMentions),
  /** Returns the text that the field shows and the text that would be sent, both with names for mentions. */
  compareTexts(): [string, string] {
    const field = document.querySelector<HTMLElement>('[role=textbox]')!;
    const { selectedConversation } = getState()!.conversations;
    const text = getSendableTextFromDraft(getDraftForConversation(selectedConversation));
    // biome-ignore lint/performance/useDomNodeTextContent: the test needs the text as it is shown
    const shown = field.innerText.replaceAll(CARET_PLACE, '').replaceAll('\u00a0', ' ').trim();
    return [shown, nameMentions(text)];
  },

  /** Creates photos of coloured noise, since the files of such photos are large. */
  async takePhotos(count: number): Promise<File[]> {
    const canvas = new OffscreenCanvas(2400, 1600);
    const context = canvas.getContext('2d')!;
    for (let patch = 0; patch < 20_000; patch++) {
      context.fillStyle = `hsl(${(patch * 37) % 360} 60% ${(patch * 13) % 100}%)`;
      context.fillRect((patch * 7919) % 2400, (patch * 104_729) % 1600, 40, 40);
    }
    const photo = await canvas.convertToBlob({ type: 'image/jpeg' });
    return Array.from({ length: count }, (_, index) => {
      return new File([photo], `${index}.jpg`, { type: photo.type });
    });
  },
  stageFiles,
  async storeOneByOne(photos: File[]): Promise<void> {
    for (const file of photos) {
      const { type: contentType, name: fileName } = file;
      await getFileAndStoreLocally({ file, contentType, fileName, isVoiceMessage: false });
    }
  },

  /** Attaches files as if the user had chosen them in the file dialog. */
  chooseFiles(files: { name: string; type: string; content: string }[]): void {
    const chosen = new DataTransfer();
    for (const { name, type, content } of files) {
      chosen.items.add(new File([content], name, { type }));
    }
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
    input.files = chosen.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  },
  /** Pastes files as if they came from the system's clipboard. */
  pasteFiles(files: { name: string; type: string }[], text = ''): void {
    const clipboardData = new DataTransfer();
    for (const { name, type } of files) clipboardData.items.add(new File(['x'], name, { type }));
    if (text) clipboardData.setData('text/plain', text);
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.querySelector('[role=textbox]')!.dispatchEvent(paste);
  },
  dropFiles(files: { name: string; type: string }[]): void {
    const dataTransfer = new DataTransfer();
    for (const { name, type } of files) dataTransfer.items.add(new File(['x'], name, { type }));
    const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
    document.querySelector('#messages-container')!.dispatchEvent(drop);
  },
  /** Adds a member of a community who accepts no message requests, so that the chat has no composer. */
  async addRefuser(name: string): Promise<void> {
    const source = await window.inbox.addFriend(name, REFUSER);
    const convo = ConvoHub.use().getOrThrow(source);
    await addSingleIncomingMessage(convo, { source, body: 'Do not disturb', sent_at: Date.now() });
    await convo.updateBlocksTolvanMsgReqsTimestamp(Date.now());
  },
  acceptRequestsAgain: () =>
    ConvoHub.use().getOrThrow(REFUSER).updateBlocksTolvanMsgReqsTimestamp(0),
  countStagedFiles: () => getWaitingAttachments(getState()!, composer.getOpenChat()).length,
  /**
   * Delays reading files until `releaseFiles(true)`. After `releaseFiles(false)` reading fails, as for a
   * deleted file. With a size in bytes, only files of that size are delayed.
   */
  holdFiles(size?: number): void {
    const released = new Promise<boolean>(resolve => {
      composer.releaseFiles = resolve;
    });
    Blob.prototype.arrayBuffer = async function read() {
      const isHeld = size === undefined || this.size === size;
      if (isHeld && !(await released)) throw new Error('the file is gone');
      return arrayBuffer.call(this);
    };
  },
  releaseFiles(_areThere: boolean): void {},
  /**
   * Deletes the open contact, or lets another device do so, while a message to them is being prepared. Returns
   * how many messages their chat has afterwards.
   */
  async deleteContactWhileSaving(isElsewhere: boolean): Promise<number> {
    const id = composer.getOpenChat();
    await delete1o1(id, {
      justHidePrivate: false,
      keepMessages: false,
      keepUnsent: isElsewhere,
    });
    composer.releaseFiles(true);
    await savingQueues.of(id).add(() => {});
    return (await StoredMessages.getMessagesByConversation(id)).messages.length;
  },
  /** Deletes the open contact as if another device had done so. */
  deleteContactElsewhere: () =>
    delete1o1(composer.getOpenChat(), {
      justHidePrivate: false,
      keepMessages: false,
      keepUnsent: true,
    }),

  /** Turns link previews on. From now on, requests are only recorded in `requests`, and fail. */
  async recordRequests(): Promise<void> {
    openHttp(url => {
      composer.requests.push(String(url));
      return Promise.reject(new Error('requests are only recorded'));
    });
    await Storage.put(SettingsKey.settingsLinkPreview, true);
  },
  requests: [] as string[],

  /** Replaces the microphone, which test machines don't have, with a constant tone. */
  plugInMicrophone(): void {
    window.setMediaPermissions(true);
    const context = new AudioContext();
    const tone = context.createOscillator();
    const microphone = context.createMediaStreamDestination();
    tone.connect(microphone);
    tone.start();
    navigator.mediaDevices.getUserMedia = async () => {
      await context.resume();
      // Return a copy, because the page stops the tracks after recording, and a stopped track can't be used
      // again.
      return microphone.stream.clone();
    };
  },
  /** Blocks the contact as if another of our devices had done it. */
  blockOpenChat: () => BlockedNumberController.block(composer.getOpenChat()),
  /** Simulates that the user hides the window in the tray. */
  hideWindow: () => tell('windowHidden'),
  beBusy(ms: number): void {
    const end = performance.now() + ms;
    while (performance.now() < end);
  },
  /**
   * Replaces the camera. Like a real one, it needs the permission. After `holdCamera`, it opens only when
   * `releaseCamera` is called.
   */
  plugInCamera(): void {
    window.setMediaPermissions(false);
    navigator.mediaDevices.getUserMedia = async () => {
      const { state } = await navigator.permissions.query({ name: 'camera' as PermissionName });
      if (state !== 'granted') throw new DOMException('Permission denied', 'NotAllowedError');
      composer.cameraQuestions += 1;
      await composer.cameraIsReady;
      const canvas = document.createElement('canvas');
      const context = canvas.getContext('2d')!;
      setInterval(() => context.fillRect(0, 0, Math.random() * canvas.width, canvas.height), 50);
      const stream = canvas.captureStream();
      composer.cameraTracks.push(...stream.getTracks());
      return stream;
    };
  },
  cameraQuestions: 0,
  cameraIsReady: Promise.resolve(),
  cameraTracks: [] as MediaStreamTrack[],
  holdCamera(): void {
    composer.cameraIsReady = new Promise(resolve => {
      composer.releaseCamera = resolve;
    });
  },
  releaseCamera(): void {},
};

declare global {
  interface Window {
    composer: typeof composer;
  }
}

window.composer = composer;
