/**
 * Escapes user input before it is inserted into texts with markup. With an identifier such as "#", "<"
 * becomes "#&lt;#", which can't be confused with an "&lt;" that a user has typed.
 */
const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };
const CHARACTERS: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

export function sanitizeHtmlTags(text: string, identifier = ''): string {
  assertIdentifier(identifier);
  return text.replace(/[&<>]/g, character => identifier + ENTITIES[character] + identifier);
}

export function deSanitizeHtmlTags(text: string, identifier: string): string {
  if (!identifier) throw new Error('Identifier is not valid');
  assertIdentifier(identifier);
  const mark = identifier.replace(/[.*+?^${}()|[\]]/g, '\\$&');
  // Replace all escapes in a single pass, so that the result is never unescaped twice.
  return text.replace(
    new RegExp(`${mark}(&amp;|&lt;|&gt;)${mark}`, 'g'),
    (_match, entity: string) => CHARACTERS[entity],
  );
}

export function removeTags(text: string): string {
  return text.replace(/<[^>]*>/g, '');
}

function assertIdentifier(identifier: string) {
  if (/[a-zA-Z0-9<>/\\\-\s]/.test(identifier)) throw new Error('Identifier is not valid');
}
