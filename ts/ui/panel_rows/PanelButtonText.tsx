import { SpacerXS } from '../layout/Spacer';
import { H8 } from '../text/Heading';
import { Localizer, type LocalizerProps } from '../text/Localizer';
import styles from './panel_rows.module.css';

type PanelButtonTextProps = ({ text: LocalizerProps } | { label: string }) & {
  textDataTestId?: string;
  color?: string;
};

export function PanelButtonText(props: PanelButtonTextProps) {
  return (
    <div className={styles.texts}>
      <Title {...props} />
    </div>
  );
}

export function PanelButtonTextWithSubText({
  subText,
  subTextDataTestId,
  ...props
}: PanelButtonTextProps & { subText: LocalizerProps; subTextDataTestId?: string }) {
  return (
    <div className={styles.texts}>
      <Title {...props} />
      <SpacerXS />
      <div
        className={styles.subText}
        style={{ color: props.color }}
        data-testid={subTextDataTestId}
      >
        <Localizer {...subText} />
      </div>
    </div>
  );
}

function Title(props: PanelButtonTextProps) {
  return (
    <H8
      alignText="start"
      color={props.color}
      dataTestId={props.textDataTestId}
      style={{ overflowWrap: 'anywhere' }}
    >
      {'text' in props ? <Localizer {...props.text} /> : props.label}
    </H8>
  );
}
