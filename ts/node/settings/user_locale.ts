import { keepFullLocalePart } from '../../localization/shared';

/** As the user or the system gives it, whether or not there are texts in it. */
export function getUserLocale(): string {
  const systemLocale = Intl.DateTimeFormat().resolvedOptions().locale;
  return keepFullLocalePart(process.env.LANGUAGE || systemLocale || 'en');
}
