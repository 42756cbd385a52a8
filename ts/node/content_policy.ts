/** The content security policy of each page. */

const POLICY: Record<string, string> = {
  'default-src': "'none'",
  'child-src': "'self'",
  'connect-src': "'self' https: wss:",
  'font-src': "'self'",
  'form-action': "'self'",
  'frame-src': "'none'",
  'img-src': "'self' blob: data:",
  'media-src': "'self' blob:",
  'object-src': "'none'",
  // Pages and workers use WebAssembly for cryptography.
  'script-src': "'self' 'unsafe-inline' 'wasm-unsafe-eval'",
  'style-src': "'self' 'unsafe-inline'",
};

/** Headers that isolate a page. Browsers only allow shared memory and exact clocks in isolated pages. */
const ISOLATED = {
  'cross-origin-opener-policy': 'same-origin',
  'cross-origin-embedder-policy': 'require-corp',
};

export function describeRights(page: string): Record<string, string> {
  const isMainPage = page === '/background.html';
  const policy = isMainPage
    ? { ...POLICY, 'connect-src': `${POLICY['connect-src']} blob: data:` }
    : POLICY;
  const directives = Object.entries(policy).map(([name, sources]) => `${name} ${sources}`);
  return { ...ISOLATED, 'content-security-policy': directives.join('; ') };
}
