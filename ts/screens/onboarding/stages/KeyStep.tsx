/*
 * Shows the recovery words under a cover and tells the parent when the user may continue.
 * Revealing them uncovers the card and adds the controls for copying, for the QR code and for the
 * confirmation. The words are rendered from the start; until they are revealed, `data-revealed`
 * lets the styles hide them and `aria-hidden` keeps them from screen readers.
 */
import { QRCodeSVG } from 'qrcode.react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { mnDecode } from '../../../identity/mnemonic';
import { TintedBtn } from '../kit/buttons';
import { CheckCircle, Group } from '../kit/fields';
import { Header } from '../kit/frame';
import { Icon } from '../kit/Icon';
import { Footnote } from '../kit/texts';
import { useCopied } from '../kit/use_copied';
import styles from './key.module.css';

interface KeyStepProps {
  /** The 13 recovery words. */
  privateKey: string;
  /** Called with true once the user has revealed the words and confirmed that they are saved. */
  onReady: (isReady: boolean) => void;
}

export function KeyStep({ privateKey, onReady }: KeyStepProps) {
  // Nothing sets this back to false, so the words stay visible until the component unmounts.
  const [isRevealed, setIsRevealed] = useState(false);
  const [isQrShown, setIsQrShown] = useState(false);
  // Can be switched off again, in which case `onReady` is called with false after an earlier true.
  const [isSaved, setIsSaved] = useState(false);
  const content = useRef<HTMLDivElement>(null);
  // "Copied" disappears after 1.8 seconds. Copying again in the meantime restarts that time,
  // because the effect in `useCopied` depends on the number of copies.
  const { isCopied, copy } = useCopied(1800);
  // False on mount, and the effect reports that first value too. A user who comes back to this
  // stage therefore has to reveal and confirm the words again before the parent hears true.
  const isReady = isRevealed && isSaved;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only call it when isReady changes
  useEffect(() => onReady(isReady), [isReady]);
  useEffect(() => {
    // Scrolls down to the controls below the words, but only so far that the first words stay visible.
    if (isRevealed) content.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }, [isRevealed]);
  // The cover is removed on reveal rather than hidden, so its button can't be reached by the Tab
  // key afterwards. The controls don't exist before that, so the words can't be confirmed or
  // copied unseen.
  return (
    <>
      <Header
        icon="key"
        title="Your Private Key"
        subtitle="These 13 words restore your account on a new device. Write them down and keep them somewhere safe."
      />
      <div ref={content} className={styles.content}>
        <div className={styles.card}>
          <div className={styles.secret} data-revealed={isRevealed} aria-hidden={!isRevealed}>
            {isQrShown ? <SeedQrCode privateKey={privateKey} /> : <Words privateKey={privateKey} />}
          </div>
          {!isRevealed && (
            <button type="button" className={styles.reveal} onClick={() => setIsRevealed(true)}>
              <Icon name="eyeOff" size={28} />
              <strong>Click to Reveal</strong>
              <span>Make sure no one is watching your screen.</span>
            </button>
          )}
        </div>
        {isRevealed && (
          <div className={styles.afterwards}>
            <div className={styles.buttons}>
              <TintedBtn onClick={() => copy(privateKey)}>
                <Icon name={isCopied ? 'check' : 'copy'} size={18} />
                {isCopied ? 'Copied' : 'Copy'}
              </TintedBtn>
              <TintedBtn onClick={() => setIsQrShown(!isQrShown)}>
                <Icon name={isQrShown ? 'key' : 'qr'} size={18} />
                {isQrShown ? 'Show Words' : 'Show QR Code'}
              </TintedBtn>
            </div>
            <Group>
              <button
                type="button"
                aria-pressed={isSaved}
                className={styles.saved}
                onClick={() => setIsSaved(!isSaved)}
              >
                I've saved my private key
                <CheckCircle isOn={isSaved} />
              </button>
            </Group>
            <Footnote>
              Zelto App can't see or recover your private key. Anyone who has it can access your
              account.
            </Footnote>
          </div>
        )}
      </div>
    </>
  );
}

/**
 * Splits at any run of white space, so double spaces don't produce empty entries between words.
 * The words appear one after another: the first has no delay, the 13th has 12 * 35 = 420 ms.
 * Switching back from the QR code mounts the list anew, which starts this again.
 */
function Words({ privateKey }: { privateKey: string }) {
  return (
    <ol className={styles.words}>
      {privateKey.split(/\s+/).map((word, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a word may occur twice
        <li key={index} style={{ animationDelay: `${index * 35}ms` }}>
          <span>{index + 1}</span>
          {word}
        </li>
      ))}
    </ol>
  );
}

/** A QR code of the 16 bytes that the recovery words stand for, as hexadecimal digits. */
function SeedQrCode({ privateKey }: { privateKey: string }) {
  // Decodes only when the words change, not each time `KeyStep` renders because of a click. Since
  // this component is mounted only for the QR code, nothing is decoded before the user asks for
  // it. The 16 bytes give 32 digits.
  const seed = useMemo(() => mnDecode(privateKey), [privateKey]);
  return (
    <div className={styles.qrCode}>
      <QRCodeSVG value={seed} size={196} title="Your private key as a QR code" />
    </div>
  );
}
