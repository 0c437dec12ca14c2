// Own schemes don't load in a page, so each travels as a host name that only the application's browser resolves:
// kestro-app://app/a.html ⇄ http://app.kestro-app.kestro.localhost/a.html. Origins stay the same at each start.
import { randomBytes } from 'node:crypto';

/** One site for all, so that its cookie reaches every own address. */
const site = 'kestro.localhost';

/** The leading dot lets the cookie reach every name below the site. */
export const cookieDomain = `.${site}`;

/** The address under which a page loads an own address. */
export function pageAddress(url: string): string {
  const parts = /^([a-z][a-z0-9-]*):\/\/([^/?#]*)(.*)$/i.exec(url);
  if (!parts) throw new Error(`Not an address of an own scheme: ${url}`);
  const [, scheme, host, rest] = parts;
  const path = rest.startsWith('/') ? rest : `/${rest}`;
  return `http://${host.toLowerCase()}.${scheme.toLowerCase()}.${site}${path}`;
}

const doorPath = '/.door';

/**
 * Where a new window waits until it is prepared. Windows of one `kind` share their place on the screen, which the
 * browser remembers.
 */
export const newDoor = (kind: string): string =>
  pageAddress(`kestro-app://app${doorPath}/${kind}?${randomBytes(16).toString('base64url')}`);

/** The own scheme and host behind a host name, or nothing for any other name. */
export function ownHost(hostName: string | undefined): { scheme: string; host: string } | undefined {
  if (!hostName?.endsWith(`.${site}`)) return undefined;
  const names = hostName.slice(0, -site.length - 1).split('.');
  const scheme = names.pop();
  return scheme && names.length ? { scheme, host: names.join('.') } : undefined;
}

/** The own address behind the address that a page shows; any other address stays as it is. */
export function ownAddress(address: string): string {
  const parts = /^http:\/\/([^/?#]+)(.*)$/.exec(address);
  const own = ownHost(parts?.[1]);
  return own && parts ? `${own.scheme}://${own.host}${parts[2]}` : address;
}
