import { isDebugMode } from '../../util/env_vars';
import { useForceUpdate } from '../common/hooks/use_force_update';
import { DebugButton } from './DebugButton';
import { DebugMenuSection } from './DebugMenuSection';
import styles from './debug.module.css';
import { DebugFeatureFlags, FeatureFlagDumper, FeatureFlags } from './FlagSections';
import { AboutInfo, OtherInfo } from './sections/AboutInfo';
import { DataGenerationActions } from './sections/DataGenerationActions';
import { DebugActions } from './sections/DebugActions';
import { ExperimentalActions } from './sections/ExperimentalActions';
import {
  DebugCtaInteractionsSection,
  DebugUrlInteractionsSection,
} from './sections/InteractionSections';
import { LoggingDebugSection } from './sections/LoggingDebugSection';
import { ReleaseChannel } from './sections/ReleaseChannel';

export enum DEBUG_MENU_PAGE {
  MAIN = 0,
  POPOVER = 1,
}

export function MainPage({ setPage }: { setPage: (page: DEBUG_MENU_PAGE) => void }) {
  const forceUpdate = useForceUpdate();
  const isDebugging = isDebugMode();
  return (
    <div className={styles.tiles}>
      {!isDebugging && (
        <DebugMenuSection>
          The debug menu contains feature flag controls and experiments for unreleased Vessa
          features. They might not work, or may even break your client. Only use this menu if you
          know what you're doing. Some debug menu options are only available in debug mode.
        </DebugMenuSection>
      )}
      <DebugMenuSection>
        <AboutInfo />
        <OtherInfo />
      </DebugMenuSection>
      <FeatureFlags forceUpdate={forceUpdate} />
      {isDebugging && <FeatureFlagDumper forceUpdate={forceUpdate} />}
      {isDebugging && <DebugFeatureFlags forceUpdate={forceUpdate} />}
      <DebugActions />
      {isDebugging && <ExperimentalActions forceUpdate={forceUpdate} />}
      <LoggingDebugSection forceUpdate={forceUpdate} />
      <DebugMenuSection title="Playgrounds" rowWrap>
        <DebugButton onClick={() => setPage(DEBUG_MENU_PAGE.POPOVER)}>
          Popover Playground
        </DebugButton>
      </DebugMenuSection>
      {isDebugging && <DataGenerationActions />}
      {isDebugging && <DebugUrlInteractionsSection />}
      {isDebugging && <DebugCtaInteractionsSection />}
      <ReleaseChannel />
    </div>
  );
}
