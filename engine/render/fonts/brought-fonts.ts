// The font files that come with the application, as canvases of Node.js take them.
import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { broughtFamilies, fontSubsets, letterFamilies } from '#painting/fonts/twins.ts';

export interface FontFaceFile {
  /** The name under which a canvas knows the face. */
  readonly family: string;
  readonly weight: number;
  readonly italic: boolean;
  readonly path: string;
}

const require = createRequire(import.meta.url);

const variants = [
  { weight: 400, italic: false },
  { weight: 700, italic: false },
  { weight: 400, italic: true },
  { weight: 700, italic: true },
];

/** A family's files are divided by writing system; canvases take each part as a family of its own. */
export const partName = (family: string, subset: string) =>
  subset === 'latin' ? family : `${family} ${subset}`;

let files: readonly FontFaceFile[] | undefined;

/** Every face of every brought family that is installed. */
export function broughtFontFiles(): readonly FontFaceFile[] {
  files ??= [
    ...broughtFamilies.flatMap(({ family, id }) =>
      fontSubsets.flatMap(subset => facesOf(partName(family, subset), id, subset)),
    ),
    ...letterFamilies.flatMap(({ family, id, subset }) => facesOf(family, id, subset)),
  ];
  return files;
}

function facesOf(family: string, id: string, subset: string): readonly FontFaceFile[] {
  const folder = join(dirname(require.resolve(`@fontsource/${id}/package.json`)), 'files');
  return variants
    .map(({ weight, italic }) => ({
      family,
      weight,
      italic,
      path: join(folder, `${id}-${subset}-${weight}-${italic ? 'italic' : 'normal'}.woff2`),
    }))
    .filter(file => existsSync(file.path));
}

/** For `setStandIns`: the parts that go with each brought family. */
export function broughtStandIns(): ReadonlyMap<string, readonly string[]> {
  const registered = new Set(broughtFontFiles().map(file => file.family));
  return new Map(
    broughtFamilies.map(({ family }) => [
      family.toLowerCase(),
      fontSubsets
        .map(subset => partName(family, subset))
        .filter(name => name !== family && registered.has(name)),
    ]),
  );
}
