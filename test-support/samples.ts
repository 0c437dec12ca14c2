// Real documents for tests, where there are any: in the folder that `KESTRO_SAMPLES` names, or beside the project.
import { existsSync, readdirSync } from 'node:fs';
import { join, resolve } from 'node:path';

const folder = process.env.KESTRO_SAMPLES ?? resolve(import.meta.dirname, '../../shared/samples');

/** A named folder is read whole; otherwise every so manieth document must do. */
const every = process.env.KESTRO_SAMPLES === undefined ? 12 : 1;

/** The paths of samples, all or those of some kinds ("pptx"); none where the folder is missing. */
export function sampleFiles(...kinds: readonly string[]): string[] {
  if (!existsSync(folder)) return [];
  const folders = readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isDirectory() && (kinds.length === 0 || kinds.includes(entry.name)))
    .map(entry => join(folder, entry.name));
  const files = folders.flatMap(each =>
    readdirSync(each, { withFileTypes: true }).flatMap(entry =>
      entry.isFile() ? join(each, entry.name) : [],
    ),
  );
  return files.filter((_, index) => index % every === 0);
}
