// Draws each letter of an SVG picture from the file that has it: the brought families are divided by writing system,
// and this canvas takes a single family for a text.
import { FontLibrary } from 'skia-canvas';
import { type fontSubsets, mathFamily } from '#painting/fonts/twins.ts';
import { partName } from '#render/fonts/brought-fonts.ts';

const writing: readonly (readonly [subset: (typeof fontSubsets)[number], letters: RegExp])[] = [
  ['cyrillic', /[\u0400-\u045f\u0490\u0491\u04b0\u04b1\u2116]/],
  ['cyrillic-ext', /[\u0460-\u052f]/],
  ['greek', /[\u0370-\u03ff]/],
  ['greek-ext', /[\u1f00-\u1fff]/],
  ['hebrew', /[\u0590-\u05ff]/],
  ['vietnamese', /[\u1ea0-\u1ef9]/],
  ['latin-ext', /[\u0100-\u024f\u1e00-\u1e9f]/],
];
/** Arrows, operators and the pieces of tall brackets. */
const mathSigns = /[\u2100-\u23ff\u27e0-\u27ff\u2900-\u2bff]/;

/** Texts whose letters have a place each, as in metafiles, are divided where another file begins. */
export function withLettersOfAllFiles(svg: string): string {
  return svg.replace(
    /<text x="([^"]*)"([^>]*)>([^<]*)<\/text>/g,
    (whole, x: string, rest: string, text: string) => {
      const family = /\sfont-family="([^"]*)"/.exec(rest)?.[1];
      const letters = text.match(/&[^;]+;|[^&]/g) ?? [];
      const places = x.split(' ');
      if (!family || (places.length !== letters.length && places.length > 1)) return whole;
      const runs: { family: string; text: string; x: string[] }[] = [];
      for (const [index, letter] of letters.entries()) {
        const last = runs.at(-1);
        const own = letter.trim() === '' && last ? last.family : familyWith(letter, family);
        // Without places of their own, all letters come from the file of the first one.
        if (last && (last.family === own || places.length === 1)) {
          last.text += letter;
          if (places[index] !== undefined) last.x.push(places[index]);
        } else runs.push({ family: own, text: letter, x: [places[index]!] });
      }
      if (runs.every(run => run.family === family)) return whole;
      return runs
        .map(run => {
          const attributes = rest.replace(/(\sfont-family=")[^"]*/, (_, start: string) => start + run.family);
          return `<text x="${run.x.join(' ')}"${attributes}>${run.text}</text>`;
        })
        .join('');
    },
  );
}

function familyWith(letter: string, family: string): string {
  if (mathSigns.test(letter) && FontLibrary.has(mathFamily)) return mathFamily;
  const subset = writing.find(([, letters]) => letters.test(letter))?.[0];
  const part = subset && partName(family, subset);
  return part && FontLibrary.has(part) ? part : family;
}
