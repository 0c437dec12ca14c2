// The font files that come with the application, served to pages.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { broughtFamilies, letterFamilies } from '#painting/fonts/twins.ts';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';

const require = createRequire(import.meta.url);

/** Which characters each part of a family holds, by the part's name. */
type CharacterRanges = Readonly<Record<string, string>>;

function rangesOf(id: string): CharacterRanges {
  return JSON.parse(
    readFileSync(join(dirname(require.resolve(`@fontsource/${id}/package.json`)), 'unicode.json'), 'utf8'),
  );
}

/** Every face of the brought families; `address` makes a page's address of a file's place in `broughtFontFiles`. */
export function broughtFaces(address: (file: number) => string): readonly FontFaceAddress[] {
  const files = broughtFontFiles();
  const undivided = letterFamilies.map(({ family }) => ({ family, ranges: {} as CharacterRanges }));
  const divided = broughtFamilies.map(({ family, id }) => ({ family, ranges: rangesOf(id) }));
  return [...divided, ...undivided].flatMap(({ family, ranges }) => {
    return files.flatMap((file, index) => {
      if (file.family !== family && !file.family.startsWith(`${family} `)) return [];
      const range = ranges[file.family.slice(family.length + 1) || 'latin'];
      const { weight, italic } = file;
      return {
        family,
        url: address(index),
        weight,
        style: italic ? ('italic' as const) : ('normal' as const),
        ...(range && { unicodeRange: range }),
      };
    });
  });
}
