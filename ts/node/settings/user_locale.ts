import { keepFullLocalePart } from '../../localization/shared';

/** Returns the locale of the user or the system, even if the application is not translated into it. */
export function getUserLocale(): string {
  const systemLocale = Intl.DateTimeFormat().resolvedOptions().locale;
  return keepFullLocalePart(process.env.LANGUAGE || systemLocale || 'en');
}
