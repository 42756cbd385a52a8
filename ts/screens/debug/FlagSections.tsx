/*
 * Draws the sections of the debug menu that show, change, copy and replace feature flags. The
 * boolean flags are read from a `window` object while drawing. React does not notice changes to
 * such an object, so every section hands `forceUpdate` on to the code that changes flags.
 */
import { useState } from 'react';
import { ToastUtils } from '../../shared/notices';
import { SimpleVessaTextarea } from '../../ui/inputs/SimpleVessaTextarea';
import { defaultAvatarPickerColor } from '../../util/default_feature_flags';
import type { BooleanFeatureFlag } from '../../util/feature_flags';
import { DebugButton } from './DebugButton';
import { DebugMenuSection } from './DebugMenuSection';
import styles from './debug.module.css';
import { FlagEnumDropdownInput, FlagIntegerInput, FlagToggle } from './flag_controls';
import {
  dumpFeatureFlags,
  type ForceUpdate,
  formatDefaultFlagName,
  isFeatureFlagAvailable,
  readFeatureFlags,
} from './flags';
import { LOGGING_FLAGS } from './sections/LoggingDebugSection';

interface SectionProps {
  forceUpdate: ForceUpdate;
}

const DEBUG_FLAGS = ['showPopoverAnchors', 'debugInputCommands'] as const;
/**
 * These flags have their controls in other sections, so `FeatureFlags` leaves them out. The wider
 * type `string[]` lets `includes` take any key.
 */
const handledBooleanFeatureFlags: string[] = [...DEBUG_FLAGS, ...LOGGING_FLAGS];

export function FeatureFlags({ forceUpdate }: SectionProps) {
  // If the flags have not been set up, the section stays empty instead of failing.
  const flags = Object.entries(window.vessaBooleanFeatureFlags ?? {});
  return (
    <DebugMenuSection title="Feature Flags">
      <i>
        Changes are temporary. You can clear them by reloading the window or restarting the app.
      </i>
      {flags.map(([flag, value]) => {
        if (handledBooleanFeatureFlags.includes(flag) || !isFeatureFlagAvailable(flag)) return null;
        // A flag may have the wrong type, because developers can paste a dump of all flags.
        if (typeof value !== 'boolean') {
          return (
            <div key={flag} className={styles.danger}>
              {formatDefaultFlagName(flag)}: Feature flag is not a boolean
            </div>
          );
        }
        // `Object.entries` gives its keys as plain strings, hence the cast.
        return (
          <FlagToggle key={flag} flag={flag as BooleanFeatureFlag} forceUpdate={forceUpdate} />
        );
      })}
    </DebugMenuSection>
  );
}

export function DebugFeatureFlags({ forceUpdate }: SectionProps) {
  return (
    <DebugMenuSection title="Debug Feature Flags">
      {DEBUG_FLAGS.map(flag => (
        <FlagToggle key={flag} flag={flag} forceUpdate={forceUpdate} />
      ))}
      <FlagIntegerInput
        flag="mockNetworkPageNodeCount"
        label="Network Page Node Count"
        min={1}
        max={10}
        forceUpdate={forceUpdate}
      />
      <FlagEnumDropdownInput
        flag="fakeAvatarPickerColor"
        label="Fake Avatar Picker Color"
        unsetOption={{ label: 'blue', value: defaultAvatarPickerColor }}
        options={[
          { label: 'green', value: '#00ff00' },
          { label: 'red', value: '#ff0000' },
          { label: 'black', value: '#000000' },
          { label: 'white', value: '#ffffff' },
        ]}
        forceUpdate={forceUpdate}
      />
    </DebugMenuSection>
  );
}

/**
 * The text can be set only if it starts with "{" and ends with "}". This is a rough check: "{x}"
 * enables the button, while a line break after the last brace disables it. Anything beyond that is
 * left to `readFeatureFlags`.
 */
export function FeatureFlagDumper({ forceUpdate }: SectionProps) {
  const [dump, setDump] = useState('');
  const copy = async () => {
    // Success is reported only after the text has been written, so a failed write shows no such
    // notice.
    await window.clipboard.writeText(dumpFeatureFlags());
    ToastUtils.pushToastSuccess('flag-dumper-toast-copy', 'Copied to clipboard');
  };
  const set = () => {
    try {
      readFeatureFlags(dump, forceUpdate);
    } catch (error) {
      // The message of the error is shown and the text stays in the field, so the developer can
      // correct it and try again.
      ToastUtils.pushToastError('flag-dumper-toast-set', (error as Error).message);
    }
  };
  return (
    <DebugMenuSection title="Feature Flag Dumper">
      <div className={styles.row}>
        <DebugButton onClick={copy}>Copy Feature Flags</DebugButton>
        <DebugButton disabled={!(dump.startsWith('{') && dump.endsWith('}'))} onClick={set}>
          Set Feature Flags
        </DebugButton>
      </div>
      <SimpleVessaTextarea value={dump} onValueChanged={setDump} ariaLabel="Feature flags" />
      <i>
        Setting feature flags will override all existing feature flags with exactly what is in the
        input, any edits may cause unexpected behaviour
      </i>
    </DebugMenuSection>
  );
}
