/** Formats the figures of the network page, and the placeholders for missing ones. */
import { formatAbbreviatedExpireDoubleTimer } from '../../../localization/formats/expiration_timer';
import { formatNumber } from '../../../localization/formats/generics';
import { tr } from '../../../localization/locale_tools';
import { useDataIsStale } from '../../../store/network/network_data';
import { useInfoFakeRefreshing, useInfoLoading } from '../../../store/network/network_page';
import { DURATION, DURATION_SECONDS } from '../../../util/constants';
import { abbreviateNumber } from '../../../util/numbers';

/** The longest time that the formatter supports. Longer times are shown as this one. */
const LONGEST_AGO = 4 * DURATION_SECONDS.WEEKS;

export function useIsBusy(): boolean {
  const isFetching = useInfoLoading();
  const isFakeRefreshing = useInfoFakeRefreshing();
  return isFetching || isFakeRefreshing;
}

/**
 * Returns a function `write`, which returns a figure as text. If the figure is missing, 0, outdated or being
 * refreshed, `write` returns a placeholder.
 */
export function useFigure(value: number | null) {
  const isStale = useDataIsStale();
  const isFakeRefreshing = useInfoFakeRefreshing();
  const isBusy = useIsBusy();
  const figure = value && !isStale && !isFakeRefreshing ? value : null;
  return {
    isLoading: figure === null || isBusy,
    write: (format: (figure: number) => string, fallback?: string) =>
      figure === null ? (fallback ?? tr(isBusy ? 'loading' : 'unavailable')) : format(figure),
  };
}

export const writeCount = (count: number) => abbreviateNumber(count, 0).toUpperCase();

export function writeWithDigits(value: number, digits: number): string {
  return formatNumber(value, { minimumFractionDigits: digits, maximumFractionDigits: digits });
}

export const writeDollars = (dollars: number) =>
  `$${writeWithDigits(dollars, 0)} ${tr('usdNameShort')}`;

/** Returns the time since the last refresh in its largest unit, for example "3h". */
export function formatTimeRefreshed({ timeRefreshed }: { timeRefreshed: number }): string {
  const seconds = Math.floor(timeRefreshed / DURATION.SECONDS);
  if (seconds <= 60) return '0m';
  return formatAbbreviatedExpireDoubleTimer(Math.min(seconds, LONGEST_AGO))[0];
}
