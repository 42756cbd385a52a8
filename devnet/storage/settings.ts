/*
 * Keeps named values as JSON text in a table that is created on construction, where a later write
 * replaces the earlier value.
 */
import type { Database } from 'better-sqlite3';

/** Stores small values by name, as JSON. */
export class Settings {
  constructor(private readonly database: Database) {
    database.exec(
      'create table if not exists settings (name text primary key, value text not null)',
    );
  }

  read<Value>(name: string): Value | undefined {
    const value = this.database
      .prepare('select value from settings where name = ?')
      .pluck()
      .get(name);
    // Undefined means the name was never written, whereas a stored null comes back as null.
    return value === undefined ? undefined : JSON.parse(value as string);
  }

  write(name: string, value: unknown): void {
    this.database
      .prepare('insert or replace into settings values (?, ?)')
      .run(name, JSON.stringify(value));
  }
}
