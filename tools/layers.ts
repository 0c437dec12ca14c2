// The layers of the project, from the ground up, and the check that a file imports only from its own and from those
// listed before it. `npm run check` applies it to everything but tests.
import { globSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';

interface Layer {
  /** How others import from it. */
  readonly alias: string;
  readonly folder: string;
  /** Layers of Node.js and those of pages never meet; the others run in both. */
  readonly runsIn?: 'node' | 'page';
}

const engine = (name: string, runsIn?: 'node'): Layer => ({
  alias: `#${name}/`,
  folder: `engine/${name}/`,
  runsIn,
});

const layers: readonly Layer[] = [
  engine('types'),
  engine('core'),
  engine('formats'),
  engine('drawing'),
  engine('shapes'),
  engine('math'),
  engine('painting'),
  engine('text'),
  engine('charts'),
  engine('smartart'),
  engine('lines'),
  engine('objects'),
  engine('pptx'),
  engine('viewer'),
  engine('render', 'node'),
  engine('docx'),
  engine('xlsx'),
  { alias: '#legacy/', folder: 'src/legacy/', runsIn: 'node' },
  { alias: '#shared/', folder: 'src/shared/' },
  { alias: '#bridge/', folder: 'src/bridge/', runsIn: 'page' },
  { alias: '#pages/', folder: 'src/pages/', runsIn: 'page' },
  // Editors know nothing of the window around them.
  { alias: '#pages/workbench/', folder: 'src/pages/workbench/', runsIn: 'page' },
  { alias: '#shell/', folder: 'src/shell/', runsIn: 'node' },
  { alias: '#main/', folder: 'src/main/', runsIn: 'node' },
];

/** The narrowest layer that a file, or what is imported, belongs to. */
const layerOf = (path: string, by: 'alias' | 'folder') =>
  layers.findLastIndex(layer => path.startsWith(layer[by]));

const importedPath =
  /^(?:import|export|\}) .*?\bfrom '(#[^']+)'|\bimport\(\s*'(#[^']+)'|^import '(#[^']+)'/gm;

/** What a file imports although its layer may not: one line for each, as `npm run check` shows it. */
export function forbiddenImports(file: string, source: string): string[] {
  const own = layerOf(file, 'folder');
  if (own < 0) return [];
  const mayImport = (index: number) => {
    const layer = layers[index];
    return !!layer && index <= own && (!layer.runsIn || layer.runsIn === layers[own]!.runsIn);
  };
  return [...source.matchAll(importedPath)]
    .map(found => found[1] ?? found[2] ?? found[3]!)
    .filter(path => !mayImport(layerOf(path, 'alias')))
    .map(path => `${file}: ${path} doesn't stand below ${layers[own]!.folder} in tools/layers.ts`);
}

/** Every forbidden import below some folders, or in the whole project. */
export function layerFaults(root: string, folders: readonly string[]): string[] {
  const patterns = folders.length
    ? folders.map(folder => `${folder}/**/*.{ts,tsx}`)
    : ['{engine,src}/**/*.{ts,tsx}'];
  return globSync(patterns, { cwd: root })
    .filter(file => !file.endsWith('.test.ts'))
    .flatMap(file => forbiddenImports(file, readFileSync(resolve(root, file), 'utf8')));
}
