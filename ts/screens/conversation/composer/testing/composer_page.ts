/** What the composer's tests do in the window beside pressing keys. */
import '../../../../../tests/inbox_page';
import { getCurrentRecoveryPhrase } from '../../../../data/storage';
import { ConvoHub } from '../../../../messaging/conversations/registry';
import { openConversationWithMessages } from '../../../../store/conversations/open_conversation';
import { getState } from '../../../../store/page_store';

const composer = {
  /** This machine has none: a tone takes its place. */
  plugInMicrophone(): void {
    window.setMediaPermissions(true);
    const context = new AudioContext();
    navigator.mediaDevices.getUserMedia = async () => {
      const microphone = context.createMediaStreamDestination();
      const tone = context.createOscillator();
      tone.connect(microphone);
      tone.start();
      return microphone.stream;
    };
  },
  /** As if they had been chosen in the system's dialog. */
  chooseFiles(files: { name: string; type: string; base64: string }[]): void {
    const chosen = new DataTransfer();
    for (const { name, type, base64 } of files) {
      chosen.items.add(new File([Uint8Array.fromBase64(base64)], name, { type }));
    }
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
    input.files = chosen.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  },
  getOpenMessages: () => getState()!.conversations.messages.map(one => one.propsForMessage.text),
  getCurrentRecoveryPhrase,
  getConversation: (id: string) => ConvoHub.use().get(id)!,
  list: () => ConvoHub.use().getConversations(),
  open: (conversationKey: string) =>
    openConversationWithMessages({ conversationKey, messageId: null }),
};

declare global {
  interface Window {
    composer: typeof composer;
  }
}

window.composer = composer;
