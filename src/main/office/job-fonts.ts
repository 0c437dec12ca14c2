// A job in the fonts that its document names: those that the thread's canvases lack are found first.
import { onFamilyAsked } from '#painting/fonts/display-families.ts';
import { isBrought } from '#painting/fonts/twins.ts';
import type { FontFaceFile } from '#render/fonts/brought-fonts.ts';

type FindFonts = (families: readonly string[]) => Promise<readonly FontFaceFile[]>;

const asked = new Set<string>();
onFamilyAsked(family => asked.add(family));

/** Which families a text needs shows when it is laid out: the work is done again where some had to be found. */
export async function withItsFonts<Answer>(work: () => Promise<Answer>, find: FindFonts): Promise<Answer> {
  const answer = await work();
  const families = [...asked].filter(family => !isBrought(family));
  asked.clear();
  const found = families.length > 0 ? await find(families) : [];
  if (found.length === 0) return answer;
  const { registerFaces } = await import('#render/fonts/registry.ts');
  const { addFontFiles } = await import('#main/canvas/skia.ts');
  const faces = registerFaces(found);
  for (const [family, files] of Map.groupBy(faces, face => face.family))
    addFontFiles(
      family,
      files.map(({ path }) => path),
    );
  return work();
}
