import { type FunctionComponent, useEffect, useState } from 'react';

/** A component in a module of its own, which is loaded when it is needed or before. */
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
 * Draws a loaded component at once. React's own `lazy` shows nothing for 0.3 s at the first time, even
 * if the module is loaded already.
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
