import { type FunctionComponent, useEffect, useState } from 'react';

/** A component whose module is loaded when it is first needed, or earlier with `load`. */
export interface LaterComponent<Props> {
  load(): Promise<void>;
  /** Undefined until it is loaded. */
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

/**
 * Renders a loaded component immediately. React's own `lazy` shows nothing for the first 0.3 s, even if the
 * module is already loaded.
 */
export function DrawLater<Props extends object>({
  component,
  options,
}: {
  component: LaterComponent<Props>;
  options: Props;
}) {
  const [result, setResult] = useState<{ error?: unknown }>();
  useEffect(() => {
    if (component.get()) return;
    component.load().then(
      () => setResult({}),
      error => setResult({ error }),
    );
  }, [component]);
  const Component = component.get();
  if (Component) return <Component {...options} />;
  if (result) throw result.error;
  return null;
}
