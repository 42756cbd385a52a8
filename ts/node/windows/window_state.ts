/** Whether the application is about to end, so that its windows may close. Never taken back. */
let isQuitting = false;

export function windowMarkShouldQuit(): void {
  isQuitting = true;
}

export function windowShouldQuit(): boolean {
  return isQuitting;
}
