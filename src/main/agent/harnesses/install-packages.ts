// Brings the packages that a list names into its folder, each checked by its digest. The list is the one that npm keeps;
// npm itself isn't needed, since an installed application has none.
import { createHash } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { get as getPlain, type IncomingMessage } from 'node:http';
import { Agent, get } from 'node:https';
import { join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { unpackPackage } from './unpack-package.ts';

/**
 * One value of the list's `packages`, whose key is the place. Where `os`, `cpu` or `libc` is
 * absent, the package fits each system in that respect.
 */
interface ListedPackage {
  /** Where it isn't that of its folder. */
  readonly name?: string;
  readonly version: string;
  readonly integrity: string;
  readonly os?: readonly string[];
  readonly cpu?: readonly string[];
  readonly libc?: readonly string[];
}

export interface PackageSource {
  /** The address of the registry. */
  readonly registry: string;
  /** The addresses of proxies, as environments name them: HTTPS_PROXY, NO_PROXY … */
  readonly proxy: Readonly<Record<string, string | undefined>>;
}

const atOnce = 6;
/**
 * Five redirects make at most six requests for one package.
 */
const mostRedirects = 5;

/** `folder` holds the list. Fails with the first package that can't be had; then some others may be there. */
export async function installPackages(
  folder: string,
  source: PackageSource,
  signal: AbortSignal,
): Promise<void> {
  const { packages } = JSON.parse(await readFile(join(folder, 'package-lock.json'), 'utf8')) as {
    readonly packages: Readonly<Record<string, ListedPackage>>;
  };
  // The empty key is the project's own entry in npm's list, so there is nothing to fetch for it.
  const waiting = Object.entries(packages).filter(
    ([place, listed]) => place !== '' && isForThisSystem(listed),
  );
  // Ends the other downloads as soon as one fails; `either` also hears the caller giving up.
  const stopped = new AbortController();
  const either = AbortSignal.any([signal, stopped.signal]);
  const agent = new Agent({ proxyEnv: source.proxy as NodeJS.ProcessEnv });
  const work = async () => {
    // `shift` runs without a pause between reading and removing, so two workers can't get the same
    // entry.
    for (let next = waiting.shift(); next; next = waiting.shift())
      await installPackage(folder, next, source.registry, agent, either);
  };
  // All workers start here and share `waiting`. With two packages, four of the six find it empty
  // and finish at once.
  const works = Array.from({ length: atOnce }, work);
  try {
    await Promise.all(works);
  } finally {
    // After a success each worker is done and this changes nothing. After a failure it breaks off
    // the downloads still running, so that waiting for them below is short.
    stopped.abort();
    // Nothing is written any more when the folder is taken away.
    await Promise.allSettled(works);
    agent.destroy();
  }
}

function isForThisSystem({ os, cpu, libc }: ListedPackage): boolean {
  const fits = (wanted: readonly string[] | undefined, own: string) => !wanted || wanted.includes(own);
  return fits(os, process.platform) && fits(cpu, process.arch) && (!libc || libc.includes(ownLibc()));
}

/**
 * Node's report names a glibc version only where it runs on glibc. The report is made only for a
 * package that lists `libc` and already fits by `os` and `cpu`, so other systems don't get here
 * without need.
 */
function ownLibc(): string {
  const { header } = process.report.getReport() as {
    readonly header?: { readonly glibcVersionRuntime?: string };
  };
  return header?.glibcVersionRuntime ? 'glibc' : 'musl';
}

async function installPackage(
  folder: string,
  [place, listed]: readonly [string, ListedPackage],
  registry: string,
  agent: Agent,
  signal: AbortSignal,
): Promise<void> {
  // The last `node_modules/` counts: `node_modules/a/node_modules/b` gives `b`. A listed `name`
  // changes what is asked of the registry, not the folder it goes to.
  const name = listed.name ?? place.slice(place.lastIndexOf('node_modules/') + 'node_modules/'.length);
  if (!/^node_modules\/[\w@./-]+$/.test(place) || place.includes('..'))
    throw new Error(`No place for ${place}`);
  const file = `${name.split('/').at(-1)}-${listed.version}.tgz`;
  const target = join(folder, place);
  const archive = `${target}.tgz`;
  await mkdir(target, { recursive: true });
  const answer = await answerOf(`${registry.replace(/\/$/, '')}/${name}/-/${file}`, agent, signal);
  // Takes exactly one sha512 digest; another algorithm or several digests leave `digest`
  // undefined, which fails below.
  const [, kind = '', digest] = /^(sha512)-(\S+)$/.exec(listed.integrity) ?? [];
  if (!digest) throw new Error(`${name} is listed without a digest.`);
  const hash = createHash(kind);
  // Hashes the pieces on their way to the disk, so the archive needn't be held in memory as a
  // whole.
  const check = new Transform({
    transform(piece, _, done) {
      hash.update(piece);
      done(null, piece);
    },
  });
  await pipeline(answer, check, createWriteStream(archive), { signal });
  // The digest is complete only once the pipeline has ended. Comparing before unpacking means no
  // file of a wrong package is unpacked, though its archive stays for the caller to clear.
  if (hash.digest('base64') !== digest) throw new Error(`${name} isn't what the list names.`);
  await unpackPackage(archive, target);
  await rm(archive);
}

async function answerOf(
  address: string,
  agent: Agent,
  signal: AbortSignal,
  redirects = mostRedirects,
): Promise<IncomingMessage> {
  // Decided anew for each redirect. The agent speaks HTTPS only, so a plain address goes without
  // it, and so without its proxies.
  const isPlain = address.startsWith('http:');
  const answer = await new Promise<IncomingMessage>((done, failed) => {
    const request = isPlain ? getPlain(address, { signal }, done) : get(address, { agent, signal }, done);
    request.on('error', failed);
  });
  const { statusCode = 0, headers } = answer;
  if (statusCode === 200) return answer;
  // An unread body would keep its connection busy.
  answer.resume();
  // A relative `location` is resolved against the address that gave it. With no redirects left,
  // this falls through to the error.
  if (statusCode >= 300 && statusCode < 400 && headers.location && redirects > 0)
    return answerOf(new URL(headers.location, address).href, agent, signal, redirects - 1);
  throw new Error(`${address} answers ${statusCode}.`);
}
