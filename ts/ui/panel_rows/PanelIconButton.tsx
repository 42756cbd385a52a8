import type { ReactNode } from 'react';
import { LucideIcon, type LucideIconProps } from '../icons/LucideIcon';
import { VessaIcon, type VessaIconProps } from '../icons/VessaIcon';
import type { LocalizerProps } from '../text/Localizer';
import { PanelButton, type PanelButtonProps, StyledPanelButtonSeparator } from './PanelButton';
import { PanelButtonText, PanelButtonTextWithSubText } from './PanelButtonText';
import styles from './panel_rows.module.css';

interface PanelIconButtonProps extends Omit<PanelButtonProps, 'children' | 'className' | 'style'> {
  text: LocalizerProps;
  iconElement: ReactNode;
  subText?: LocalizerProps;
  subTextDataTestId?: string;
}

export function PanelIconButton({
  text,
  iconElement,
  subText,
  subTextDataTestId,
  ...row
}: PanelIconButtonProps) {
  const title = {
    text,
    textDataTestId: row.dataTestId,
    color: row.disabled ? undefined : row.color,
  };
  return (
    <>
      <PanelButton {...row} style={{ minHeight: '55px' }}>
        <div className={styles.icon}>{iconElement}</div>
        {subText ? (
          <PanelButtonTextWithSubText
            {...title}
            subText={subText}
            subTextDataTestId={subTextDataTestId}
          />
        ) : (
          <PanelButtonText {...title} />
        )}
      </PanelButton>
      <StyledPanelButtonSeparator />
    </>
  );
}

export function PanelIconLucideIcon({ unicode }: Pick<LucideIconProps, 'unicode'>) {
  return <LucideIcon unicode={unicode} iconSize="large" iconColor="currentColor" />;
}

export function PanelIconVessaLegacyIcon(props: Pick<VessaIconProps, 'iconColor' | 'iconType'>) {
  return <VessaIcon {...props} iconSize="large" />;
}
