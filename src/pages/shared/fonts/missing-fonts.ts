// Families that documents name and the browser doesn't know: found on this machine, or at the font service.
import { kestro } from '#bridge/kestro.ts';
import { hearAgain } from '#painting/fonts/display-families.ts';
import { isBrought } from '#painting/fonts/twins.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import { IPC } from '#shared/channels.ts';
import { mostFetched, stylesheetFaces } from '#shared/stylesheet-faces.ts';
import { fetchFontStylesheetOnce } from './fetch-once.ts';

const mostAtOnce = 64;
let fetched = 0;
const looked = new Set<string>();
/** Those that were one too many for their document. */
const left = new Set<string>();

/** Another document opens, for which as many may be fetched again. */
export function allowFetching(): void {
  fetched = 0;
  if (left.size === 0) return;
  for (const family of left) looked.delete(family);
  hearAgain(left);
  left.clear();
}

/** The last part of its address. */
const familyOf = (stylesheet: string) => decodeURIComponent(stylesheet.split('/').at(-1)!).toLowerCase();

/** What can't be reached is left out: texts then show in the family that comes nearest. */
export async function missingFaces(families: readonly string[]): Promise<readonly FontFaceAddress[]> {
  const wanted = families.filter(
    family => !isBrought(family) && family.length <= 200 && !looked.has(family.toLowerCase()),
  );
  for (const family of wanted) looked.add(family.toLowerCase());
  const found: FontFaceAddress[] = [];
  for (let at = 0; at < wanted.length; at += mostAtOnce) {
    const asked = wanted.slice(at, at + mostAtOnce);
    const { faces, stylesheets } = await kestro().request(IPC.fontFaces, asked);
    found.push(...faces);
    // One after the other: a service that can't be reached isn't asked for every family.
    for (const url of stylesheets) {
      if (fetched >= mostFetched) {
        left.add(familyOf(url));
        continue;
      }
      fetched++;
      const stylesheet = await fetchFontStylesheetOnce(url).catch(() => '');
      found.push(...stylesheetFaces(stylesheet));
    }
  }
  return found;
}
