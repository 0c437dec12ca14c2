// Brings a release onto the disk. A download that broke off goes on where it stopped, also after another start.
import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable, Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { runProgram } from '#shell/desktop/run-program.ts';
import type { Installation } from './installation.ts';
import type { Release } from './releases.ts';

/** The whole file, whose content is that of the release. */
export async function fetchRelease(
  release: Release,
  feed: string,
  folder: string,
  told: (done: number) => void,
): Promise<string> {
  await mkdir(folder, { recursive: true });
  const file = join(folder, release.sha256);
  const here = await sizeOf(file);
  if (here < release.size) await fetchRest(new URL(release.file, feed), file, here, release.size, told);
  if ((await sizeOf(file)) === release.size && (await digestOf(file)) === release.sha256) return file;
  // Going on with it would never end well.
  await rm(file, { force: true });
  throw new Error('The download is damaged.');
}

const sizeOf = (file: string): Promise<number> =>
  stat(file).then(
    ({ size }) => size,
    () => 0,
  );

async function fetchRest(
  address: URL,
  file: string,
  here: number,
  size: number,
  told: (done: number) => void,
): Promise<void> {
  const answer = await fetch(address, here > 0 ? { headers: { Range: `bytes=${here}-` } } : {});
  if (!answer.ok || !answer.body) throw new Error(`The release can't be downloaded (${answer.status}).`);
  const goesOn = answer.status === 206;
  let done = goesOn ? here : 0;
  const count = new Transform({
    transform(piece: Uint8Array, _, next) {
      done += piece.length;
      told(Math.min(1, done / size));
      // A server that never ends must not fill the disk.
      next(done > size ? new Error('The release is larger than it should be.') : null, piece);
    },
  });
  const body = Readable.fromWeb(answer.body as ReadableStream<Uint8Array>);
  await pipeline(body, count, createWriteStream(file, { flags: goesOn ? 'a' : 'w' }));
}

async function digestOf(file: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(file), hash);
  return hash.digest('hex');
}

/** Unpacks a checked release beside the running version; it stands there whole or not at all. */
export async function unpackRelease(
  file: string,
  { version }: Release,
  { folder }: Installation,
): Promise<void> {
  const unfinished = join(folder, `.update-${version}`);
  await rm(unfinished, { recursive: true, force: true });
  await mkdir(unfinished);
  await runProgram('tar', ['-xzf', file, '-C', unfinished]);
  const target = join(folder, version);
  await rm(target, { recursive: true, force: true });
  await rename(join(unfinished, version), target);
  await rm(unfinished, { recursive: true, force: true });
  await rm(file, { force: true });
}
