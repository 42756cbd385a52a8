/** Actions of pages that affect the whole application. */
export interface ShellActions {
  showTrayIcon(): void;
  showWindow(): Promise<void>;
  closeAbout(): Promise<void>;
  restart(): Promise<void>;
  /** Resolves to null after opening the database, otherwise to an error text for the user. */
  logIn(passPhrase: string): Promise<string | null>;
}
