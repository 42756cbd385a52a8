/*
 * Shows our Zeltoline as text and as a QR code of a link that ends in it, so that others can send
 * money to it. The link holds the unformatted number; the formatted one is for people to read.
 */
import { QRCodeSVG } from 'qrcode.react';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import { getDeployment } from '../../shared/start_record';
import { Card } from '../../ui/kit/kit';
import { useOurZeltoline } from '../common/hooks/use_zeltoline';
import styles from './views.module.css';

export function Receive() {
  // While there is no number, the code is left out and a dash replaces the text.
  const line = useOurZeltoline();
  return (
    <>
      <h2>Receive money</h2>
      <Card className={styles.receive}>
        <p>Anyone on Zelto App can send Naira to your Zeltoline.</p>
        <div className={styles.code}>
          {line && (
            <QRCodeSVG
              value={`${getDeployment()?.LINE_LINK_ORIGIN}/c/${line}`}
              size={196}
              title={`QR code of Zeltoline ${prettyZeltoline(line)}`}
            />
          )}
        </div>
        <b>{line ? prettyZeltoline(line) : '—'}</b>
        <small>Zeltoline · Zelto App</small>
      </Card>
    </>
  );
}
