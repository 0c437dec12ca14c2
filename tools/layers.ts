// The layers of the project, from the ground up, and the check that a file imports only from its own and from those
// listed before it. The rooms of the larger ones have such an order, too. `npm run check` applies both to everything but
// tests.
import { globSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { dirname, join } from 'node:path/posix';

interface Layer {
  /** How others import from it. */
  readonly alias: string;
  readonly folder: string;
  /** Layers of Node.js and those of pages never meet; the others run in both. */
  readonly runsIn?: 'node' | 'page';
  /**
   * Its folders, from the ground up as well; one within another may stand further down, and so may a file beside them.
   * Files that aren't named use all of them, and none of them uses those.
   */
  readonly rooms?: string;
}

const engine = (name: string, more: Partial<Layer> = {}): Layer => ({
  alias: `#${name}/`,
  folder: `engine/${name}/`,
  ...more,
});

const layers: readonly Layer[] = [
  engine('types'),
  engine('core', {
    rooms:
      'lists bytes checks deflate password-hash stream-workers compound-file xml markdown lossless reparse encryption zip part package rescue linked-files document-properties save-stamp',
  }),
  engine('formats', { rooms: 'locale dates number-format typed' }),
  engine('drawing', { rooms: 'model geometry colors fills effects outlines sketch svg text theme write' }),
  engine('shapes', { rooms: 'format hosts older pictures place text' }),
  engine('math', { rooms: 'model layout input edit' }),
  engine('painting', { rooms: 'fonts scene text patterns painter pictures space shapes metafiles pdf' }),
  engine('text', { rooms: 'model reading paragraphs warps body paint places' }),
  engine('charts', {
    rooms: 'model styles scales fits read paint layout marks newer solid stored data design edit create',
  }),
  engine('smartart', { rooms: 'model definition placement text-fit drawing data gallery edit' }),
  engine('lines'),
  engine('objects', { rooms: 'placed charts diagrams' }),
  engine('pptx', {
    rooms:
      'deck-model stored tags animations reading building properties themes compare edit saving editor generate text-view',
  }),
  engine('viewer', { rooms: 'context text placeholders tables shapes stage handouts' }),
  engine('render', { runsIn: 'node', rooms: 'threads fonts pictures slides' }),
  engine('docx', { rooms: 'equality model read views layout edit compare editor output' }),
  engine('xlsx', {
    rooms:
      'model formula/values functions formula markup read package display entry filters pivots calculation conditional validation slicers grid drawings print text-files edit save editor embedded text-view web-page',
  }),
  {
    alias: '#legacy/',
    folder: 'src/legacy/',
    runsIn: 'node',
    rooms: 'shared art workbook word presentation',
  },
  { alias: '#shared/', folder: 'src/shared/' },
  { alias: '#bridge/', folder: 'src/bridge/', runsIn: 'page' },
  {
    alias: '#pages/',
    folder: 'src/pages/',
    runsIn: 'page',
    // A view joins the rooms of its editor, and none of them asks for it.
    rooms:
      'script dialog shared viewers output charts text sheet sheet/view/sheet-view.ts sheet/embedded slides slides/slides-view.ts word word/view/word-view.ts audience chat projects',
  },
  // Editors know nothing of the window around them.
  { alias: '#pages/workbench/', folder: 'src/pages/workbench/', runsIn: 'page' },
  {
    alias: '#shell/',
    folder: 'src/shell/',
    runsIn: 'node',
    rooms: 'shell.ts signal.ts page-messages.ts desktop loopback chromium dialogs',
  },
  {
    alias: '#main/',
    folder: 'src/main/',
    runsIn: 'node',
    rooms:
      'threads automation canvas guards menu files pages windows device start accounts servers office fonts updates spelling documents previews decks export templates projects agent app',
  },
];

/** The narrowest layer that a file, or what is imported, belongs to. */
const layerOf = (path: string, by: 'alias' | 'folder') =>
  layers.findLastIndex(layer => path.startsWith(layer[by]));

const importedPath =
  /^(?:import|export|\}) .*?\bfrom '([#.][^']+)'|\bimport\(\s*'([#.][^']+)'|^import '([#.][^']+)'/gm;

/** How far up a path lies among the rooms of its layer; a file beside them that has no place of its own lies above all. */
function roomOf(rooms: readonly string[], path: string): number {
  const own = rooms
    .filter(room => path === room || path.startsWith(`${room}/`))
    .toSorted((one, other) => other.length - one.length);
  return own[0] || path.includes('/') ? rooms.indexOf(own[0]!) : rooms.length;
}

/** What a file imports of its own layer from a room further up. */
function fromRoomsAbove(file: string, paths: readonly string[]): string[] {
  const layer = layers[layerOf(file, 'folder')]!;
  if (!layer.rooms) return [];
  const rooms = layer.rooms.split(' ');
  const path = file.slice(layer.folder.length);
  const own = roomOf(rooms, path);
  if (own < 0)
    return [`${file}: tools/layers.ts doesn't say where its room stands among those of ${layer.folder}`];
  const inLayer = (imported: string) =>
    imported.startsWith('./') ? join(dirname(path), imported) : imported.slice(layer.alias.length);
  return paths
    .filter(imported => imported.startsWith('./') || imported.startsWith(layer.alias))
    .filter(imported => roomOf(rooms, inLayer(imported)) > own)
    .map(imported => `${file}: ${imported} stands above ${layer.folder}${rooms[own]} in tools/layers.ts`);
}

/** What a file imports although its layer, or its room there, may not: one line for each, as `npm run check` shows it. */
export function forbiddenImports(file: string, source: string): string[] {
  const own = layerOf(file, 'folder');
  if (own < 0) return [];
  const mayImport = (index: number) => {
    const layer = layers[index];
    return !!layer && index <= own && (!layer.runsIn || layer.runsIn === layers[own]!.runsIn);
  };
  const paths = [...source.matchAll(importedPath)].map(found => found[1] ?? found[2] ?? found[3]!);
  const misplaced = paths
    .filter(path => path.startsWith('#') && !mayImport(layerOf(path, 'alias')))
    .map(path => `${file}: ${path} doesn't stand below ${layers[own]!.folder} in tools/layers.ts`);
  return [...misplaced, ...fromRoomsAbove(file, paths)];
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
