// What a person should know of a presentation when something of it or of their work is not as it should be.
import { damageNotice } from '#pages/shared/editor/damaged-parts.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { tr } from '#types/tr.ts';

/**
 * After opening: slides that show nothing, though something is stored there, or parts that show only as far as they can
 * be read.
 */
export function unreadableParts({ slides, damagedParts = [] }: DeckModel): string | undefined {
  const [damaged, missing] = (['damaged', 'missing'] as const).map(why =>
    slides.flatMap(({ index, unreadable }) => (unreadable === why ? [index + 1] : [])).join(', '),
  );
  const texts = [
    damaged &&
      tr('Slide {numbers} can’t be read and shows nothing. Saving keeps what is stored.', {
        numbers: damaged,
      }),
    missing &&
      tr('Slide {numbers} is missing from the file and shows nothing. Saving leaves it out.', {
        numbers: missing,
      }),
  ].filter(Boolean);
  if (texts.length > 0) return texts.join(' ');
  const cut = damagedParts.filter(({ malformedXml }) => malformedXml);
  return damageNotice(cut.map(({ path }) => path));
}

/** After a save: which parts of the file aren't what they once were, and what the save mended. */
export function damageInSavedFile(
  { damagedParts = [] }: Pick<DeckModel, 'damagedParts'>,
  repairs: readonly string[] = [],
): string | undefined {
  const texts = damagedParts.map(({ path, recovered, malformedXml }) => {
    const part = path.replace(/^\//, '');
    if (recovered)
      return tr('Repaired {part}: it was damaged in the original file and was restored from its checksum.', {
        part,
      });
    if (malformedXml) return tr('{part} can’t be read: saving keeps it as it is.', { part });
    return tr(
      '{part} is damaged in the original file (its checksum does not match) and could not be restored: it was saved as it could be read.',
      { part },
    );
  });
  const all = [...texts, ...repairs];
  return all.length > 0 ? all.slice(0, 3).join(' ') : undefined;
}

/** While editing: steps that couldn't be applied. */
export const stepsTakenOut = (names: readonly string[], reasons: readonly string[]): string =>
  [...new Set(reasons), takenOut(names)].join(' ');

const takenOut = (names: readonly string[]): string =>
  tr('This couldn’t be done and was taken back: {names}. Everything else that you did is still there.', {
    names: names.join(', '),
  });
