import { type ReactNode, useState } from 'react';
import { formatRoundedUpDuration } from '../../../localization/formats/generics';
import { VessaButtonColor } from '../../../shared/dialogs';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import {
  clearAllCtaInteractions,
  getCtaInteractions,
  removeCtaInteractionHistory,
} from '../../actions/call_to_action/cta_history';
import {
  clearAllUrlInteractions,
  getUrlInteractions,
  removeUrlInteractionHistory,
  urlInteractionToString,
} from '../../actions/links/url_history';
import { DebugButton } from '../DebugButton';
import { DebugMenuSection } from '../DebugMenuSection';
import styles from '../debug.module.css';

export function DebugUrlInteractionsSection() {
  return (
    <InteractionsSection
      title="Url Interactions"
      headings={['URL', 'Interactions']}
      read={getUrlInteractions}
      clear={clearAllUrlInteractions}
      remove={({ url }) => removeUrlInteractionHistory(url)}
      describe={({ url, interactions }) => [
        url,
        interactions.map(urlInteractionToString).join(', '),
      ]}
    />
  );
}

export function DebugCtaInteractionsSection() {
  return (
    <InteractionsSection
      title="CTA Interactions"
      headings={['CTA', 'Open', 'Close', 'Action', 'Cancel']}
      read={getCtaInteractions}
      clear={clearAllCtaInteractions}
      remove={({ variant }) => removeCtaInteractionHistory(variant)}
      describe={({ variant, open = 0, close = 0, action = 0, cancel = 0 }) => [
        variant,
        open,
        close,
        action,
        cancel,
      ]}
    />
  );
}

interface InteractionsSectionProps<Interaction> {
  title: string;
  headings: string[];
  read: () => Interaction[];
  clear: () => Promise<unknown>;
  remove: (interaction: Interaction) => Promise<unknown>;
  /** Returns a cell for each heading. The first cell has to be unique, since it is the row's key. */
  describe: (interaction: Interaction) => ReactNode[];
}

/**
 * Lists what the user did with links, or with dialogs that suggest something, such as a donation. Changes
 * appear only after "Refresh".
 */
function InteractionsSection<Interaction extends { lastUpdated: number }>({
  title,
  headings,
  read,
  clear,
  remove,
  describe,
}: InteractionsSectionProps<Interaction>) {
  const [interactions, setInteractions] = useState(read);
  const refresh = () => setInteractions(read());
  return (
    <DebugMenuSection title={title} rowWrap>
      <DebugButton buttonColor={VessaButtonColor.Danger} onClick={() => clear().then(refresh)}>
        Clear All
      </DebugButton>
      <DebugButton onClick={refresh}>Refresh</DebugButton>
      <table className={styles.table}>
        <thead>
          <tr>
            {[...headings, 'Last Updated'].map(heading => (
              <th key={heading}>{heading}</th>
            ))}
            <th aria-label="Remove" />
          </tr>
        </thead>
        <tbody>
          {interactions.map(interaction => {
            const cells = describe(interaction);
            return (
              <tr key={String(cells[0])}>
                {cells.map((cell, index) => (
                  <td key={headings[index]}>{cell}</td>
                ))}
                <td>{formatRoundedUpDuration(Date.now() - interaction.lastUpdated)}</td>
                <td>
                  <DebugButton
                    buttonColor={VessaButtonColor.Danger}
                    ariaLabel="Remove"
                    onClick={() => remove(interaction).then(refresh)}
                  >
                    <LucideIcon unicode={LUCIDE_ICONS_UNICODE.TRASH2} iconSize="small" />
                  </DebugButton>
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </DebugMenuSection>
  );
}
