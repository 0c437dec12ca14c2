// Prepares SVG pictures for the canvas of Node.js, which reads less than a browser does.
import { FontLibrary } from 'skia-canvas';
import { substituteOf, twinOf } from '#painting/fonts/twins.ts';
import { withLettersOfAllFiles } from './svg-letters.ts';

const prefix = 'data:image/svg+xml;base64,';
const xlink = 'http://www.w3.org/1999/xlink';

/**
 * The picture as this canvas draws it: embedded pictures are linked in the older way, and texts name a family
 * that is there. A family that isn't ends the whole process. Any other URI comes back unchanged.
 */
export function canvasSvgSource(uri: string): string {
  if (!uri.startsWith(prefix)) return uri;
  const svg = Buffer.from(uri.slice(prefix.length), 'base64').toString('utf8');
  const repaired = withLettersOfAllFiles(withKnownFonts(withOldLinks(svg)));
  return repaired === svg ? uri : prefix + Buffer.from(repaired).toString('base64');
}

function withOldLinks(svg: string): string {
  const linked = svg.replace(/<image\b[^>]*>/g, tag => tag.replace(/(\s)href=/, '$1xlink:href='));
  if (linked === svg || /<svg\b[^>]*\sxmlns:xlink=/.test(svg)) return linked;
  return linked.replace(/<svg\b/, `<svg xmlns:xlink="${xlink}"`);
}

/** Families stand in attributes and in styles, alone or behind a size. */
function withKnownFonts(svg: string): string {
  return svg
    .replace(/(\sfont-family\s*=\s*)("[^"]*"|'[^']*')/g, (_, start: string, value: string) => {
      return `${start}"${knownFamily(value.slice(1, -1))}"`;
    })
    .replace(
      /(font-family\s*:\s*)([^;}"<]*)/g,
      (_, start: string, value: string) => start + knownFamily(value),
    )
    .replace(/(?<![\w-])font\s*:[^;}"<]*;?/g, '');
}

const genericNames = /^(serif|sans-serif|monospace|cursive|fantasy|system-ui)$/i;
const lastResort = substituteOf('').family;

/**
 * The first family of the list that is there, or whose name tells what stands in for it. Generic names are asked
 * last, although the canvas claims to know them.
 */
function knownFamily(list: string): string {
  const names = list.split(',').map(name => name.replace(/&quot;|['"]/g, '').trim());
  for (const name of names) {
    if (!name || genericNames.test(name)) continue;
    if (FontLibrary.has(name)) return name;
    const { family } = substituteOf(name);
    if (family !== lastResort || twinOf(name)) return family;
  }
  return substituteOf(names.find(name => genericNames.test(name)) ?? '').family;
}
