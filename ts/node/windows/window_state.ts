/** True once the application is quitting, so that its windows may close. */
let isQuitting = false;

export function windowMarkShouldQuit(): void {
  isQuitting = true;
}

export function windowShouldQuit(): boolean {
  return isQuitting;
}
