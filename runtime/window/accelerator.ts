const MODIFIERS: Record<string, 'Ctrl' | 'Alt' | 'Shift'> = {
  control: 'Ctrl',
  ctrl: 'Ctrl',
  commandorcontrol: 'Ctrl',
  cmdorctrl: 'Ctrl',
  alt: 'Alt',
  option: 'Alt',
  shift: 'Shift',
};

/** Names of keys in menus, each with the browser's name for the same key. */
const KEYS: Record<string, string> = {
  esc: 'Escape',
  return: 'Enter',
  space: ' ',
  up: 'ArrowUp',
  down: 'ArrowDown',
  left: 'ArrowLeft',
  right: 'ArrowRight',
};

type Accelerator = {
  /** The text in menus, such as "Ctrl+Shift+I". */
  label: string;
  /** The key combinations that trigger the shortcut. Has several for "+", whose key differs between keyboards. */
  keys: string[];
};

/** Parses a key combination. Returns undefined if it does not exist on this system, such as "Command+H". */
export function parseAccelerator(text: string): Accelerator | undefined {
  const parts = text.split('+');
  const key = parts.pop() ?? '';
  const modifiers = parts.map(part => MODIFIERS[part.toLowerCase()]);
  if (!key || modifiers.includes(undefined as never)) return undefined;
  const ordered = (['Ctrl', 'Alt', 'Shift'] as const).filter(name => modifiers.includes(name));
  const join = (name: string) => [...ordered, name].join('+');
  if (key.toLowerCase() === 'plus') {
    // Most keyboards need Shift for "+". Users often press the same key without Shift, which is "=".
    return { label: join('+'), keys: [join('Plus'), join('Shift+Plus'), join('=')] };
  }
  const name = key.length === 1 ? key.toLowerCase() : (KEYS[key.toLowerCase()] ?? key);
  return { label: join(key.length === 1 ? key.toUpperCase() : key), keys: [join(name)] };
}
