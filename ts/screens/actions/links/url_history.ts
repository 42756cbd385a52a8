/** Stores which pages of our own websites the user has opened or copied. Other links are never stored. */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { readStoredList } from '../../../data/stored_list';
import { tr } from '../../../localization/locale_tools';
import { getDeployment } from '../../../shared/start_record';
import { z } from '../../../util/schema_validation';

/** Don't change the numbers, because they are stored. */
export enum URLInteraction {
  OPEN = 1,
  COPY = 2,
  TRUST = 3,
}

const Visit = z.object({
  url: z.string(),
  lastUpdated: z.number(),
  /** Contains each kind of interaction once at most. */
  interactions: z.array(z.enum(URLInteraction)),
});

export const getUrlInteractions = () => readStoredList(SettingsKey.urlInteractions, Visit);

export function getUrlInteractionsForUrl(url: string): URLInteraction[] {
  if (!isTracked(url)) return [];
  return getUrlInteractions().find(visit => visit.url === url)?.interactions ?? [];
}

export async function registerUrlInteraction(
  url: string,
  interaction: URLInteraction,
): Promise<void> {
  if (!isTracked(url)) return;
  const visits = getUrlInteractions();
  const known = visits.find(visit => visit.url === url);
  const interactions = known?.interactions ?? [];
  if (interactions.includes(interaction)) return;
  const changed = { url, lastUpdated: Date.now(), interactions: [...interactions, interaction] };
  await save(known ? visits.with(visits.indexOf(known), changed) : [...visits, changed]);
}

export async function removeUrlInteractionHistory(url: string): Promise<void> {
  const visits = getUrlInteractions();
  const others = visits.filter(visit => visit.url !== url);
  if (others.length < visits.length) await save(others);
}

export const clearAllUrlInteractions = () => save([]);

export function urlInteractionToString(interaction: URLInteraction): string {
  if (interaction === URLInteraction.OPEN) return tr('open');
  if (interaction === URLInteraction.COPY) return tr('copy');
  return interaction === URLInteraction.TRUST ? 'Trust' : tr('unknown');
}

const save = (visits: z.infer<typeof Visit>[]) => Storage.put(SettingsKey.urlInteractions, visits);

/** Returns true for addresses of our own websites. Compares the whole host, including the port. */
function isTracked(url: string): boolean {
  const deployment = getDeployment();
  if (!deployment || !URL.canParse(url)) return false;
  const hosts = [new URL(deployment.WEBSITE).host, ...deployment.OTHER_WEBSITE_HOSTS];
  return hosts.includes(new URL(url).host);
}
