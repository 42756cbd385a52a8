/** Returns a duration such as "02:05", or "01:02:05" with hours. */
export function useFormattedDuration(seconds: number, { forceHours = false } = {}): string {
  const hours = Math.floor(seconds / 3600);
  const parts = [Math.floor((seconds % 3600) / 60), Math.floor(seconds % 60)];
  if (hours || forceHours) parts.unshift(hours);
  return parts.map(part => String(part).padStart(2, '0')).join(':');
}
