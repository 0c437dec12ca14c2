// The thread that reads many fonts, so that the first window stays quick while it happens: it scans the installed ones, or
// copies those of office programs.
import { parentPort, workerData } from 'node:worker_threads';
import { copyFonts } from './office-copies.ts';
import { scanFonts } from './scan.ts';

type Task =
  | { readonly roots: readonly string[]; readonly cacheFile: string }
  | { readonly from: string; readonly to: string };

const task = workerData as Task;
const work =
  'from' in task
    ? copyFonts(task.from, task.to).then(copied => ({ copied }))
    : scanFonts(task.roots, task.cacheFile).then(faces => ({ faces }));
parentPort!.postMessage(await work.catch((error: Error) => ({ error: error.message })));
