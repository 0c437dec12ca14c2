// `node tools/package/release.ts APPLICATION KEY FEED` adds a packed application to a feed of updates: a folder with one
// archive for each system and the list that running copies read. KEY is a file with an Ed25519 key that only its maker
// has; the public half goes into the builds (KESTRO_UPDATE_KEY).
import { spawnSync } from 'node:child_process';
import { createHash, createPrivateKey, sign } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Release, signedText } from '#main/updates/releases.ts';

/** Answers the entry that stands in the list from now on. */
export function addRelease(
  application: string,
  keyFile: string,
  feed: string,
  system = `${process.platform}-${process.arch}`,
): Release {
  const version = readFileSync(join(application, 'current'), 'utf8').trim();
  const file = `kestro-${version}-${system}.tar.gz`;
  mkdirSync(feed, { recursive: true });
  const packed = spawnSync('tar', ['-czf', join(feed, file), '-C', application, version], {
    encoding: 'utf8',
  });
  if (packed.status !== 0) throw new Error(`tar failed: ${packed.stderr}`);
  const bytes = readFileSync(join(feed, file));
  const made = {
    version,
    system,
    size: bytes.length,
    sha256: createHash('sha256').update(bytes).digest('hex'),
  };
  const key = createPrivateKey(readFileSync(keyFile));
  const release = { ...made, file, signature: sign(null, signedText(made), key).toString('base64') };
  const list = join(feed, 'releases.json');
  const { releases }: { releases: readonly Release[] } = existsSync(list)
    ? JSON.parse(readFileSync(list, 'utf8'))
    : { releases: [] };
  const others = releases.filter(each => each.version !== version || each.system !== system);
  writeFileSync(list, `${JSON.stringify({ releases: [release, ...others] }, null, 2)}\n`);
  return release;
}

if (import.meta.main) {
  const [application, key, feed] = process.argv.slice(2);
  if (!application || !key || !feed) throw new Error('Give the application’s folder, the key and the feed.');
  console.log(addRelease(application, key, feed).file);
}
