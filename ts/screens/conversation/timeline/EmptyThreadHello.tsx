/*
 * Draws a card with two rows of greetings and sends the text of the one that is clicked. Both rows
 * share `send` and a single `isSending` flag, so while one greeting is being sent, a click on
 * another does nothing.
 */
import { useState } from 'react';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { sendMessage } from '../../../messaging/sending/send_message';
import { ToastUtils } from '../../../shared/notices';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { runAction } from '../../actions/run_action';
import styles from './hello.module.css';

const WORDS = ['👋 Hi!', 'Hey, how are you?'];
const SIGNS = ['😄', '🙌', '🔥'];

interface EmptyThreadHelloProps {
  convoId: string;
  isGroup: boolean;
}

/** Covers an empty conversation and offers greetings. A click on a greeting sends it. */
export function EmptyThreadHello({ convoId, isGroup }: EmptyThreadHelloProps) {
  // Used only for private chats. An empty name becomes "your friend".
  const name = useConversationUsernameWithFallback(true, convoId);
  const [isSending, setIsSending] = useState(false);
  const send = async (body: string) => {
    const convo = ConvoHub.use().get(convoId);
    // `aria-disabled` leaves the buttons clickable, so this check is what stops a second greeting
    // during a send.
    if (!convo || isSending) return;
    // A blocked conversation gets a notice in place of a message, and `isSending` stays false.
    if (convo.isBlocked()) {
      ToastUtils.pushUnblockToSend();
      return;
    }
    setIsSending(true);
    await runAction(() => sendMessage(convo, { body }));
    setIsSending(false);
  };
  // Each text serves as the key, the label and the message body, so the texts within a row must
  // differ.
  const drawChips = (texts: string[]) => (
    <p>
      {texts.map(text => (
        <button
          key={text}
          type="button"
          aria-disabled={isSending}
          aria-label={`Send ${text}`}
          onClick={() => void send(text)}
        >
          {text}
        </button>
      ))}
    </p>
  );
  return (
    <div className={styles.layer}>
      <section className={styles.card} dir="ltr">
        <span className={styles.hand}>👋</span>
        <h2>Say hi to {isGroup ? 'the group' : name || 'your friend'}</h2>
        <p>Every great chat starts with a hello. Click one to send it.</p>
        {drawChips(WORDS)}
        {drawChips(SIGNS)}
      </section>
    </div>
  );
}
