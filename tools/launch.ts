// Builds what changed and starts the application with the given files, in this very process.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build, distFolder } from './build.ts';

const made = await build();
if (made.length) console.log(`Built ${made.join(', ')}.`);
await import(pathToFileURL(join(distFolder, 'main', 'main.js')).href);
