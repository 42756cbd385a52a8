import { QRCodeSVG } from 'qrcode.react';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import { getDeployment } from '../../shared/start_record';
import { Card } from '../../ui/kit/kit';
import styles from './views.module.css';

export function Receive() {
  const line = zeltoAccount()?.zeltoline;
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
