/** Actions of pages that affect the whole application. */
export interface ShellActions {
  showTrayIcon(): void;
  showWindow(): Promise<void>;
  closeAbout(): Promise<void>;
  restart(): Promise<void>;
  /** Opens the database with a password. Resolves to null, or to an error text for the user. */
  logIn(passPhrase: string): Promise<string | null>;
}
