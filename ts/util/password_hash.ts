/** The hash of the application password. */
import { argon2id } from 'hash-wasm';

/** The salt is fixed, because the main process and the page must compute the same hash. */
const SALT = 'zelto-app-password';
const MEMORY_KIB = 46 * 1024;
const ITERATIONS = 1;

export function generateHash(password: string): Promise<string> {
  return argon2id({
    password,
    salt: SALT,
    memorySize: MEMORY_KIB,
    iterations: ITERATIONS,
    parallelism: 1,
    hashLength: 32,
    outputType: 'encoded',
  });
}

export async function matchesHash(password: string, hash: string): Promise<boolean> {
  return password !== '' && (await generateHash(password)) === hash;
}
