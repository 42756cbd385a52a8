/*
 * Connects the ids of the accent colours with their values, in both directions, and checks whether
 * an unknown value is such an id.
 */
import { COLORS } from './colours';

const IDS = ['green', 'blue', 'yellow', 'pink', 'purple', 'orange', 'red'] as const;
export type PrimaryColorId = (typeof IDS)[number];

interface PrimaryColor {
  id: PrimaryColorId;
  ariaLabel: string;
  color: string;
}

/** Returns the colours in the order of the colour picker. */
export function getPrimaryColors(): PrimaryColor[] {
  return IDS.map(id => ({
    id,
    ariaLabel: `Primary color ${id}`,
    color: COLORS.PRIMARY[id.toUpperCase() as keyof typeof COLORS.PRIMARY],
  }));
}

/**
 * Compares the text exactly: "#007AFF" gives "blue", but "#007aff" gives undefined.
 */
export function findPrimaryColorId(color: string): PrimaryColorId | undefined {
  return getPrimaryColors().find(primaryColor => primaryColor.color === color)?.id;
}

export function isPrimaryColorId(text: unknown): text is PrimaryColorId {
  return IDS.some(id => id === text);
}
