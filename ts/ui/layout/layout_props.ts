/** Layout styles as properties of a component: `$flexGrow` sets the style `flexGrow`. */
import type { CSSProperties } from 'react';

export type LayoutProps<Name extends keyof CSSProperties> = {
  [N in Name as `$${N}`]?: CSSProperties[N];
};

/**
 * Separates the layout styles from the other properties. `renamed` maps properties to styles if their names
 * differ by more than the `$`.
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
