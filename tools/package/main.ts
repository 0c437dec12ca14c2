// `npm run package [-- FOLDER]` makes the application ready to be installed: a folder that starts by itself and, where
// there is `dpkg-deb`, a Debian package of it.
import { mkdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { versionOf } from '#tools/build.ts';
import { root } from '#tools/install.mjs';
import { makeApplicationFolder } from './application-folder.ts';
import { makeDebianPackage } from './debian.ts';

const out = resolve(process.env.INIT_CWD ?? '', process.argv[2] ?? join(root, 'dist', 'package'));
mkdirSync(out, { recursive: true });
const folder = join(out, 'kestro');
await makeApplicationFolder(folder);
console.log(`The application: ${folder}`);
if (process.platform === 'linux')
  console.log(`The package: ${await makeDebianPackage(folder, versionOf(), out)}`);
