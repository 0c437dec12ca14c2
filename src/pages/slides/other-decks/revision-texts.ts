// Changes of another version as a person reads them.
import type { Revision, ShapeAspect, SlideAspect, SlideChanged } from '#pptx/compare/revisions.ts';
import { textLanguage, tr } from '#types/tr.ts';

/**
 * Puts the differences between two versions into words for the pane. Revisions are first gathered
 * under the title of their slide, then each gets one line by its kind, made from the names of the
 * changed aspects, the texts of the notes or the first words of a shape. No state is kept, and the
 * words are looked up anew at each call.
 */
export interface RevisedSlide {
  readonly title: string;
  /** The slide of the other version that shows them. */
  readonly pictured?: number | undefined;
  readonly revisions: readonly Revision[];
}

/** Slides that came stand at the end, each on its own. */
export function revisionsBySlide(revisions: readonly Revision[]): readonly RevisedSlide[] {
  // The title is the key, so groups stand in the order of their first revision, and a new slide 3
  // stays apart from changes of slide 3.
  const groups = Map.groupBy(revisions, ({ kind, slideIndex }) => {
    const number = slideIndex + 1;
    return kind === 'slideInserted' ? tr('New slide {number}', { number }) : tr('Slide {number}', { number });
  });
  // The first slide needed by the first revision that needs one gives the picture; a group without
  // such needs has none.
  return [...groups].map(([title, own]) => ({
    title,
    revisions: own,
    pictured: own.find(({ needs }) => needs.length > 0)?.needs[0],
  }));
}

/**
 * The record type demands a name for each aspect, so one added without a name doesn't compile.
 */
const aspects = (): Readonly<Record<ShapeAspect | SlideAspect, string>> => ({
  text: tr('Text'),
  position: tr('Position'),
  size: tr('Size'),
  formatting: tr('Formatting'),
  order: tr('Order'),
  hidden: tr('Hidden'),
  layout: tr('Layout'),
  design: tr('Design'),
  background: tr('Background'),
  notes: tr('Notes'),
  comments: tr('Comments'),
  lostComments: tr('Deleted comments'),
  transition: tr('Transition'),
  animation: tr('Animation'),
});

const listed = (changed: readonly (ShapeAspect | SlideAspect)[] = []): string => {
  const names = aspects();
  return new Intl.ListFormat(textLanguage(), { type: 'unit' }).format(changed.map(aspect => names[aspect]));
};

const longestText = 60;

/**
 * A line of 60 characters stays whole; one of 61 is cut to 60 and gets the ellipsis.
 */
const quoted = (line: string) => `“${line.length > longestText ? `${line.slice(0, longestText)}…` : line}”`;

function describedNotes({ here, there }: SlideChanged['notes'] & {}): string {
  if (here === '') return tr('New in the notes: {text}', { text: quoted(there) });
  if (there === '') return tr('Deleted from the notes: {text}', { text: quoted(here) });
  return tr('Notes: {there} in the place of {here}', { here: quoted(here), there: quoted(there) });
}

export function describedRevision(revision: Revision): string {
  if (revision.kind === 'slideInserted') return tr('The slide is new.');
  if (revision.kind === 'slideDeleted') return tr('The slide was deleted.');
  const notes = revision.kind === 'slideChanged' ? revision.notes : undefined;
  // Notes that are empty on both sides fall through to the general sentence below, so
  // describedNotes can count on at least one text.
  if (notes?.here || notes?.there) return describedNotes(notes);
  if (revision.kind === 'slideChanged')
    return tr('Different in the other version: {what}', { what: listed([revision.aspect]) });
  const { shapeName, text = '' } = revision;
  // The first line with more than blanks names the shape; without one its name serves, and without
  // that the word for an object.
  const [line = ''] = text.split('\n').filter(each => each.trim() !== '');
  const shape = line === '' ? shapeName || tr('Object') : quoted(line);
  if (revision.kind === 'shapeInserted') return tr('New: {shape}', { shape });
  if (revision.kind === 'shapeDeleted') return tr('Deleted: {shape}', { shape });
  return `${shape}: ${listed(revision.aspects)}`;
}
