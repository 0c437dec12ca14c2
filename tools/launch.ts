// Builds what changed and starts the application with the given files, in this very process.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { turnOnCompileCache } from '#main/threads/compile-cache.ts';
import { dataFolder } from '#shell/desktop/folders.ts';

turnOnCompileCache(dataFolder());
const { build, distFolder } = await import('./build.ts');
const made = await build();
if (made.length) console.log(`Built ${made.join(', ')}.`);
await import(pathToFileURL(join(distFolder, 'main', 'main.js')).href);
