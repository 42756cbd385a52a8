import { useEffect, useState } from 'react';
import { CONSTANTS } from '../../../../zuvodizu/constants';
import { tr } from '../../../localization/locale_tools';
import { CopyToClipboardIcon } from '../../../ui/buttons/CopyToClipboard';
import styles from '../debug.module.css';

export function AboutInfo() {
  const lines = buildAboutLines();
  return (
    <>
      <Heading title="About" copyContent={lines.join('\n')} />
      {lines.filter(Boolean).map(line => (
        <Line key={line} text={line} copyContent={line} />
      ))}
    </>
  );
}

function buildAboutLines(): string[] {
  const orUnknown = (text: string | undefined) => text || tr('unknown');
  const environment = window.getEnvironment();
  const profile = [environment === 'production' ? '' : environment, window.getAppInstance()];
  // Start a new line after each part in brackets.
  const userAgent = navigator.userAgent.replaceAll(') ', ')\n\t');
  return [
    tr('updateVersion', { version: window.getVersion() }),
    tr('systemInformationDesktop', { information: window.getOSRelease() }),
    tr('commitHashDesktop', { hash: orUnknown(window.getCommitHash()) }),
    `Zuvodizu Hash: ${orUnknown(CONSTANTS.ZUVODIZU_UTIL_VERSION)}`,
    `Zuvodizu NodeJS Version: ${orUnknown(CONSTANTS.ZUVODIZU_NODEJS_VERSION)}`,
    `Zuvodizu NodeJS Hash: ${orUnknown(CONSTANTS.ZUVODIZU_NODEJS_COMMIT)}`,
    `User Agent:${userAgent ? `\n\t${userAgent}` : ` ${tr('unknown')}`}`,
    profile.filter(Boolean).join(' - '),
  ];
}

/** Shows our account id, and the blinded id that we use to ask for the latest version. */
export function OtherInfo() {
  const [keys, setKeys] = useState<{ id: string; vbid: string } | Error>();
  useEffect(() => {
    window.getUserKeys().then(setKeys, setKeys);
  }, []);
  if (!keys || keys instanceof Error) {
    return (
      <>
        <Heading title="Other Info" />
        {keys ? (
          <div className={styles.danger}>
            {tr('theError')}: {keys.message || tr('errorUnknown')}
          </div>
        ) : (
          tr('loading')
        )}
      </>
    );
  }
  const lines = [
    { name: tr('accountIdYours'), id: keys.id },
    { name: 'VBID', id: keys.vbid },
  ];
  return (
    <>
      <Heading
        title="Other Info"
        copyContent={lines.map(({ name, id }) => `${name}: ${id}`).join('\n')}
      />
      {lines.map(({ name, id }) => (
        <Line key={name} isSmall text={`${name}: ${id}`} copyContent={id} />
      ))}
    </>
  );
}

function Heading({ title, copyContent }: { title: string; copyContent?: string }) {
  return (
    <div className={styles.row}>
      <h2 style={{ width: 'auto' }}>{title}</h2>
      {copyContent && <CopyToClipboardIcon iconSize="medium" copyContent={copyContent} />}
    </div>
  );
}

interface LineProps {
  text: string;
  copyContent: string;
  isSmall?: boolean;
}

function Line({ text, copyContent, isSmall }: LineProps) {
  return (
    <div className={`${styles.line} ${isSmall ? styles.small : ''}`}>
      <span>{text}</span>
      <CopyToClipboardIcon iconSize="small" copyContent={copyContent} />
    </div>
  );
}
