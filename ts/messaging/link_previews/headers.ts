const MAX_CONTENT_TYPE_LENGTH_TO_PARSE = 100;

export function parseContentType(value: string | null | undefined) {
  const [type = null, ...parameters] =
    value && value.length <= MAX_CONTENT_TYPE_LENGTH_TO_PARSE
      ? value
          .toLowerCase()
          .split(';')
          .map(part => part.trim())
          .filter(Boolean)
      : [];
  const charsets = parameters.map(part => new URLSearchParams(part).get('charset')?.trim());
  return { type, charset: charsets.find(Boolean) ?? null };
}

/** Reads the length of a body. Returns infinity if it is missing, so that it exceeds every limit. */
export function parseContentLength(value: string | null): number {
  return /^\d{1,10}$/.test(value ?? '') ? Number(value) : Number.POSITIVE_INFINITY;
}

/** Returns true if the response is meant to be shown, not to be saved as a file. */
export function isInlineContentDisposition(value: string | null): boolean {
  return !value || value.split(';')[0] === 'inline';
}
