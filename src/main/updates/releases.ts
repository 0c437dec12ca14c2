// The list of releases that a feed serves, and how one is known to be genuine.
import { createPublicKey, verify } from 'node:crypto';
import * as v from 'valibot';
import { compareVersions } from './installation.ts';

const release = v.object({
  version: v.pipe(v.string(), v.regex(/^\d+(?:\.\d+){1,3}$/)),
  /** As in "darwin-arm64". */
  system: v.string(),
  /** Beside the list, or a whole address. */
  file: v.string(),
  size: v.pipe(v.number(), v.integer(), v.minValue(1)),
  sha256: v.pipe(v.string(), v.regex(/^[0-9a-f]{64}$/)),
  /** Of `signedText`, by the key whose other half came with the application. */
  signature: v.string(),
});

export type Release = v.InferOutput<typeof release>;

/** All that decides what will run. */
export const signedText = ({ version, system, size, sha256 }: Omit<Release, 'file' | 'signature'>): Buffer =>
  Buffer.from(`kestro ${version} ${system} ${size} ${sha256}`);

/** `key` is an Ed25519 key as PEM. */
function isGenuine(given: Release, key: string): boolean {
  return verify(null, signedText(given), createPublicKey(key), Buffer.from(given.signature, 'base64'));
}

/** The newest genuine release for this system that is newer than the running version. */
export function newestRelease(
  list: unknown,
  running: { readonly version: string; readonly system: string; readonly key: string },
): Release | undefined {
  const { releases } = v.parse(v.object({ releases: v.array(v.unknown()) }), list);
  // Later entries may be of a form that this version doesn't know.
  return releases
    .flatMap(each => {
      const read = v.safeParse(release, each);
      return read.success ? [read.output] : [];
    })
    .filter(
      ({ system, version }) => system === running.system && compareVersions(version, running.version) > 0,
    )
    .filter(each => isGenuine(each, running.key))
    .toSorted((a, b) => compareVersions(b.version, a.version))[0];
}
