/** What pages may ask for that concerns the application as a whole. */
export interface ShellActions {
  showTrayIcon(): void;
  showWindow(): Promise<void>;
  closeAbout(): Promise<void>;
  restart(): Promise<void>;
  /** resolves with nothing when the database is open, else with what to tell the user */
  logIn(passPhrase: string): Promise<string | null>;
}
