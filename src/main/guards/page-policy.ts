// What the application's own pages may load and run. Documents, pasted text and what a model writes are shown in them:
// whatever a filter misses there, the browser refuses.
import { createHash } from 'node:crypto';

/** The names under which own schemes travel, at the usual port and no other. */
const own = "'self' http://*.kestro.localhost";

/** The policy of a page that was built; of scripts in its text, exactly these run. */
export function pagePolicy(html: string): string {
  const scripts = Array.from(html.matchAll(/<script>([\s\S]*?)<\/script>/g), ([, text = '']) => hashOf(text));
  const rules = {
    'default-src': "'none'",
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...scripts].join(' '),
    'worker-src': "'self' blob:",
    'style-src': `${own} 'unsafe-inline'`,
    'img-src': `${own} data: blob:`,
    'font-src': `${own} data: blob:`,
    'media-src': `${own} data: blob:`,
    'connect-src': `${own} ws://*.kestro.localhost data: blob:`,
    'frame-src': `${own} blob:`,
    // The browser's viewer of PDF files is one.
    'object-src': "'self' blob:",
    'base-uri': "'none'",
    'form-action': "'none'",
    'frame-ancestors': "'self'",
  };
  return Object.entries(rules)
    .map(rule => rule.join(' '))
    .join('; ');
}

const hashOf = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`;
