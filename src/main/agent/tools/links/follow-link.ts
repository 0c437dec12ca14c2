// Downloads what a link leads to. Each hop connects to the very address that was checked, and bodies are bounded.

import { lookup } from 'node:dns/promises';
import { type IncomingMessage, request as plainRequest } from 'node:http';
import { request } from 'node:https';
import { isIP, type LookupFunction } from 'node:net';
import { isPublicAddress } from './public-address.ts';

const MAX_LINK_BYTES = 524_288_000;
const MAX_REDIRECTS = 5;
const timeoutMs = 120_000;

export type Resolve = (host: string) => Promise<readonly string[]>;

export interface Downloaded {
  readonly bytes: Uint8Array;
  readonly mimeType: string | undefined;
}

export interface Hop {
  /** Where the answer sends on. */
  readonly location?: string;
  readonly answer?: Downloaded;
}

export interface LinkHost {
  readonly resolve: Resolve;
  /** One request to one of the addresses, which follows nothing. */
  readonly hop: (url: URL, addresses: readonly string[], signal: AbortSignal) => Promise<Hop>;
}

const bare = ({ hostname }: URL) => hostname.replace(/^\[|\]$/g, '');

/** The addresses to which the request may go; fails unless all that the host has are public. */
async function publicAddresses(url: URL, resolve: Resolve): Promise<readonly string[]> {
  if (url.protocol !== 'https:') throw new Error('Only https links can be downloaded.');
  if (url.username || url.password) throw new Error('Links with credentials are not downloaded.');
  const host = bare(url);
  const addresses = isIP(host) ? [host] : await resolve(host).catch(() => []);
  if (addresses.length === 0) throw new Error(`${host} could not be resolved.`);
  if (!addresses.every(isPublicAddress))
    throw new Error(`${host} is on a private network: the app downloads only from public hosts.`);
  return addresses;
}

/**
 * Follows the link with its redirects, each checked as the first. Addresses of `trusted` origins need not be public: they
 * belong to servers that the person added.
 */
export async function followLink(
  uri: string,
  signal: AbortSignal,
  host: LinkHost = internet(),
  trusted: ReadonlySet<string> = new Set(),
): Promise<Downloaded> {
  if (!URL.canParse(uri)) throw new Error('Not a valid link.');
  const both = AbortSignal.any([signal, AbortSignal.timeout(timeoutMs)]);
  let url = new URL(uri);
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const addresses = trusted.has(url.origin)
      ? await host.resolve(bare(url))
      : await publicAddresses(url, host.resolve);
    both.throwIfAborted();
    const { location, answer } = await host.hop(url, addresses, both);
    if (answer) return answer;
    if (!location || !URL.canParse(location, url))
      throw new Error('The link redirects to an invalid address.');
    url = new URL(location, url);
  }
  throw new Error('The link redirects too often.');
}

/** The network itself; `most` bytes of a body are taken. */
export const internet = (most = MAX_LINK_BYTES): LinkHost => ({
  resolve: async host => (await lookup(host, { all: true })).map(({ address }) => address),
  hop: (url, addresses, signal) =>
    new Promise((answered, failed) => {
      const asked = (url.protocol === 'https:' ? request : plainRequest)(
        url,
        { signal, lookup: only(addresses), headers: { 'User-Agent': 'kestro', Accept: '*/*' }, agent: false },
        response => hopOf(response, most).then(answered, failed),
      );
      asked.on('error', failed);
      asked.end();
    }),
});

/** The name isn't asked for again: another answer could lead elsewhere. */
const only =
  (addresses: readonly string[]): LookupFunction =>
  (_host, options, found) => {
    const all = addresses.map(address => ({ address, family: isIP(address) }));
    if (options.all) found(null, all);
    else found(null, all[0]!.address, all[0]!.family);
  };

async function hopOf(response: IncomingMessage, most: number): Promise<Hop> {
  const { statusCode = 0, headers } = response;
  if (statusCode >= 300 && statusCode < 400 && headers.location) {
    response.destroy();
    return { location: headers.location };
  }
  if (statusCode < 200 || statusCode >= 300) {
    response.destroy();
    throw new Error(`The server answered with the status ${statusCode}.`);
  }
  const bytes = await boundedBody(response, Number(headers['content-length'] ?? 0), most);
  return { answer: { bytes, mimeType: headers['content-type'] } };
}

/** Fails as soon as it is known that there are more than `most` bytes. */
export async function boundedBody(
  body: AsyncIterable<Uint8Array>,
  declared: number,
  most = MAX_LINK_BYTES,
): Promise<Uint8Array> {
  const tooLarge = () => new Error(`The file is larger than ${Math.round(most / 2 ** 20)} MB.`);
  if (declared > most) {
    await body[Symbol.asyncIterator]().return?.();
    throw tooLarge();
  }
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body) {
    length += piece.length;
    if (length > most) throw tooLarge();
    pieces.push(piece);
  }
  return new Uint8Array(Buffer.concat(pieces));
}
