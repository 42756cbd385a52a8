/** The style variables of this window, in a single rule of a style element. */
const ELEMENT_ID = 'vessa-theme-variables';

const values = new Map<string, string>();
let element: HTMLStyleElement | undefined;

export function setThemeValues(changes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(changes)) values.set(name, String(value));
  element ??= addElement();
  const lines = Array.from(values, ([name, value]) => `  ${name}: ${value};`);
  element.textContent = `:root {\n${lines.join('\n')}\n}`;
}

function addElement(): HTMLStyleElement {
  const added = Object.assign(document.createElement('style'), { id: ELEMENT_ID });
  document.head.append(added);
  return added;
}

/** Returns the computed value, or an empty text for an unknown variable. */
export function getThemeValue(name: string): string {
  return getComputedStyle(document.documentElement).getPropertyValue(name);
}

export function pxValueToNumber(text: string): number {
  const value = Number(text.replace('px', ''));
  if (Number.isNaN(value)) throw new Error('Invalid number value');
  return value;
}
