import { type FunctionComponent, useEffect, useState } from 'react';
import { isEscapeKey } from '../keyboard/key_predicates';

/** A component whose module is loaded when it is first needed, or earlier with `load`. */
export interface LaterComponent<Props> {
  load(): Promise<void>;
  /** Returns the component, or undefined until it is loaded. */
  get(): FunctionComponent<Props> | undefined;
}

export function loadLater<Props>(
  importModule: () => Promise<{ default: FunctionComponent<Props> }>,
): LaterComponent<Props> {
  let component: FunctionComponent<Props> | undefined;
  return {
    async load() {
      component ??= (await importModule()).default;
    },
    get: () => component,
  };
}

interface DrawLaterProps<Props> {
  component: LaterComponent<Props>;
  options: Props;
  /** Called if the user presses Escape before the component is drawn. */
  onEscape?: () => void;
}

/**
 * Renders a loaded component immediately. React's own `lazy` shows nothing for the first 0.3 s, even if the
 * module is already loaded.
 */
export function DrawLater<Props extends object>({
  component,
  options,
  onEscape,
}: DrawLaterProps<Props>) {
  const [result, setResult] = useState<{ error?: unknown }>();
  const Component = component.get();
  const isDrawn = Component !== undefined;
  useEffect(() => {
    // Don't call `component.get()` again here: if the module has loaded since the last drawing, `setResult`
    // still has to draw the component.
    if (isDrawn) return;
    component.load().then(
      () => setResult({}),
      error => setResult({ error }),
    );
  }, [component, isDrawn]);
  // Escape is handled here until the component is drawn, and then by the component itself. React switches the
  // listeners in one step, so no key press gets lost.
  useEffect(() => {
    if (isDrawn || !onEscape) return;
    const onKeyDown = (event: KeyboardEvent) => isEscapeKey(event) && onEscape();
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [isDrawn, onEscape]);
  if (Component) return <Component {...options} />;
  if (result) throw result.error;
  return null;
}
