/*
 * Looks up and runs what other programs ask for. One map holds the interfaces of each object path;
 * a call is resolved by path, interface and member, while calls to the standard properties
 * interface go to the property readers instead. Results start with their signature, and failures
 * are thrown with a D-Bus error name as `code`, which the connection sends back.
 */
import type { Message } from './message';
import type { Variant } from './values';

/**
 * A method that other programs can call over D-Bus. Returns the D-Bus signature of its results, followed by
 * the results.
 */
export type Method = (...args: never[]) => [signature: string, ...values: unknown[]];

export type Interfaces = Record<
  string,
  { methods?: Record<string, Method>; properties?: Record<string, () => Variant> }
>;

const PROPERTIES = 'org.freedesktop.DBus.Properties';

/** The methods and properties that other programs can use. */
export class ExportedObjects {
  private readonly objects = new Map<string, Interfaces>();

  add(path: string, interfaces: Interfaces): void {
    // Adding a path again replaces all its interfaces.
    this.objects.set(path, interfaces);
  }

  run({ path = '', interface: name = '', member = '', body }: Message): [string, ...unknown[]] {
    const interfaces = this.objects.get(path) ?? {};
    if (name === PROPERTIES) return readProperties(interfaces, member, body as string[]);
    const method = interfaces[name]?.methods?.[member];
    if (method) return method(...(body as never[]));
    throw fail('UnknownMethod', `There is no ${name}.${member} at ${path}`);
  }
}

function readProperties(
  interfaces: Interfaces,
  member: string,
  [name, property]: string[],
): [string, ...unknown[]] {
  const properties = interfaces[name]?.properties ?? {};
  if (member === 'GetAll') {
    // Pairs serve as the entries of the dictionary. Readers run on each request, so values are
    // current. An unknown interface gives an empty list, whereas "Get" fails.
    return ['a{sv}', Object.entries(properties).map(([key, read]) => [key, read()])];
  }
  const read = properties[property];
  if (member === 'Get' && read) return ['v', read()];
  throw fail('UnknownProperty', `There is no property ${name}.${property}`);
}

function fail(code: string, message: string): Error {
  return Object.assign(new Error(message), { code: `org.freedesktop.DBus.Error.${code}` });
}
