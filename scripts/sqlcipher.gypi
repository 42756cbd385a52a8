# Compile options for better-sqlite3 over SQLCipher: its own for SQLite, and those that SQLCipher needs.
{
  'target_defaults': {
    'includes': ['../node_modules/better-sqlite3/deps/defines.gypi'],
    'defines': [
      'SQLITE_HAS_CODEC',
      'SQLITE_EXTRA_INIT=sqlcipher_extra_init',
      'SQLITE_EXTRA_SHUTDOWN=sqlcipher_extra_shutdown',
      'SQLITE_TEMP_STORE=2',
    ],
  },
}
