/*
 * Turns a token and its arguments into text, or into HTML if the raw message has formatting or an
 * icon. The plain path returns a string, which React escapes itself, so its arguments are used as
 * they are. The HTML path escapes the arguments first and leaves the final cleaning to the
 * renderer.
 */
import {
  formatMessageWithArgs,
  getRawMessage,
  messageArgsToArgsOnly,
  sanitizeArgs,
} from '../../localization/locale_tools';
import { getCrowdinLocale } from '../../localization/shared';
import type { ArgumentRecord, Token, TokenRecord } from '../../localization/tokens';
import styles from './text.module.css';
import { supportedFormattingTags, VessaHtmlRenderer } from './VessaHtmlRenderer';

export type LocalizerProps<T extends Token = Token> = TokenRecord<T> & {
  asTag?: keyof HTMLElementTagNameMap;
  className?: string;
  /** The names of arguments whose values contain our own HTML. Others are escaped. */
  htmlArgs?: readonly string[];
};

const ANY_TAG = supportedFormattingTags.join('|');
const FORMATTED = new RegExp(`<(${ANY_TAG})>.*</(${ANY_TAG})>|<br/>`);

/** Renders a localized text. A text without formatting gets no element around it. */
export function Localizer<T extends Token>(props: LocalizerProps<T>) {
  const record = props as LocalizerProps;
  const args = messageArgsToArgsOnly(record) as ArgumentRecord;
  const raw = getRawMessage(getCrowdinLocale(), record);
  const hasIcon = Object.hasOwn(args, 'icon');
  // `asTag` and `className` have no effect on this path, as no element is created.
  if (!hasIcon && !FORMATTED.test(raw)) return formatMessageWithArgs(raw, args);

  // The wrapper goes in before the arguments do, so it surrounds the icon's value and hides it
  // from screen readers.
  const text = args.icon
    ? raw.replaceAll('{icon}', '<span role="img" aria-hidden="true">{icon}</span>')
    : raw;
  const html = formatMessageWithArgs(text, escapeArgs(args, record.htmlArgs));
  return (
    <span className={styles.formatted}>
      <VessaHtmlRenderer tag={record.asTag} className={record.className} html={html} />
    </span>
  );
}

function escapeArgs(args: ArgumentRecord, trusted: readonly string[] = []): ArgumentRecord {
  const kept = Object.entries(args).filter(([name]) => trusted.includes(name));
  // The kept values must be spread last, to replace their escaped versions.
  return { ...sanitizeArgs(args), ...Object.fromEntries(kept) };
}
