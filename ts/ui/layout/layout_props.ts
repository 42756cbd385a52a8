/** Layout that stands among a component's properties: `$flexGrow` is the style `flexGrow`. */
import type { CSSProperties } from 'react';

export type LayoutProps<Name extends keyof CSSProperties> = {
  [N in Name as `$${N}`]?: CSSProperties[N];
};

/**
 * Splits the layout from the properties of the element, which keep their names. `renamed` names the
 * styles of those properties that are not spelled `$` and the style.
 */
export function splitLayout(
  props: object,
  renamed: Readonly<Record<string, keyof CSSProperties>>,
): { layout: CSSProperties; elementProps: object } {
  const layout: Record<string, unknown> = {};
  const elementProps: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(props)) {
    const style = renamed[name] ?? (name.startsWith('$') ? name.slice(1) : undefined);
    if (style === undefined) elementProps[name] = value;
    else if (value !== undefined) layout[style] = value;
  }
  return { layout, elementProps };
}
