// The application as a folder that starts without npm and without building anything.
import { chmodSync, copyFileSync, cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, distFolder, versionOf } from '#tools/build.ts';
import { ownNode } from '#tools/install.mjs';
import { copyNeededPackages, licences } from './needed-packages.ts';

/** What a person starts, beside `node` and the folder `app`. */
const starters: Readonly<Partial<Record<NodeJS.Platform, readonly [name: string, text: string]>>> = {
  win32: ['kestro.cmd', '@start "" /b "%~dp0node.exe" "%~dp0app\\start.js" %*\r\n'],
};
const shellStarter = [
  'kestro',
  '#!/bin/sh\nhere=$(dirname "$(readlink -f "$0")")\nexec "$here/node" "$here/app/start.js" "$@"\n',
] as const;

/** Replaces what lies at `folder`. */
export async function makeApplicationFolder(folder: string): Promise<void> {
  await build(['pages', 'bridge', 'script', 'main', 'start']);
  rmSync(folder, { recursive: true, force: true });
  const app = join(folder, 'app');
  mkdirSync(app, { recursive: true });
  const isShipped = (path: string) => !/\.map$/.test(path);
  for (const part of ['pages', 'main', 'bridge.js', 'script.js', 'start.js'])
    cpSync(join(distFolder, part), join(app, part), { recursive: true, filter: isShipped });
  writeFileSync(
    join(app, 'package.json'),
    `${JSON.stringify({ name: 'kestro', version: versionOf(), type: 'module' })}\n`,
  );
  copyNeededPackages(join(app, 'node_modules'));
  writeFileSync(join(folder, 'LICENSES.txt'), licences());
  const node = join(folder, process.platform === 'win32' ? 'node.exe' : 'node');
  copyFileSync(ownNode, node);
  chmodSync(node, 0o755);
  const [name, text] = starters[process.platform] ?? shellStarter;
  writeFileSync(join(folder, name), text, { mode: 0o755 });
}
