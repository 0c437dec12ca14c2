// The thread that scans the installed fonts, so that the first window stays quick while it happens.
import { parentPort, workerData } from 'node:worker_threads';
import { scanFonts } from './scan.ts';

const { roots, cacheFile } = workerData as { readonly roots: readonly string[]; readonly cacheFile: string };
const answer = await scanFonts(roots, cacheFile).then(
  faces => ({ faces }),
  (error: Error) => ({ error: error.message }),
);
parentPort!.postMessage(answer);
