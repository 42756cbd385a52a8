/**
 * Counts how often each appeal to the user, such as that for donations, was shown, and how often each of its
 * buttons was pressed.
 */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { readStoredList } from '../../../data/stored_list';
import { CTAVariant } from '../../../shared/dialogs';
import { z } from '../../../util/schema_validation';

/**
 * Missing until the first interaction of its kind, which readers treat as 0.
 */
const Count = z.number().optional();
const Counts = z.object({
  variant: z.enum(CTAVariant),
  lastUpdated: z.number(),
  open: Count,
  action: Count,
  cancel: Count,
  close: Count,
});

export type CTAInteraction = 'open' | 'action' | 'cancel' | 'close';

export const getCtaInteractions = () => readStoredList(SettingsKey.ctaInteractions, Counts);

export const getCtaInteractionsForCta = (variant: CTAVariant) =>
  getCtaInteractions().find(counts => counts.variant === variant);

export async function registerCtaInteraction(
  variant: CTAVariant,
  interaction: CTAInteraction,
): Promise<void> {
  // Read once, because `indexOf` below finds the entry by identity, and a second read could return
  // other objects.
  const all = getCtaInteractions();
  const known = all.find(counts => counts.variant === variant);
  const count = (known?.[interaction] ?? 0) + 1;
  // The spread comes first, so that the new time and count replace the old ones while the other
  // counts stay. For example, `open: 2, cancel: 1` becomes `open: 3, cancel: 1` after another
  // `open`.
  const changed = { ...known, variant, lastUpdated: Date.now(), [interaction]: count };
  // Replaces the entry in a copy of the list at the same index, or appends the first entry of this
  // appeal.
  await save(known ? all.with(all.indexOf(known), changed) : [...all, changed]);
}

/**
 * Drops all counts of the appeal, so that the next interaction starts again at 1. Writes nothing
 * if there was no entry.
 */
export async function removeCtaInteractionHistory(variant: CTAVariant): Promise<void> {
  const all = getCtaInteractions();
  const others = all.filter(counts => counts.variant !== variant);
  if (others.length < all.length) await save(others);
}

export const clearAllCtaInteractions = () => save([]);

const save = (all: z.infer<typeof Counts>[]) => Storage.put(SettingsKey.ctaInteractions, all);
