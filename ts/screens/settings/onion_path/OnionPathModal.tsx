/*
 * Draws the route of our requests as a list of stops, with a highlight that walks along it. The
 * outer component builds the dialog frame, while the inner one shows a spinner until the app is
 * online, a first path exists and the country lookup is loaded. The stops come from the store's
 * path, with the user put before the nodes and the destination after them. The lookup is kept at
 * module level and outlives the dialog; the walk and the hover state live in the components and
 * start afresh when these mount.
 */
import { useEffect, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { getCrowdinLocale } from '../../../localization/shared';
import { APP_URL } from '../../../shared/app_url';
import { VessaButtonType } from '../../../shared/dialogs';
import { getMainProcess } from '../../../shared/main_process';
import { onionPathModal } from '../../../store/dialogs/slice';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { getIsOnline, useFirstOnionPath } from '../../../store/network/onion_paths';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import {
  ModalActionsContainer,
  ModalDescription,
  ModalFlexContainer,
} from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { VessaSpinner } from '../../../ui/loading/VessaSpinner';
import { getDataFeatureFlagMemo } from '../../../util/feature_flags';
import { log } from '../../../util/logger';
import { showLinkVisitWarningDialog } from '../../common/link_warning';
import { type FindCountryCode, openCountryDatabase } from './country_database';
import styles from './onion_path.module.css';

/**
 * How long the highlight stays on one stop. With five stops, a round takes five seconds.
 */
const STEP_MS = 1000;

/**
 * A stop without a label is a node whose country must still be looked up from its address. The two
 * ends have a label but no address.
 */
interface Stop {
  label?: string;
  ip?: string;
}

/** Shows the countries of the nodes through which our requests are sent. */
export default function OnionPathModal() {
  const dispatch = useAppDispatch();
  return (
    <VessaWrapperModal
      modalId="onionPathModal"
      headerChildren={<ModalBasicHeader title={tr('onionRoutingPath')} showExitIcon />}
      onClose={() => dispatch(onionPathModal(null))}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text={tr('learnMore')}
            buttonType={VessaButtonType.Simple}
            onClick={() => showLinkVisitWarningDialog(APP_URL.ONION_ROUTING, dispatch)}
          />
        </ModalActionsContainer>
      }
    >
      <ModalFlexContainer>
        <OnionPathModalInner />
      </ModalFlexContainer>
    </VessaWrapperModal>
  );
}

/**
 * Keeps OnionPathModalLoaded unmounted until everything is there, so its walk never gets a length
 * of 0. If the connection drops while the dialog is open, the spinner returns, and the walk later
 * begins again at the first stop.
 */
function OnionPathModalInner() {
  const isOnline = useAppSelector(getIsOnline);
  const stops = useOnionPathWithUsAndNetwork();
  const findCountryCode = useCountryDatabase();
  if (!isOnline || stops.length === 0 || !findCountryCode) return <VessaSpinner $loading />;
  return <OnionPathModalLoaded stops={stops} findCountryCode={findCountryCode} />;
}

/**
 * Returns an empty list while there is no path, rather than the two ends alone, because the caller
 * takes an empty list to mean "not ready". A path of three nodes gives five stops.
 */
function useOnionPathWithUsAndNetwork(): Stop[] {
  const nodes = useFirstOnionPath();
  if (nodes.length === 0) return [];
  // On a dev net the nodes get numbered labels, and a label takes precedence over the country
  // lookup when the stops are drawn.
  const isDevNet = getDataFeatureFlagMemo('useLocalDevNet');
  return [
    { label: tr('you') },
    ...nodes.map(({ ip }, index) => ({ ip, label: isDevNet ? `VessNet ${index + 1}` : undefined })),
    { label: tr('onionRoutingPathDestination') },
  ];
}

/** Finds the country of a node. Loaded when the dialog is opened for the first time, then cached. */
let countryDatabase: FindCountryCode | undefined;

function useCountryDatabase(): FindCountryCode | undefined {
  // The lookup is itself a function, and React calls a function that is passed to useState or to
  // its setter. Both places therefore wrap it in another function, so that it is stored and not
  // called. The state is needed because assigning the module variable doesn't render anything.
  const [database, setDatabase] = useState(() => countryDatabase);
  useEffect(() => {
    if (countryDatabase) return;
    loadCountryDatabase().then(
      () => setDatabase(() => countryDatabase),
      error => log.warn('loading the country database failed', error),
    );
  }, []);
  return database;
}

/**
 * Leaves the cache unset if no data or an empty file arrives. A file that openCountryDatabase
 * rejects makes this promise fail, which the caller logs. In both cases the next opening of the
 * dialog tries again.
 */
async function loadCountryDatabase(): Promise<void> {
  const file = await getMainProcess().call('load-maxmind-data');
  if (file?.length) countryDatabase = openCountryDatabase(file);
}

interface OnionPathModalLoadedProps {
  stops: Stop[];
  findCountryCode: FindCountryCode;
}

function OnionPathModalLoaded({ stops, findCountryCode }: OnionPathModalLoadedProps) {
  const current = useWalk(stops.length);
  return (
    <>
      <ModalDescription localizerProps={{ token: 'onionRoutingPathDescription' }} />
      <ol className={styles.route}>
        {stops.map(({ label, ip }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the stops keep their order
          <li key={index} data-current={index === current}>
            <span className={styles.dot} data-state="default" />
            <OnionCountryDisplay label={label ?? describeCountry(findCountryCode, ip)} ip={ip} />
          </li>
        ))}
      </ol>
    </>
  );
}

/**
 * Returns the index of the highlighted stop on the path. The highlight moves to the next stop regularly, and
 * wraps around.
 */
function useWalk(length: number): number {
  // Counts up without a limit and is reduced only when returned, so the timer doesn't depend on
  // the length and can run on if the path changes. With five stops, step 7 highlights index 2.
  const [step, setStep] = useState(0);
  useEffect(() => {
    // The updater form is needed because the effect runs once: a callback that read step directly
    // would see 0 each time, and the highlight would stay at 1.
    const timer = setInterval(() => setStep(previous => previous + 1), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return step % length;
}

/** Shows the country of a node, or its address while the pointer is on it. */
function OnionCountryDisplay({ label, ip }: { label: string; ip?: string }) {
  const [isHovered, setIsHovered] = useState(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hovering only shows an extra detail
    <span
      className={styles.label}
      onMouseEnter={() => setIsHovered(true)}
      onMouseLeave={() => setIsHovered(false)}
    >
      {isHovered && ip ? <bdi>{ip}</bdi> : label}
    </span>
  );
}

/**
 * Names the country in the app's language, or in English if the runtime lacks that locale. With
 * the fallback "none", a code without a name gives undefined instead of the code itself, so the
 * text for an unknown country is shown.
 */
function describeCountry(findCountryCode: FindCountryCode, ip = ''): string {
  const code = findCountryCode(ip);
  const names = new Intl.DisplayNames([getCrowdinLocale(), 'en'], {
    type: 'region',
    fallback: 'none',
  });
  return (code && names.of(code)) || tr('onionRoutingPathUnknownCountry');
}
