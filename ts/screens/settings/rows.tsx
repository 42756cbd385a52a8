/** The rows of the settings pages. A click anywhere on a row triggers its action. */
import { Storage } from '../../data/storage';
import type { VessaButtonColor } from '../../shared/dialogs';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { LucideIcon } from '../../ui/icons/LucideIcon';
import { PanelButtonText, PanelButtonTextWithSubText } from '../../ui/panel_rows/PanelButtonText';
import {
  GenericPanelButtonWithAction,
  PanelChevronButton,
  PanelRadioButton,
  PanelToggleButton,
  PanelWithButtonInline,
} from '../../ui/panel_rows/rows_with_action';
import type { LocalizerProps } from '../../ui/text/Localizer';
import { runAction } from '../actions/run_action';
import { useSetting } from '../common/hooks/use_setting';

/**
 * What a row needs for its text. The test ids are built from `baseDataTestId`: 'auto-update' gives
 * 'auto-update-settings-row' for the row, 'auto-update-settings-toggle' for its switch and
 * 'auto-update-settings-text' for its title.
 */
interface TextProps {
  baseDataTestId: string;
  text: LocalizerProps;
  subText?: LocalizerProps;
}

interface RowProps extends TextProps {
  /**
   * May return anything, including a promise. The rows with a switch or a radio button run it
   * through `runAction`, and the others hand it to their panel as it is.
   */
  onClick: () => unknown;
}

/**
 * Keeps no state of its own: the switch shows `active`, and moves only when the caller passes
 * another value. If an action fails before it changes the setting, the switch therefore stays
 * where it was.
 */
export function SettingsToggleBasic({ active, onClick, ...texts }: RowProps & { active: boolean }) {
  const { baseDataTestId } = texts;
  return (
    <PanelToggleButton
      textElement={<RowText {...texts} />}
      active={active}
      onClick={() => runAction(onClick)}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      toggleDataTestId={`${baseDataTestId}-settings-toggle`}
    />
  );
}

interface SettingsToggleProps extends TextProps {
  settingKey: string;
  /**
   * Counts for a setting that was never stored, both for what the switch shows and for what the
   * default `toggle` inverts. If it is true, the switch starts as on and the first click stores
   * false. If the two differed, the first click could store the state already shown.
   */
  isOnByDefault?: boolean;
  /** Changes the setting. By default, stores the opposite of its current value. */
  toggle?: () => Promise<void>;
}

/** A switch for one setting. */
export function SettingsToggle({
  settingKey,
  isOnByDefault = false,
  toggle = () => Storage.put(settingKey, !Storage.getBoolOr(settingKey, isOnByDefault)),
  ...texts
}: SettingsToggleProps) {
  // This value is only for drawing. The default `toggle` reads the storage again at the click.
  const isOn = useSetting(settingKey, isOnByDefault);
  // A `toggle` from the caller replaces the default completely, so it must store the setting
  // itself, as the one for read receipts does.
  return <SettingsToggleBasic {...texts} active={isOn} onClick={toggle} />;
}

/** A row with a radio button. */
export function SettingsRadioBasic({
  value,
  isSelected,
  onClick,
  ...texts
}: RowProps & { value: string; isSelected: boolean }) {
  // Read from `texts` instead of being taken out of the props, since `RowText` needs it too.
  const { baseDataTestId } = texts;
  return (
    <PanelRadioButton
      textElement={<RowText {...texts} />}
      value={value}
      isSelected={isSelected}
      onSelect={() => runAction(onClick)}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      radioInputDataTestId={`${baseDataTestId}-settings-radio`}
    />
  );
}

/**
 * Passes the bare `baseDataTestId` to the panel, while the other rows add the endings for row and
 * control here.
 */
export function SettingsChevronBasic({ onClick, ...texts }: RowProps) {
  return (
    <PanelChevronButton
      textElement={<RowText {...texts} />}
      baseDataTestId={texts.baseDataTestId}
      onClick={onClick}
    />
  );
}

/**
 * Has no chevron, but the test id of its icon ends in '-settings-chevron' all the same.
 */
export function SettingsExternalLinkBasic({ onClick, ...texts }: RowProps) {
  const { baseDataTestId } = texts;
  return (
    <GenericPanelButtonWithAction
      textElement={<RowText {...texts} />}
      onClick={onClick}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      actionElement={
        <LucideIcon
          unicode={LUCIDE_ICONS_UNICODE.EXTERNAL_LINK_ICON}
          iconSize="medium"
          iconColor="var(--primary-color)"
          dataTestId={`${baseDataTestId}-settings-chevron`}
        />
      }
    />
  );
}

interface InlineButtonProps extends RowProps {
  buttonText: string;
  buttonColor: VessaButtonColor;
}

/**
 * The id 'set-password' gives 'set-password-settings-row' for the row and
 * 'set-password-settings-button' for the button in it.
 */
export function SettingsPanelButtonInlineBasic({
  onClick,
  buttonText,
  buttonColor,
  ...texts
}: InlineButtonProps) {
  const { baseDataTestId } = texts;
  return (
    <PanelWithButtonInline
      textElement={<RowText {...texts} />}
      buttonText={buttonText}
      buttonColor={buttonColor}
      onClick={onClick}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      buttonDataTestId={`${baseDataTestId}-settings-button`}
    />
  );
}

export function RowText({ text, subText, baseDataTestId }: TextProps) {
  const title = { text, textDataTestId: `${baseDataTestId}-settings-text` };
  // Without a `subText` there is no second line, and no element with a test id for it either.
  if (!subText) return <PanelButtonText {...title} />;
  return (
    <PanelButtonTextWithSubText
      {...title}
      subText={subText}
      subTextDataTestId={`${baseDataTestId}-settings-sub-text`}
    />
  );
}
