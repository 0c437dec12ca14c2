// The application as a folder that starts without npm and without building anything.
import { chmodSync, copyFileSync, cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, distFolder, versionOf } from '#tools/build.ts';
import { ownNode } from '#tools/install.mjs';
import { licences } from './licences.ts';
import { copyNeededPackages } from './needed-packages.ts';

/** What a person starts: the version that the file `current` names. */
const windowsStarter = [
  'kestro.cmd',
  '@set /p version=<"%~dp0current"\r\n@start "" /b "%~dp0%version%\\node.exe" "%~dp0%version%\\app\\start.js" %*\r\n',
] as const;
const shellStarter = [
  'kestro',
  '#!/bin/sh\nhere=$(dirname "$(readlink -f "$0")")\nversion=$(cat "$here/current")\nexec "$here/$version/node" "$here/$version/app/start.js" "$@"\n',
] as const;

/** Replaces what lies at `folder`. */
export async function makeApplicationFolder(folder: string): Promise<void> {
  await build(['pages', 'bridge', 'script', 'main', 'start']);
  rmSync(folder, { recursive: true, force: true });
  const version = versionOf();
  const own = join(folder, version);
  const app = join(own, 'app');
  mkdirSync(app, { recursive: true });
  const isShipped = (path: string) => !/\.map$/.test(path);
  for (const part of ['pages', 'main', 'bridge.js', 'script.js', 'start.js'])
    cpSync(join(distFolder, part), join(app, part), { recursive: true, filter: isShipped });
  writeFileSync(
    join(app, 'package.json'),
    `${JSON.stringify({ name: 'kestro', version, type: 'module' })}\n`,
  );
  copyNeededPackages(join(app, 'node_modules'));
  // An installed copy updates itself from there, once it is told whom to trust.
  const { KESTRO_UPDATE_LIST: list, KESTRO_UPDATE_KEY: key } = process.env;
  if (list && key)
    writeFileSync(join(app, 'updates.json'), JSON.stringify({ list, key: readFileSync(key, 'utf8') }));
  writeFileSync(join(own, 'LICENSES.txt'), licences());
  const node = join(own, process.platform === 'win32' ? 'node.exe' : 'node');
  copyFileSync(ownNode, node);
  chmodSync(node, 0o755);
  writeFileSync(join(folder, 'current'), `${version}\n`);
  const [name, text] = process.platform === 'win32' ? windowsStarter : shellStarter;
  writeFileSync(join(folder, name), text, { mode: 0o755 });
}
