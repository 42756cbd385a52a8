/**
 * Callbacks into higher layers, which lower ones cannot import. For example, `data/` calls a function of
 * `messaging/`. The page sets them when it starts. Before you add one, try to move the function or to pass
 * the value as a parameter.
 */
export interface Callbacks {
  /**
   * Sets the timer that deletes the next expired message. Call it after saving a message that may expire
   * before the others.
   */
  checkExpiringMessages(): void;
  /** Restores the configuration objects after their worker has crashed. */
  rebuildConfigObjects(): Promise<unknown>;
}

let callbacks: Callbacks | undefined;

export function setCallbacks(newCallbacks: Callbacks): void {
  callbacks = newCallbacks;
}

export function getCallbacks(): Callbacks {
  if (!callbacks) throw new Error('The functions of `Callbacks` are not set yet');
  return callbacks;
}

export function areCallbacksSet(): boolean {
  return callbacks !== undefined;
}
