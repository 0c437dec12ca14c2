// The program that takes one document along its road, in a bundle: with thousands of documents, most of the time would go
// into loading its modules.
import { globSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { build } from 'esbuild';
import { root } from '#tools/install.mjs';

/** Makes it in this folder, with the threads that it starts; answers its file. */
export async function bundleRoad(folder: string): Promise<string> {
  // The packages are loaded from where they are installed.
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'), 'junction');
  const threads = globSync('src/main/**/*.thread.ts', { cwd: root });
  await build({
    absWorkingDir: root,
    entryPoints: [
      { in: 'tools/survey/one.ts', out: 'one' },
      ...threads.map(file => ({ in: file, out: basename(file, '.thread.ts') })),
    ],
    outdir: folder,
    bundle: true,
    packages: 'external',
    splitting: true,
    format: 'esm',
    platform: 'node',
    target: 'node24',
    logLevel: 'warning',
  });
  return join(folder, 'one.js');
}
