/** The kinds of rows that the pages are made of. A click anywhere on a row is one on the row. */
import { Storage } from '../../data/storage';
import type { VessaButtonColor } from '../../shared/dialogs';
import { ToastUtils } from '../../shared/notices';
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
import { log } from '../../util/logger';
import { useForceUpdate } from '../common/hooks/use_force_update';

interface TextProps {
  baseDataTestId: string;
  text: LocalizerProps;
  subText?: LocalizerProps;
}

/** The one place where people learn that a setting could not be saved, for example on a full disk. */
export async function change(setting: () => unknown): Promise<void> {
  try {
    await setting();
  } catch (error) {
    log.error('a setting was not saved:', error);
    ToastUtils.pushGenericError();
  }
}

interface RowProps extends TextProps {
  onClick: () => unknown;
}

export function SettingsToggleBasic({ active, onClick, ...texts }: RowProps & { active: boolean }) {
  const { baseDataTestId } = texts;
  return (
    <PanelToggleButton
      textElement={<RowText {...texts} />}
      active={active}
      onClick={() => change(onClick)}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      toggleDataTestId={`${baseDataTestId}-settings-toggle`}
    />
  );
}

/** For what nobody tells the changes of: a click reads it again. */
export function SettingsToggle({
  isOn,
  toggle,
  ...texts
}: TextProps & { isOn: () => boolean; toggle: () => unknown }) {
  const forceUpdate = useForceUpdate();
  const onClick = async () => {
    const saving = toggle();
    // most have their new value before it is saved, and their old one if it can't be
    forceUpdate();
    try {
      await saving;
    } finally {
      forceUpdate();
    }
  };
  return <SettingsToggleBasic {...texts} active={isOn()} onClick={onClick} />;
}

/** For a setting that is no more than its stored value, and off until it is chosen. */
export function StoredToggle({ settingKey, ...texts }: TextProps & { settingKey: string }) {
  const isOn = () => Storage.getBoolOr(settingKey, false);
  const toggle = () => Storage.put(settingKey, !isOn());
  return <SettingsToggle {...texts} isOn={isOn} toggle={toggle} />;
}

/** One of several. */
export function SettingsRadioBasic({
  value,
  isSelected,
  onClick,
  ...texts
}: RowProps & { value: string; isSelected: boolean }) {
  const { baseDataTestId } = texts;
  return (
    <PanelRadioButton
      textElement={<RowText {...texts} />}
      value={value}
      isSelected={isSelected}
      onSelect={() => change(onClick)}
      rowDataTestId={`${baseDataTestId}-settings-row`}
      radioInputDataTestId={`${baseDataTestId}-settings-radio`}
    />
  );
}

export function SettingsChevronBasic({ onClick, ...texts }: RowProps) {
  return (
    <PanelChevronButton
      textElement={<RowText {...texts} />}
      baseDataTestId={texts.baseDataTestId}
      onClick={onClick}
    />
  );
}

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
  if (!subText) return <PanelButtonText {...title} />;
  return (
    <PanelButtonTextWithSubText
      {...title}
      subText={subText}
      subTextDataTestId={`${baseDataTestId}-settings-sub-text`}
    />
  );
}
